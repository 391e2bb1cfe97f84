#include "dialogs/likeness/pattern_drawing.h"

#include <algorithm>
#include <optional>

#include "chart/panes/world_map.h"
#include "chart/renderers/draw_primitives.h"
#include "dialogs/likeness/LevelGrid.h"
#include "dialogs/simple/questions.h"
#include "foundation/values/utility_compare.h"
#include "toolkit/DrawingControl.h"
#include "toolkit/Form.h"

namespace {

// A pane of levels with handles on it. Left and Right choose a column, Up and Down change its level.
class PatternForm : public ui::Form {
 public:
  bool Edit(TArrayOfSingle& values);

 protected:
  struct Handle {
    ui::Point at;  // its middle
    int line, column;
    ui::Color colour;
    std::string hint = {};
  };
  PatternForm(ui::Form* owner, const std::string& name, const std::string& caption, LevelGrid grid, int lowest,
              int top);

  virtual void DrawPattern(ui::Canvas& canvas, const WorldMap& map) const = 0;
  virtual std::vector<Handle> Handles(const WorldMap& map) const = 0;
  virtual void SetLevel(int line, int column, int level) = 0;
  virtual void Press(int column, int level) = 0;  // beside the handles; the column may be none of the pattern's
  virtual void Drag(int column, double level) = 0;
  virtual void Raise(int step) = 0;
  virtual void Changed() { pane_.Invalidate(); }

  bool HasColumn(int column) const { return column >= 0 && column < grid_.Days(); }
  int Held(int level) const { return std::clamp(level, lowest_, top_); }
  static void DrawBody(ui::Canvas& canvas, const WorldMap& map, int column, int from, int to);

  LevelGrid grid_;
  const int lowest_, top_;
  int column_ = 0;
  ui::DrawingControl pane_{this, "pnlChart"};

 private:
  WorldMap Map() const;
  std::optional<Handle> HandleAt(ui::Point p) const;
  void Draw();
  void Down(const ui::Mouse& m);
  void Move(const ui::Mouse& m);
  void Key(int& key);

