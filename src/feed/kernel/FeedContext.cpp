#include "feed/kernel/FeedContext.h"

#include "feed/wire/TGxRSNDREQ.h"

bool FeedContext::Request(const Bytes& command) {
  if (command.empty() || !BackfillConnected()) return false;
  exchange.doWriteResendCmdBuffer(command);
  return true;
}

void FeedContext::RequestSeriesResend(PacketId id) {
  if (!BackfillConnected()) return;
  if (const auto slots = series.GetResendCheckBCDKLM(id, record.TradingDate()))
    Request(TGxRSNDREQ::REQ_7(id, slots->first, slots->last));
}
