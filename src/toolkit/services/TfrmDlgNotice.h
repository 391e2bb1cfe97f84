#pragma once
// The program's single message banner. While one is shown, a second one is not.
#include <string>

#include "toolkit/Form.h"

class TfrmDlgNotice : public ui::Form {
 public:
  TfrmDlgNotice(ui::Form* owner, ui::Color text_color, ui::Color back_color, bool with_button);
  void SetMessage(const std::string& text);  // it is on the screen when this returns
  int MessageHeight() const;                 // two text heights, and one more for every further line

 private:
  ui::Control& lblMsg_;
  ui::Control* pnlBottom_ = nullptr;
};

// For that long, while the program goes on running; with 0 until CloseNotice. Its end is its own: whoever closes it, or
// its owner, earlier ends the wait too.
void ShowTimedNotice(const std::string& text, int milliseconds, ui::Form* owner = nullptr,
                     ui::Color text_color = ui::kWhite, ui::Color back_color = ui::kNavy);
bool ShowModalNotice(ui::Form* owner, const std::string& text, ui::Color text_color = ui::kWhite);  // true
bool IsNoticeShown();
void CloseNotice();

void WarnLowDiskSpace(int gigabytes);  // when less is free where the program started
