#include "toolkit/services/TfrmDlgNotice.h"

#include <gtest/gtest.h>

#include "foundation/threads/Loop.h"
#include "foundation/time/Clock.h"
#include "support/Answers.h"
#include "toolkit/Application.h"
#include "toolkit/Timer.h"
#include "toolkit/services/TGxSCR.h"
#include "toolkit/testing/Testing.h"

namespace {

class TfrmDlgNoticeTest : public testing::Test {
 protected:
  TfrmDlgNoticeTest() { Clock::Set(Clock::Join({2024, 3, 4, 9})); }
  ~TfrmDlgNoticeTest() override { Clock::UseSystem(); }
};

}  // namespace

TEST_F(TfrmDlgNoticeTest, ATimedNoticeStaysItsTimeWhileTheProgramRuns) {
  int ticks = 0;
  const ui::Timer timer(nullptr, 100, [&] {
    ++ticks;
    EXPECT_TRUE(IsNoticeShown());
    ShowTimedNotice("another", 1000);  // not shown, and no wait
  });
  const auto start = Clock::Ticks();
  ShowTimedNotice("刪除中\r\n請稍候", 1050);
  EXPECT_EQ(Clock::Ticks() - start, 1050);
  EXPECT_EQ(ticks, 10);
  EXPECT_FALSE(IsNoticeShown());
}

TEST_F(TfrmDlgNoticeTest, NothingRunsUnderTheCallerWhileANoticeComesUp) {
  bool ran = false;
  Loop::Post([&] { ran = true; });
  ShowTimedNotice("計算中...", 0);
  EXPECT_FALSE(ran);
  CloseNotice();
  ui::Application::ProcessMessages();
  EXPECT_TRUE(ran);
}

// Each of these once freed it twice.
TEST_F(TfrmDlgNoticeTest, WhatEndsANoticeEarlyEndsTheWait) {
  const struct {
    const char* what;
    std::function<void(ui::Form& owner)> act;
  } cases[] = {
      {"closed, and the next one opened",
       [](ui::Form&) {
         CloseNotice();
         ShowTimedNotice("next", 0);
       }},
      {"its owner is gone", [](ui::Form& owner) { owner.Free(); }},
      {"its owner closes", [](ui::Form& owner) { owner.Close(); }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    auto* const owner = ui::New<ui::Form>(nullptr, "owner");
    owner->free_on_close = true;
    owner->Show();
    const ui::Handle id = owner->Id();
    ui::Timer timer(nullptr, 100);
    timer.OnTimer = [&] {
      timer.SetEnabled(false);
      c.act(*owner);
    };
    timer.SetEnabled(true);
    ShowTimedNotice("text", 1000, owner);
    const bool next = IsNoticeShown();
    EXPECT_EQ(next, std::string(c.what).starts_with("closed"));
    CloseNotice();
    EXPECT_FALSE(IsNoticeShown());
    if (auto* const still = ui::Find(id)) still->Release();
    ui::Application::ProcessMessages();
    EXPECT_EQ(ui::Find(id), nullptr);
  }
}

TEST_F(TfrmDlgNoticeTest, AModalNoticeIsAsHighAsItsTextAndButton) {
  const auto close = [](ui::Form& f) { f["bbCancel"].Click(); };
  Answers answers({{"TfrmDlgNotice",
                    [&](ui::Form& f) {
                      auto& notice = dynamic_cast<TfrmDlgNotice&>(f);
                      const int one = notice.MessageHeight();
                      EXPECT_EQ(f.ClientRect().Height(), one + 2 * f["bbCancel"].Bounds().Height());
                      notice.SetMessage("a\r\nb");
                      EXPECT_EQ(notice.MessageHeight(), one * 3 / 2);
                      close(f);
                    }},
                   {"TfrmDlgNotice", [](ui::Form&) { CloseNotice(); }}});
  EXPECT_TRUE(ShowModalNotice(nullptr, "找不到個人設定備份...", ui::kYellow));
  EXPECT_TRUE(ShowModalNotice(nullptr, "again"));
  EXPECT_FALSE(IsNoticeShown());
}

TEST(TGxSCR, DialogsStandWholeOnTheProgramsMonitor) {
  const ui::Rect first = ui::Rect::Box(0, 0, 800, 800), second = ui::Rect::Box(-1000, -300, 1000, 700);
  if (!ui::SetScreens({first, second})) GTEST_SKIP() << "real screens";
  constexpr int kAny = TGxSCR::kCentred;
  const struct {
    const char* what;
    ui::Rect owner;  // empty: none is seen yet
    int left, top;
    ui::Point at;
  } cases[] = {
      {"where it is asked for", first, 10, 50, {10, 50}},
      {"not beyond an edge", first, 2000, 2000, {498, 594}},
      {"nor on the other monitor", first, -500, 50, {2, 50}},
      {"before there is a window", {}, kAny, kAny, {250, 279}},
      {"centred on a window of the second", ui::Rect::Box(-900, -200, 500, 400), kAny, kAny, {-800, -100}},
      {"near its edge", ui::Rect::Box(-200, 100, 250, 300), kAny, kAny, {-302, 150}},
      {"over one that stands on both", ui::Rect::Box(-400, 0, 600, 300), kAny, kAny, {-302, 50}},
  };
  for (const auto& c : cases) {
    ui::Form owner(nullptr, "owner");
    owner.SetBorder(ui::Border::Sizeable);
    if (c.owner != ui::Rect{}) {
      owner.Show();
      owner.Control::SetBounds(c.owner);  // as the user moves it
    }
    ui::Form form(&owner, "form");
    form.SetClientSize(300, 200);
    TGxSCR::PlaceControl(form, c.owner == ui::Rect{} ? nullptr : &owner, c.left, c.top);
    EXPECT_EQ(form.Bounds(), ui::Rect::Box(c.at.x, c.at.y, 300, 200)) << c.what;
  }

  ui::Form left_there(nullptr, "left_there");
  left_there.SetBounds(ui::Rect::Box(-500, 0, 300, 200));
  left_there.Show();
  left_there.SetVisible(false);
  ui::SetScreens({first});
  left_there.Show();
  EXPECT_EQ(left_there.Bounds(), ui::Rect::Box(249, 299, 300, 200));
}
