#pragma once
// Everything in a window: its place, look, value and events.
//
//   kind                  Text                          Items  Value                 event
//   label, button,        caption                                                    OnClick
//   panel, group
//   toggle, check box     caption                              0 or 1                OnClick; check box OnChange
//   edit, number, memo    content                                                    OnChange
//   combo, radio group    chosen or typed text; title   yes    index, -1 none        OnChange
//   list box, tree        the selected line             yes    index, -1 none        OnClick; tree OnChange
//   up-down, gauge                                             position              OnChange
//   calendar                                                   yyyymmdd
//   pages                                                      the page in view
//
// OnChange of edits comes with every real change, also by the program; everything else tells only of the user, or of
// Click. Asking a control for what it lacks throws with its name. OnExit comes soon after the focus has gone, so it may
// show a notice or take the focus back. Colour and font are the parent's until set. Edits take only characters that
// code page 950 has. Mouse: press, then on release inside click, then up. Second press: double click, then down with
// kDouble; its release only up. The control keeps the mouse until the button is up; a disabled control leaves it to its
// parent. A second press is dropped when the first has opened or closed a dialog or changed the screen.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "toolkit/Canvas.h"
#include "toolkit/Component.h"
#include "toolkit/Items.h"
#include "toolkit/Types.h"

class QWidget;

namespace ui {

class Form;
class MenuItem;

class Control : public Component {
 public:
  ~Control() override;

  virtual std::string Text() const;
  virtual void SetText(const std::string& text);
  virtual std::vector<std::string> Items() const;
  virtual void SetItems(std::vector<std::string> items, int value = -1);
  virtual int Value() const;
  virtual void SetValue(int value);
  virtual void SetRange(int low, int high);
  virtual void SetReadOnly(bool read_only);
  virtual void SetAlign(int h_align);
  virtual int Top() const;  // the first line in view
  virtual void SetTop(int line);
  virtual void SelectAll();  // SetText leaves the caret behind the last character
  virtual void Click();      // as the user does it

  Control& Add(Item item);  // one simple control inside, placed by SetBounds
  Control* Parent() const;
  void SetParent(Control* parent);  // the place; the owner stays
  Form* ParentForm();
  Rect Bounds() const;
  virtual void SetBounds(const Rect& bounds);
  Rect ClientRect() const;
  void SetFill(bool fill);  // always as large as its parent
  Point ToScreen(Point p) const;
  Point ToClient(Point screen) const;
  Point MousePoint() const;  // in this control, of the event that is running

  bool Visible() const;
  virtual void SetVisible(bool visible);
  bool Enabled() const;
  void SetEnabled(bool enabled);  // with everything in it
  bool Focused() const;
  void SetFocus();
  void BringToFront();
  Color BackColor() const;
  void SetBackColor(Color color);
  const Font& GetFont() const;
  void SetFont(const Font& font);
  void SetCursor(Cursor cursor);
  void SetHint(const std::string& hint);
  void SetPopup(MenuItem* menu);  // for the right button, also over panes inside that have none; not owned
  virtual void Invalidate();      // painted soon
  virtual void Repaint();         // on the screen when it returns, also in a new window
  Canvas Picture();               // with everything in it

  QWidget* Widget() const;  // for the toolkit's own sources

  std::function<void()> OnClick, OnDblClick, OnChange, OnEnter, OnExit, OnResize, OnMouseEnter, OnMouseLeave;
  std::function<void(const Mouse&)> OnMouseDown, OnMouseMove, OnMouseUp;
  std::function<bool(int lines, unsigned shift)> OnWheel;           // a line for each notch, up is positive; true: used
  std::function<void(int&key, unsigned shift)> OnKeyDown, OnKeyUp;  // key = kNoKey: used
  std::function<void(char32_t& character)> OnKeyPress;              // character = 0: used

 protected:  // each calls the event of its name
  virtual void MouseDown(const Mouse& m);
  virtual void MouseMove(const Mouse& m);
  virtual void MouseUp(const Mouse& m);
  virtual void MouseEnter();
  virtual void MouseLeave();
  virtual void DblClick();
  virtual bool Wheel(int lines, unsigned shift);
  virtual void KeyDown(int& key, unsigned shift);
  virtual void KeyUp(int& key, unsigned shift);
  virtual void KeyPress(char32_t& character);
  virtual void Resize();

  Control(Component* owner, std::string name, QWidget* widget);  // takes the widget

  friend struct Gate;
  friend struct Table;
  friend class Form;
  struct Inside;  // for the toolkit's own sources, as is Widget
  std::unique_ptr<Inside> inside_;
};

}  // namespace ui
