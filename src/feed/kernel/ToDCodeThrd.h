#pragma once
// The decode threads, one for each connection that has delivered bytes.
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <thread>

#include "feed/ToKernel.h"
#include "feed/wire/ToCircleBuff.h"

class ToDCodeThrd {
 public:
  ToDCodeThrd(KernelState& kernel, int connection);
  ~ToDCodeThrd();  // stops and joins

  bool Deliver(ByteView bytes);   // the thread runs from the first delivery on; false: they do not fit now
  void Step(ByteView more = {});  // one pass of the thread's loop; any thread may make it
  void ResetBuffers();            // what has come so far is dropped
  void Stop();                    // no further packet is applied
  bool Interrupted() const { return stop_ || reset_; }  // by one of these two
  bool Ended() const { return ended_; }
  // Since its last pass, by the machine's own time: a thread is not stuck because the program's clock has moved.
  std::chrono::seconds Silence() const;

  int Waiting() const { return ring_.Count(); }
  std::atomic<bool> enabled{true}, runs_clear_check{false};
  std::atomic<double> last_good_packet{888888};  // a day number; this one: none has come yet
  std::atomic<int> held{0}, bad_packets{0};

 private:
  void Execute();
  void Beat();
  void CheckClearMarket();
  void TakeLateDate();
  Bytes TakeWaiting();  // which is never dropped for a reset that came before it
  void doDecodePacket(ByteView bytes);

  KernelState& kernel_;
  const int connection_;
  ToCircleBuff ring_;
  std::atomic<bool> stop_{false}, ended_{true}, reset_{false};
  std::atomic<bool> keeps_buffers_{false};  // during a clear, because they are today's already
  std::atomic<std::chrono::steady_clock::time_point> heartbeat_;

  std::mutex step_mutex_;  // guards these two; before the market lock
  FrameDecoder frames_;
  std::int64_t waiting_since_ = 0;  // for the rest of a frame

  std::mutex wake_mutex_;  // guards those below, and that a reset drops what has come by then and nothing else
  std::condition_variable wake_;
  bool delivered_ = false;
  std::thread thread_;
};

class DecodeThreads {
 public:
  explicit DecodeThreads(KernelState& kernel) : kernel_(kernel) {}

  std::shared_ptr<ToDCodeThrd> GetDCodeThrd(int connection) const;  // nullptr: none
  std::shared_ptr<ToDCodeThrd> doCreateDCodeThrd(int connection);   // unless there is one
  void TerminateDCodeThrd(int connection);
  void doCheckRecreate_ToDCodeThrd();  // the watchdog: the next delivery replaces a thread that is stuck
  void ResetDecodeBuffers();
  void JoinAll();

 private:
  void ChooseClearChecker();

  KernelState& kernel_;
  mutable std::mutex mutex_;  // guards both
  std::shared_ptr<ToDCodeThrd> slots_[kConnections];
  std::vector<std::shared_ptr<ToDCodeThrd>> stopped_;  // until they have ended
};
