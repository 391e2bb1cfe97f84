#pragma once
// What the mouse and the cursor do on a chart's active pane: pointing, drawing, and marking a range of bars. What takes
// two points is armed at the first, shows a rubber band, and is finished at the second.
#include <cstdint>
#include <optional>

#include "foundation/time/TGxUnionDate.h"
#include "screens/chart/panes/pane_range.h"
#include "toolkit/Types.h"

class ChartPane;
class TGenericDrawRect;
class Tlo0108;

enum class PointerMode {
  Normal,
  Measure,  // a range whose figures are shown
  Zoom,     // a range that is to fill the window
  Cursor,   // the whole cross-hair; the rest are armed in this mode
  Line,
  Segment,
  StockBox,
  StockBox2,
  GoldLine,
  CandleSample,
  LineSample,
  ColumnSample,
};

class DrawingTools {
 public:
  explicit DrawingTools(Tlo0108& layout) : layout_(layout) {}

  enum Tool {  // the tags of the child's menus
    kTrendLine = 0,
    kParallelLine,
    kHorizontalLine,
    kGannUp,
    kGannDown,
    kGoldLine,
    kStockBox,
    kRadarPeriod,
    kGoldPeriod,
    kPriceLabel,
    kRemoveSome,
    kRemoveAll,
    kSaveAll,
    kSegment,
    kStockBox2 = 16,
    kCandleSample = 50,
    kLineSample,
    kColumnSample,
    kNoTool = 99,
  };
  void SetDrawTool(int code);  // for the next press of the mouse; the three commands run at once
  bool HasTool() const { return tool_ != kNoTool; }

  PointerMode Mode() const { return mode_; }
  bool IsCursorMode() const { return mode_ >= PointerMode::Cursor; }
  bool IsMarking() const { return mode_ != PointerMode::Normal && mode_ != PointerMode::Cursor; }
  void SetCursorMode(bool on);
  void Arm(PointerMode mode);  // the first point is the cursor
  void Finish();               // the second too
  void Disarm();
  bool Cancel();  // back to the plain pointer; false: it was that already
  static bool CanMeasure(const TrDispInfo& record);

  void PaneMouseDown(ChartPane& pane, const ui::Mouse& mouse);
  void PaneMouseMove(ChartPane& pane, const ui::Mouse& mouse);
  void PaneMouseUp(ChartPane& pane, const ui::Mouse& mouse);
  void IgnoreClosingClick();  // of a dialog that has just gone
  void MoveBand();            // the cursor has moved
  void PaneRepainted(ChartPane& pane);

  void AddAtCursor(Tool tool);  // one of those that take one point
  // Removing saves the pane's other drawings.
  void RemoveLastLine();
  void RemoveLinesOneByOne();
  void RemoveAllLines();
  void SaveAllLines();    // of every pane
  bool AppendNewest();    // to the file, without the others
  void ReloadAllLines();  // of every pane

 private:
  struct Band {
    ui::Rect ends;  // two corners, in any order
    bool is_box;
    ui::Color color;
  };
  struct Span {  // what lies between the two points
    int newer, older;
    std::optional<ValueRange> range;
  };
  ChartPane& Pane() const;
  bool Listening() const;
  void PointAt(ChartPane& pane, const ui::Mouse& mouse);
  int FirstBar() const;
  Span Marked() const;
  std::optional<Band> CurrentBand() const;
  void Invert(const Band& band) const;
  void SetMode(PointerMode mode);

  void AddTrendLine();
  void AddSegment();
  template <class Box>
  Box* AddBox(class TolGraph& list, const Span& span);
  void ZoomToMarkedRange(const Span& span);
  void MakeSample(PointerMode mode, const Span& span);
  bool HasLines();  // else the user is told
  bool Saved(bool saved);

  Tlo0108& layout_;
  PointerMode mode_ = PointerMode::Normal;
  Tool tool_ = kNoTool;
  // The first point stays on its bar when the chart scrolls or gets new ones. Beside the bars it keeps its distance.
  PackedDateTime first_date_ = kNoValueBits;
  int first_distance_ = 0;
  float first_price_ = kNoValue;
  // Where the mouse marked the first point, until it leaves that place: beside the bars the chart scrolls under it.
  std::optional<int> clicked_x_;
  TGenericDrawRect* range_box_ = nullptr;  // while a range is measured; its second corner is the first mark
  std::optional<Band> shown_;
  std::int64_t deaf_until_ = 0;
};
