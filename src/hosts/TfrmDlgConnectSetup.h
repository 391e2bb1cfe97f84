#pragma once
// The dialog for the authentication hosts and the daily connection times.
#include <array>
#include <string>

#include "toolkit/Form.h"

struct ConnectSettings {
  std::array<std::string, 3> brokers;  // "host:port"
  std::string auto_connect = "08:00:00", real_disconnect = "14:00:00", rsnd_disconnect = "14:00:00";
  int time_out = 10;  // seconds
};

class TfrmDlgConnectSetup : public ui::Form {
 public:
  // True: confirmed. The times are then "hh:nn:ss", and what was no time or no number has its default.
  static bool Edit(ui::Form* owner, ConnectSettings& settings);
  static void View(ui::Form* owner, const ConnectSettings& settings);

 private:
  TfrmDlgConnectSetup(ui::Form* owner, const std::string& caption, const ConnectSettings& settings);
};
