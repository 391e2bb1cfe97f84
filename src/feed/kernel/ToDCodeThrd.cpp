#include "feed/kernel/ToDCodeThrd.h"

#include "feed/kernel/KernelState.h"
#include "foundation/Guard.h"

using namespace std::chrono_literals;

namespace {
constexpr int kRingKilobytes = 2048, kStallMilliseconds = 5000;
constexpr auto kLongestRest = 250ms;  // the market clear must come without data too
constexpr auto kLongestSilence = 120s;

bool IsConnection(int connection) { return connection >= 0 && connection < kConnections; }
}  // namespace

ToDCodeThrd::ToDCodeThrd(KernelState& kernel, int connection)
    : kernel_(kernel),
      connection_(connection),
      ring_(kRingKilobytes, true, Format("ToDCodeThrd.RealPkt%d", connection)),
      frames_(kernel.LeadingSet()) {
  Beat();
}

ToDCodeThrd::~ToDCodeThrd() {
  Stop();
  if (thread_.joinable()) thread_.join();
}

bool ToDCodeThrd::Deliver(ByteView bytes) {
  const bool taken = ring_.Push(bytes);
  const std::lock_guard lock(wake_mutex_);
  if (!thread_.joinable()) {
    kernel_.WriteToKeep(Format("ToDCodeThrd.Create: F_iIndex=%d", connection_));
    Beat();
    ended_ = false;
    thread_ = std::thread([this] { Execute(); });
  }
  delivered_ = true;
  wake_.notify_one();
  return taken;
}

void ToDCodeThrd::Stop() {
  const std::lock_guard lock(wake_mutex_);
  stop_ = true;
  wake_.notify_one();
}

void ToDCodeThrd::Beat() { heartbeat_ = std::chrono::steady_clock::now(); }

std::chrono::seconds ToDCodeThrd::Silence() const {
  if (ended_) return 0s;
  return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::steady_clock::now() - heartbeat_.load());
}

void ToDCodeThrd::Execute() {
  const std::string name = Format("ToDCodeThrd.Execute(%d)", connection_);
  while (!stop_) {
    Guard(name, [this] { Step(); });
    std::unique_lock lock(wake_mutex_);
    wake_.wait_for(lock, kLongestRest, [this] { return delivered_ || stop_; });
    delivered_ = false;
  }
  ended_ = true;
}

void ToDCodeThrd::CheckClearMarket() {
  TakeLateDate();
  if (runs_clear_check && !stop_) kernel_.CheckClearMarket(connection_);
  Beat();
}

// Who connects during the day gets the date first, and behind it, only this once, the news so far.
void ToDCodeThrd::TakeLateDate() {
  if (!kernel_.date_came_late || !runs_clear_check || stop_) return;
  kernel_.date_came_late = false;
  keeps_buffers_ = true;
  kernel_.BeginNewDay(connection_);
  keeps_buffers_ = false;
}

void ToDCodeThrd::Step(ByteView more) {
  const std::lock_guard lock(step_mutex_);
  CheckClearMarket();
  if (enabled && !kernel_.cease_decode) {
    doDecodePacket(TakeWaiting());
    if (!more.empty()) doDecodePacket(more);
    CheckClearMarket();
  } else {
    ring_.Push(more);
  }
  held = static_cast<int>(frames_.Held());
  bad_packets = frames_.Bad();
}

void ToDCodeThrd::doDecodePacket(ByteView bytes) {
  if (kernel_.context.during_clear) return;
  const std::size_t held_before = frames_.Held();
  frames_.Push(bytes);
  const auto dispatch_all = [this] {
    bool any = false;
    while (const auto frame = Interrupted() ? std::nullopt : frames_.Next()) {
      kernel_.Dispatch(*frame, *this);
      TakeLateDate();
      any = true;
    }
    if (!any) return;
    const DateTime now = Clock::Now();
    last_good_packet = Clock::DayNumber(now);
    if (runs_clear_check && kernel_.resend.IsCaughtUp()) kernel_.context.record.HeardAt = now;
  };
  dispatch_all();
  if (held_before == 0 || frames_.Held() != held_before + bytes.size())
    waiting_since_ = Clock::Ticks();
  else if (Clock::Ticks() - waiting_since_ >= kStallMilliseconds && frames_.SkipStalled()) {
    dispatch_all();
    waiting_since_ = Clock::Ticks();
  }
}

void ToDCodeThrd::ResetBuffers() {
  if (keeps_buffers_) return;
  const std::lock_guard lock(wake_mutex_);
  ring_.Clear();
  reset_ = true;
}

Bytes ToDCodeThrd::TakeWaiting() {
  const std::lock_guard lock(wake_mutex_);
  if (reset_.exchange(false)) frames_.Reset();
  return ring_.Pop();
}

std::shared_ptr<ToDCodeThrd> DecodeThreads::GetDCodeThrd(int connection) const {
  const std::lock_guard lock(mutex_);
  return IsConnection(connection) ? slots_[connection] : nullptr;
}

std::shared_ptr<ToDCodeThrd> DecodeThreads::doCreateDCodeThrd(int connection) {
  if (!IsConnection(connection)) return nullptr;
  const std::lock_guard lock(mutex_);
  if (!slots_[connection]) {
    slots_[connection] = std::make_shared<ToDCodeThrd>(kernel_, connection);
    ChooseClearChecker();
  }
  return slots_[connection];
}

void DecodeThreads::ChooseClearChecker() {
  const auto &first = slots_[kRealTimeConnection], &stand_in = slots_[kConnections - 1];
  if (first) first->runs_clear_check = true;
  if (stand_in) stand_in->runs_clear_check = !first;
}

void DecodeThreads::TerminateDCodeThrd(int connection) {
  const std::lock_guard lock(mutex_);
  if (!IsConnection(connection) || !slots_[connection]) return;
  slots_[connection]->Stop();
  stopped_.push_back(std::move(slots_[connection]));
  ChooseClearChecker();
}

void DecodeThreads::doCheckRecreate_ToDCodeThrd() {
  for (int connection = 0; connection < kConnections; ++connection) {
    const auto thread = GetDCodeThrd(connection);
    if (!thread || kernel_.context.during_clear || thread->Silence() <= kLongestSilence) continue;
    const DateTime now = Clock::Now();
    const std::string line =
        Format("ToKernel.doCheckRecreate_ToDCodeThrd: %s<%s: I=%d", Clock::Format(now - thread->Silence(), "hhnnss"),
               Clock::Format(now, "hhnnss"), connection);
    TGxDEBUG::LogExcept(line);
    TerminateDCodeThrd(connection);
    TGxDEBUG::LogExcept(line + " OK");
  }
  const std::lock_guard lock(mutex_);
  std::erase_if(stopped_, [](const auto& thread) { return thread->Ended(); });
}

void DecodeThreads::ResetDecodeBuffers() {
  const std::lock_guard lock(mutex_);
  for (const auto& thread : slots_)
    if (thread) thread->ResetBuffers();
}

void DecodeThreads::JoinAll() {
  for (int connection = 0; connection < kConnections; ++connection) TerminateDCodeThrd(connection);
  std::unique_lock lock(mutex_);
  const auto ending = std::move(stopped_);
  lock.unlock();  // one of them may be inside the market clear, which comes here
}
