// Draws what a chart consists of, for people to look at. What it looks like is not judged here, only that it was drawn.
#include <gtest/gtest.h>

#include <functional>
#include <initializer_list>

#include "chart/PaneForm.h"
#include "chart/SampleBars.h"
#include "chart/SamplePage.h"
#include "chart/renderers/TGxDRAW.h"
#include "foundation/TGxU.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/likeness/TGxLIKE.h"
#include "indicators/series/TGxCALC.h"

namespace {

constexpr TGxDRAW::ThreeColors kUpDown{ui::kRed, ui::kAqua, ui::kLime};
TGxDRAW::ThreeColors Plain(ui::Color color) { return {color, color, color}; }

// The world of a pane: the bars in view, and the range of these series with some pixels free above and below.
void Fit(ToPict& pane, const BarWindow& bars, std::initializer_list<const TArrayOfSingle*> series, int margin = 20) {
  float high = kNoValue, low = kNoValue;
  for (const TArrayOfSingle* one : series) {
    float h, l;
    if (!TGxDRAW::GetRangeMinMax(h, l, *one, 0, bars.count - 1, true, 1)) continue;
    high = HasValue(high) ? std::max(high, h) : h;
    low = HasValue(low) ? std::min(low, l) : l;
  }
  const float free = (high - low) * static_cast<float>(margin) / static_cast<float>(pane.canvas.Height());
  pane.Coord.SetWorldRect(0, low - free, static_cast<float>(bars.count), high + free);
}

template <class F>
TArrayOfSingle OldestFirst(const TArrayOfSingle& x, F f) {
  return TGxCALC::ReverseSeries(f(TGxCALC::ReverseSeries(x)));
}
TArrayOfSingle Average(const TArrayOfSingle& x, int n) {
  return OldestFirst(x, [n](const auto& s) { return TGxCALC::MovingAverage(s, n); });
}

class SamplesTest : public testing::Test, protected PaneForm {
 protected:
  const SampleBars days{"days.dat"};
  TrDispInfo record{};

  void Draw(ToPict& target, std::function<void()> draw) {
    target.events[PaneEvent::OnDrawContent] = [&](PaneEvent&) { draw(); };
    target.Repaint();
    target.events[PaneEvent::OnDrawContent] = {};
    const auto drawn = [](std::uint32_t p) { return p != ui::PixelOf(ui::kBlack) && p != ui::PixelOf(ui::kGreen); };
    EXPECT_GT(std::ranges::count_if(target.canvas.Pixels(), drawn), 20) << "nothing but the frame";
  }
};

}  // namespace

