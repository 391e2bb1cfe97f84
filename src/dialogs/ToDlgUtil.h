#pragma once
// The way to the notices and questions that many screens and dialogs share. Each is modal, stands over its owner (which
// may be null) and answers true when it was confirmed; arguments that it edits change only then.
#include <string>

#include "foundation/Series.h"
#include "toolkit/services/TfrmDlgNotice.h"

namespace ToDlgUtil {

// There is one notice window: while it is shown, these show nothing.
inline bool ShowNotice(ui::Form* owner, const std::string& text, ui::Color color = ui::kWhite) {
  return ShowModalNotice(owner, text, color);
}
// Waits that long while the program goes on; with 0 it returns, and the window stays until CloseProgressMessage.
inline void ShowProgressMessage(const std::string& text, int milliseconds, ui::Form* owner = nullptr,
                                ui::Color text_color = ui::kWhite, ui::Color back_color = ui::kNavy) {
  ShowTimedNotice(text, milliseconds, owner, text_color, back_color);
}
inline void CloseProgressMessage() { CloseNotice(); }
inline bool IsProgressMessageShown() { return IsNoticeShown(); }
// The same to the end of a block, however that ends. A notice that was there before stays.
class ProgressMessage {
 public:
  explicit ProgressMessage(const std::string& text, ui::Form* owner = nullptr) : own_(!IsNoticeShown()) {
    ShowTimedNotice(text, 0, owner);
  }
  ~ProgressMessage() {
    if (own_) CloseNotice();
  }
  ProgressMessage(const ProgressMessage&) = delete;
  ProgressMessage& operator=(const ProgressMessage&) = delete;

 private:
  const bool own_;
};
inline void CheckDiskSpace(int gigabytes) { WarnLowDiskSpace(gigabytes); }

// After writing a file that the user asked for: a box with `done` and its name, or the red notice that it failed.
void ReportSaved(ui::Form* owner, bool saved, const std::string& done, const std::string& file);
void ReportFailedSave(ui::Form* owner, const std::string& file);  // in a box while another notice is shown

bool Confirm(ui::Form* owner, const std::string& question);  // "確定", which has the focus, or "取消"
bool ConfirmOverwrite(ui::Form* owner, const std::string& what);
// ";" comes back as "_". The name may come back empty.
bool ChangeName(ui::Form* owner, const std::string& caption, const std::string& prompt, std::string& name);
struct NumberQuestion {
  std::string caption, prompt, hint = {};
  bool keypad = true;
  bool typed_on = false;  // what the user types follows the given text instead of replacing it
};
bool AskNumber(ui::Form* owner, const NumberQuestion& question, std::string& text);  // as typed; false also for none
// The number token of the formula language, with the text as typed. False also for an empty text, and for one that
// would become part of the formula around it. Typing replaces the value of a given token, and follows the start text.
bool InputNumber(ui::Form* owner, std::string& token, const std::string& start_text = {});
// These two open at the mouse. A text that is no whole number leaves its value as it was.
bool AdjustResolution(ui::Form* owner, const std::string& caption, const std::string& label, int& width, int& height);
// Factors of at least 0.01; percentages under the caption "頁面比例調整".
bool SetMainWindowSize(ui::Form* owner, const std::string& caption, float& width, float& height);

// One of the texts, or whatever the user typed; "" when cancelled.
std::string Search(ui::Form* owner, const std::string& title, const TArrayOfString& texts);
// True when the id is that of a broker, closed or not, or of a user's broker group. On OK it changes either way.
bool SelectBroker(ui::Form* owner, std::string& id);

struct GroupChanges {
  std::string id, name;  // of the group in use; empty when it was deleted
  bool id_changed = false, name_changed = false;
  std::string saved_ids, deleted_ids;  // comma texts in ascending order
};
GroupChanges GroupSetup(ui::Form* owner, const std::string& current_id, const std::string& current_name);

}  // namespace ToDlgUtil
