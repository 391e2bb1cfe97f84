#include "toolkit/Form.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "support/Answers.h"
#include "toolkit/Application.h"
#include "toolkit/CodeEdit.h"
#include "toolkit/Desktop.h"
#include "toolkit/DrawingControl.h"
#include "toolkit/ListBox.h"
#include "toolkit/MenuItem.h"
#include "toolkit/Timer.h"
#include "toolkit/testing/Testing.h"

namespace {
using namespace ui;

struct Failure : std::runtime_error {
  using runtime_error::runtime_error;
};

// Errors that a test means to reach the message loop.
class Expected {
 public:
  Expected()
      : before_(std::exchange(Application::OnException, [this](Component*, const std::exception&) { ++count; })) {}
  ~Expected() { Application::OnException = before_; }
  int count = 0;

 private:
  decltype(Application::OnException) before_;
};

TEST(Form, WhatEndsADialog) {
  struct Dialog : Form {
    Dialog()
        : Form(nullptr, "dialog", "標題",
               {{Edit("edit"), Memo("memo")},
                {Button("apply", "套用"), Button("ok", "確定", kOk), Button("cancel", "取消", kCancel)}}) {
      (*this)["ok"].OnClick = [this] { log += "ok "; };
      (*this)["apply"].OnClick = [this] { log += "apply "; };
      OnCloseQuery = [this] { return log += "query ", agree; };
      OnClose = [this] { log += "close" + std::to_string(Result()) + " "; };
    }
    std::string log;
    bool agree = true;
  };
  const struct {
    const char* what;
    std::function<void(Dialog&)> act;
    int result;
    const char* log;
  } cases[] = {
      {"a button with a result", [](Dialog& d) { d["ok"].Click(); }, kOk, "ok query close1 "},
      {"a real click",
       [](Dialog& d) {
         MouseClick(d["cancel"], {5, 5});
       },
       kCancel, "query close2 "},
      {"Enter presses the first OK", [](Dialog& d) { Press(d, kEnter); }, kOk, "ok query close1 "},
      {"Esc cancels", [](Dialog& d) { Press(d, kEscape); }, kCancel, "query close2 "},
      {"Enter on a focused button presses that one", [](Dialog& d) { d["apply"].SetFocus(), Press(d, kEnter); },
       kCancel, "apply close2 "},
      {"Enter in a memo is a new line",
       [](Dialog& d) {
         d["memo"].SetFocus(), Press(d, kEnter);
         EXPECT_EQ(d["memo"].Text(), "\n");
       },
       kCancel, "close2 "},
      {"a key that a handler used does nothing else",
       [](Dialog& d) {
         d.OnKeyDown = [](int& key, unsigned) { key = kNoKey; };
         Press(d, kEnter);
       },
       kCancel, "close2 "},
      {"a handler may change the result",
       [](Dialog& d) {
         d["ok"].OnClick = [&] { d.SetResult(9); };
         d["ok"].Click();
       },
       9, "query close9 "},
      {"or keep the form open",
       [](Dialog& d) {
         d["ok"].OnClick = [&] { d.SetResult(0); };
         Press(d, kEnter);
         EXPECT_TRUE(d.Visible());
       },
       kCancel, "close2 "},
      {"the query may refuse",
       [](Dialog& d) {
         d.agree = false;
         d["ok"].Click();
         EXPECT_EQ(d.Result(), 0);
         d.agree = true;
         d.Close();
       },
       kCancel, "ok query query close2 "},
      {"code may set a result and go on",
       [](Dialog& d) {
         d["edit"].OnChange = [&] {
           d.SetResult(5);
           d.log += "after ";
         };
         Type(d, "x");
       },
       5, "after query close5 "},
  };
  for (const auto& c : cases) {
    Dialog dialog;
    Answers answers({{"dialog", [&](Form&) { c.act(dialog); }}});
    EXPECT_EQ(dialog.ShowModal(), c.result) << c.what;
    EXPECT_EQ(dialog.log, c.log) << c.what;
    EXPECT_FALSE(dialog.Visible()) << c.what;
  }
}

TEST(Form, AHandlerThatThrowsLeavesItOpen) {
  Form dialog(nullptr, "dialog", "", {{Button("ok", "確定", kOk, [] { throw Failure("disk full"); })}});
  Answers answers({{"dialog", [&](Form& f) {
                      const Expected errors;
                      MouseClick(f["ok"], {5, 5});
                      EXPECT_EQ(errors.count, 1);
                      EXPECT_TRUE(f.Visible());
                      EXPECT_EQ(f.Result(), 0);
                      EXPECT_THROW(f["ok"].Click(), Failure);
                      EXPECT_TRUE(f.Visible());
                    }}});
  dialog.ShowModal();
}

TEST(Form, DialogsOverDialogsGiveTheFocusBack) {
  Form main(nullptr, "main", "", {{Edit("first"), Edit("second")}});
  std::string log;
  main.OnOpen = [&] { log += "open "; };
  main.OnActivate = [&] { log += "active "; };
  main["first"].OnExit = [&] { log += "exit "; };
  main.Show();
  Form inner(&main, "inner", "", {{Button("ok", "好", kOk)}});
  Form outer(&main, "outer", "", {{Button("more", "更多", [&] { inner.ShowModal(); }), Button("ok", "好", kOk)}});
  Answers answers({{"outer",
                    [](Form& f) {
                      MouseClick(f["more"], {5, 5}), f["ok"].Click();
                    }},
                   {"inner", [](Form& f) { Press(f, kEnter); }}});
  EXPECT_EQ(outer.ShowModal(), kOk);
  EXPECT_EQ(log, "open active active ");  // the focus in it has not moved
  Press(main, kTab);
  EXPECT_TRUE(main["second"].Focused());
  EXPECT_EQ(log, "open active active exit ");
}

TEST(Form, ClosingInUseWaitsForTheLoopAndCancelsDialogs) {
  std::string log;
  auto* form = New<Form>(nullptr, "form", "", Rows{{Button("run", "執行"), Button("ask", "詢問")}});
  form->free_on_close = true;
  form->OnCloseQuery = [&] { return log += "query ", true; };
  form->OnClose = [&] { log += "close "; };
  const Handle id = form->Id();
  (*form)["run"].OnClick = [&] {
    const Busy busy((*form)["run"]);
    form->Close();
    for (int i = 0; i < 3; ++i) Application::ProcessMessages();
    log += form->Visible() ? "works " : "gone ";
  };
  form->Show();
  MouseClick((*form)["run"], {5, 5});
  Application::ProcessMessages();
  EXPECT_EQ(log, "query works close ");
  EXPECT_EQ(Find(id), nullptr);

  log.clear();
  const auto driver = std::exchange(ModalDriver, nullptr);  // a real loop
  auto* other = New<Form>(nullptr, "other");
  other->OnClose = [&] { log += "close "; };
  other->Show();
  Post(other->Id(), [&] {
    Form dialog(other, "dialog", "", {{Label("label", "?")}});
    dialog.OnCloseQuery = [] { return false; };
    log += std::to_string(dialog.ShowModal()) + " ";
  });
  Post(other->Id(), [&] { other->Close(); });
  Application::ProcessMessages();
  EXPECT_EQ(log, "2 close ");
  other->Free();
  ModalDriver = driver;
}

TEST(Form, KeysGoToTheFormThenToTheFocus) {
  Form form(nullptr, "form", "", {{Edit("edit")}});
  std::string log;
  form.OnKeyDown = [&](int& key, unsigned shift) {
    log += "F" + std::to_string(key) + (shift & kCtrl ? "c" : shift & kAlt ? "a" : shift & kShift ? "s" : "") + " ";
    if (key == 'B') key = kNoKey;
  };
  form["edit"].OnKeyDown = [&](int& key, unsigned) { log += "e" + std::to_string(key) + " "; };
  form.OnKeyPress = [&](char32_t& c) {
    if (c == 'x') c = 'y';
    if (c == '*') c = 0;
  };
  form.Show();
  Type(form, "abx*中");
  EXPECT_EQ(form["edit"].Text(), "ay中");
  EXPECT_EQ(log, "F65 e65 F66 F88 e88 ");
  log.clear();
  for (const auto& [key, shift] : {std::pair{int(kF10), 0u}, {int('S'), kAlt}, {int(kUp), kCtrl}, {int(kTab), kShift}})
    Press(form, key, shift);
  EXPECT_EQ(log, "F121 e121 F83a e83 F38c e38 F9s e9 ");
}

TEST(Form, AHeldKeyMovesAndTypesButGivesACommandOnce) {
  struct Window : Form {
    Window() : Form(nullptr, "form") {
      Build(
          {{Edit("edit", "123456"), Memo("memo")}, {list}, {Button("delete", "刪除", [this] { log += "pressed "; })}});
      list.SetItems({"a", "b", "c", "d", "e"}, 0);
      OnKeyDown = [this](int& key, unsigned) { log += std::to_string(key) + ' '; };
    }
    ListBox list{this, "list"};
    std::string log;
  };
  const struct {
    const char* focus;
    int key;
    const char *log, *text;
  } cases[] = {{"list", kDelete, "46 ", "a"},
               {"list", 'Z', "90 ", "a"},
               {"list", kDown, "40 40 40 40 ", "e"},
               {"delete", kEnter, "13 pressed ", "刪除"},
               {"delete", kSpace, "32 pressed ", "刪除"},
               {"edit", kBackspace, "8 ", "12"},  // the form may have a command on it
               {"edit", '7', "55 ", "1234567777"},
               {"memo", kEnter, "13 ", "\n\n\n\n"}};
  for (const auto& c : cases) {
    Window window;
    window.Show();
    window[c.focus].SetFocus();
    Hold(window, c.key, 3);
    EXPECT_EQ(window.log, c.log) << c.focus << c.key;
    EXPECT_EQ(window[c.focus].Text(), c.text) << c.focus << c.key;
  }
}

TEST(Form, ASecondClickMeansWhatTheFirstOneMet) {
  Form window(nullptr, "window"), dialog(&window, "dialog");
  DrawingControl under(&window), over(&dialog);
  int clicks = 0, presses = 0;
  bool asks = false;
  for (Form* const form : {&window, &dialog}) form->SetBounds(Rect::Box(200, 200, 300, 200));
  for (DrawingControl* const pane : {&under, &over}) {
    pane->SetFill(true);
    pane->OnMouseDown = [&](const Mouse&) { ++presses; };
  }
  under.OnClick = [&] {
    ++clicks;
    if (asks) dialog.ShowModal();
  };
  const Answers answers({{"dialog", [&](Form&) {
                            MouseClickAgain(dialog);
                            EXPECT_EQ(presses, 3);
                            MouseClick(over, {150, 100});
                            dialog.SetResult(kOk);
                          }}});
  window.Show();
  MouseDblClick(under, {150, 100});
  EXPECT_EQ(presses, 2);
  asks = true;
  MouseClick(under, {150, 100});
  EXPECT_EQ(presses, 4);
  MouseClickAgain(window);
  EXPECT_EQ(presses, 4);
  EXPECT_EQ(clicks, 2);
}

TEST(Form, KeysTypedWhileADialogOpensAreItsOwn) {
  const auto driver = std::exchange(ModalDriver, nullptr);
  Form window(nullptr, "window", "", {{Edit("edit")}});
  Form picker(&window, "picker", "", {{Edit("code")}});
  const Timer closer(nullptr, 20, [&] {
    if (picker["code"].Text().size() == 2) picker.SetResult(kOk);
  });
  const Timer patience(nullptr, 10'000, [&] { picker.SetResult(kCancel); });
  window.OnKeyDown = [&](int& key, unsigned) {
    if (std::exchange(key, kNoKey) != kF2) return;
    Post(window.Id(), [&] { Type(window, "02"); });  // they reach the window before the dialog is there
    picker.ShowModal();
  };
  window.Show();
  Press(window, kF2);
  EXPECT_EQ(picker["code"].Text(), "02");
  EXPECT_EQ(window["edit"].Text(), "");
  ModalDriver = driver;
}

TEST(Form, TabGoesThroughTheTable) {
  Form form(nullptr, "form");
  ListBox list(&form, "list");  // older than what stands before it
  form.Build({{Label("l1", "名"), Edit("a")},
              {RadioGroup("radio", "週期", {"日", "週"})},
              {Label("l2", "表"), list},
              {Label("l3", "值"), Edit("b")}});
  form.Show();
  for (const char* name : {"a", "radio", "list", "b", "a"}) {
    EXPECT_TRUE(form[name].Focused()) << name;
    Press(form, kTab);
  }
}

TEST(Form, ValuesOfSimpleControls) {
  Form form(nullptr, "form", "",
            {{Edit("edit"), UpDown("updown", "edit", 1, 9)},
             {CheckBox("check", "均線"), ComboBox("combo", {"日", "週"}), RadioGroup("radio", "週期", {"日", "週"})},
             {Toggle("t1", "一"), Toggle("t2", "二"), Tree("tree"), Calendar("calendar")},
             {Pages("pages", {Panel("p0", {{Label("on0", "0")}}), Panel("p1", {{Edit("on1")}})})}});
  form["tree"].SetItems({"a", "\tb", "\t\tc", "d"});
  int changes = 0;
  for (const char* name : {"edit", "updown", "check", "combo", "radio", "tree"})
    form[name].OnChange = [&] { ++changes; };
  const struct {
    const char* name;
    int value;
    const char* text;
    int changes;  // told of the program's change
  } cases[] = {{"updown", 7, nullptr, 1},
               {"check", 1, "均線", 0},
               {"combo", 1, "週", 0},
               {"combo", -1, "", 0},
               {"radio", 1, "週期", 0},
               {"tree", 2, "c", 0},
               {"calendar", 20240229, nullptr, 0},
               {"pages", 1, nullptr, 0}};
  for (const auto& c : cases) {
    changes = 0;
    form[c.name].SetValue(c.value);
    EXPECT_EQ(form[c.name].Value(), c.value) << c.name;
    if (c.text) {
      EXPECT_EQ(form[c.name].Text(), c.text) << c.name;
    }
    EXPECT_EQ(changes, c.changes) << c.name;
  }
  form.Show();
  EXPECT_EQ(form["edit"].Text(), "7");
  EXPECT_EQ(form["tree"].Items(), (std::vector<std::string>{"a", "\tb", "\t\tc", "d"}));
  changes = 0;
  MouseClick(form["check"], {8, 8});
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(form["check"].Value(), 0);
  form["tree"].SetText("d");
  changes = 0;
  MouseClick(form["tree"], {60, 8});
  EXPECT_EQ(form["tree"].Text() + std::to_string(changes), "a1");
  form["combo"].SetReadOnly(false);
  MouseClick(form["combo"], {10, 10});
  EXPECT_EQ(changes, 1);  // the caret has moved, nothing else
  form["t1"].Click();
  MouseClick(form["t2"], {5, 5});
  EXPECT_EQ(form["t1"].Value() * 10 + form["t2"].Value(), 1);
  MouseClick(form["t2"], {5, 5});
  EXPECT_EQ(form["t2"].Value(), 1);
  form["edit"].SetText("台積 電");
  form["edit"].OnDblClick = [&] { form["edit"].SelectAll(); };
  MouseDblClick(form["edit"], {10, 10});
  Type(form, "1");
  EXPECT_EQ(form["edit"].Text(), "1");
  form["edit"].SetText("台☃積");  // the snow man is no character of code page 950
  EXPECT_EQ(form["edit"].Text(), "台積");
  EXPECT_THROW(form["check"].Items(), std::logic_error);
  EXPECT_THROW(form["missing"], std::out_of_range);
}

TEST(Form, PastesWhatCanBeStored) {
  Form form(nullptr, "form", "", {{Memo("memo", "一二")}, {Edit("edit", "ab")}});
  form.Show();
  form["memo"].SetFocus();
  Press(form, 'V', kCtrl);  // nothing has been copied yet
  EXPECT_EQ(form["memo"].Text(), "一二");
  desktop.CopyText("台☃積");
  Press(form, kLeft);
  Press(form, 'V', kCtrl);
  Type(form, "電");  // where the text was put in
  EXPECT_EQ(form["memo"].Text(), "一台積電二");
  Type(form, "☃股");
  EXPECT_EQ(form["memo"].Text(), "一台積電股二");
  desktop.CopyText("台☃\r\n積");  // a line break would end the entry in a file
  form["edit"].SetFocus();
  Press(form, kHome);
  Press(form, kRight);
  Press(form, 'V', kCtrl);
  Type(form, "電");
  EXPECT_EQ(form["edit"].Text(), "a台積電b");
}

TEST(Form, CodesAreTypedWithoutTheInputMethod) {
  Form form(nullptr, "form", "", {{Edit("name"), Number("number"), CodeEdit("both")}});
  form.Show();
  for (const auto& [text, uses] : {std::pair{"", "101"}, {"2", "100"}, {"台", "101"}}) {
    std::string used;
    for (const char* name : {"name", "number", "both"}) {
      form[name].SetText(text);
      used += UsesInputMethod(form[name]) ? '1' : '0';
    }
    EXPECT_EQ(used, uses) << text;
  }
}

TEST(Form, RowsStandInColumnsAndHiddenControlsTakeNoRoom) {
  Form form(nullptr, "form", "",
            {{Label("l1", "名"), Edit("e1")},
             {Label("l2", "較長的名稱"), Edit("e2")},
             {CheckBox("check", "x")},
             {Button("ok", "確定", kOk), Button("cancel", "取消", kCancel)}});
  form.SetBorder(Border::Sizeable);
  form.Show();
  EXPECT_EQ(form["e1"].Bounds().left, form["e2"].Bounds().left);
  EXPECT_GE(form["e2"].Bounds().left, form["l2"].Bounds().right);
  const Rect buttons{form["ok"].Bounds().left, 0, form["cancel"].Bounds().right, 0};
  EXPECT_NEAR(buttons.left, form.ClientRect().right - buttons.right, 1);
  const int before = form["e2"].Bounds().Width(), height = form.ClientRect().bottom;
  form.SetClientSize(500, height);
  EXPECT_GT(form["e2"].Bounds().Width(), before + 100);
  form["l2"].SetVisible(false);
  form["e2"].SetVisible(false);
  form.Fit();
  EXPECT_LT(form.ClientRect().bottom, height - 20);
}

TEST(Form, ALongTextIsWrappedAndSeenWhole) {
  std::string text;
  for (int i = 0; i < 60; ++i) text += "鑿";
  Form form(nullptr, "form", "", {{Label("text", text)}, {Button("ok", "確定", kOk)}});
  form.Show();
  for (int fits = 0; fits < 2; ++fits, form.Fit()) {
    const Canvas seen = form["text"].Picture();
    int cut = 0;
    for (int y = 0; y < seen.Height(); ++y) cut += seen.Pixel(seen.Width() - 1, y) != seen.Pixel(0, 0);
    EXPECT_EQ(cut, 0);
    EXPECT_GT(seen.Height(), 2 * 16);
  }
}

TEST(Form, AMenuTakesItsRoomAboveTheRows) {
  static constexpr MenuRow kRows[] = {{0, "檔案"}, {1, "存檔", 1}, {0, "關閉", 2}};
  Form form(nullptr, "form", "", {{Edit("edit")}});
  MenuItem menu(kRows, [&](MenuItem& item) { form.SetMenu(item.tag == 2 ? nullptr : &menu); });
  form.Show();
  const Rect rows = form.ClientRect();
  form.SetMenu(&menu);
  const int bar = form.ToScreen({0, 0}).y - form.Bounds().top;
  EXPECT_GT(bar, 10);
  form.Fit();
  EXPECT_EQ(form.ClientRect(), rows);
  menu.items[1]->Click();
  EXPECT_EQ(form.ToScreen({0, 0}).y, form.Bounds().top);
}

TEST(Form, AModalRunEndsWhenItsFormOrItsOwnerGoes) {
  const auto driver = std::exchange(ModalDriver, nullptr);  // real loops
  const struct {
    const char* what;
    std::function<void(Component& screen, Form& dialog)> act;
  } cases[] = {
      {"the dialog is released", [](Component&, Form& dialog) { dialog.Release(); }},
      {"the dialog is freed", [](Component&, Form& dialog) { dialog.Free(); }},
      {"its owner is released", [](Component& screen, Form&) { screen.Release(); }},
      {"its owner is freed", [](Component& screen, Form&) { screen.Free(); }},
      {"under a question of its own",
       [](Component& screen, Form& dialog) {
         Form question(&dialog, "question", "", {{Label("label", "?")}});
         Post(screen.Id(), [&] { screen.Release(); });
         EXPECT_EQ(question.ShowModal(), kCancel);
         EXPECT_EQ(question.ShowModal(), kCancel);  // and none opens any more
         dialog.SetResult(kOk);
       }},
  };
  for (const auto& c : cases) {
    Form window(nullptr, "window");
    window.Show();
    auto* screen = New<Component>(&window);
    auto* dialog = New<Form>(screen, "dialog", "", Rows{{Button("ok", "確定", kOk)}});
    const Handle id = dialog->Id();
    Post(window.Id(), [&] { c.act(*screen, *dialog); });
    EXPECT_EQ(dialog->ShowModal(), kCancel) << c.what;
    Application::ProcessMessages();
    EXPECT_EQ(Find(id), nullptr) << c.what;
  }
  ModalDriver = driver;
}

TEST(Form, HandlersOfClosingMayAskAndWait) {
  const auto driver = std::exchange(ModalDriver, nullptr);
  Form other(nullptr, "other");
  std::string log;
  Form dialog(nullptr, "dialog", "", {{Button("ok", "確定", kOk, [&] {
                const Busy busy(other);
                Post(other.Id(), [] {});
                Application::ProcessMessages();
                log += "waited ";
              })}});
  dialog.OnCloseQuery = [&] {
    Form question(&dialog, "question", "", {{Button("yes", "是", kOk)}});
    Post(question.Id(), [&] { question["yes"].Click(); });
    log += "asked ";
    return question.ShowModal() == kOk;
  };
  Post(dialog.Id(), [&] { dialog["ok"].Click(); });
  EXPECT_EQ(dialog.ShowModal(), kOk);
  EXPECT_EQ(log, "waited asked ");
  ModalDriver = driver;
}

TEST(Form, NothingIsFreedUnderItsOwnHandler) {
  auto* form = New<Form>(nullptr, "form", "", Rows{{Edit("edit")}});
  auto* pane = New<DrawingControl>(form, "pane");
  pane->SetBounds({0, 0, 8, 8});
  const Handle form_id = form->Id(), pane_id = pane->Id();
  pane->OnMouseDown = [&](const Mouse&) {
    pane->Free();
    EXPECT_TRUE(Find(pane_id));
  };
  (*form)["edit"].OnChange = [&] {
    form->Free();
    EXPECT_TRUE(Find(form_id));
  };
  form->Show();
  MousePress(*pane, {2, 2});
  MouseRelease(*form, {2, 2});
  EXPECT_FALSE(Find(pane_id));
  Type(*form, "a");
  Application::ProcessMessages();
  EXPECT_FALSE(Find(form_id));
}

TEST(Form, ALeadingRadioGroupHasTheFirstFocus) {
  Form form(nullptr, "form", "", {{RadioGroup("radio", "週期", {"日", "週"})}, {Edit("edit")}});
  form["radio"].SetValue(1);
  form.Show();
  EXPECT_TRUE(form["radio"].Focused());
  Press(form, kUp);
  EXPECT_EQ(form["radio"].Value(), 0);
}

TEST(Form, EnterConfirmsThoughAnotherButtonComesFirst) {
  Form form(nullptr, "form", "", {{Button("choose", "選擇")}, {Button("ok", "確定", kOk)}});
  const Answers answers({{"form", [](Form& shown) { Press(shown, kEnter); }}});
  EXPECT_EQ(form.ShowModal(), kOk);
}

TEST(Form, GrowsWithALabelWhileItIsOpen) {
  Form form(nullptr, "form", "", {{Button("choose", "群組"), Label("name", "自選")}});
  form.Show();
  form["name"].SetText("名稱很長很長很長很長很長很長的群組");
  EXPECT_LE(form["name"].Bounds().right, form.ClientRect().right);
}

TEST(Form, ItsPopUpOpensOverItsPanes) {
  Form form(nullptr, "form");
  DrawingControl layout(&form), pane(&layout);
  form.Build({{layout}});
  pane.SetFill(true);
  MenuItem menu("");
  int opened = 0;
  menu.OnClick = [&] { ++opened; };
  form.SetPopup(&menu);
  form.Show();
  MouseClick(pane, {5, 5}, kRightButton);
  EXPECT_EQ(opened, 1);
}

}  // namespace
