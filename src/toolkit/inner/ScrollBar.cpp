#include "toolkit/inner/ScrollBar.h"

#include <QApplication>
#include <QScrollBar>
#include <QSignalBlocker>
#include <QStyle>

#include "toolkit/inner/Gate.h"

namespace ui {

ScrollBar::ScrollBar(Control& control, bool vertical, std::function<void()> moved)
    : bar_(new QScrollBar(vertical ? Qt::Vertical : Qt::Horizontal, control.Widget())) {
  bar_->hide();
  bar_->setCursor(Qt::ArrowCursor);
  QPalette plain;  // not the list's colours: its white texts would make white arrows
  for (const auto role : {QPalette::Window, QPalette::WindowText}) plain.setColor(role, plain.color(role));
  bar_->setPalette(plain);
  QObject::connect(bar_, &QScrollBar::valueChanged, bar_,
                   [&control, moved = std::move(moved)] { Gate::Call(&control, moved); });
}

int ScrollBar::Thickness() { return QApplication::style()->pixelMetric(QStyle::PM_ScrollBarExtent); }

void ScrollBar::Place(const Rect& bounds, int last, int page, int value) {
  const QSignalBlocker quiet(bar_);
  bar_->setVisible(last > 0);
  if (last <= 0) return bar_->setValue(0);
  bar_->setGeometry(bounds.left, bounds.top, bounds.Width(), bounds.Height());
  bar_->setRange(0, last);
  bar_->setPageStep(page);
  bar_->setValue(value);
}

int ScrollBar::Value() const { return bar_->value(); }

}  // namespace ui
