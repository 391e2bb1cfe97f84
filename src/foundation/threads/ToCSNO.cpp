#include "foundation/threads/ToCSNO.h"

#include <exception>

#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/text/Text.h"
#include "foundation/threads/Loop.h"
#include "foundation/time/Clock.h"

namespace {
constexpr char kEntries[] = "CS_ENTER.TXT";
std::string Span(std::int64_t milliseconds) {
  return Clock::Format(DateTime(std::chrono::milliseconds(milliseconds)), "nn:ss");
}
}  // namespace

ToCSNO::ToCSNO(std::string name) : name_(std::move(name)), diagnostic_(Files::Exists("TESTCS")) {}

std::string ToCSNO::Label(int owner, int held_by, std::string_view note) const {
  return Format("%s: %3.3d-%3.3d %s", name_, owner, held_by, note);
}

bool ToCSNO::TryTake() {
  std::thread::id nobody;
  if (diagnostic_) return holder_.compare_exchange_strong(nobody, std::this_thread::get_id());
  if (!mutex_.try_lock()) return false;
  holder_ = std::this_thread::get_id();
  return true;
}

// Diagnostic mode: a holder that keeps the lock for longer than the limit loses it.
void ToCSNO::TakeOrOverride(int owner, std::string_view note) {
  const std::int64_t start = Clock::Ticks();
  std::int64_t since = start;  // this holder is known
  unsigned entry = entries_;
  while (!TryTake()) {
    std::thread::id holder = holder_;
    if (entry != entries_) entry = entries_, since = Clock::Ticks();
    if (Clock::Ticks() - since >= slow_limit_ && holder != std::thread::id() &&
        holder_.compare_exchange_strong(holder, std::this_thread::get_id())) {
      TGxDEBUG::WriteLog(kEntries, Label(owner, owner_, note) + " Timeout " + Span(Clock::Ticks() - start));
      outer_owners_.clear();
      owner_ = 0;
      return;
    }
    Loop::Wait(1);
  }
}

bool ToCSNO::doEnter(int owner, std::string_view note, bool& entered, bool wait) {
  entered = false;
  const bool again = HeldHere();
  if (!wait && (again || !TryTake())) return true;
  const std::int64_t start = Clock::Ticks();
  const int held_by = owner_;
  // Made only for a log: locks are entered all the time.
  const auto label = [&] { return Label(owner, held_by, note); };
  try {
    if (again) {
      TGxDEBUG::WriteLog(kEntries, label());
    } else if (wait && diagnostic_) {
      TakeOrOverride(owner, note);
    } else if (wait) {
      mutex_.lock();
      holder_ = std::this_thread::get_id();
    }
    outer_owners_.push_back(owner_);
    owner_ = owner;
    ++entries_;
    entered = true;
  } catch (const std::exception&) {
    TGxDEBUG::LogExcept(Format("ToCSNO.doEnter:%s %d", label(), reinterpret_cast<std::intptr_t>(this)));
  }
  if (const std::int64_t waited = Clock::Ticks() - start; waited > slow_limit_)
    TGxDEBUG::LogExcept(Format("ToCSNO.doEnter:%s, Time=%s", label(), Span(waited)));
  return entered;
}

void ToCSNO::doLeave(bool entered) {
  if (!entered) return;
  if (!HeldHere()) {  // overridden meanwhile, or entered by another thread
    if (!diagnostic_) TGxDEBUG::LogExcept(Format("ToCSNO.doLeave: _iNO=%d", owner_.load()));
    return;
  }
  slow_limit_ = kSlowLimit;
  owner_ = outer_owners_.back();
  outer_owners_.pop_back();
  if (!outer_owners_.empty()) return;
  holder_ = std::thread::id();
  if (!diagnostic_) mutex_.unlock();
}

ToStringList_CSNO::~ToStringList_CSNO() {
  bool entered = false;
  while (!lock_.HeldHere() && lock_.Enter(9, entered, false) && !entered) Loop::Wait(1);
  Clear();
  lock_.doLeave(entered);
}

bool ToStringList_CSNO::GetListAndLock(ToStringList_CSNO* both, StringList*& list, ToCSNO*& lock) {
  list = both;
  lock = both ? &both->lock_ : nullptr;
  return both != nullptr;
}
