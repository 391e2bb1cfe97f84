#pragma once
// A list with columns, checks, several selected lines and dragging.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "toolkit/CellLook.h"
#include "toolkit/DrawingControl.h"

namespace ui {

class ListBox : public DrawingControl {  // lines run down, then into the next column
 public:
  explicit ListBox(Component* owner, std::string name = {});
  ~ListBox() override;
  std::string Text() const override;
  void SetText(const std::string& text) override;  // selects the line
  std::vector<std::string> Items() const override;
  void SetItems(std::vector<std::string> items, int value = -1) override;
  int Value() const override;
  void SetValue(int item) override;  // and scrolls it into view
  int Top() const override;
  void SetTop(int item) override;
  void SetColumns(int columns);
  void SetItemHeight(int height);
  int ItemAt(Point p) const;  // -1: none
  void SetChecks(bool shown);
  bool Checked(int item) const;
  void SetChecked(int item, bool checked);
  void SetMulti(bool multi);
  bool Selected(int item) const;
  void SetSelected(int item, bool selected);
  std::function<void(int item)> OnCheck;
  std::function<void(int item, CellLook&)> OnLook;
  std::function<bool(ListBox& from)> OnAccept;       // may a line of that list be dropped here?
  std::function<void(ListBox& from, Point)> OnDrop;  // also from itself

 protected:
  void Paint() override;
  void DblClick() override;
  void MouseDown(const Mouse& m) override;
  void MouseMove(const Mouse& m) override;
  void MouseUp(const Mouse& m) override;
  bool Wheel(int lines, unsigned shift) override;
  void KeyDown(int& key, unsigned shift) override;
  void KeyPress(char32_t& character) override;
  void Resize() override;

 private:
  struct Inner;
  std::unique_ptr<Inner> inner_;
};

}  // namespace ui
