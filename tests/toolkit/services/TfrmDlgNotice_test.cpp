#include "toolkit/services/TfrmDlgNotice.h"

#include <gtest/gtest.h>

#include "foundation/threads/Loop.h"
#include "foundation/time/Clock.h"
#include "support/Answers.h"
#include "toolkit/Application.h"
#include "toolkit/Desktop.h"
#include "toolkit/Timer.h"
#include "toolkit/services/TGxSCR.h"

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

TEST(TGxSCR, PlacesInsideTheUsableScreen) {
  const ui::Desktop before = ui::desktop;
  ui::desktop.Screen = [] { return ui::Size{700, 642}; };
  ui::Form owner(nullptr, "owner"), form(nullptr, "form");
  owner.SetBounds(ui::Rect::Box(100, 50, 400, 300));
  form.SetBounds(ui::Rect::Box(0, 0, 300, 201));
  const struct {
    const char* what;
    const ui::Control* over;
    int left, top;
    ui::Point at;
  } cases[] = {
      {"as asked", nullptr, 10, 20, {10, 20}},
      {"beyond the right edge", nullptr, 2000, 20, {400, 20}},
      {"beyond the lower edge, above the task bar", nullptr, -5, 2000, {0, 399}},
      {"centred on the screen", nullptr, TGxSCR::kCentred, 0, {200, 199}},
      {"centred on the owner", &owner, 0, TGxSCR::kCentred, {150, 99}},
  };
  for (const auto& c : cases) {
    TGxSCR::PlaceControl(form, c.over, c.left, c.top);
    EXPECT_EQ(form.Bounds(), ui::Rect::Box(c.at.x, c.at.y, 300, 201)) << c.what;
  }
  ui::desktop = before;
}
