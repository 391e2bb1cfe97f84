#include "dialogs/popups/TfrmDlgDrawMessage.h"

#include "dialogs/popups/close_on_touch.h"

TfrmDlgDrawMessage::TfrmDlgDrawMessage(ui::Form* owner) : Form(owner, "TfrmDlgDrawMessage", "資料統計") {
  SetBorder(ui::Border::Tool);
  SetBackColor(ui::kNavy);
  SetFont({"細明體", ui::Scaled(21), ui::kWhite, ui::kBold});
  const auto row = [](const std::string& n, const char* title, ui::Color color) -> ui::Row {
    return {ui::Label("L" + n, title).Align(2).Color(color), ui::Label("V" + n).Width(200).Align(1).Color(color)};
  };
  Build({row("1", "買進總額:", ui::kRed), row("2", "賣出總額:", ui::kAqua), row("3", "買賣差額:", ui::kWhite),
         row("4", "買賣差額:", ui::kWhite)});
  CloseOnTouch(*this);
}

void TfrmDlgDrawMessage::SetColor(const std::string& label, ui::Color color) {
  ui::Font font = (*this)[label].GetFont();
  font.color = color;
  (*this)[label].SetFont(font);
}
