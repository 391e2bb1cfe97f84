#include "toolkit/ListBox.h"

#include <QWidget>
#include <algorithm>
#include <cstdlib>

#include "foundation/text/Text.h"
#include "toolkit/Form.h"
#include "toolkit/inner/ScrollBar.h"

namespace ui {
namespace {

constexpr Color kHighlight = 0x8000000D, kHighlightText = 0x8000000E, kGrayText = 0x80000011;

// Every list of the window: a dragged line may be dropped on any of them.
ListBox* ListAt(const Component& in, Point screen) {
  for (Component* const part : in.Owned()) {
    if (auto* const list = dynamic_cast<ListBox*>(part); list && list->Widget()->isVisible() &&
                                                         list->Widget()->isEnabled() &&
                                                         list->ClientRect().Contains(list->ToClient(screen)))
      return list;
    if (ListBox* const found = ListAt(*part, screen)) return found;
  }
  return nullptr;
}

}  // namespace

struct ListBox::Inner {
  struct Line {
    std::string text;
    bool checked = false, selected = false;
  };
  ListBox& list;
  std::vector<Line> lines;
  int value = -1, top = 0, anchor = -1;  // anchor: where a selection with Shift begins
  int columns = 1, item_height = 0;
  bool checks = false, multi = false, painted = false;
  int pressed = -1;
  Point press;
  bool dragging = false, choose_on_release = false;
  bool double_clicked = false;
  ScrollBar bar_down, bar_right;

  explicit Inner(ListBox& l)
      : list(l),
        bar_down(l, true, [this] { top = bar_down.Value(), list.Invalidate(); }),
        bar_right(l, false, [this] { top = bar_right.Value() * Rows(), list.Invalidate(); }) {}

