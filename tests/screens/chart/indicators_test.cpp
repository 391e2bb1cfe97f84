#include "application/TolStkGrpMgr.h"
#include "chart/pane_arrangements.h"
#include "chart/renderers/draw_primitives.h"
#include "indicators/catalogue/TolIdxInfo.h"
#include "screens/chart/ChartTest.h"

namespace {

// Pictures of many panes, 24 to a sheet.
class Sheets {
 public:
  ~Sheets() { Save(); }
  void Add(int number, const ui::Canvas& picture) {
    if (!std::getenv("SAMPLES")) return;
    const ui::Rect cell = ui::Rect::Box(count_ % 4 * kWidth, count_ % 24 / 4 * kHeight, kWidth - 4, kHeight - 4);
    sheet_.Draw(cell, picture);
    sheet_.font = {"ARIAL", 18, ui::kWhite};
    sheet_.brush = {ui::kMaroon};
    sheet_.Text(ui::Rect::Box(cell.left + 330, cell.top, 40, 18), std::to_string(number));
    if (++count_ % 24 == 0) Save();
  }

 private:
  static constexpr int kWidth = 500, kHeight = 250;
  void Save() {
    if (count_ > 0)
      Files::Save(Format("%s/sheet%d.png", std::getenv("SAMPLES"), (count_ - 1) / 24), sheet_.Encode("PNG"));
    sheet_ = ui::Canvas(4 * kWidth, 6 * kHeight, ui::kGray);
  }
  ui::Canvas sheet_{4 * kWidth, 6 * kHeight, ui::kGray};
  int count_ = 0;
};

TEST(ChartIndicators, EveryBuiltInOneDrawsItsLines) {
  SampleMarket market(SampleMarket::kEvening);
  OpenChart chart(0);
  chart.main.SetClientSize(760, 400);
  chart.child.Record.F0108_ONOFF_F4 = false;
  chart.Screen().ChangeBroker(market.model.Brokers().front().id);
  Sheets sheets;
  std::string without_values;
  for (int i = 0; i < KOVA().IdxInfos().Count(); ++i) {
    const int indicator = KOVA().IdxInfos()[i].IDX;
    SCOPED_TRACE(indicator);
    const std::pair<std::string, int> tries[] = {{std::string(sample::kBlueChip), 0},
                                                 {std::string(kWeightIndexId), 0},
                                                 {std::string(sample::kBlueChip), 1},
                                                 {std::string(sample::kBlueChip), 3},
                                                 {market.model.Future().id, 0}};
    ChartPane& pane = chart.Pane();
    const auto has_values = [&](int item) { return std::ranges::any_of(pane.Slots()[item], HasValue); };
    std::string empty;
    for (const auto& [code, period] : tries) {
      chart.Screen().LoadStock(code);
      chart.ShowIndicator(0, indicator, period);
      if (pane.Refusal().empty()) break;
    }
    EXPECT_EQ(pane.Refusal(), "");
    for (int item = kFirstLine; item < LinesEnd(pane.Record); ++item)
      if (pane.Record.IdxItemIds[item] >= 0 && !has_values(item))
        empty += Format(" %d", int{pane.Record.IdxItemIds[item]});
    if (!empty.empty()) without_values += Format("%d:%s\n", indicator, empty);
    sheets.Add(indicator, chart.child.Picture());
  }
  EXPECT_EQ(without_values, "117: 61475\n118: 61476\n119: 61477\n703: 806915\n");
  EXPECT_EQ(market.Errors(), "");
}

TEST(ChartIndicators, EveryArrangementFillsItsPanes) {
  SampleMarket market(SampleMarket::kEvening);
  for (int arrangement = 0; arrangement < kArrangementCount; ++arrangement) {
    Files::Delete(LayoutList::OfChart(kChartScreen).FilePath({}));
    OpenChart chart(arrangement);
    ASSERT_EQ(chart.Layout().ChartCount(), TGxDRAW::GetModePaneCount(arrangement));
    for (const auto& pane : chart.Layout().Panes())
      EXPECT_GT(PixelsNotOf(pane->Chart.canvas, {ui::kBlack, ui::kGreen}), 300) << arrangement << ' ' << pane->Index;
    chart.Keep(Format("arrangement%d", arrangement));
  }
  EXPECT_EQ(market.Errors(), "");
}

}  // namespace
