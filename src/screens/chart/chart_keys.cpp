// The chart's two key maps, the ordinary one and that of the cursor mode, and its characters.
#include "application/ToKOVA.h"
#include "indicators/catalogue/TolIdxInfo.h"
#include "screens/base/TfrmBaseChild.h"
#include "screens/chart/TfrmFunc0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/drawing/DrawingTools.h"
#include "screens/chart/panes/ChartPane.h"
#include "toolkit/Desktop.h"
#include "toolkit/KeyMap.h"

using namespace ui;

// An action that answers false leaves its key to the next row, and at last to the window.
struct TfrmFunc0108::Keys {
  TfrmFunc0108& screen;
  const unsigned shift;
  Tlo0108& chart = screen.Chart();
  DrawingTools& tools = chart.Tools();

  template <Command command>
  bool Run(int) {
    return screen.DoToolClick(command), true;
  }
  template <Command command>
  bool OfOwnLayout(int key) {  // the layouts of brokers and dealers are fixed
    return !screen.IsBrokerChart() && Run<command>(key);
  }
  template <Command command>
  bool IfUnlocked(int key) {
    return !screen.IsBrokerChart() && (!screen.MayChangeLayout() || Run<command>(key));
  }
  template <void (DrawingTools::*action)()>
  bool Tool(int) {
    return (tools.*action)(), true;
  }
  template <DrawingTools::Tool tool>
  bool Add(int) {
    return tools.AddAtCursor(tool), true;
  }
  template <PointerMode mode>
  bool Mark(int) {  // the first press begins it, the second ends it
    return tools.Mode() == mode ? tools.Finish() : tools.Arm(mode), true;
  }

  bool Scroll(int key) {
    const ChartWindow& now = chart.Window();
    chart.Show(key == kLeft    ? now.Left(shift)
               : key == kRight ? now.Right(shift)
               : key == kHome  ? now.Home(shift)
                               : now.End(shift));
    return true;
  }
  bool Page(int key) { return screen.StepSecurity(key == kPageUp ? -1 : 1), true; }
  bool OtherPane(int key) { return chart.SetActiveChart(chart.Active().Index + (key == kUp ? -1 : 1)), true; }
  bool NextValueMode(int) { return chart.SetValueWindowMode(screen.Child.Record.F0108_DISPLAY_F6 + 1), true; }
  bool Measure(int key) { return DrawingTools::CanMeasure(chart.Active().Record) && Mark<PointerMode::Measure>(key); }
  bool MarkDays(int key) { return shift != kCtrl && Mark<PointerMode::Zoom>(key); }
  bool FinishDays(int key) { return tools.Mode() == PointerMode::Zoom && Mark<PointerMode::Zoom>(key); }
  bool Escape(int) { return tools.IsMarking() ? (tools.Disarm(), true) : tools.Cancel(); }

  bool StepPrice(int key) { return chart.StepCursorPrice((key == kUp ? 1 : -1) * (shift == kCtrl ? 5 : 1)), true; }
  bool TwoPoints(int) { return tools.IsMarking() ? tools.Finish() : tools.Arm(PointerMode::Line), true; }
  bool PriceLabel(int key) { return !tools.IsMarking() && Add<DrawingTools::kPriceLabel>(key); }
  bool KeepNewest(int) {
    if (tools.AppendNewest()) desktop.Beep();
    return true;
  }
  bool OtherReference(int) {
    screen.Child.Record.Chart.ReferenceSeries = !screen.Child.Record.Chart.ReferenceSeries;
    return chart.SetCursorPrice(kNoValue), true;
  }
  bool Nothing(int) { return true; }

  void Normal(int& key) {
    static constexpr KeyRow<Keys> kRows[] = {
        {kLeft, kAnyShift, &Keys::Scroll},
        {kRight, kAnyShift, &Keys::Scroll},
        {kHome, kAnyShift, &Keys::Scroll},
        {kEnd, kAnyShift, &Keys::Scroll},
        {kPageUp, kAnyShift, &Keys::Page},
        {kPageDown, kAnyShift, &Keys::Page},
        {kUp, kCtrl, &Keys::Run<kScaleUp>},
        {kDown, kCtrl, &Keys::Run<kScaleDown>},
        {kUp, kAnyShift, &Keys::OtherPane},
        {kDown, kAnyShift, &Keys::OtherPane},
        {kTab, 0, &Keys::OtherPane},
        {kTab, kShift, &Keys::OtherPane},
        {kEnter, kAnyShift, &Keys::FinishDays},
        {kEnter, kAnyShift, &Keys::Run<kFiveMinuteChart>},
        {kEscape, kAnyShift, &Keys::Escape},
        {kSpace, kAnyShift, &Keys::OfOwnLayout<kChooseIndicator>},
        {kInsert, kCtrl, &Keys::IfUnlocked<kEditComposition>},
        {kInsert, kAnyShift, &Keys::IfUnlocked<kSetupIndicator>},
        {kDelete, kAnyShift, &Keys::OfOwnLayout<kEditLayouts>},
        {'Z', kAnyShift, &Keys::Tool<&DrawingTools::RemoveLastLine>},
        {kF1, 0, &Keys::Run<kToggleCursorMode>},
        {kF1, kCtrl, &Keys::Tool<&DrawingTools::RemoveAllLines>},
        {kF2, 0, &Keys::Run<kTogglePriceLine>},
        {kF2, kCtrl, &Keys::Tool<&DrawingTools::RemoveLinesOneByOne>},
        {kF3, kAnyShift, &Keys::Tool<&DrawingTools::ReloadAllLines>},
        {kF4, 0, &Keys::Run<kToggleGrid>},  // with Alt and Ctrl it closes windows
        {kF5, kAnyShift, &Keys::Run<kToggleAverages>},
        {kF6, kAnyShift, &Keys::NextValueMode},
        {kF7, kAnyShift, &Keys::IfUnlocked<kPeriodOfAll>},
        {kF8, kCtrl, &Keys::Measure},
        {kF8, kAnyShift, &Keys::MarkDays},
        {kF9, kCtrl, &Keys::Run<kToggleExRights>},
        {kF9, kAnyShift, &Keys::Run<kToggleLogScale>},
    };
    RunKey(kRows, *this, key, shift);
  }

