#pragma once
// One kind of screen in a real child window, inside a bare main window. It needs a SampleMarket.
//   OneScreen<TfrmFunc010100> s(10100);  ui::Press(s.child, ui::kDown);  s.Screen().DO_PKT('I', {"2330", "1"});
#include <functional>
#include <vector>

#include "chart/SamplePage.h"
#include "foundation/files/Files.h"
#include "foundation/time/Clock.h"
#include "screens/base/TfrmBaseChild.h"
#include "screens/base/TfrmFunc.h"
#include "toolkit/MainForm.h"
#include "toolkit/testing/Testing.h"

// Keeps the messages that it gets, and passes on those that the real one passes on. It opens no screens.
class RecordingMain : public ui::MainForm {
 public:
  void Receive(const ui::Message& message) override {
    messages.push_back(message);
    if (message.number == kOpenScreen || message.number == kToggleConnection) return;
    for (ui::ChildForm* child : Children()) ui::Post(child->Id(), message);
  }
  std::vector<ui::Message> messages;
};

template <class T>
class OneScreen {
  struct Child : TfrmBaseChild {
    using TfrmBaseChild::TfrmBaseChild;
    TfrmFunc* CREATE_FUNC_FORM(int number) override { return Make<T>(*this, number); }
  };

 public:
  // `prepare` sets what the screen is to find: child.SetStkID("2330"), child.Record. Without a number: Open it later.
  explicit OneScreen(int number = -1, const std::function<void(TfrmBaseChild&)>& prepare = {})
      : child(*ui::New<Child>(main, number >= kEditStartScreen ? kEditChild : kHomeChild)) {
    main.SetClientSize(1024, 728);
    main.Show();
    child.SetState(ui::WindowState::Maximized);
    child.Show();
    if (prepare) prepare(child);
    if (number >= 0) Open(number);
  }

  void Open(int number) {
    child.PtySet_iActiveFuncType(number);
    Settle();
  }
  static void Settle() {  // posted messages, then the paints that they cause
    for (int round = 0; round < 3; ++round) {
      Clock::Advance(0);
      ui::Application::ProcessMessages();
    }
  }
  T& Screen() const { return dynamic_cast<T&>(*child.Screen()); }
  void SavePicture(const std::string& name) {
    Settle();
    SamplePage::SavePicture(child.Picture(), name);
  }

  RecordingMain main;
  TfrmBaseChild& child;
  std::vector<ui::Message>& messages = main.messages;
};