  int Count() const { return static_cast<int>(lines.size()); }
  bool Has(int item) const { return item >= 0 && item < Count(); }
  int Height() const { return item_height > 0 ? item_height : std::abs(list.GetFont().height) + 4; }
  int Rows() const {  // of one column
    const Rect r = list.ClientRect();
    const int rows = std::max(1, (r.Height() - 2) / Height());
    if (columns == 1 || Count() <= rows * columns) return rows;
    return std::max(1, (r.Height() - 2 - ScrollBar::Thickness()) / Height());
  }
  Rect Content() const {
    const Rect r = list.ClientRect();
    const int rows = Rows();
    Rect content{1, 1, r.right - 1, r.bottom - 1};
    if (columns == 1 && Count() > rows) content.right -= ScrollBar::Thickness();
    if (columns > 1 && Count() > rows * columns) content.bottom -= ScrollBar::Thickness();
    return content;
  }
  Rect Place(int item) const {
    const Rect content = Content();
    const int rows = Rows(), height = Height(), width = content.Width() / columns;
    const int column = columns == 1 ? 0 : (item - top) / rows, row = item - top - column * rows;
    return Rect::Box(content.left + column * width, content.top + row * height,
                     column + 1 == columns ? content.Width() - column * width : width, height);
  }
  void Scroll(int to) {  // and puts the bars where they belong
    const int rows = Rows(), page = rows * columns;
    const int last = columns == 1 ? Count() - rows : (Count() + rows - 1) / rows * rows - page;
    top = std::clamp(columns == 1 ? to : to / rows * rows, 0, std::max(0, last));
    const Rect r = list.ClientRect(), content = Content();
    bar_down.Place({content.right, 1, r.right - 1, r.bottom - 1}, columns == 1 ? last : 0, rows, top);
    bar_right.Place({1, content.bottom, r.right - 1, r.bottom - 1}, columns == 1 ? 0 : last / rows, columns,
                    top / rows);
  }
  void Reveal(int item) {
    const int rows = Rows(), page = rows * columns;
    int to = top;
    if (item < top) to = item;
    if (item >= top + page) to = columns == 1 ? item - page + 1 : item - page + rows;
    Scroll(Has(item) ? to : top);
  }
  CellLook Look(int item) const {
    CellLook look{list.BackColor(), list.GetFont(), 0, 1, {}, {}};
    if (!list.Enabled()) look.font.color = kGrayText;
    if (list.Selected(item)) look.back = kHighlight, look.font.color = kHighlightText;
    if (list.OnLook) list.OnLook(item, look);
    return look;
  }
  void SelectOnly(int first, int last) {
    if (first > last) std::swap(first, last);
    for (int i = 0; i < Count(); ++i) lines[i].selected = i >= first && i <= last;
  }
  void Choose(int item, unsigned shift) {
    if (multi && shift & kCtrl) {
      if (Has(item)) lines[item].selected ^= true;
      anchor = item;
    } else if (multi && shift & kShift && Has(anchor)) {
      SelectOnly(anchor, item);
    } else {
      SelectOnly(item, item);
      anchor = item;
    }
    value = item;
    Reveal(item);
  }
};

ListBox::ListBox(Component* owner, std::string name)
    : DrawingControl(owner, std::move(name)), inner_(std::make_unique<Inner>(*this)) {
  SetBackColor(kWindow);
  Widget()->setFocusPolicy(Qt::StrongFocus);
}

ListBox::~ListBox() = default;

std::string ListBox::Text() const { return inner_->Has(inner_->value) ? inner_->lines[inner_->value].text : ""; }

void ListBox::SetText(const std::string& text) {
  const auto found = std::ranges::find(inner_->lines, text, &Inner::Line::text);
  SetValue(found == inner_->lines.end() ? -1 : static_cast<int>(found - inner_->lines.begin()));
}

std::vector<std::string> ListBox::Items() const {
  std::vector<std::string> items;
  for (const Inner::Line& line : inner_->lines) items.push_back(line.text);
  return items;
}

void ListBox::SetItems(std::vector<std::string> items, int value) {
  inner_->lines.clear();
  for (std::string& item : items) inner_->lines.push_back({std::move(item)});
  SetValue(value);
}

int ListBox::Value() const { return inner_->value; }

void ListBox::SetValue(int item) {
  inner_->Choose(inner_->Has(item) ? item : -1, 0);
  Invalidate();
}

int ListBox::Top() const { return inner_->top; }

void ListBox::SetTop(int item) {
  inner_->Scroll(item);
  Invalidate();
}

void ListBox::SetColumns(int columns) {
  inner_->columns = std::max(1, columns);
  SetTop(inner_->top);
}

void ListBox::SetItemHeight(int height) {
  inner_->item_height = height;
  SetTop(inner_->top);
}

int ListBox::ItemAt(Point p) const {
  const Rect content = inner_->Content();
  if (!content.Contains(p)) return -1;
  const int rows = inner_->Rows(), row = (p.y - content.top) / inner_->Height();
  const int column =
      std::min(inner_->columns - 1, (p.x - content.left) / std::max(1, content.Width() / inner_->columns));
  const int item = inner_->top + column * rows + row;
  return row < rows + (inner_->columns == 1) && inner_->Has(item) ? item : -1;
}

void ListBox::SetChecks(bool shown) {
  inner_->checks = shown;
  Invalidate();
}

bool ListBox::Checked(int item) const { return inner_->Has(item) && inner_->lines[item].checked; }

void ListBox::SetChecked(int item, bool checked) {
  if (inner_->Has(item)) inner_->lines[item].checked = checked;
  Invalidate();
}

void ListBox::SetMulti(bool multi) { inner_->multi = multi; }

bool ListBox::Selected(int item) const { return inner_->Has(item) && inner_->lines[item].selected; }

void ListBox::SetSelected(int item, bool selected) {
  if (!inner_->multi) return SetValue(selected ? item : inner_->value == item ? -1 : inner_->value);
  if (inner_->Has(item)) inner_->lines[item].selected = selected;
  Invalidate();
}

void ListBox::Paint() {
  if (OnPaint) return OnPaint();
  Inner& in = *inner_;
  if (!std::exchange(in.painted, true)) in.Reveal(in.value);  // chosen when the size was not known
  in.Scroll(in.top);
  canvas.brush = {BackColor()};
  canvas.FillRect(ClientRect());
  const int page = in.Rows() * in.columns + (in.columns == 1);  // a cut line at the bottom
  for (int i = in.top; i < std::min(in.Count(), in.top + page); ++i) {
    const Inner::Line& line = in.lines[i];
    const CellLook look = in.Look(i);
    if (const auto r = DrawCell(canvas, in.Place(i), look, in.checks ? std::optional(line.checked) : std::nullopt))
      canvas.Text(*r, line.text, look.h_align, look.v_align);
  }
  DrawFrame(canvas, ClientRect());
}

// On the line that it meets.
void ListBox::DblClick() {
  const int item = ItemAt(MousePoint());
  if (!OnDblClick || item < 0) return;
  inner_->double_clicked = true;
  if (!Selected(item)) inner_->Choose(item, 0), Invalidate();
  DrawingControl::DblClick();
}

void ListBox::MouseDown(const Mouse& m) {
  Inner& in = *inner_;
  // The handler of the double-click may have filled the list anew: another line may lie here.
  if (std::exchange(in.double_clicked, false)) return DrawingControl::MouseDown(m);
  if (!Focused()) SetFocus();
  const int item = ItemAt({m.x, m.y});
  in.pressed = m.button == kLeftButton ? item : -1;
  in.press = {m.x, m.y};
  in.choose_on_release = false;
  const bool check =
      in.checks && item >= 0 && m.button == kLeftButton && m.x < CheckPlace(in.Place(item), 0).right + kPadding;
  if (item >= 0) {
    // Several selected lines stay so while they may be dragged, and for the pop-up.
    const bool keep = in.multi && Selected(item) && !(m.shift & (kCtrl | kShift));
    if (keep)
      in.value = item, in.choose_on_release = m.button == kLeftButton;
    else
      in.Choose(item, m.shift);
    if (check) in.lines[item].checked ^= true;
    Invalidate();
  }
  const Handle id = Id();
  if (check && OnCheck) OnCheck(item);
  if (Find(id)) DrawingControl::MouseDown(m);
}

void ListBox::MouseMove(const Mouse& m) {
  Inner& in = *inner_;
  if (m.shift & kLeftButton && in.pressed >= 0) {
    if (std::abs(m.x - in.press.x) + std::abs(m.y - in.press.y) > 4) in.dragging = true;
    if (in.dragging) {
      ListBox* const target = ParentForm() ? ListAt(*ParentForm(), ToScreen({m.x, m.y})) : nullptr;
      SetCursor(target && target->OnAccept && target->OnAccept(*this) ? Cursor::Hand : Cursor::Default);
    }
  } else if (OnLook) {
    const int item = ItemAt({m.x, m.y});
    SetHint(item < 0 ? "" : in.Look(item).hint);
  }
  DrawingControl::MouseMove(m);
}

void ListBox::MouseUp(const Mouse& m) {
  Inner& in = *inner_;
  const bool dragged = std::exchange(in.dragging, false);
  if (m.button == kLeftButton) {
    const int item = std::exchange(in.pressed, -1);
    if (std::exchange(in.choose_on_release, false) && !dragged && in.Has(item)) in.Choose(item, 0), Invalidate();
  }
  const Handle id = Id();
  if (dragged) {
    SetCursor(Cursor::Default);
    const Point screen = ToScreen({m.x, m.y});
    ListBox* const target = ParentForm() ? ListAt(*ParentForm(), screen) : nullptr;
    if (target && target->OnAccept && target->OnAccept(*this) && target->OnDrop)
      target->OnDrop(*this, target->ToClient(screen));
  }
  if (Find(id)) DrawingControl::MouseUp(m);
}

bool ListBox::Wheel(int lines, unsigned shift) {
  if (DrawingControl::Wheel(lines, shift)) return true;
  const int before = inner_->top;
  SetTop(before - lines * (inner_->columns == 1 ? 3 : inner_->Rows()));
  return inner_->top != before;
}

void ListBox::KeyDown(int& key, unsigned shift) {
  const Handle id = Id();
  DrawingControl::KeyDown(key, shift);
  if (!Find(id)) return;
  Inner& in = *inner_;
  if (in.Count() == 0 || key == kNoKey || shift & kAlt) return;
  if (key == kSpace && in.Has(in.value)) {
    key = kNoKey;
    if (in.checks) {
      SetChecked(in.value, !Checked(in.value));
      if (OnCheck) OnCheck(in.value);
    } else if (in.multi) {
      in.Choose(in.value, kCtrl);
      Invalidate();
    }
    return;
  }
  const int rows = in.Rows();
  const auto step = StepOf(key, rows);
  if (!step || (step->x && in.columns == 1)) return;
  key = kNoKey;
  const int to = std::clamp(in.value + step->x * rows + step->y, 0, in.Count() - 1);
  if (to == in.value) return;
  in.Choose(to, shift & kShift);
  Invalidate();
  Click();
}

// A letter or digit goes to the next line that begins with it.
void ListBox::KeyPress(char32_t& character) {
  const Handle id = Id();
  DrawingControl::KeyPress(character);
  if (!Find(id) || character <= ' ') return;
  std::string begin;
  AppendCharacter(begin, character);
  for (int step = 1; step <= inner_->Count(); ++step) {
    const int item = (std::max(inner_->value, -1) + step) % inner_->Count();
    if (!UpperCase(inner_->lines[item].text).starts_with(UpperCase(begin))) continue;
    character = 0;
    if (item == inner_->value) return;
    SetValue(item);
    return Click();
  }
}

void ListBox::Resize() {
  inner_->Reveal(-1);
  DrawingControl::Resize();
}

}  // namespace ui
