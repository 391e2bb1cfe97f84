// Random keys, clicks, menu commands, resizes and closings over all screens and dialogs, while the market runs. Nothing
// may crash, hang or be logged. USER_STEPS and USER_SEED make it another and a longer run; USER_TRACE prints the steps.
#include <gtest/gtest.h>

#include <cstdio>
#include <random>

#include "foundation/TellUser.h"
#include "shell/home/TfrmChild01.h"
#include "shell/screen_factory.h"
#include "support/WholeProgram.h"
#include "toolkit/Desktop.h"
#include "toolkit/MenuItem.h"

namespace {

int FromEnvironment(const char* name, int otherwise) {
  const char* const text = std::getenv(name);
  return text ? std::atoi(text) : otherwise;
}

class ImpatientUser {
 public:
  explicit ImpatientUser(unsigned seed) : random_(seed) {
    ui::ModalDriver = [this](ui::Form& form) { Answer(form); };
    ui::MenuDriver = [this](ui::MenuItem& menu) { Choose(menu); };
    ui::desktop.AskFile = [this](ui::Form*, const ui::FileQuestion&) {
      return OneIn(3) ? std::nullopt : std::optional(program.market.folder.Path("chosen.TXT"));
    };
    ui::desktop.AskColor = [this](ui::Form*, ui::Color& color) { return color = Below(1 << 24), OneIn(2); };
    ui::desktop.AskFont = [this](ui::Form*, ui::Font&) { return OneIn(2); };
    ui::desktop.SetUpPrinter = [](ui::Form*) {};
    ui::desktop.Print = [](const std::string&, const std::vector<ui::Canvas>&) { return true; };
    ui::desktop.Open = [](const std::string&) { return true; };
    ui::desktop.Beep = [] {};
    SetTellUser([](const std::string& text) { ui::ShowMessage(text); });
  }
  ~ImpatientUser() {
    program.End();
    ui::desktop = desktop_;
    ui::ModalDriver = driver_;
    ui::MenuDriver = {};
    SetTellUser({});
  }

  int Steps() const { return steps_; }

  void Step() {
    if (!program.main || !program.main->Visible()) program.Start();
    TfrmBaseChild* const child = program.main->ActiveChildWindow();
    if (!child || OneIn(25)) {
      int screen = Any(screens_);
      while (screen > 10432 && screen < 10600 && !OneIn(20)) screen = Any(screens_);  // the patterns are all alike
      program.Open(OneIn(6) ? kChartScreen : screen);
      Note("opened", screen);
    } else if (OneIn(40)) {
      Choose(program.main->MainMenu());
    } else if (auto* const home = dynamic_cast<TfrmChild01*>(child); home && OneIn(15)) {
      if (home->Menu.OnClick) home->Menu.OnClick();
      Choose(home->Menu);
    } else if (OneIn(60)) {
      Note("resize");
      child->SetState(ui::WindowState::Normal);
      child->SetBounds(ui::Rect::Box(0, 0, OneIn(3) ? Below(60) : Below(900), OneIn(3) ? Below(60) : Below(700)));
    } else if (OneIn(40)) {
      child->SetState(ui::WindowState::Maximized);
    } else if (OneIn(150) || program.main->ChildWindows().size() > 5) {
      Note("close");
      child->Close();
    } else {
      Touch(*child);
    }
    GoOn();
  }

  WholeProgram program;

 private:
  int Below(int limit) { return static_cast<int>(random_() % static_cast<unsigned>(std::max(1, limit))); }
  bool OneIn(int n) { return Below(n) == 0; }
  template <class List>
  std::ranges::range_value_t<List> Any(const List& list) {
    return list[static_cast<std::size_t>(Below(static_cast<int>(std::size(list))))];
  }
  void Note(const std::string& what, int number = 0) {
    ++steps_;
    if (trace_) std::fprintf(stderr, "%d %*s%s %d\n", steps_, 2 * depth_, "", what.c_str(), number);
  }

  void GoOn() {
    if (program.main && program.main->Visible() && OneIn(12) && second_ < sample::At(13, 35))
      program.PlayUntil(second_ += 1 + Below(30));
    Clock::Advance(Below(300));
    program.Settle();
  }

  static void Collect(ui::Component& owner, std::vector<ui::Control*>& found) {
    for (ui::Component* part : owner.Owned()) {
      auto* const control = dynamic_cast<ui::Control*>(part);
      if (part->Freeing() || dynamic_cast<ui::Form*>(part) || (control && !(control->Visible() && control->Enabled())))
        continue;
      if (control) found.push_back(control);
      Collect(*part, found);
    }
  }

