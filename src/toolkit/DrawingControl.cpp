#include "toolkit/DrawingControl.h"

#include <QCoreApplication>
#include <QImage>
#include <QPaintEvent>
#include <QPainter>

#include "toolkit/inner/Fonts.h"
#include "toolkit/inner/Inside.h"

namespace ui {
namespace {

const auto kPaint = static_cast<QEvent::Type>(QEvent::registerEventType());
const auto kCopy = static_cast<QEvent::Type>(QEvent::registerEventType());

class Pane : public QWidget {  // shows the canvas; the drawing is done elsewhere
 public:
  explicit Pane(const Canvas& canvas) : canvas_(canvas) { setAttribute(Qt::WA_OpaquePaintEvent); }
  std::function<void()> OnPaint, OnCopy;

 private:
  bool event(QEvent* e) override {
    if (e->type() == kPaint) return OnPaint(), true;
    if (e->type() == kCopy) return OnCopy(), true;
    return QWidget::event(e);
  }
  void paintEvent(QPaintEvent* e) override {
    const QImage image = QtImage(canvas_);
    QPainter painter(this);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    for (const QRect& r : e->region()) {
      // Under any clip but a rectangle, as beside a control that lies on this one, Qt hands the rows to its threads and
      // waits for them: that takes longer than the copy.
      painter.setClipRect(r);
      painter.drawImage(r, image, r);
    }
  }
  const Canvas& canvas_;
};

}  // namespace

struct DrawingControl::State {
  bool wanted = true, posted = false, painting = false;
};

DrawingControl::DrawingControl(Component* owner, std::string name)
    : Control(owner, std::move(name), new Pane(canvas)), state_(std::make_unique<State>()) {
  auto* const pane = static_cast<Pane*>(Widget());
  inside_->wide = inside_->tall = true;
  inside_->natural = [] { return Size{Scaled(200), Scaled(120)}; };
  inside_->sized = [this] {
    canvas.Resize(ClientRect().Width(), ClientRect().Height(), BackColor());
    Invalidate();
  };
  inside_->shown = [this] {
    if (state_->wanted) Invalidate();
  };
  pane->OnPaint = inside_->paint = [this] {
    state_->posted = false;
    if (!state_->wanted || state_->painting || Freeing()) return;
    state_->wanted = false;
    state_->painting = true;
    const Handle id = Id();
    Gate::Call(this, [this] { Paint(); });
    if (!ui::Find(id)) return;
    state_->painting = false;
    if (state_->wanted) Invalidate();
  };
  // The first stroke after a copy asks for the next one, which takes all that was drawn until then.
  canvas.watch_.changed = [pane] { QCoreApplication::postEvent(pane, new QEvent(kCopy)); };
  pane->OnCopy = [this] {
    const Rect r = std::exchange(canvas.watch_.area, {});
    Widget()->update(r.left, r.top, r.Width(), r.Height());
  };
}

DrawingControl::~DrawingControl() { FreeOwned(); }

void DrawingControl::SetNaturalSize(Size size) {
  inside_->natural = [size] { return size; };
}

void DrawingControl::Invalidate() {
  state_->wanted = true;
  if (state_->posted || state_->painting || !Widget()->isVisible()) return;
  state_->posted = true;
  QCoreApplication::postEvent(Widget(), new QEvent(kPaint), Qt::LowEventPriority);
}

void DrawingControl::Repaint() {
  state_->wanted = true;
  if (state_->painting) return;
  inside_->Show();
  inside_->paint();
  inside_->Flush();
}

void DrawingControl::Paint() {
  if (OnPaint) return OnPaint();
  canvas.brush = {BackColor()};
  canvas.FillRect(ClientRect());
}

}  // namespace ui