  std::optional<Handle> held_;
  int held_offset_ = 0;  // from the pointer to the level of the handle
};

PatternForm::PatternForm(ui::Form* owner, const std::string& name, const std::string& caption, LevelGrid grid,
                         int lowest, int top)
    : Form(owner, name, caption), grid_(std::move(grid)), lowest_(lowest), top_(std::max(top, lowest)) {
  SetBorder(ui::Border::Sizeable);
  pane_.SetNaturalSize({ui::Scaled(440), ui::Scaled(340)});
  pane_.SetCursor(ui::Cursor::Hand);
  pane_.OnPaint = [this] { Draw(); };
  pane_.OnMouseDown = [this](const ui::Mouse& m) { Down(m); };
  pane_.OnMouseMove = [this](const ui::Mouse& m) { Move(m); };
  OnKeyDown = [this](int& key, unsigned) { Key(key); };
}

bool PatternForm::Edit(TArrayOfSingle& values) {
  if (ShowModal() != ui::kOk) return false;
  values = grid_.Values();
  return true;
}

void PatternForm::DrawBody(ui::Canvas& canvas, const WorldMap& map, int column, int from, int to) {
  canvas.brush = {TGxU::ColorOfChange(static_cast<float>(to - from))};
  canvas.FillRect({map.XToPixel(column - 0.5), map.YToPixel(std::max(from, to)), map.XToPixel(column + 0.4),
                   map.YToPixel(std::min(from, to)) + 1});
}

WorldMap PatternForm::Map() const {
  const float margin = 0.05f * top_;
  return {pane_.ClientRect(), -1, lowest_ - margin, static_cast<float>(grid_.Days()), top_ + lowest_ + margin};
}

std::optional<PatternForm::Handle> PatternForm::HandleAt(ui::Point p) const {
  const int reach = ui::Scaled(3);
  for (const Handle& handle : Handles(Map()))
    if (std::abs(handle.at.x - p.x) <= reach && std::abs(handle.at.y - p.y) <= reach) return handle;
  return std::nullopt;
}

void PatternForm::Draw() {
  ui::Canvas& canvas = pane_.canvas;
  const WorldMap map = Map();
  canvas.brush = {ui::kBlack};
  canvas.FillRect(pane_.ClientRect());
  canvas.pen = {ui::kGray, 1, ui::PenStyle::Dot};
  canvas.Line(map.XToPixel(column_), 0, map.XToPixel(column_), canvas.Height());
  DrawPattern(canvas, map);
  const int half = ui::Scaled(2);
  for (const Handle& handle : Handles(map)) {
    canvas.brush = {handle.colour};
    canvas.FillRect(ui::Rect::Box(handle.at.x - half, handle.at.y - half, 2 * half + 1, 2 * half + 1));
  }
}

void PatternForm::Down(const ui::Mouse& m) {
  if (m.button != ui::kLeftButton) return;
  const WorldMap map = Map();
  if ((held_ = HandleAt({m.x, m.y}))) {
    column_ = held_->column;
    held_offset_ = map.YToPixel(grid_.At(held_->line, column_)) - m.y;
  } else {
    Press(RoundToInteger(map.PixelToX(m.x)), RoundToInteger(map.PixelToY(m.y)));
  }
  Changed();
}

void PatternForm::Move(const ui::Mouse& m) {
  if (!(m.shift & ui::kLeftButton)) {
    const auto handle = HandleAt({m.x, m.y});
    pane_.SetCursor(handle ? ui::Cursor::Arrow : ui::Cursor::Hand);
    return pane_.SetHint(handle ? handle->hint : "");
  }
  const WorldMap map = Map();
  const ui::Rect inside = pane_.ClientRect();
  if (held_)
    SetLevel(held_->line, held_->column, Held(RoundToInteger(map.PixelToY(m.y + held_offset_))));
  else
    Drag(RoundToInteger(map.PixelToX(std::clamp(m.x, 0, inside.right))),
         map.PixelToY(std::clamp(m.y, 0, inside.bottom)));
  Changed();
}

void PatternForm::Key(int& key) {
  if (key == ui::kLeft || key == ui::kRight)
    column_ = std::clamp(column_ + (key == ui::kLeft ? -1 : 1), 0, grid_.Days() - 1);
  else if (key == ui::kUp || key == ui::kDown)
    Raise(key == ui::kUp ? 1 : -1);
  else
    return;
  key = ui::kNoKey;
  Changed();
}

// ---- Candles

constexpr struct {
  const char *edit, *up_down, *label, *hint;
} kParts[] = {{"leOP", "udOP", "開盤:   ", "開"},
              {"leHP", "udHP", "最高:   ", "高"},
              {"leLP", "udLP", "最低:   ", "低"},
              {"leCP", "udCP", "收盤:   ", "收"}};

class CandleForm : public PatternForm {
 public:
  CandleForm(ui::Form* owner, const TArrayOfSingle& values, int top, int days);

 private:
  void DrawPattern(ui::Canvas& canvas, const WorldMap& map) const override;
  std::vector<Handle> Handles(const WorldMap& map) const override;
  void SetLevel(int line, int column, int level) override { grid_.SetCandlePart(column, line, level); }
  void Press(int column, int level) override;
  void Drag(int, double level) override {
    if (anchor_) grid_.MoveCandle(column_, pressed_, ToInteger(level - *anchor_), top_);
  }
  void Raise(int step) override;
  void Changed() override;

