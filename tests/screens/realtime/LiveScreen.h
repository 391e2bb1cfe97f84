#pragma once
// A real-time screen on the sample market, fed as the main window feeds it.
//   SampleMarket market;  LiveScreen<TfrmFunc011000> s(market, 11000);  s.PlayUntil(sample::At(10, 0));
#include "support/OneScreen.h"
#include "support/SampleMarket.h"

template <class T>
class LiveScreen : public OneScreen<T> {
 public:
  LiveScreen(SampleMarket& market, int number, const std::function<void(TfrmBaseChild&)>& prepare = {})
      : OneScreen<T>(number, prepare), market_(market) {}

  void PlayUntil(int second) {
    market_.PlayUntil(second);
    Deliver();
  }
  // The waiting events for the screen's keys, and the rounds that they cause.
  void Deliver() {
    std::string keys = "@J";
    for (const std::string& key : this->Screen().GetSubscribeList()) keys += "\r\n" + key;
    for (const std::string& line : market_.Events(keys)) {
      TArrayOfString fields = Split(line, ",");
      if (fields.back().empty()) fields.pop_back();
      fields.erase(fields.begin());
      this->child.RelayEvent(line[1] == '!' ? kReferenceEvent : line[1], fields);
    }
    for (int round = 0; round < 3; ++round) {
      Clock::Advance(50);
      this->Settle();
    }
  }

 private:
  SampleMarket& market_;
};
