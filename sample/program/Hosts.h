#pragma once
// The three hosts of the sample market on loopback. Their day runs by Clock::Ticks, whatever the time of day is; so in
// a test that has set the clock, waits and Clock::Advance play it.
#include <map>

#include "foundation/threads/Loop.h"
#include "sample/hosts/AuthSession.h"
#include "sample/hosts/DataHost.h"
#include "sample/program/Listener.h"

namespace sample {

class Hosts {
 public:
  explicit Hosts(const DataHost& data, int start = At(10, 0));  // `data` has to outlive them

  // Names them in the folder's "CONFIG.KVA", and lets the program connect at any hour; other settings stay.
  void WriteSettings(const std::string& folder) const;

  int Now() const { return now_; }                 // the second of the day that has been sent
  void BeginDay(const DataHost& data, int start);  // another day, on the same ports
  void SetSpeed(int times);
  void PlayUntil(int second);  // at once, and on from there

  // Mishaps on the real-time line.
  void CutLine();  // in the middle of a frame
  // Asked for each frame: true drops it. It may also change it, which damages it.
  std::function<bool(Bytes& frame)> tamper;
  bool repeats_quotes = true;  // false: who connects gets the time, and then only what happens
  struct Failure {
    int from, until;  // seconds of the day, more than one step of it apart
  };
  std::vector<Failure> failures;  // while no line to the real-time host holds

  AuthSettings auth;
  Listener auth_host, real_time_host, backfill_host;

 private:
  void Play(int until);
  void Broadcast(Bytes frames);
  bool Failing() const;

  const DataHost* data_;
  int now_, speed_ = 1;
  int since_second_;  // the day stood there at these ticks
  std::int64_t since_ticks_;
  std::map<int, AuthSession> sessions_;  // by line
  std::map<int, FrameDecoder> commands_;
  Loop::Timer timer_;
};

}  // namespace sample
