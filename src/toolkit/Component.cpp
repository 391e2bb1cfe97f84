#include "toolkit/Component.h"

#ifdef __GNUG__
#include <cxxabi.h>
#endif

#include <algorithm>
#include <cstdlib>
#include <typeinfo>
#include <unordered_map>

#include "foundation/threads/Loop.h"
#include "toolkit/inner/Gate.h"

namespace ui {
namespace {
Handle last_id = 0;
std::unordered_map<Handle, Component*>& Alive() {  // outlives components that are static objects
  static auto& alive = *new std::unordered_map<Handle, Component*>;
  return alive;
}
}  // namespace

Component::Component(Component* owner, std::string name) : owner_(owner), name_(std::move(name)), id_(++last_id) {
  Alive()[id_] = this;
  if (owner_) owner_->owned_.push_back(this);
}

Component::~Component() {
  FreeOwned();
  if (owner_) std::erase(owner_->owned_, this);
  Alive().erase(id_);
}

void Component::FreeOwned() {
  freeing_ = true;
  while (!owned_.empty()) {  // the latest first, as members do
    Component* const last = owned_.back();
    owned_.pop_back();
    last->owner_ = nullptr;
    if (last->made_) last->Destroy();
  }
}

Component* Component::Owner() const { return owner_; }
const std::string& Component::Name() const { return name_; }
const std::vector<Component*>& Component::Owned() const { return owned_; }
Handle Component::Id() const { return id_; }

std::string Component::ClassName() const {
  std::string name = typeid(*this).name();
#ifdef __GNUG__
  const std::unique_ptr<char, void (*)(void*)> plain(abi::__cxa_demangle(name.c_str(), nullptr, nullptr, nullptr),
                                                     std::free);
  if (plain) name = plain.get();
#endif
  const std::size_t before = name.find_last_of(": ");
  return before == std::string::npos ? name : name.substr(before + 1);
}

void Component::PrepareFree() {
  if (prepared_) return;
  prepared_ = true;
  if (made_) Gate::Call(this, [this] { BeforeFree(); });
  freeing_ = true;
  for (const auto owned = owned_; Component * c : owned)
    if (std::ranges::find(owned_, c) != owned_.end()) c->PrepareFree();
}

void Component::Free() {
  if (Gate::Running(*this)) return Release();
  Destroy();
}

void Component::Destroy() {
  PrepareFree();
  delete this;
}

void Component::Release() { Gate::Release(*this); }

bool Component::Freeing() const { return freeing_ || (owner_ && owner_->Freeing()); }

Component* Find(Handle id) {
  const auto found = Alive().find(id);
  return found == Alive().end() ? nullptr : found->second;
}

void Post(Handle to, std::function<void()> work) {
  Loop::Post([to, work = std::move(work)] {
    if (Component* const c = Find(to); c && !c->Freeing()) Gate::Call(c, work);
  });
}

void Post(Handle to, const Message& message) {
  Post(to, [to, message] { Find(to)->Receive(message); });
}

void Send(Handle to, const Message& message) {
  if (Component* const c = Find(to); c && !c->Freeing()) {
    const Handling running(c);
    c->Receive(message);
  }
}

}  // namespace ui