TEST_F(SamplesTest, Renderers) {
  pane.SetBounds(ui::Rect::Box(0, 0, 380, 220));
  pane.Border.SetBorder(ui::kGreen, TQDBorder::Single, true);
  pane.Grid.SetSize(30, 14);
  SamplePage page(4, {380, 220});
  const BarWindow bars{9, 0, 41}, wide{16, 0, 23}, narrow{2, 0, 185};
  const auto show = [&](const char* name, std::function<void()> draw) {
    Draw(pane, std::move(draw));
    page.Add(name, pane.canvas);
  };
  const auto prices = [&](const BarWindow& b) { Fit(pane, b, {&days.high, &days.low}); };
  const auto candles = [&](const BarWindow& b, bool hollow_up, bool hollow_down) {
    prices(b);
    TGxDRAW::DrawSeriesK(pane, b, {.hollow_rising = hollow_up, .hollow_falling = hollow_down}, days.open, days.high,
                         days.low, days.close);
  };

  show("基本Ｋ線", [&] { candles(bars, false, false); });
  show("空心Ｋ線", [&] { candles(wide, true, false); });
  show("Ｋ線 2 px", [&] { candles(narrow, false, false); });
  show("基本美國線", [&] {
    prices(bars);
    TGxDRAW::DrawSeriesOHLC(pane, bars, {.range = ui::kSilver, .close = ui::kLime}, days.high, days.low, days.close);
  });
  const TArrayOfSingle ma5 = Average(days.close, 5), ma20 = Average(days.close, 20);
  show("雙線彩帶圖", [&] {
    Fit(pane, bars, {&ma5, &ma20});
    TGxDRAW::DrawSeriesRibbon(pane, bars, {ui::kYellow, ui::kLime, ui::kRed, ui::kAqua}, ma5, ma20);
  });
  show("雙色柱狀圖", [&] {
    TArrayOfSingle buy = days.volume, sell = TGxCALC::MultiplyByConst(Average(days.volume, 5), 0.8f);
    Fit(pane, bars, {&buy, &sell}, 8);
    pane.Coord.SetWorldRect(0, 0, 1, pane.Coord.YMax());
    TGxDRAW::DrawSeriesTwoColourBars(pane, bars, {.a = ui::kAqua, .b = ui::kRed, .hollow_b = true}, buy, sell);
  });
  show("基本成交量", [&] {
    Fit(pane, bars, {&days.volume}, 8);
    pane.Coord.SetWorldRect(0, 0, 1, pane.Coord.YMax());
    TGxDRAW::DrawVolumeBars(pane, bars, days.open, days.close, days.volume, ui::kRed);
  });

  TArrayOfSingle change;
  for (std::size_t i = 0; i + 1 < days.close.size(); ++i) change.push_back(days.close[i] - days.close[i + 1]);
  for (const bool hollow : {false, true})
    show(hollow ? "0值置中-空心圖" : "0值置中-實心圖", [&] {
      Fit(pane, bars, {&change}, 8);
      TGxDRAW::DrawSeriesColumns(pane, bars, {.colors = kUpDown, .width = 40, .hollow = hollow}, change);
    });
  for (const int size : {1, 2, 4})
    show(("點狀圖 " + std::to_string(size)).c_str(), [&] {
      const BarWindow& b = size == 1 ? narrow : wide;
      Fit(pane, b, {&days.close});
      TGxDRAW::DrawSeriesDots(pane, b, {.colors = kUpDown, .size = size, .hollow = size == 4}, days.close);
    });
  show("折線", [&] {
    Fit(pane, bars, {&days.close, &ma20});
    TGxDRAW::DrawSeriesLine(pane, bars, {.colors = Plain(ui::kYellow), .width = 1}, record, ma20);
    TGxDRAW::DrawSeriesLine(pane, bars, {.colors = kUpDown, .width = 2}, record, days.close);
  });
  show("折線 缺值", [&] {
    TArrayOfSingle gap = days.close;
    std::fill(gap.begin() + 15, gap.begin() + 22, kNoValue);
    Fit(pane, bars, {&gap});
    TGxDRAW::DrawSeriesLine(pane, bars, {.colors = Plain(ui::kYellow), .width = 1}, record, gap);
  });

  TArrayOfSingle upper, lower;
  for (std::size_t i = 0; i + 1 < days.close.size(); ++i) {
    upper.push_back(std::max(days.close[i], days.close[i + 1]));
    lower.push_back(std::min(days.close[i], days.close[i + 1]));
  }
  show("基本寶塔線", [&] {
    Fit(pane, bars, {&upper, &lower});
    TGxDRAW::DrawTowerLine(pane, bars, days.close, upper, lower, days.open);
  });

  // Columns of squares: each turns where the one before ends.
  TArrayOfSingle tops, bottoms, rising;
  for (int i = 0, level = 10; i < 23; ++i) {
    const int height = 2 + i * 7 % 5;
    const bool up = i % 2 == 0;
    bottoms.insert(bottoms.begin(), static_cast<float>(up ? level : level - height));
    tops.insert(tops.begin(), static_cast<float>(up ? level + height : level));
    rising.insert(rising.begin(), up);
    level += up ? height - 1 : 1 - height;
  }
  show("基本OX圖", [&] {
    Fit(pane, wide, {&tops, &bottoms});
    TGxDRAW::DrawPointFigure(pane, wide, tops, bottoms, rising);
  });
  show("新三價線", [&] {
    Fit(pane, wide, {&tops, &bottoms});
    TGxDRAW::DrawThreeLineBreak(pane, wide, rising, tops, bottoms);
  });
  show("基本CLOCK", [&] {
    const TArrayOfSingle price = Average(days.close, 25), volume = Average(days.volume, 25);
    Fit(pane, {2, 0, 60}, {&price});
    float high, low;
    ASSERT_TRUE(TGxDRAW::GetRangeMinMax(high, low, volume, 0, 60, true, 1));
    const float edge = (high - low) / 25;
    pane.Coord.SetWorldRect(low - edge, pane.Coord.YMin(), high + edge, pane.Coord.YMax());
    TGxDRAW::DrawClockChart(pane, 0, 60, volume, price);
  });
  show("雙星線", [&] {
    TArrayOfSingle kind;
    for (int i = 0; i < 23; ++i) kind.push_back(static_cast<float>(i % 7));
    const TArrayOfSingle levels[] = {days.high, days.open, {}, days.low};
    prices(wide);
    TGxDRAW::DrawDoubleStar(pane, wide, record, false, days.high, days.low, kind, levels);
  });
  EXPECT_TRUE(page.Save("renderers"));
}

