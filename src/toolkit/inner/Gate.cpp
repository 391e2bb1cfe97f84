#include "toolkit/inner/Gate.h"

#include <QDeadlineTimer>
#include <QEventLoop>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QThread>
#include <QWidget>
#include <QWindow>
#include <algorithm>
#include <cstdio>
#include <optional>
#include <vector>

#include "toolkit/Form.h"

namespace ui {
namespace {

// All of this belongs to the graphical thread.

struct StackEntry {  // what is on the stack
  Handle component;
  bool loop;  // it pumps; else it is an event
};
std::vector<StackEntry> frames;

struct Modal {
  Form* form;
  Handle below;
  std::size_t frames;  // up to its own loop
  QEventLoop* loop = nullptr;
  bool closed = false;
  std::vector<std::unique_ptr<QKeyEvent>>* typed_ahead = nullptr;  // while it is not shown yet
};
std::vector<Modal> modals;  // the one on top last
bool typing = false;        // the last thing that the user pressed was a key
struct {
  bool since_last = false, before_last = false;  // press of the mouse
} scene_changed;

struct Closing {
  enum Step { Wanted, Asking, Agreed, Finishing };
  Handle form;
  Step step;
  std::size_t frames = 0;  // Wanted: it is asked when no more than these are left
};
std::vector<Closing> closings;

std::vector<Handle> released;

bool Holds(const Component* above, Component* c) {  // it is c, or c belongs to it or stands in it
  if (!c || c == above) return c;
  const auto* control = dynamic_cast<Control*>(c);
  return Holds(above, c->Owner()) || (control && Holds(above, control->Parent()));
}

template <class Item, class Field, class Value>
Item* FindBy(std::vector<Item>& items, Field field, Value value) {
  const auto found = std::ranges::find(items, value, field);
  return found == items.end() ? nullptr : &*found;
}
Closing* ClosingOf(const Form& form) { return FindBy(closings, &Closing::form, form.Id()); }
Modal* ModalOf(const Form& form) { return FindBy(modals, &Modal::form, &form); }

void SetStep(const Form& form, Closing::Step step, std::size_t frames_left = 0) {
  Gate::StayOpen(form);
  closings.push_back({form.Id(), step, frames_left});
}

bool RunsFrom(std::size_t first, const Component& component) {
  return std::any_of(frames.begin() + static_cast<std::ptrdiff_t>(first), frames.end(),
                     [&](const StackEntry& frame) { return Holds(&component, Find(frame.component)); });
}
bool Loops(const Component& component) {
  return std::ranges::any_of(frames,
                             [&](const StackEntry& f) { return f.loop && Holds(&component, Find(f.component)); });
}

// The dialogs that belong to the component or stand above it, and all above those.
void CancelDialogsOf(const Component& component, const Form* but) {
  bool above = false;
  for (std::size_t i = 0; i < modals.size(); ++i) {
    const Modal modal = modals[i];
    above = above || Holds(&component, modal.form) || Holds(&component, Find(modal.below));
    const Closing* const closing = ClosingOf(*modal.form);
    if (!above || modal.form == but || modal.closed || (closing && closing->step >= Closing::Agreed)) continue;
    const Handling quietly(nullptr);  // no step is taken before all are cancelled
    modal.form->SetResult(kCancel);
    SetStep(*modal.form, Closing::Agreed);
  }
}

void Ask(Form& form) {
  const Handling running(&form);
  SetStep(form, Closing::Asking);
  bool agreed = false;
  const auto ask = form.OnCloseQuery;
  Gate::Call(&form, [&] { agreed = !ask || form.Freeing() || ask(); });
  if (Gate::MustClose(form)) return;  // cancelled meanwhile
  if (!agreed) return Gate::StayOpen(form), form.SetResult(0);
  SetStep(form, Closing::Agreed);
  CancelDialogsOf(form, &form);
}

void Finish(Form& form) {
  const Handling running(&form);
  Gate::SceneChanged();
  SetStep(form, Closing::Finishing);
  Fire(form, form.OnClose);
  form.SetVisible(false);
  Gate::StayOpen(form);
  if (Modal* const modal = ModalOf(form)) {
    modal->closed = true;
    if (modal->loop) modal->loop->quit();
  } else if (form.free_on_close) {
    form.Release();
  }
}

bool IsDue(const Closing& closing) {
  if (closing.step == Closing::Wanted) return frames.size() <= closing.frames;
  const auto& form = static_cast<const Form&>(*Find(closing.form));
  const Modal* const modal = ModalOf(form);
  return closing.step == Closing::Agreed && !RunsFrom(modal ? modal->frames : 0, form);
}

// A dialog that a key opens gets the keys that follow: the first digit of a code opens the picker while the others are
// on their way, and Qt drops what is addressed to a window below a modal one. Some of them wait in Qt's queue already;
// the rest is left with the window system until the dialog has the focus.
void ShowForTyping(Form& form) {
  std::vector<std::unique_ptr<QKeyEvent>> keys;
  modals.back().typed_ahead = &keys;
  QCoreApplication::processEvents();
  modals.back().typed_ahead = nullptr;
  const auto wanted = [&] { return !modals.back().closed && !form.Freeing(); };
  if (!wanted()) return;
  {
    const Handling opening(&form);
    form.Show();
  }
  QWindow* const window = form.Widget()->windowHandle();
  for (const QDeadlineTimer limit(300); wanted() && QGuiApplication::focusWindow() != window && !limit.hasExpired();
       QThread::msleep(1))
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
  for (auto& key : keys) QCoreApplication::postEvent(window, key.release());
}

void Leave() {
  frames.pop_back();
  if (!closings.empty()) Gate::Settle();
  if (!released.empty() && (frames.empty() || frames.back().loop)) FreeReleasedSoon();
}

}  // namespace

Handling::Handling(const Component* component) { frames.push_back({component ? component->Id() : 0, false}); }
Handling::~Handling() { Leave(); }

Busy::Busy(Component& component) { frames.push_back({component.Id(), true}); }
Busy::~Busy() { Leave(); }

void Gate::Report(Component* sender, const std::exception& error) {
  if (Application::OnException) return Application::OnException(sender, error);
  std::fprintf(stderr, "%s: %s\n", sender ? (sender->ClassName() + " " + sender->Name()).c_str() : "Error",
               error.what());
}

// ---- Freeing

bool Gate::Running(const Component& component) { return RunsFrom(0, component); }

void Gate::Release(Component& component) {
  if (std::ranges::find(released, component.Id()) != released.end()) return;
  const Handling running(nullptr);
  component.freeing_ = true;
  if (auto* control = dynamic_cast<Control*>(&component)) control->Widget()->hide();
  released.push_back(component.Id());
  CancelDialogsOf(component, nullptr);
}

void Gate::FreeReleased() {
  if (!std::ranges::all_of(frames, &StackEntry::loop)) return;
  for (;;) {
    std::erase_if(released, [](Handle id) { return !ui::Find(id); });
    const auto next = std::ranges::find_if(released, [](Handle id) { return !Running(*ui::Find(id)); });
    if (next == released.end()) return;
    Component* const component = ui::Find(*next);
    released.erase(next);
    Call(nullptr, [&] { component->Free(); });
  }
}

// ---- Closing

void Gate::CloseSoon(Form& form) {
  const Modal* const modal = ModalOf(form);
  if (ClosingOf(form) || (modal && modal->closed)) return;
  const auto loop = std::find_if(frames.rbegin(), frames.rend(), [](const StackEntry& frame) { return frame.loop; });
  SetStep(form, Closing::Wanted, static_cast<std::size_t>(frames.rend() - loop));
  Settle();
}

void Gate::CloseNow(Form& form) {
  if (const Closing* const closing = ClosingOf(form); closing && closing->step != Closing::Wanted) {
    if (closing->step == Closing::Asking) CancelDialogsOf(form, &form);  // the program no longer waits for an answer
    return;
  }
  const Handling running(&form);
  form.SetResult(kCancel);
  Ask(form);
  if (MustClose(form) && !Loops(form)) Finish(form);
}

bool Gate::MustClose(const Form& form) {
  const Closing* const closing = ClosingOf(form);
  return closing && closing->step == Closing::Agreed;
}

bool Gate::Goes(Form& form) {
  return form.Freeing() || std::ranges::any_of(closings, [&](const Closing& closing) {
           return closing.step == Closing::Agreed && Holds(ui::Find(closing.form), &form);
         });
}

void Gate::StayOpen(const Form& form) {
  std::erase_if(closings, [&](const Closing& closing) { return closing.form == form.Id(); });
}

// Handlers that it calls may open dialogs, whose loops come here again: so it keeps nothing from one step to the next.
void Gate::Settle() {
  while (frames.empty() || frames.back().loop) {
    const auto next = std::ranges::find_if(closings, IsDue);
    if (next == closings.end()) return;
    Form& form = static_cast<Form&>(*ui::Find(next->form));
    if (next->step == Closing::Agreed)
      Finish(form);
    else if (form.Result() != 0)
      Ask(form);
    else
      StayOpen(form);
  }
}

void Gate::RunModal(Form& form, Form* below) {
  const Handling running(&form);
  SceneChanged();
  std::optional<Busy> under, owner;  // they stay until the dialog has ended
  if (below) under.emplace(*below);
  if (form.Owner()) owner.emplace(*form.Owner());
  struct Run {
    Form& form;
    Run(Form& shown, Handle below_id) : form(shown) {
      frames.push_back({0, true});
      modals.push_back({&form, below_id, frames.size()});
    }
    ~Run() {
      StayOpen(form);
      form.SetVisible(false);
      modals.pop_back();
      Leave();
    }
  } const run(form, below ? below->Id() : 0);

  form.SetVisible(false);
  if (typing && !ModalDriver) {
    ShowForTyping(form);
  } else if (!form.Freeing()) {  // else it could not hear its buttons
    const Handling opening(&form);
    form.Show();
  }
  if (!modals.back().closed && !form.Freeing()) {
    if (ModalDriver) {
      ModalDriver(form);
    } else {
      QEventLoop loop;
      modals.back().loop = &loop;
      loop.exec();
      modals.back().loop = nullptr;
    }
  }
  if (modals.back().closed) return;
  const Handling ending(&form);  // the program ends, or a test gave no answer
  form.SetResult(kCancel);
  Finish(form);
}

bool Gate::HoldsBack(QEvent& event) {
  const bool key = event.type() == QEvent::KeyPress;
  if (!key && event.type() != QEvent::MouseButtonPress && event.type() != QEvent::MouseButtonDblClick) return false;
  typing = key;
  if (modals.empty() || !modals.back().typed_ahead) return false;
  if (auto* const press = key ? static_cast<QKeyEvent*>(&event) : nullptr; press && !IsRepeat(*press))
    modals.back().typed_ahead->emplace_back(press->clone());
  return true;
}

void Gate::SceneChanged() { scene_changed.since_last = true; }

// The second press of a double-click means what the first one met. When that has made room for something else, it is
// dropped with its moves and its release. A window hears of it twice: as of any press, and then as a double-click.
bool Gate::IsStray(const QEvent& event) {
  static bool dropping = false;
  switch (event.type()) {
    case QEvent::MouseButtonPress:
      scene_changed = {false, scene_changed.since_last};
      return dropping = false;
    case QEvent::MouseButtonDblClick:
      return dropping = scene_changed.before_last;
    case QEvent::MouseMove:  // without a button the release has gone elsewhere
      return dropping = dropping && static_cast<const QMouseEvent&>(event).buttons() != Qt::NoButton;
    case QEvent::MouseButtonRelease:
      return std::exchange(dropping, false);
    case QEvent::ShortcutOverride:
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
      return IsStrayRepeat(static_cast<const QKeyEvent&>(event));
    default:
      return false;
  }
}

bool Gate::IsModal(const Form& form) { return ModalOf(form); }
Form* Gate::TopModal() { return modals.empty() ? nullptr : modals.back().form; }

}  // namespace ui
