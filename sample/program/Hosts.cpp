#include "sample/program/Hosts.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "foundation/files/Files.h"
#include "foundation/files/ToParam.h"

namespace sample {

Hosts::Hosts(const DataHost& data, int start)
    : data_(&data), now_(start), since_second_(start), since_ticks_(Clock::Ticks()), timer_(100, [this] {
        Play(since_second_ + static_cast<int>((Clock::Ticks() - since_ticks_) * speed_ / 1000));
      }) {
  auth = {data.Day().Of().Today(), real_time_host.Port(), backfill_host.Port()};
  auth_host.OnBytes = [this](int line, const Bytes& bytes) {
    auth_host.Send(line, sessions_[line].Answer(bytes, auth));
  };
  auth_host.OnClose = [this](int line) { sessions_.erase(line); };
  real_time_host.OnOpen = [this](int line) {
    if (Failing()) return real_time_host.Close(line);
    real_time_host.Send(line, repeats_quotes ? data_->Greeting(now_) : data_->Time(now_));
  };
  backfill_host.OnOpen = [this](int line) { backfill_host.Send(line, data_->Time(now_)); };
  backfill_host.OnClose = [this](int line) { commands_.erase(line); };
  backfill_host.OnBytes = [this](int line, const Bytes& bytes) {
    FrameDecoder& decoder = commands_[line];
    decoder.Push(bytes);
    Bytes whole;
    while (const auto command = decoder.Next()) whole.insert(whole.end(), command->begin(), command->end());
    backfill_host.Send(line, data_->Answer(whole, now_));
  };
}

void Hosts::WriteSettings(const std::string& folder) const {
  ToParam settings;
  settings.LoadFromFile(Files::Combine(folder, "CONFIG.KVA"));
  settings.SetString("BROKER_0", auth_host.Address());
  settings.SetString("AutoConnectTime", "00:00:00");
  settings.SetString("RealDisconnectTime", "23:59:59");
  settings.SetString("RsndDisconnectTime", "23:59:59");
  if (!settings.SaveToFile()) throw std::runtime_error("cannot write " + settings.FileName);
}

void Hosts::BeginDay(const DataHost& data, int start) {
  data_ = &data;
  auth.today = data.Day().Of().Today();
  since_second_ = now_ = start, since_ticks_ = Clock::Ticks();
  Broadcast(data.Greeting(start));
}

void Hosts::SetSpeed(int times) {
  speed_ = times;
  PlayUntil(now_);
}

void Hosts::PlayUntil(int second) {
  Play(second);
  since_second_ = now_, since_ticks_ = Clock::Ticks();
}

void Hosts::Play(int until) {
  if (until <= now_) return;
  const int before = std::exchange(now_, until);
  if (Failing())
    for (const int line : real_time_host.Lines()) real_time_host.Close(line);
  else if (!real_time_host.Lines().empty())
    Broadcast(data_->Between(before, until));
}

bool Hosts::Failing() const {
  return std::ranges::any_of(failures, [this](Failure f) { return now_ >= f.from && now_ < f.until; });
}

void Hosts::Broadcast(Bytes frames) {
  if (tamper) {
    FrameDecoder decoder;
    decoder.Push(frames);
    frames.clear();
    while (const auto next = decoder.Next())
      if (Bytes frame(next->begin(), next->end()); !tamper(frame))
        frames.insert(frames.end(), frame.begin(), frame.end());
  }
  for (const int line : real_time_host.Lines()) real_time_host.Send(line, frames);
}

void Hosts::CutLine() {
  Bytes half = data_->Time(now_);
  half.resize(half.size() / 2);
  for (const int line : real_time_host.Lines()) {
    real_time_host.Send(line, half);
    real_time_host.Close(line);
  }
}

}  // namespace sample
