#pragma once
// Modal windows that show something about one security over its screen. Any key or click closes them; only the brokers'
// list, which can be scrolled and sorted, waits for Esc.
#include <string>

#include "application/requests.h"

namespace ui {
class Form;
}

namespace TfrmDlgShowFinance {
// Chip flow and company figures of that day; 0 or none: the newest. For the definitions see FinanceSummary.
void Execute(ui::Form* owner, const std::string& id, int period, PackedDateTime date,
             const TArrayOfString& field_definitions = {});
}  // namespace TfrmDlgShowFinance

namespace TfrmDlgShowInfo010302 {
struct Broker {
  std::string name, code;
  float bought = 0, sold = 0, balance = 0;
};
void Execute(ui::Form* owner, const std::string& stock_text, const std::string& date_text, std::vector<Broker> brokers);
}  // namespace TfrmDlgShowInfo010302

// These two answer false, and show nothing, when there are no data: the caller says so.
namespace TfrmDlgPopKChart {
bool Execute(ui::Form* owner, PackedDateTime date, const std::string& id);  // five-minute bars of three days up to it
}

namespace TfrmDlgPopPQL {
struct Stock {
  std::string name;
  float open = kNoValue, close = kNoValue;  // of a single day
};
bool Execute(ui::Form* owner, const PriceVolume& traded, const Stock& stock);
}  // namespace TfrmDlgPopPQL
