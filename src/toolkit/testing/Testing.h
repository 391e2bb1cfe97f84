#pragma once
// Real keys and mouse events for tests.
#include <functional>
#include <string>
#include <vector>

#include "toolkit/Form.h"

namespace ui {

void Press(Form& form, int key, unsigned shift = 0);  // down, character, up
void Hold(Form& form, int key, int repeats);          // the same, with automatic repeats before it is up
void Type(Form& form, const std::string& text);
void MousePress(Control& control, Point p, unsigned button = kLeftButton);
void MouseDrag(Control& control, Point p);
void MouseRelease(Control& control, Point p, unsigned button = kLeftButton);
void MouseClick(Control& control, Point p, unsigned button = kLeftButton);
void MouseDblClick(Control& control, Point p);
void MouseClickAgain(Form& window);  // where the last click was, and so soon that it becomes a double one
void MouseWheel(Control& control, Point p, int lines, unsigned shift = 0);  // up is positive
bool UsesInputMethod(const Control& control);                               // for the keys that are typed there
bool ShowsDesktopsFileDialog(const std::function<void()>& ask);             // where the desktop has one
void MinimizeByDesktop(Form& window);                                       // what was maximised is so again afterwards
bool SetScreens(const std::vector<Rect>& screens);  // false: the window system has those that it has
bool HasChineseFont();  // the test program's main asks first: without one every width is wrong

struct DesktopScale {  // what is made or painted meanwhile is as on a desktop of so many percent
  explicit DesktopScale(int percent);
  ~DesktopScale();
};

}  // namespace ui
