#pragma once
// Windows, and dialogs made of rows. A button with a result sets it, runs its handler, which may change it (0: stay
// open), then OnCloseQuery and OnClose. A handler that throws leaves the form open. The window's close box is kCancel.
// Enter presses the focused button, else the first kOk button; Esc the first kCancel button; both only when no handler
// used the key. A dialog fills itself in its constructor or in OnOpen: OnActivate would throw away what the user typed
// before opening a dialog above. No form is larger than the screen or outside it. It stays above its owner. Bounds do
// not count the frame of the desktop's window manager, but a dialog leaves room for it. The focus begins on the first
// control that is no button for a side errand, so that Enter confirms.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "toolkit/Control.h"

namespace ui {

enum class Border { Dialog, Sizeable, Tool, None };
enum class WindowState { Normal, Minimized, Maximized };

class Form : public Control {  // Text is the caption
 public:
  explicit Form(Component* owner, std::string name = {}, const std::string& caption = {}, Rows rows = {});
  ~Form() override;
  void Build(Rows rows);  // for forms with members
  void Fit();             // the size that the visible rows need
  void SetBounds(const Rect& bounds) override;
  void SetVisible(bool visible) override;
  std::string Text() const override;
  void SetText(const std::string& text) override;
  Control& operator[](const std::string& name);  // also inside panes and panels; throws when there is none
  template <class T>
  T& Get(const std::string& name) {
    return dynamic_cast<T&>((*this)[name]);
  }

  void SetBorder(Border border);
  void SetClientSize(int width, int height);
  void SetOnTop(bool on_top);
  virtual void SetMenu(MenuItem* menu);  // null: none; not owned
  virtual void Show();
  int ShowModal();  // in the middle of its owner unless SetBounds was called
  int Result() const;
  void SetResult(int result);  // not 0: closes the modal form
  void Close();

  std::function<void()> OnOpen;      // once, before it is first seen
  std::function<void()> OnActivate;  // then, and whenever a modal form above it has closed
  std::function<bool()> OnCloseQuery;
  std::function<void()> OnClose;  // whatever closed it; Result() tells
  bool free_on_close = false;

 protected:
  virtual Control* KeyTarget() { return this; }        // where keys go while nothing in the form has the focus
  void ShowMenu(const std::vector<MenuItem*>& items);  // side by side; none: no menu bar

 private:
  friend struct Gate;
  void Open();
  void FocusFirst();
  bool PressButtonFor(int key, Control& focused);
  struct State;
  std::unique_ptr<State> state_;
};
extern std::function<void(Form&)> ModalDriver;  // tests: called in place of waiting for the user

}  // namespace ui