  void Touch(ui::Form& form) {
    static constexpr int kKeys[] = {ui::kEnter, ui::kEscape, ui::kTab,  ui::kSpace,  ui::kInsert,   ui::kDelete,
                                    ui::kHome,  ui::kEnd,    ui::kLeft, ui::kRight,  ui::kUp,       ui::kDown,
                                    ui::kLeft,  ui::kRight,  ui::kDown, ui::kPageUp, ui::kPageDown, ui::kBackspace};
    static constexpr unsigned kShifts[] = {0, 0, 0, 0, 0, ui::kCtrl, ui::kCtrl, ui::kAlt, ui::kShift};
    static constexpr const char* kTexts[] = {"2330", "0000", "5483", "6902", "9615", "*",
                                             "+",    "-",    "/",    ".",    "0",    "-1",
                                             "5",    "台積", "a;[",  "1e9",  "..\\", "99999999999"};
    if (const int kind = Below(10); kind < 5) {
      const int key = kind < 3 ? Any(kKeys) : kind == 3 ? ui::kF1 + Below(12) : 'A' + Below(26);
      const unsigned shift = Any(kShifts);
      Note(Format("%s shift %d key", form.Name(), static_cast<int>(shift)), key);
      return ui::Press(form, key, shift);
    } else if (kind == 5) {
      const std::string text = Any(kTexts);
      Note("type " + text);
      return ui::Type(form, text.substr(0, depth_ > 0 || text[0] < 0 ? text.size() : 1));
    }
    std::vector<ui::Control*> controls;
    Collect(form, controls);
    if (controls.empty()) return Note("nothing to click");
    ui::Control& control = *Any(controls);
    const ui::Handle id = control.Id();
    const ui::Rect area = control.ClientRect();
    const auto somewhere = [&] { return ui::Point{Below(area.Width()), Below(area.Height())}; };
    const int how = Below(8);
    Note("mouse on " + control.Name(), how);
    if (how == 0) return ui::MouseDblClick(control, somewhere());
    if (how == 1) return ui::MouseWheel(control, somewhere(), OneIn(2) ? 1 : -1);
    if (how == 2) return ui::MouseClick(control, somewhere(), ui::kRightButton);
    if (how > 3) return ui::MouseClick(control, somewhere());
    ui::MousePress(control, somewhere());
    if (ui::Find(id)) ui::MouseDrag(control, somewhere());
    if (ui::Find(id)) ui::MouseRelease(control, somewhere());
  }

  void Choose(ui::MenuItem& menu) {
    std::vector<ui::MenuItem*> offered;
    for (const auto& item : menu.items)
      if (item->visible && item->enabled && item->caption != "-") offered.push_back(item.get());
    if (offered.empty()) return;
    ui::MenuItem& item = *Any(offered);
    Note("menu " + item.caption);
    if (item.caption.find("下載") != std::string::npos) return;  // the provider's programs, which are not there
    if (item.items.empty()) return item.Click();
    if (item.OnClick) item.OnClick();
    Choose(item);
  }

  void Answer(ui::Form& form) {
    Note("dialog " + form.Name());
    const ui::Handle id = form.Id();
    const auto open = [&] { return ui::Find(id) && form.Result() == 0; };
    ++depth_;
    for (int left = depth_ > 4 ? 0 : Below(25); left > 0 && open(); --left) Touch(form), GoOn();
    if (open() && OneIn(2)) ui::Press(form, ui::kEnter), GoOn();
    if (open()) form.SetResult(ui::kCancel);
    --depth_;
  }

  std::mt19937 random_;
  const TArrayOfInteger screens_ = ScreenNumbers();
  const ui::Desktop desktop_ = ui::desktop;
  const std::function<void(ui::Form&)> driver_ = ui::ModalDriver;
  const bool trace_ = FromEnvironment("USER_TRACE", 0);
  int steps_ = 0, depth_ = 0, second_ = sample::At(8, 58);
};

}  // namespace

TEST(WholeProgram, SurvivesAnImpatientUser) {
  ImpatientUser user(static_cast<unsigned>(FromEnvironment("USER_SEED", 1)));
  while (user.Steps() < FromEnvironment("USER_STEPS", 2000) && !HasFailure()) user.Step();
  for (const std::string& line : Split(user.program.Errors(), "\n"))  // the feed notes codes that it does not know
    EXPECT_TRUE(line.empty() || (line.find(" ToKernel.") != line.npos && line.find(":-1,") != line.npos)) << line;
}
