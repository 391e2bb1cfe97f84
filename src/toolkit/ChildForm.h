#pragma once
// A window inside the main window. One that is minimised is a title bar at the lower edge; a maximised one fills the
// work area, its name stands in the main window's title and its buttons beside the main menu. Only the active child is
// maximised: who becomes active takes that over.
#include <memory>
#include <string>

#include "toolkit/Form.h"

namespace ui {

class MainForm;
class ChildForm : public Form {  // OnActivate also comes whenever it becomes the active one
 public:
  static constexpr int kTitle = 24, kFrame = 4;               // at 96 dots per inch
  explicit ChildForm(MainForm& main, std::string name = {});  // active, at the next place; freed on close
  ~ChildForm() override;
  MainForm& Main() const;
  void SetText(const std::string& text) override;
  void SetBounds(const Rect& bounds) override;  // the same as SetPlace
  void Show() override;
  void Activate();  // takes over "maximised" from the child that was active
  WindowState State() const;
  void SetState(WindowState state);  // only maximising makes it the active one
  void ComeBack();                   // if it is minimised: the user has opened something in it
  // In the work area, with frame; also while maximised. A place belongs to the size of the work area for which it was
  // made: in a smaller one the window takes the same share of it, until it gets another place there.
  Rect Place() const;
  Size PlaceArea() const;
  void SetPlace(const Rect& place, Size area = {});  // none: the present one
  void SetMenu(MenuItem* menu) override;             // stands behind the first main menu while the child is active
  void DragWithMouse();                              // from a mouse-down, until the button is up

 private:
  friend class MainForm;
  struct Inner;
  std::unique_ptr<Inner> inner_;
};

}  // namespace ui
