#include "screens/realtime/quotes/TfrmDlg011001.h"

#include <algorithm>
#include <cmath>

#include "toolkit/services/TGxSCR.h"

TfrmDlg011001::TfrmDlg011001(ui::Form& owner, const std::string& caption, const TArrayOfString& names)
    : Form(&owner, "TfrmDlg011001", caption) {
  constexpr double kNamesThatFit = 51;
  const double factor = std::sqrt(std::max(1.0, static_cast<double>(names.size()) / kNamesThatFit));
  const auto grown = [&](int usual, int screen) {
    return std::min(RoundToInteger(ui::Scaled(usual) * factor), std::max(ui::Scaled(usual), 3 * screen / 4));
  };
  list_.SetNaturalSize({grown(599, TGxSCR::ScreenWidth()), grown(400, TGxSCR::ScreenHeight())});
  list_.SetItemHeight(ui::Scaled(21));
  list_.SetItems(names);
  list_.SetColumns(3);
  list_.OnResize = [this] { list_.SetColumns(std::max(1, (list_.Bounds().Width() + 20) / ui::Scaled(200))); };
  list_.OnDblClick = [this] { SetResult(ui::kOk); };
  Build({{list_}, {ui::Button("bbOK", "確定", ui::kOk), ui::Button("bbCancel", "取消", ui::kCancel)}});
}

std::optional<int> TfrmDlg011001::Execute(ui::Form& owner, const std::string& caption, const TArrayOfString& names,
                                          int current) {
  TfrmDlg011001 dialog(owner, caption, names);
  dialog.list_.SetValue(std::min(static_cast<int>(names.size()) - 1, current));
  if (dialog.ShowModal() != ui::kOk || dialog.list_.Value() < 0) return {};
  return dialog.list_.Value();
}
