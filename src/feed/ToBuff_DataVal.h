#pragma once
// The answer to the last request for history that included today. The kernel drops it when its security trades.
#include <mutex>
#include <optional>
#include <string>

#include "foundation/Series.h"

class ToBuff_DataVal {
 public:
  struct Request {
    int code = 0, period = 0, start = 0, end = 0;
    std::string id;
    bool operator==(const Request&) const = default;
  };
  struct Answer {
    Bytes bytes;
    int count = 0;
  };

  std::optional<Answer> doRead(const Request& request) const;
  void doWrite(Request request, Answer answer);
  void doReset(std::string_view id = {});  // without an id: whatever it holds

 private:
  mutable std::mutex mutex_;  // guards both
  std::optional<Request> request_;
  Answer answer_;
};
