#include "feed/ToBuff_DataVal.h"

std::optional<ToBuff_DataVal::Answer> ToBuff_DataVal::doRead(const Request& request) const {
  const std::lock_guard lock(mutex_);
  if (request_ != request) return {};
  return answer_;
}

void ToBuff_DataVal::doWrite(Request request, Answer answer) {
  const std::lock_guard lock(mutex_);
  request_ = std::move(request);
  answer_ = std::move(answer);
}

void ToBuff_DataVal::doReset(std::string_view id) {
  const std::lock_guard lock(mutex_);
  if (request_ && (id.empty() || id == request_->id)) request_.reset();
}
