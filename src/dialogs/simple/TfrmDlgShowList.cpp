#include "dialogs/simple/TfrmDlgShowList.h"

#include <algorithm>

#include "foundation/text/StringList.h"
#include "toolkit/Desktop.h"
#include "toolkit/services/TGxSCR.h"

TfrmDlgShowList::TfrmDlgShowList(ui::Form* owner, const std::string& caption)
    : Form(owner, "TfrmDlgShowList", caption,
           {{ui::Memo("mmContent")},
            {ui::Button("btnOK", "確定", ui::kOk), ui::Button("btnCancel", "離開", ui::kCancel),
             ui::Button("btnCopy", "複製內容", [this] { ui::desktop.CopyText((*this)["mmContent"].Text()); })}}) {
  (*this)["mmContent"].SetFont({"標楷體", ui::Scaled(16)});
  (*this)["mmContent"].SetReadOnly(true);
  OnOpen = [this] { FitText(); };
  // The memo has the focus, so that the keys scroll it, and would keep Enter to itself.
  OnKeyDown = [this](int& key, unsigned) {
    const bool confirms = key == ui::kEnter && (*this)["mmContent"].Focused() && (*this)["btnOK"].Visible();
    if (!confirms && key != ui::kEscape) return;
    SetResult(confirms ? ui::kOk : ui::kCancel);
    key = ui::kNoKey;
  };
}

void TfrmDlgShowList::SetContent(const std::string& text) {
  (*this)["mmContent"].SetText(text);
  (*this)["mmContent"].SetTop(0);
}

void TfrmDlgShowList::SetCommaContent(const std::string& comma_text) {
  StringList items;
  items.SetCommaText(comma_text);
  SetContent(items.Text());
}

void TfrmDlgShowList::SetButtons(const TArrayOfString& buttons) {
  for (const auto& [word, name] : {std::pair{"OK", "btnOK"}, {"CANCEL", "btnCancel"}, {"COPY", "btnCopy"}})
    (*this)[name].SetVisible(std::ranges::count(buttons, word) > 0);
}

void TfrmDlgShowList::FitText() {
  constexpr int kMostRows = 20;
  const ui::Control& memo = (*this)["mmContent"];
  StringList lines;
  lines.SetText(memo.Text());
  ui::Canvas measure;
  measure.font = memo.GetFont();
  int width = measure.TextSize("01234567890123456789").width;
  for (const auto& line : lines) width = std::max(width, measure.TextSize(line.text).width);
  const int rows = std::clamp(lines.Count() + 1, 2, kMostRows), row_height = measure.TextSize("高").height * 6 / 5;

  Fit();
  const ui::Rect client = ClientRect();
  const int around = client.Width() - memo.Bounds().Width() + ui::Scaled(30);  // with the scroll bar
  SetClientSize(std::max(client.Width(), std::min(width * 11 / 10 + around, TGxSCR::ScreenWidth() * 2 / 3)),
                client.Height() - memo.Bounds().Height() + rows * row_height + ui::Scaled(12));
}
