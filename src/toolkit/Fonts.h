#pragma once
// Inside the toolkit: the faces behind the names that settings store, and their glyphs.
#include <QColor>
#include <QFont>

#include "toolkit/Types.h"

namespace ui {

QFont QtFont(const Font& font);  // the face and size that a canvas takes for it
QColor QtColor(Color color);     // also the colours of the desktop

}  // namespace ui
