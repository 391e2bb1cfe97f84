#pragma once
// What is owned, named, tagged and sent messages. Members and objects on the stack are fine: they leave their owner
// when they end. Free and Release are for objects made by New. Work that calls what subclasses override belongs in
// Created and BeforeFree, not in constructors and destructors. After a pump or a modal form, ask Find before touching
// an object that the user may have closed.
// "Soon" means, in all of the toolkit: when the running event has returned to the message loop. Everything but Post is
// for the graphical thread.
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace ui {

struct Message {
  unsigned number = 0;
  std::intptr_t w = 0, l = 0;
};
using Handle = std::uint64_t;  // never used again after its component is gone; 0 is none

class Component {
 public:
  explicit Component(Component* owner = nullptr, std::string name = {});
  virtual ~Component();  // frees what it owns
  Component(const Component&) = delete;
  Component& operator=(const Component&) = delete;

  Component* Owner() const;
  const std::string& Name() const;
  std::string ClassName() const;  // "TfrmFunc010401"; not yet in a constructor
  const std::vector<Component*>& Owned() const;
  Handle Id() const;

  void Free();     // at once; but while an event or a loop of it, or of something in it, is running, this is Release
  void Release();  // as soon as no event is running; hidden and deaf until then. Its dialogs end as cancelled
  bool Freeing() const;  // it or an owner

  virtual void Created() {}     // the object is complete
  virtual void BeforeFree() {}  // it still is
  virtual void Receive(const Message&) {}

  int tag = 0;

 protected:
  void FreeOwned();  // for destructors that need their parts gone before themselves

 private:
  template <class T, class... Args>
  friend T* New(Args&&... args);
  friend struct Gate;
  void PrepareFree();
  void Destroy();

  Component* owner_;
  std::string name_;
  std::vector<Component*> owned_;
  Handle id_;
  bool made_ = false;  // by New: its owner frees it
  bool freeing_ = false, prepared_ = false;
};

// Constructs, then calls Created. The owner frees it; without one, the caller does.
template <class T, class... Args>
T* New(Args&&... args) {
  auto object = std::make_unique<T>(std::forward<Args>(args)...);
  object->made_ = true;
  object->Created();
  return object.release();
}

// While one lives, an event of the component is running. The toolkit has one around every event that it brings; a
// control makes its own where it calls handlers for other reasons.
class Handling {
 public:
  explicit Handling(const Component* component);
  ~Handling();
  Handling(const Handling&) = delete;
  Handling& operator=(const Handling&) = delete;
};

Component* Find(Handle id);                        // null when it is gone
void Post(Handle to, const Message& message);      // from any thread; handled soon, in order
void Post(Handle to, std::function<void()> work);  // the same; dropped when `to` is gone
void Send(Handle to, const Message& message);      // handled when it returns

}  // namespace ui
