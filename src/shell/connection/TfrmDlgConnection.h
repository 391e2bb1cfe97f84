#pragma once
// The window of the connection: its switch, the state of each link, the traffic, and the messages, which are also kept
// in "CONN.TXT". While the connection is on, whether this window is seen or not, it fetches the kernel's events.
#include <array>
#include <memory>

#include "foundation/Series.h"
#include "foundation/time/Clock.h"
#include "toolkit/Form.h"
#include "toolkit/ListBox.h"
#include "toolkit/StringGrid.h"
#include "toolkit/Timer.h"

class LiveConnection;

class TfrmDlgConnection : public ui::Form {
 public:
  explicit TfrmDlgConnection(ui::Form& main);
  ~TfrmDlgConnection() override;
  void Show() override;

  std::function<std::string()> OnGatherKeys;  // "": nothing is fetched
  std::function<void(const std::string& lines)> OnEvents;

  bool IsActive() const;
  void SetIsActive(bool active);
  void Stop();  // for good, at the program's end
  void AddListBoxMsg(const std::string& text);
  const TArrayOfString& Messages() const { return messages_; }

 private:
  void BuildGrids();
  void LookOfLink(ui::Cell cell, ui::CellLook& look) const;
  void LookOfTraffic(ui::Cell cell, ui::CellLook& look) const;
  void Refresh();
  void tmrConnTimer();
  void tmrUpdateScreenTimer();
  void ShowMessages();
  void SaveMessages() const;
  void ClearMarket();

  ui::StringGrid g0_{this, "g0"}, g1_{this, "g1"};
  ui::ListBox lbxMessage_{this, "lbxMessage"};
  ui::Timer tmrConn_{this, 500}, tmrUpdateScreen_{this};
  std::unique_ptr<LiveConnection> link_;
  TArrayOfString messages_;
  bool new_messages_ = false;  // not yet in the list box
  std::array<DateTime, 2> last_good_packet_{};
};
