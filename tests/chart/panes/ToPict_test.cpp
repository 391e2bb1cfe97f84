#include "chart/panes/ToPict.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "chart/PaneForm.h"
#include "toolkit/testing/Testing.h"

namespace {

constexpr ui::Color kInvertedFuchsia = ui::kFuchsia;  // on black

struct Square : ToGraph {  // inverts its box
  Square(TolGraph& list, const ui::Rect& r) : ToGraph(list), box(r) {}
  void Paint() override {
    ++paints;
    Canvas.pen = {Color(), 1, ui::PenStyle::Solid, ui::Mode::Xor};
    Canvas.brush = {Color()};
    Canvas.Rectangle(box);
  }
  bool HitTest(int x, int y) const override { return box.Contains({x, y}); }
  ui::Rect box;
  int paints = 0;
};

class ToPictTest : public testing::Test, protected PaneForm {
 protected:
  std::string log;
  void Listen(PaneEvent::Kind kind, const std::string& name) {
    pane.events[kind] = [this, name](PaneEvent& e) {
      log += name;
      if (e.Item >= 0) log += std::to_string(e.Item);
      log += ' ';
    };
  }
};

TEST_F(ToPictTest, PaintsInStagesWithTheCrossHairAway) {
  pane.VertLine.Init(ui::kFuchsia, true, 50);
  Listen(PaneEvent::OnBeforePaint, "before");
  Listen(PaneEvent::OnBackground, "background");
  Listen(PaneEvent::OnAfterDraw, "drawn");
  Listen(PaneEvent::OnAfterPaint, "after");
  pane.events[PaneEvent::OnDrawContent] = [this](PaneEvent&) {
    log += "draw ";
    EXPECT_FALSE(pane.VertLine.Visible());
    pane.SetCrossX(0.2);  // where the line comes back
    pane.canvas.SetPixel(60, 9, ui::kYellow);
    ui::Application::ProcessMessages();
  };
  pane.Repaint();
  EXPECT_EQ(log, "before background draw drawn after ");
  EXPECT_EQ(pane.canvas.Pixel(60, 8), kInvertedFuchsia);
  EXPECT_EQ(pane.canvas.Pixel(60, 9), ui::kFuchsia ^ ui::kYellow);
  EXPECT_EQ(pane.canvas.Pixel(50, 9), ui::kBlack);

  pane.SetCrossX(0.4);
  EXPECT_EQ(pane.canvas.Pixel(60, 9), ui::kYellow) << "a moved line leaves what was there";
  EXPECT_EQ(pane.canvas.Pixel(120, 9), kInvertedFuchsia);
  EXPECT_EQ(log, "before background draw drawn after ") << "and repaints nothing";
}

TEST_F(ToPictTest, AStageThatFailsLeavesTheCrossHair) {
  pane.VertLine.Init(ui::kFuchsia, true, 50);
  pane.events[PaneEvent::OnAfterDraw] = [](PaneEvent&) { throw std::runtime_error("stage"); };
  std::string told;
  const auto before = std::exchange(ui::Application::OnException,
                                    [&](ui::Component*, const std::exception& error) { told = error.what(); });
  pane.Repaint();
  ui::Application::OnException = before;
  EXPECT_EQ(told, "stage");
  EXPECT_FALSE(pane.Painting());
  EXPECT_EQ(pane.canvas.Pixel(50, 9), kInvertedFuchsia);
}

TEST_F(ToPictTest, AFrameThatChangesLeavesNothingBehind) {
  pane.Border.SetBorder(ui::kGreen, TQDBorder::Double, true);
  pane.Repaint();
  const auto look = [this] {
    ui::Application::ProcessMessages();
    return std::pair(pane.canvas.Pixel(0, 50), pane.canvas.Pixel(1, 50));
  };
  pane.Border.SetColor(ui::kYellow);
  EXPECT_EQ(look(), std::pair(ui::kYellow, ui::kYellow));
  pane.Border.SetStyle(TQDBorder::Single);
  EXPECT_EQ(look(), std::pair(ui::kYellow, ui::kBlack));
  pane.Border.SetVisible(false);
  EXPECT_EQ(look(), std::pair(ui::kBlack, ui::kBlack));
  pane.Border.SetVisible(true);
  EXPECT_EQ(look(), std::pair(ui::kYellow, ui::kBlack));
}

TEST_F(ToPictTest, FontsAndTextBoxes) {
  pane.Grid.SetSize(10, 10);  // cells of 30 x 20
  const struct {
    float factor;
    int height;
  } heights[] = {{1, 20}, {-2, 18}, {0.5f, 10}, {-20, 11}, {0.01f, 1}};
  for (const auto& c : heights) {
    pane.SetCanvasFontHeight(c.factor);
    EXPECT_EQ(pane.canvas.font.height, c.height) << c.factor;
  }
  const struct {
    int h_align;
    ui::Rect box;
  } boxes[] = {{0, {16, 11, 108, 29}}, {1, {12, 11, 104, 29}}, {2, {14, 11, 106, 29}}};
  for (const auto& c : boxes) {
    TrTextRectInfo info = pane.MakePaneTextRectInfo({10, 10, 110, 30}, "12", ui::kWhite);
    info.F_bHAlign = static_cast<std::uint8_t>(c.h_align);
    pane.FitTextRect(4, info);
    EXPECT_EQ(info.F_rRect, c.box) << c.h_align;
  }
}

TEST_F(ToPictTest, TheMouseOverATable) {
  pane.Grid.SetSize(1, 10);
  pane.Tabular.SetColumns({1}, 1, false, 7);
  Listen(PaneEvent::OnCellMouseDown, "down");
  Listen(PaneEvent::OnCellMouseUp, "up");
  Listen(PaneEvent::OnMouseDown, "pane");
  const struct {
    const char* what;
    int items, y;
    unsigned button;
    const char* log;
  } cases[] = {
      {"an item", 7, 50, ui::kLeftButton, "down2 pane up2 "},
      {"behind the last item", 7, 170, ui::kRightButton, "down6 pane up6 "},
      {"the middle button", 7, 50, ui::kMiddleButton, "pane up2 "},
      {"an empty table", 0, 50, ui::kLeftButton, "pane "},
  };
  for (const auto& c : cases) {
    log.clear();
    pane.Tabular.SetItemCountQuiet(c.items);
    ui::MousePress(pane, {100, c.y}, c.button);
    ui::MouseRelease(pane, {100, c.y}, c.button);
    EXPECT_EQ(log, c.log) << c.what;
  }
}

TEST_F(ToPictTest, TheMouseOverDrawingObjects) {
  auto& square = pane.Graphs.CreateNamed<Square>("", ui::Rect{10, 10, 50, 50});
  Listen(PaneEvent::OnGraphMouseDown, "graph");
  Listen(PaneEvent::OnMouseDown, "down");
  Listen(PaneEvent::OnClick, "click");
  Listen(PaneEvent::OnGraphDblClick, "graphdouble");
  Listen(PaneEvent::OnDblClick, "double");
  pane.SetSelectedGraph(&square);
  ui::MouseClick(pane, {20, 20});
  EXPECT_EQ(log, "graph down ") << "the click is used";
  EXPECT_EQ(pane.SelectedGraph(), nullptr);
  EXPECT_FALSE(square.Selected());

  log.clear();
  ui::MouseClick(pane, {200, 100});
  EXPECT_EQ(log, "down click ");

  pane.events[PaneEvent::OnGraphHit] = [this](PaneEvent& e) { pane.Graphs.RemoveGraph(e.Graph); };
  log.clear();
  ui::MousePress(pane, {20, 20});
  EXPECT_EQ(log, "down ") << "an object deleted on the way gets no event";
}

TEST_F(ToPictTest, APaneOfNoPixelsPaints) {
  pane.Border.SetBorder(ui::kGreen, TQDBorder::Double, true);
  pane.VertLine.Init(ui::kFuchsia, true, 0);
  pane.events[PaneEvent::OnDrawContent] = [this](PaneEvent&) {
    pane.Tabular.SetColumns({3, 5}, 2, false, 9);
    pane.Coord.FillRectWorld(ui::kRed, 1, 0, 0, 3e38, 3e38);
    pane.Coord.DrawLine(-3e38, 3e38, 3e38, -3e38);
    log += "painted ";
  };
  for (const ui::Rect& r : {ui::Rect{0, 0, 300, 1}, ui::Rect{0, 0, 1, 200}, ui::Rect{0, 0, 0, 0}}) {
    pane.SetBounds(r);
    pane.Repaint();
  }
  EXPECT_EQ(log, "painted painted painted ");
}

// ---- Drawing objects and their list

TEST_F(ToPictTest, ObjectsHaveNamesAndGoFromThePicture) {
  const auto add = [this](const char* name, int x) -> Square& {
    return pane.Graphs.CreateNamed<Square>(name, ui::Rect::Box(x, 10, 10, 10));
  };
  add("", 10), add("", 30), add("", 50);
  EXPECT_EQ(pane.Graphs.IndexOf("2"), 2);
  pane.Repaint();
  EXPECT_EQ(pane.canvas.Pixel(35, 15), ui::kTeal);
  pane.SetSelectedGraph(pane.Graphs.GraphAt(1));

  pane.Graphs.Delete(1);
  EXPECT_EQ(pane.canvas.Pixel(35, 15), ui::kBlack) << "erased without a repaint";
  EXPECT_EQ(pane.SelectedGraph(), nullptr);
  EXPECT_EQ(add("", 70).Name, "1") << "the name is free again";

  const Square& other = add("2", 90);
  EXPECT_EQ(pane.Graphs.Count(), 3);
  EXPECT_EQ(pane.Graphs.GraphAt(2), &other);
  EXPECT_EQ(pane.canvas.Pixel(55, 15), ui::kBlack) << "replaced";
  EXPECT_EQ(pane.Graphs.Current(), &other);
  for (int i = 3; i < 12; ++i) add("", 200);
  EXPECT_EQ(pane.Graphs.ByAge().back()->Name, "11") << "drawn last, though names put 9 at the end";
  EXPECT_EQ(pane.Graphs.ByAge().front()->Name, "0");
  pane.Graphs.Clear();
  EXPECT_EQ(pane.Graphs.Current(), nullptr);
  EXPECT_EQ(pane.Graphs.GraphAt(0), nullptr);
  EXPECT_EQ(pane.canvas.Pixel(15, 15), ui::kBlack);
}

TEST_F(ToPictTest, AnObjectThatChangesWhileThePanePaintsIsDrawnOnce) {
  auto& square = pane.Graphs.CreateNamed<Square>("a", ui::Rect{10, 10, 50, 50});
  pane.events[PaneEvent::OnDrawContent] = [&](PaneEvent&) { square.SetColor(ui::kRed); };
  pane.Repaint();
  EXPECT_EQ(pane.canvas.Pixel(20, 20), ui::kRed);
  square.paints = 0;
  pane.Graphs.SetVisible(false);
  EXPECT_EQ(square.paints, 1) << "once, which erases it";
  EXPECT_EQ(pane.canvas.Pixel(20, 20), ui::kBlack);
  square.SetColor(ui::kLime);
  EXPECT_EQ(square.paints, 1);
}

// ---- Coordinates

TEST_F(ToPictTest, TheWorldOfAPane) {
  Listen(PaneEvent::OnCoordChanged, "world");
  EXPECT_TRUE(pane.Coord.SetWorldRect(10, 5, 0, 20));
  EXPECT_EQ(pane.Coord.XMin(), 0);
  EXPECT_EQ(pane.Coord.YMax(), 20);
  EXPECT_FALSE(pane.Coord.SetWorldRect(0, 20, 10, 5)) << "the same";
  EXPECT_FALSE(pane.Coord.SetWorldRect(0, kNoValue, 10, 5));
  EXPECT_EQ(log, "world ");

  pane.canvas.pen = {ui::kYellow};
  pane.Coord.DrawDot(0, 5, 12.5);
  EXPECT_EQ(pane.canvas.Pixel(150, 100), ui::kYellow);
  EXPECT_EQ(pane.canvas.Pixel(151, 100), ui::kBlack);
  pane.Coord.FillRectWorld(ui::kRed, 1, 1, 10, 2, 15);
  EXPECT_EQ(pane.canvas.Pixel(45, 100), ui::kRed);
  pane.Coord.FillRectWorld(ui::kLime, 1, 1, 10, 2, 10);  // no height: a line
  EXPECT_EQ(pane.canvas.Pixel(45, pane.Coord.YToPixel(10)), ui::kLime);
}

}  // namespace
