#include "toolkit/Component.h"

#include <gtest/gtest.h>

#include <thread>

#include "foundation/threads/Loop.h"
#include "foundation/time/Clock.h"
#include "support/WaitUntil.h"
#include "toolkit/Application.h"
#include "toolkit/DrawingControl.h"
#include "toolkit/Form.h"
#include "toolkit/Timer.h"
#include "toolkit/testing/Testing.h"

namespace {
using namespace ui;

struct Node : Component {
  Node(Component* owner, std::string& log, std::string name) : Component(owner, name), log(log) {}
  ~Node() override { log += "~" + Name() + " "; }
  void Created() override { log += "+" + Name() + " "; }
  void BeforeFree() override { log += "-" + Name() + " "; }
  void Receive(const Message& m) override { log += Name() + std::to_string(m.number) + " "; }
  std::string& log;
};

TEST(Component, OwnersFreeWhatTheyOwnAndTellItWhileItIsWhole) {
  std::string log;
  auto* a = New<Node>(nullptr, log, "a");
  New<Node>(a, log, "b");
  auto* c = New<Node>(a, log, "c");
  New<Node>(c, log, "d");
  {
    const Node on_stack(a, log, "s");
    EXPECT_EQ(a->Owned().size(), 3u);
  }
  EXPECT_EQ(a->ClassName(), "Node");
  const Handle id = c->Id();
  a->Free();
  EXPECT_EQ(log, "+a +b +c +d ~s -a -b -c -d ~a ~c ~d ~b ");
  EXPECT_EQ(Find(id), nullptr);
}

TEST(Component, PostedMessagesKeepTheirOrderAndDieWithTheirReceiver) {
  std::string log;
  auto* a = New<Node>(nullptr, log, "a");
  auto* b = New<Node>(nullptr, log, "b");
  log.clear();
  std::thread([&] {
    for (unsigned i = 1; i <= 3; ++i) Post(a->Id(), Message{i});
    Post(b->Id(), Message{9});
  }).join();
  Post(a->Id(), [&] { log += "work "; });
  Send(a->Id(), Message{7});
  b->Free();
  Application::ProcessMessages();
  EXPECT_EQ(log, "a7 -b ~b a1 a2 a3 work ");
  a->Free();
}

TEST(Component, ReleasedInUseItLivesUntilItsEventHasReturned) {
  std::string log;
  Form form(nullptr, "form", "", {{Button("by event", "x"), Button("by timer", "x"), Label("label", "x")}});
  form.Show();
  const auto released = [&](const char* how, auto&& arrange) {
    auto* node = New<Node>(&form, log, how);
    log.clear();
    arrange(*node);
    EXPECT_EQ(log, std::string("alive -") + how + " ~" + how + " ") << how;
  };
  released("event", [&](Node& node) {  // of its own, and the handler pumps afterwards
    form["by event"].OnClick = [&] {
      node.Release();
      Application::ProcessMessages();
      log += "alive ";
    };
    MouseClick(form["by event"], {5, 5});
  });
  released("timer", [&](Node& node) {  // while an event waits
    Clock::Set(Clock::Join({2024, 5, 2, 9, 0}));
    Timer timer(&form, 1, [&] { node.Release(), timer.SetEnabled(false); });
    form["by timer"].OnClick = [&] {
      Loop::Wait(20);
      log += "alive ";
    };
    form["by timer"].Click();
    Application::ProcessMessages();
    Clock::UseSystem();
  });
  released("busy", [&](Node& node) {  // in a loop that says so, outside of events
    {
      const Busy busy(node);
      node.Release();
      Application::ProcessMessages();
      log += "alive ";
    }
    Application::ProcessMessages();
  });
}

TEST(Timer, ItNeverRunsInsideItselfAndOthersGoOn) {
  Clock::Set(Clock::Join({2024, 5, 2, 9, 0}));
  int slow = 0, inside = 0, fast = 0;
  bool running = false;
  Timer a(nullptr, 100), b(nullptr, 10, [&] { ++fast; });
  a.OnTimer = [&] {
    inside += running;
    running = true;
    ++slow;
    Loop::Wait(250);
    running = false;
  };
  EXPECT_FALSE(a.Enabled());  // it had no event
  a.SetEnabled(true);
  Clock::Advance(1000);
  Clock::UseSystem();
  EXPECT_EQ(inside, 0);
  EXPECT_GE(slow, 3);
  EXPECT_GE(fast, 95);
}

TEST(Timer, AModalLoopInsideAnEventKeepsTimersAndMessagesGoing) {
  const auto driver = std::exchange(ModalDriver, nullptr);
  Form dialog(nullptr, "dialog", "", {{Label("label", "x")}});
  int ticks = 0;
  Timer ticking(nullptr, 5, [&] {
    if (++ticks == 5) dialog.SetResult(7);
  });
  std::string order;
  Post(dialog.Id(), [&] {
    order += "open ";
    order += std::to_string(dialog.ShowModal()) + " closed ";
  });
  Post(dialog.Id(), [&] { order += "next "; });
  EXPECT_TRUE(WaitUntil([&] { return order.ends_with("closed "); }, Application::ProcessMessages));
  EXPECT_EQ(order, "open next 7 closed ");
  ModalDriver = driver;
}

}  // namespace
