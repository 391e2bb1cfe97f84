#include "toolkit/DrawingControl.h"

#include <gtest/gtest.h>

#include "support/Answers.h"
#include "toolkit/Application.h"
#include "toolkit/testing/Testing.h"

namespace {
using namespace ui;

struct Pane : DrawingControl {
  using DrawingControl::DrawingControl;
  std::function<void(Pane&)> draw;
  int paints = 0;

 protected:
  void Paint() override {
    ++paints;
    canvas.brush = {kNavy};
    canvas.FillRect(ClientRect());
    if (draw) draw(*this);
  }
};

class DrawingControlTest : public testing::Test {
 protected:
  DrawingControlTest() {
    form.SetClientSize(300, 200);
    form.Show();
    pane.SetBounds({10, 10, 210, 110});
    Application::ProcessMessages();
    pane.paints = 0;
  }
  Form form{nullptr, "form"};
  Pane pane{&form, "pane"};
};

TEST_F(DrawingControlTest, PaintingIsAStepOfItsOwn) {
  const struct {
    const char* what;
    std::function<void(Pane&)> draw;
    int paints;
  } cases[] = {
      {"many calls make one paint", nullptr, 1},
      {"a paint that pumps is not entered again", [](Pane& p) { p.Invalidate(), Application::ProcessMessages(); }, 2},
      {"a paint that repaints is painted once more", [](Pane& p) { p.Repaint(); }, 2},
      {"a paint that opens a dialog",
       [](Pane& p) {
         Answers answers({{"notice", [](Form& f) { f["btnOK"].Click(); }}});
         Form(&p, "notice", "", {{Button("btnOK", "確定", kOk)}}).ShowModal();
       },
       1},
  };
  for (const auto& c : cases) {
    pane.paints = 0;
    pane.draw = [&](Pane& p) {
      if (c.draw && p.paints == 1) c.draw(p);
    };
    for (int i = 0; i < 5; ++i) pane.Invalidate();
    EXPECT_EQ(pane.paints, 0) << c.what;
    Application::ProcessMessages();
    EXPECT_EQ(pane.paints, c.paints) << c.what;
  }
}

TEST_F(DrawingControlTest, WhatIsDrawnAtAnyTimeComesToTheWindow) {
  pane.canvas.SetPixel(3, 4, kYellow);
  Application::ProcessMessages();
  EXPECT_EQ(pane.paints, 0);
  const Canvas window = form.Picture();
  EXPECT_EQ(window.Pixel(13, 14), kYellow);
  EXPECT_EQ(window.Pixel(14, 14), kNavy);
}

TEST_F(DrawingControlTest, AHiddenOnePaintsWhenItIsSeenAgain) {
  pane.SetVisible(false);
  pane.Invalidate();
  Application::ProcessMessages();
  form.Repaint();
  EXPECT_EQ(pane.paints, 0);
  pane.SetVisible(true);
  Application::ProcessMessages();
  EXPECT_EQ(pane.paints, 1);
}

TEST_F(DrawingControlTest, TheCanvasFollowsTheControlAndKeepsItsContent) {
  pane.canvas.SetPixel(3, 4, kYellow);
  pane.SetVisible(false);  // at once, also while nobody sees it
  pane.SetBounds({0, 0, 250, 150});
  EXPECT_EQ(pane.canvas.Width(), 250);
  EXPECT_EQ(pane.canvas.Height(), 150);
  EXPECT_EQ(pane.canvas.Pixel(3, 4), kYellow);
  pane.SetFill(true);
  form.SetClientSize(320, 240);
  EXPECT_EQ(pane.Bounds(), (Rect{0, 0, 320, 240}));
}

TEST_F(DrawingControlTest, MouseEventsComeInTheirOrder) {
  std::string log;
  pane.OnMouseDown = [&](const Mouse& m) { log += m.shift & kDouble ? "down2 " : "down "; };
  pane.OnMouseUp = [&](const Mouse&) { log += "up "; };
  pane.OnMouseMove = [&](const Mouse& m) { log += "move" + std::to_string(m.x) + " "; };
  pane.OnClick = [&] { log += "click "; };
  pane.OnDblClick = [&] { log += "double "; };
  form.OnMouseDown = [&](const Mouse& m) { log += "form" + std::to_string(m.x) + " "; };
  const auto expect = [&](const char* what, const char* events) {
    EXPECT_EQ(log, events) << what;
    log.clear();
  };
  MouseClick(pane, {5, 5});
  expect("a click, after the way to it", "move5 down click up ");
  MouseDblClick(pane, {5, 5});
  expect("a double click", "down click up double down2 up ");
  MousePress(pane, {5, 5});
  MouseDrag(pane, {-7, 5});
  MouseRelease(pane, {-7, 5});
  expect("the mouse is kept until the button is up", "down move-7 up ");
  pane.SetEnabled(false);
  MouseClick(pane, {5, 5});
  expect("a disabled control leaves it to its parent", "form15 ");
}

}  // namespace
