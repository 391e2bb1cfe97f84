#pragma once
// Dialogs on the sample market, with a desktop whose file questions the test answers. The environment variable SAMPLES
// names a folder in which Look leaves the pictures.
#include <gtest/gtest.h>

#include <map>

#include "chart/SamplePage.h"
#include "sample/program/pictures.h"
#include "support/Answers.h"
#include "support/SampleMarket.h"
#include "toolkit/Desktop.h"
#include "toolkit/ListBox.h"
#include "toolkit/testing/Testing.h"

// It fits a small laptop, with its title bar and the task bar, and has drawn something.
inline void Look(ui::Form& form) {
  static std::map<std::string, int> seen;
  EXPECT_LE(form.Bounds().Width(), 1366) << form.Name();
  EXPECT_LE(form.Bounds().Height(), 696) << form.Name();
  SamplePage::SavePicture(form.Picture(), form.Name() + std::to_string(seen[form.Name()]++));
}

inline int CountPixels(const ui::Canvas& picture, ui::Color color) {
  return static_cast<int>(std::ranges::count(picture.Pixels(), ui::PixelOf(color)));
}

// Answers that many tests give.
inline Answers::Step Pressing(std::string form, int key) {
  return {std::move(form), [key](ui::Form& f) { ui::Press(f, key); }};
}
inline Answers::Step Yes() { return Pressing("TfrmDlgYesNo", ui::kEnter); }
inline Answers::Step No() { return Pressing("TfrmDlgYesNo", ui::kEscape); }
inline Answers::Step Naming(std::string name) {
  return {"TfrmDlgChangeName", [name](ui::Form& f) {
            ui::Type(f, name);
            ui::Press(f, ui::kEnter);
          }};
}
inline Answers::Step Notice(std::string beginning) {
  return {"TfrmDlgNotice", [beginning](ui::Form& f) {
            EXPECT_EQ(f["lblMsg"].Text().substr(0, beginning.size()), beginning);
            ui::Press(f, ui::kEscape);
          }};
}
inline Answers::Step Message() { return Pressing("MessageBox", ui::kEnter); }

class DialogTest : public testing::Test {
 protected:
  DialogTest() {
    ui::desktop.AskFile = [this](ui::Form*, const ui::FileQuestion& question) {
      asked = question;
      return std::optional(file_answer.empty() ? Files::Combine(question.folder, question.name) : file_answer);
    };
    ui::desktop.DesktopFolder = [this] { return market.folder.Path("Desktop"); };
  }
  ~DialogTest() override { ui::desktop = before_; }

  void InstallPictures() { sample::WritePictures(market.model, market.folder.Path()); }

  SampleMarket market;
  ui::FileQuestion asked;
  std::string file_answer;  // "": what is proposed

 private:
  const ui::Desktop before_ = ui::desktop;
};