TEST_F(SamplesTest, Marks) {
  pane.SetBounds(ui::Rect::Box(0, 0, 500, 260));
  pane.Border.SetBorder(ui::kGreen, TQDBorder::Single, true);
  pane.Grid.SetSize(40, 25);
  SamplePage page(3, {500, 260});
  const BarWindow bars{14, 0, 35}, narrow{4, 0, 120};
  const auto show = [&](const char* name, const BarWindow& b, std::function<void()> draw) {
    Draw(pane, [&] {
      Fit(pane, b, {&days.high, &days.low}, 30);
      TGxDRAW::DrawSeriesK(pane, b, {}, days.open, days.high, days.low, days.close);
      draw();
    });
    page.Add(name, pane.canvas);
  };

  Draw(pane, [&] {
    for (int kind = 0; kind < 12; ++kind)
      for (int n = 0; n < 3; ++n) {
        const int x = 40 + kind * 38, y = 50 + n * 75, size = 8 << n;
        TGxDRAW::LineColor(pane.canvas, x - 15, y, x + 15, y, ui::kGray);
        TGxDRAW::DrawMark(pane, x, y, size, kind % 2 ? ui::kYellow : ui::kFuchsia, kind);
      }
  });
  page.Add("標記", pane.canvas);

  TArrayOfSingle signal(days.close.size(), 0);
  for (std::size_t i = 0; i < signal.size(); i += 6) signal[i] = i % 18 == 0 ? 2.0f : i % 12 == 0 ? 1.0f : -1.0f;
  const ChartStyle style(BuiltInChartStyle(GT_ARROW));
  show("基本箭頭", bars,
       [&] { TGxDRAW::DrawSignalMarks(pane, bars, record, style, false, signal, days.high, days.low); });
  TrDispInfo triangles{};
  triangles.IdxNumber = 620;
  show("三角箭頭", bars,
       [&] { TGxDRAW::DrawSignalMarks(pane, bars, triangles, style, false, signal, days.high, days.low); });
  TArrayOfSingle trend;
  for (std::size_t i = 0; i < days.close.size(); ++i) trend.push_back(i / 8 % 2 ? 1.0f : -1.0f);
  for (const BarWindow& b : {bars, narrow})
    show("訊號與價格", b, [&] { TGxDRAW::DrawMarksLabelled(pane, b, false, days.close, trend); });

  show("最高價 最低價", bars, [&] {
    TrDispInfo tags{};
    const auto high = std::max_element(days.high.begin(), days.high.begin() + bars.count);
    const auto low = std::min_element(days.low.begin(), days.low.begin() + bars.count);
    tags.HighestValue = *high, tags.HighestBar = static_cast<float>(high - days.high.begin());
    tags.LowestValue = *low, tags.LowestBar = static_cast<float>(low - days.low.begin());
    TGxDRAW::DrawLastPriceTag(pane, bars, tags, false);
    TGxDRAW::DrawRefPriceTag(pane, bars, tags, false);
  });
  for (const bool bold : {false, true})
    Draw(pane,
         [&] {  // x is the index: the newest bar is at the left
           Fit(pane, narrow, {&days.high, &days.low}, 30);
           TGxDRAW::DrawSeriesLine(pane, narrow, {.colors = Plain(ui::kGray), .width = 1}, record,
                                   TGxCALC::ReverseSeries({days.high.begin(), days.high.begin() + 120}));
           pane.SetCanvasFontHeight(1.5f);
           TGxDRAW::DrawHighLowLabels(pane, {days.high.begin(), days.high.begin() + 120}, days.low, true, bold);
         }),
        page.Add(bold ? "波段高低 粗體" : "波段高低", pane.canvas);
  show("日期分隔", narrow, [&] { TGxDRAW::DrawDateSeparators(pane, narrow, record, days.dates, true, true); });

  const auto values = [&](std::initializer_list<const TArrayOfSingle*> series) {
    TArrayOfSingle all;
    for (const TArrayOfSingle* one : series) all.insert(all.end(), one->begin(), one->begin() + 20);
    return all;
  };
  const TArrayOfSingle candles = values({&days.open, &days.high, &days.low, &days.close});
  for (const char* options : {"0,0,0", "0,1,0"})
    Draw(pane,
         [&] {
           TGxDRAW::DrawLikenessCandles(pane, TGxLIKE::CalcLikeness(TGxLIKE::kCandles, candles, options, 50, 20));
         }),
        page.Add(std::string("相似Ｋ線 ") + options, pane.canvas);
  const TArrayOfSingle average = Average(days.close, 5);
  Draw(pane, [&] {
    TGxDRAW::DrawLikenessPolylines(
        pane, TGxLIKE::CalcLikeness(TGxLIKE::kLines, values({&days.close, &average, &days.high}), "", 50, 20));
  });
  page.Add("相似折線", pane.canvas);
  Draw(pane, [&] {
    TGxDRAW::DrawLikenessRanges(pane, TGxLIKE::CalcLikeness(TGxLIKE::kBars, values({&days.close}), "630", 50, 20));
  });
  page.Add("相似柱狀", pane.canvas);
  EXPECT_TRUE(page.Save("marks"));
}