  std::optional<int> anchor_;
  LevelGrid::Candle pressed_{};
};

CandleForm::CandleForm(ui::Form* owner, const TArrayOfSingle& values, int top, int days)
    : PatternForm(owner, "TfrmDlgCustomDrawK", "繪製K線", LevelGrid(values, 4, days), 1, top) {
  const auto choose_day = [this] {
    column_ = (*this)["udNO"].Value();
    Changed();
  };
  ui::Rows fields{{ui::Label("", "編號:   "), ui::Number("leNo").Width(48),
                   ui::UpDown("udNO", "leNo", 0, grid_.Days() - 1, choose_day)}};
  for (int part = 0; part < 4; ++part) {
    const auto set_part = [this, part] {
      SetLevel(part, column_, (*this)[kParts[part].up_down].Value());
      Changed();
    };
    fields.push_back({ui::Label("", kParts[part].label), ui::Number(kParts[part].edit).Width(48),
                      ui::UpDown(kParts[part].up_down, kParts[part].edit, lowest_, top_, set_part)});
  }
  fields.push_back({ui::Label("", "\n←→ 選擇編號\n↑↓ 調整高低")});
  Build({{pane_, ui::Panel("pnlValues", fields)}, OkCancelRow()});
  (*this)["leNo"].SetReadOnly(true);
  for (const auto& part : kParts) (*this)[part.edit].SetReadOnly(true);
  CandleForm::Changed();
}

void CandleForm::DrawPattern(ui::Canvas& canvas, const WorldMap& map) const {
  for (int column = 0; column < grid_.Days(); ++column) {
    const auto [open, high, low, close] = grid_.CandleAt(column);
    const int x = map.XToPixel(column - 0.05);
    canvas.pen = {ui::kSilver};
    canvas.Line(x, map.YToPixel(low), x, map.YToPixel(high));
    DrawBody(canvas, map, column, open, close);
  }
}

std::vector<PatternForm::Handle> CandleForm::Handles(const WorldMap& map) const {
  const int middle = map.XToPixel(column_ - 0.05);
  const ui::Point beside[] = {
      {map.XToPixel(column_ - 0.5) - 3, 0}, {middle, -4}, {middle, 4}, {map.XToPixel(column_ + 0.4) + 2, 0}};
  std::vector<Handle> handles;
  for (int part = 0; part < 4; ++part)
    handles.push_back({{beside[part].x, map.YToPixel(grid_.At(part, column_)) + beside[part].y},
                       part,
                       column_,
                       ui::kYellow,
                       kParts[part].hint});
  return handles;
}

void CandleForm::Press(int column, int level) {
  column_ = std::clamp(column, 0, grid_.Days() - 1);
  pressed_ = grid_.CandleAt(column_);
  const bool on_candle = level >= pressed_[LevelGrid::kLow] && level <= pressed_[LevelGrid::kHigh];
  anchor_ = on_candle ? std::optional(level) : std::nullopt;
}

// The part whose field has the focus, else the whole candle.
void CandleForm::Raise(int step) {
  for (int part = 0; part < 4; ++part)
    if ((*this)[kParts[part].edit].Focused()) return SetLevel(part, column_, Held(grid_.At(part, column_) + step));
  grid_.MoveCandle(column_, grid_.CandleAt(column_), step, top_);
}

void CandleForm::Changed() {
  (*this)["udNO"].SetValue(column_);
  for (int part = 0; part < 4; ++part) (*this)[kParts[part].up_down].SetValue(grid_.At(part, column_));
  PatternForm::Changed();
}

// ---- Lines, and bars on a base

class LineForm : public PatternForm {
 public:
  LineForm(ui::Form* owner, const std::string& name, const std::string& caption, LevelGrid grid, int top,
           TArrayOfString line_names);

 protected:
  void DrawPattern(ui::Canvas& canvas, const WorldMap& map) const override;
  void SetLevel(int line, int column, int level) override { grid_.Set(line, column, level); }

 private:
  std::vector<Handle> Handles(const WorldMap& map) const override;
  void Press(int column, int level) override;
  void Drag(int column, double level) override {
    if (HasColumn(column)) SetLevel(line_, column_ = column, RoundToInteger(level));
  }
  void Raise(int step) override { SetLevel(line_, column_, Held(grid_.At(line_, column_) + step)); }
  void Changed() override {
    (*this)["rgNo"].SetValue(line_);
    PatternForm::Changed();
  }

