#pragma once
// Inside the toolkit: what the controls behind Items.h are made with.
#include "toolkit/Items.h"
#include "toolkit/inner/Inside.h"

namespace ui {

inline Qt::Alignment AlignOf(int h_align) {
  return (h_align == 1 ? Qt::AlignRight : h_align == 2 ? Qt::AlignHCenter : Qt::AlignLeft) | Qt::AlignVCenter;
}

inline void TellChoice(Control& control) {
  Fire(control, control.OnClick);
  Fire(control, control.OnChange);
}

// `make` gets the form, which owns the controls of its rows, and the control in which this one stands.
template <class Make>
Item MakeItem(const char* kind, Make make) {
  auto recipe = std::make_shared<Item::Recipe>();
  recipe->kind = kind;
  recipe->make = [make = std::move(make)](Component& owner, Control& parent) -> Control* {
    Control* const control = make(owner);
    if (control->Parent() != &parent) control->SetParent(&parent);
    return control;
  };
  return Item(std::move(recipe));
}

// The same for most kinds: made from `arguments`, with the action as one of its events.
template <class Made, class... A>
Item MakeItem(const char* kind, std::function<void()> Control::*event, Action action, A... arguments) {
  return MakeItem(kind, [=](Component& owner) {
    auto* control = New<Made>(owner, arguments...);
    control->*event = action;
    return control;
  });
}

}  // namespace ui
