#pragma once
// The picture that is shown while the program starts and ends, with a line that tells what it is doing.
#include <cstdint>
#include <string>

#include "toolkit/DrawingControl.h"
#include "toolkit/Form.h"

class TfrmSplash : public ui::Form {
 public:
  explicit TfrmSplash(ui::Component* owner);
  void SetImage(const std::string& file, int width, int height);  // of the window; a missing file leaves it black
  void SetStatusText(const std::string& text, ui::Color color);   // on the screen when it returns
  bool IsTimeUp() const;                                          // two minutes after it was made

 private:
  void Draw();

  ui::DrawingControl face_{this, "face"};
  ui::Canvas picture_;
  std::string status_;
  ui::Color status_color_ = ui::kWhite;
  std::int64_t end_;
};