  int line_ = 0;
};

LineForm::LineForm(ui::Form* owner, const std::string& name, const std::string& caption, LevelGrid grid, int top,
                   TArrayOfString line_names)
    : PatternForm(owner, name, caption, std::move(grid), 0, top) {
  line_names.resize(grid_.Lines());
  const auto choose = [this] {
    line_ = (*this)["rgNo"].Value();
    Changed();
  };
  Build({{pane_, ui::Panel("pnlLines", {{ui::RadioGroup("rgNo", "", line_names, choose).Width(120)},
                                        {ui::Label("", "數字鍵 選擇線\n←→ 選擇位置\n↑↓ 調整高低")}})},
         OkCancelRow()});
  (*this)["rgNo"].SetValue(line_);
  OnKeyPress = [this](char32_t& character) {
    if (character < '1' || character >= U'1' + grid_.Lines()) return;
    line_ = static_cast<int>(std::exchange(character, 0) - '1');
    Changed();
  };
}

void LineForm::DrawPattern(ui::Canvas& canvas, const WorldMap& map) const {
  for (int line = 0; line < grid_.Lines(); ++line) {
    std::vector<ui::Point> points;
    for (int column = 0; column < grid_.Days(); ++column)
      points.push_back({map.XToPixel(column), map.YToPixel(grid_.At(line, column))});
    canvas.pen = {TGxDRAW::kLikenessColors[line]};
    canvas.Polyline(points);
  }
}

std::vector<PatternForm::Handle> LineForm::Handles(const WorldMap& map) const {
  std::vector<Handle> handles;
  for (int column = 0; column < grid_.Days(); ++column)
    handles.push_back({{map.XToPixel(column), map.YToPixel(grid_.At(line_, column))},
                       line_,
                       column,
                       TGxDRAW::kLikenessColors[line_]});
  return handles;
}

void LineForm::Press(int column, int level) {
  if (!HasColumn(column)) return;
  column_ = column;
  for (int line = grid_.Lines() - 1; line >= 0; --line)
    if (grid_.At(line, column) == level) line_ = line;
}

class BarForm : public LineForm {
 public:
  BarForm(ui::Form* owner, const TArrayOfSingle& values, int top, int days)
      : LineForm(owner, "TfrmDlgCustomDrawBAR", "繪製柱狀", LevelGrid(values, 2, days), top, {"柱狀", "基準軸"}) {}

 private:
  enum { kBars, kBase };
  void DrawPattern(ui::Canvas& canvas, const WorldMap& map) const override {
    for (int column = 0; column < grid_.Days(); ++column)
      DrawBody(canvas, map, column, grid_.At(kBase, column), grid_.At(kBars, column));
    const int base = map.YToPixel(grid_.At(kBase, 0));
    canvas.pen = {ui::kSilver};
    canvas.Line(map.XToPixel(-0.5), base, map.XToPixel(grid_.Days() - 0.5), base);
  }
  void SetLevel(int line, int column, int level) override {  // the base is one level for all days
    for (int other = 0; other < grid_.Days(); ++other)
      if (line == kBase || other == column) grid_.Set(line, other, level);
  }
};

}  // namespace

bool TfrmDlgCustomDrawK::Execute(ui::Form* owner, TArrayOfSingle& values, int top_level, int days) {
  return CandleForm(owner, values, top_level, days).Edit(values);
}

bool TfrmDlgCustomDrawLINE::Execute(ui::Form* owner, TArrayOfSingle& values, int top_level, int days, int lines) {
  const LevelGrid grid(values, std::min<int>(lines, std::size(TGxDRAW::kLikenessColors)), days);
  return LineForm(owner, "TfrmDlgCustomDrawLINE", "繪製折線", grid, top_level, {"黃", "綠", "紅", "藍", "紫", "白"})
      .Edit(values);
}

bool TfrmDlgCustomDrawBAR::Execute(ui::Form* owner, TArrayOfSingle& values, int top_level, int days) {
  return BarForm(owner, values, top_level, days).Edit(values);
}