  void WithCursor(int& key) {
    static constexpr KeyRow<Keys> kWithCtrl[] = {
        {kLeft, kCtrl, &Keys::Scroll},
        {kRight, kCtrl, &Keys::Scroll},
        {kUp, kCtrl, &Keys::StepPrice},
        {kDown, kCtrl, &Keys::StepPrice},
        {'Z', kCtrl, &Keys::Tool<&DrawingTools::RemoveLastLine>},
        {kF1, kCtrl, &Keys::Nothing},
        {kF2, kCtrl, &Keys::Add<DrawingTools::kHorizontalLine>},
        {kF7, kCtrl, &Keys::Mark<PointerMode::StockBox2>},
        {kF8, kCtrl, &Keys::Add<DrawingTools::kGoldPeriod>},
    };
    static constexpr KeyRow<Keys> kRows[] = {
        {kLeft, kAnyShift, &Keys::Scroll},
        {kRight, kAnyShift, &Keys::Scroll},
        {kHome, kAnyShift, &Keys::Scroll},
        {kEnd, kAnyShift, &Keys::Scroll},
        {kPageUp, kAnyShift, &Keys::Page},
        {kPageDown, kAnyShift, &Keys::Page},
        {kUp, kAnyShift, &Keys::StepPrice},
        {kDown, kAnyShift, &Keys::StepPrice},
        {kEnter, kAnyShift, &Keys::TwoPoints},
        {kEscape, kAnyShift, &Keys::Escape},
        {kSpace, kAnyShift, &Keys::PriceLabel},
        {kInsert, kAnyShift, &Keys::OfOwnLayout<kSetupIndicator>},
        {kDelete, kAnyShift, &Keys::OfOwnLayout<kEditLayouts>},
        {kF1, kAnyShift, &Keys::KeepNewest},
        {kF2, kAnyShift, &Keys::Add<DrawingTools::kParallelLine>},
        {kF3, kAnyShift, &Keys::Add<DrawingTools::kGannUp>},
        {kF4, 0, &Keys::Add<DrawingTools::kGannDown>},
        {kF5, kAnyShift, &Keys::Run<kToggleAverages>},
        {kF6, kAnyShift, &Keys::Mark<PointerMode::GoldLine>},
        {kF7, kAnyShift, &Keys::Mark<PointerMode::StockBox>},
        {kF8, kAnyShift, &Keys::Add<DrawingTools::kRadarPeriod>},
        {kF9, kAnyShift, &Keys::Add<DrawingTools::kHorizontalLine>},
        {kF10, kAnyShift, &Keys::OtherReference},
        {kF11, kAnyShift, &Keys::Mark<PointerMode::Segment>},
    };
    shift == kCtrl ? RunKey(kWithCtrl, *this, key, shift) : RunKey(kRows, *this, key, shift);
  }
};

void TfrmFunc0108::DoKeyDown(int& key, unsigned shift) {
  constexpr int kShiftKey = 16, kAltKey = 18;  // with Ctrl between them; the segment is drawn with Shift held
  if (key == kNoKey || (key >= kShiftKey && key <= kAltKey)) return;
  Keys keys{*this, shift & (kShift | kAlt | kCtrl)};
  if (keys.tools.HasTool() && (key < kF1 || key > kF10)) {
    keys.tools.SetDrawTool(DrawingTools::kNoTool);
    if (key == kEscape) key = kNoKey;  // else it would leave the screen too
  }
  if (key == 'S' && shift & kAlt) {
    key = kNoKey;
    if (!IsBrokerChart()) keys.tools.SaveAllLines();
  }
  keys.tools.IsCursorMode() ? keys.WithCursor(key) : keys.Normal(key);
}

void TfrmFunc0108::DoKeyPress(char32_t& character) {
  constexpr int kZoomStep = 2;
  const char32_t typed = std::exchange(character, 0), capital = typed & ~U' ';
  if (typed == U'*') {
    if (MayChangeLayout()) ChoosePeriod(false);
  } else if (typed == U'+' || typed == U'=' || typed == U'-') {
    Chart().Show(Chart().Window().Zoomed(typed == U'-' ? -kZoomStep : kZoomStep));
  } else if (typed == U'/' || typed == U'?') {
    DoToolClick(kIndicatorHelp);
  } else if (typed >= U'0' && typed <= U'9') {
    std::string text(1, static_cast<char>(typed));
    IsBrokerChart() ? SelectBrokerByKey(text) : void(SelectStock(text));
  } else if (capital >= U'A' && capital <= U'Z') {
    const int indicator = static_cast<int>(capital - U'A');
    if (!IsBrokerChart() && KOVA().IdxInfos().Exists(indicator)) SetPaneIndicator(indicator);
  } else {
    character = typed;
  }
}
