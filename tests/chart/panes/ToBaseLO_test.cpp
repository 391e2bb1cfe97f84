#include "chart/panes/ToBaseLO.h"

#include <gtest/gtest.h>

#include "chart/panes/ToBaseLEH.h"
#include "toolkit/Application.h"
#include "toolkit/Form.h"
#include "toolkit/testing/Testing.h"

namespace {

struct Layout : ToBaseLO {
  using ToBaseLO::ToBaseLO;
  int panes = 4;
  int GetPaneCount() const override { return panes; }
  int GetLayoutCount() const override { return 3; }
};

struct Screen : ToBaseLEH {  // a table in pane 1 under its header in pane 0
  using ToBaseLEH::ToBaseLEH;
  std::string log;
  void DrawPane0(ToPict&) override { log += "draw0 "; }
  void DrawPane1(ToPict& pane) override { pane.Tabular.SetColumns({3, 5, 2}, 1, false, 5); }
  void DrawPane2(ToPict&) override { throw std::runtime_error("no data"); }
  void DrawPaneN(ToPict& pane) override { log += "draw" + std::to_string(pane.tag) + ' '; }
  void CellTextPane1(const TrCellTextEvent& e, TrTextRectInfo& info) override {
    info.F_sText = "OwnerDraw";
    log += std::to_string(e.Item) + '/' + std::to_string(e.Column) + ' ';
  }
  void CellTextPane10(const TrCellTextEvent&, TrTextRectInfo&) override { log += "text10 "; }
  void CellTextPaneN(const TrCellTextEvent& e, TrTextRectInfo&) override {
    log += "text" + std::to_string(e.Pane.tag) + ' ';
  }
  void DoCellMouseDown(PaneEvent& e) override {
    log += "pane" + std::to_string(e.PaneIndex) + " item" + std::to_string(e.Item) + ' ';
  }
  ToPict* GetMainPane() override;
  TGxCIS::Set GetLinkColumns() override { return TGxCIS::SetFromTo(1, 2); }
  std::string GetPaneSettingsText(int pane) override {
    return "a" + std::to_string(++asked) + ",b" + std::to_string(pane);
  }
  std::string GetLayoutSettingsText() override { return std::to_string(++asked); }
  int asked = 0;
};
ToPict* Screen::GetMainPane() { return Layout.GetPane(1); }

class ToBaseLOTest : public testing::Test {
 protected:
  ToBaseLOTest() {
    form.SetClientSize(400, 250);
    form.Show();
    auto made = std::make_unique<Screen>(&form, layout);
    screen = made.get();
    layout.BindLEH(std::move(made));
    layout.SetBounds({0, 0, 400, 250});
    layout.SetGridAndBorder(40, 25, ui::kGreen, TQDBorder::Single, false);
  }
  void Place(int count) {
    layout.panes = count;
    TarDIMRC table{{0, 0, 40, 2, 40, 2}, {0, 2, 40, 20, 10, 10}, {0, 22, 40, 3, 1, 1}};
    table.resize(static_cast<std::size_t>(count), {12.5f, 10, 15, 4, 15, 3});
    layout.ApplyPaneRects(table, count, false, false, ui::kGreen);
    ui::Application::ProcessMessages();
  }
  ui::Form form{nullptr, "form"};
  Layout layout{&form, "layout"};
  Screen* screen;
};

TEST_F(ToBaseLOTest, PanesStandInTheCellsOfTheLayout) {
  Place(4);
  EXPECT_EQ(layout.GetPane(0)->Bounds(), (ui::Rect{1, 1, 400, 21}));
  EXPECT_EQ(layout.GetPane(1)->Bounds().top, 21) << "no gap";
  EXPECT_EQ(layout.GetPane(3)->Bounds(), (ui::Rect{126, 101, 276, 141}));
  EXPECT_EQ(layout.GetPane(3)->Grid.Cols(), 15);
  EXPECT_EQ(layout.GetPane(3)->Grid.Rows(), 3);
  EXPECT_EQ(layout.GetPane(4), nullptr);
}

TEST_F(ToBaseLOTest, EventsReachTheHookOfTheirPane) {
  Place(60);
  screen->log.clear();
  layout.GetPane(0)->Repaint();
  layout.GetPane(2)->Repaint();  // fails, and is only logged
  layout.GetPane(57)->Repaint();
  for (const int pane : {10, 57}) {
    TrTextRectInfo info;
    PaneEvent event{{*layout.GetPane(pane), 0, 0, 0, 0}, PaneEvent::OnCellText};
    event.Info = &info;
    layout.GetPane(pane)->Fire(event);
  }
  EXPECT_EQ(screen->log, "draw0 draw57 text10 text57 ");
  layout.GetPane(1)->Repaint();
  layout.GetPane(3)->SetVisible(false);  // the last ones stand on pane 1
  for (int i = 4; i < 60; ++i) layout.GetPane(i)->SetVisible(false);
  screen->log.clear();
  ui::MousePress(*layout.GetPane(1), {100, 50});
  EXPECT_EQ(screen->log, "pane1 item2 ");
}

TEST_F(ToBaseLOTest, OnlyWhatTheHotItemLeavesAndEntersIsPaintedAgain) {
  Place(2);
  layout.GetPane(1)->Repaint();
  screen->log.clear();
  screen->SetHotItem(1);
  screen->SetHotItem(2);
  EXPECT_EQ(screen->log, "0/1 0/1 0/2 ");
  EXPECT_EQ(screen->GetColumnState(2), 0);
  EXPECT_EQ(screen->GetColumnState(1), 2);
  EXPECT_EQ(screen->GetColumnState(0), -1) << "no link column";
  screen->log.clear();
  screen->MarkRows = true;
  screen->SetHotItem(-1);
  EXPECT_EQ(screen->log, "2/0 2/1 2/2 ");
}

TEST_F(ToBaseLOTest, IndexesWrapAndSurplusPanesGo) {
  Place(4);
  layout.SetActivePane(-1);
  EXPECT_EQ(layout.ActivePane(), 3);
  layout.SetActivePane(-7);
  EXPECT_EQ(layout.ActivePane(), 1);
  layout.SetBorderColor(ui::kNavy);
  layout.SetActivePane(2);
  EXPECT_EQ(layout.GetPane(1)->Border.Color(), ui::kNavy) << "like its neighbours";
  Place(80);
  const ui::Handle last = layout.GetPane(79)->Id();
  layout.panes = 2;
  layout.SetLayoutIndex(-7);
  EXPECT_EQ(layout.GetLayoutIndex(), 2);
  ui::Application::ProcessMessages();
  EXPECT_EQ(ui::Find(last), nullptr);
  EXPECT_NE(layout.ExistingPane(1), nullptr);
}

TEST_F(ToBaseLOTest, SettingsOfPanesAreReadAgainThoseOfTheLayoutOnce) {
  EXPECT_EQ((*screen->GetPaneSettings(5))[0], "a1");
  EXPECT_EQ((*screen->GetPaneSettings(5))[0], "a2");
  EXPECT_EQ((*screen->GetPaneSettings(5))[1], "b5");
  EXPECT_EQ(screen->GetPaneSettings(-1), nullptr);
  EXPECT_EQ(screen->GetLayoutSettings()[0], "4");
  EXPECT_EQ(screen->GetLayoutSettings()[0], "4");
}

}  // namespace