TEST_F(SamplesTest, Texts) {
  pane.SetBounds(ui::Rect::Box(0, 0, 300, 200));
  SamplePage page(3, {300, 200});
  const char* const texts[] = {"台積電", "588.00", "↑",    "+",       "成交量 12345 張",
                               "漲停\1", "12.5\2", "跌\3", "-3.00\4", "."};
  for (const bool bold : {false, true})
    for (const bool shrink : {false, true}) {
      TGxDRAW::display.bold = bold;
      Draw(pane, [&] {
        for (int i = 0; i < 20; ++i) {
          pane.canvas.font.height = 18;
          const ui::Rect cell = ui::Rect::Box(2 + i / 10 * 150, 2 + i % 10 * 19, i < 10 ? 144 : 50, 18);
          TGxDRAW::DrawTextRectFull(pane.canvas, SetTextRectInfo(cell, texts[i % 10], ui::kYellow, ui::kNavy, i % 3, 1),
                                    shrink);
        }
      });
      page.Add(std::string(bold ? "粗體 " : "") + (shrink ? "縮小" : "原尺寸"), pane.canvas);
    }
  TGxDRAW::display.bold = false;
  EXPECT_TRUE(page.Save("texts"));
}

TEST_F(SamplesTest, Chart) {
  constexpr int kWidth = 1270;
  const BarWindow bars{5, 0, 250};
  form.SetClientSize(kWidth, 760);
  ToPict volume_pane(&form), macd_pane(&form), kd_pane(&form);
  int top = 0;
  for (const auto& [p, height] : std::initializer_list<std::pair<ToPict*, int>>{
           {&pane, 400}, {&volume_pane, 110}, {&macd_pane, 120}, {&kd_pane, 130}}) {
    p->SetBounds(ui::Rect::Box(0, top, kWidth, height));
    p->Border.SetBorder(ui::kGreen, TQDBorder::Single, true);
    p->Grid.SetSize(120, height / 11);
    top += height;
  }
  const auto caption = [&](ToPict& p, const char* text) {
    p.SetCanvasFontHeight(1.5f);
    p.canvas.brush = {ui::kBlack};
    TGxDRAW::DrawTextRectFull(p.canvas, SetTextRectInfo(ui::Rect::Box(4, 2, 300, 18), text, ui::kYellow, 0, 0, 1, true),
                              false);
  };
  const auto line = [&](ToPict& p, const TArrayOfSingle& series, ui::Color color) {
    TGxDRAW::DrawSeriesLine(p, bars, {.colors = Plain(color), .width = 1}, record, series);
  };

  Draw(pane, [&] {
    Fit(pane, bars, {&days.high, &days.low});
    TrDispInfo tags{};
    const auto high = std::ranges::max_element(days.high), low = std::ranges::min_element(days.low);
    tags.HighestValue = *high, tags.HighestBar = static_cast<float>(high - days.high.begin());
    tags.LowestValue = *low, tags.LowestBar = static_cast<float>(low - days.low.begin());
    TGxDRAW::DrawDateSeparators(pane, bars, tags, days.dates, true, true);
    TGxDRAW::DrawSeriesK(pane, bars, {}, days.open, days.high, days.low, days.close);
    const ui::Color colors[] = {ui::kYellow, ui::kLime, ui::kFuchsia, ui::kWhite};
    for (int i = 0; const int n : {5, 10, 20, 60}) line(pane, Average(days.close, n), colors[i++]);
    TGxDRAW::DrawLastPriceTag(pane, bars, tags, false);
    TGxDRAW::DrawRefPriceTag(pane, bars, tags, false);
    caption(pane, "日 Ｋ線 台積電");
  });
  Draw(volume_pane, [&] {
    Fit(volume_pane, bars, {&days.volume}, 8);
    volume_pane.Coord.SetWorldRect(0, 0, 1, volume_pane.Coord.YMax());
    TGxDRAW::DrawVolumeBars(volume_pane, bars, days.open, days.close, days.volume, ui::kRed);
    line(volume_pane, Average(days.volume, 20), ui::kYellow);
    caption(volume_pane, "成交量");
  });
  Draw(macd_pane, [&] {
    const auto dif = OldestFirst(days.close, [](const TArrayOfSingle& x) {
      TArrayOfSingle fast = TGxCALC::ExpAverage(x, 12);
      const TArrayOfSingle slow = TGxCALC::ExpAverage(x, 26);
      for (std::size_t i = 0; i < fast.size(); ++i) fast[i] = i < 26 ? kNoValue : fast[i] - slow[i];
      return fast;
    });
    const auto macd = OldestFirst(dif, [](const TArrayOfSingle& x) { return TGxCALC::ExpAverage(x, 9); });
    TArrayOfSingle difference = dif;
    for (std::size_t i = 0; i < dif.size(); ++i)
      if (HasValue(dif[i]) && HasValue(macd[i])) difference[i] = dif[i] - macd[i];
    Fit(macd_pane, bars, {&dif, &macd, &difference}, 8);
    TGxDRAW::DrawSeriesColumns(macd_pane, bars, {.colors = kUpDown, .width = 3}, difference);
    line(macd_pane, dif, ui::kYellow);
    line(macd_pane, macd, ui::kLime);
    caption(macd_pane, "MACD(9,12,26)");
  });
  Draw(kd_pane, [&] {
    const auto raw = TGxCALC::StochasticK(TGxCALC::ReverseSeries(days.high), TGxCALC::ReverseSeries(days.low), 9,
                                          TGxCALC::ReverseSeries(days.close));
    const auto k = TGxCALC::Smooth(raw, 3, 1), d = TGxCALC::Smooth(k, 3, 1);
    kd_pane.Coord.SetWorldRect(0, -5, 1, 105);
    line(kd_pane, TGxCALC::ReverseSeries(k), ui::kYellow);
    line(kd_pane, TGxCALC::ReverseSeries(d), ui::kLime);
    caption(kd_pane, "ＫＤＪ(9,3,3)");
  });

  ui::Canvas whole(kWidth, top);
  for (const ToPict* p : {&pane, &volume_pane, &macd_pane, &kd_pane}) whole.Draw(p->Bounds(), p->canvas);
  EXPECT_TRUE(SamplePage::SavePicture(whole, "chart"));
}
