// The kernel's controls. Its queries are in queries/.
#include "feed/ToKernel.h"

#include "feed/kernel/KernelState.h"
#include "foundation/files/TGxDEBUG.h"
#include "records/service/operations.h"

ToKernel::ToKernel(FeedOwner& owner, TGxSysFileMgr& system_files, ToShareMem& exchange, const KernelOptions& options)
    : state_(std::make_unique<KernelState>(owner, system_files, exchange, options)) {
  state_->Start(options.leading);
}

ToKernel::~ToKernel() { state_->End(); }

int ToKernel::WriteToDecodeBuff(int connection, ByteView bytes) {
  if (bytes.empty()) return 0;
  const auto thread = state_->decoders.doCreateDCodeThrd(connection);
  if (!thread) return 0;
  const bool waits = state_->cease_decode || DuringClearMarket();
  return !waits && thread->Deliver(bytes) ? static_cast<int>(bytes.size()) : -1;
}

void ToKernel::DecodeNow(int connection, ByteView bytes) {
  if (const auto thread = state_->decoders.doCreateDCodeThrd(connection)) thread->Step(bytes);
}

int ToKernel::GetDecodeBuffCount(int connection) const {
  const auto thread = state_->decoders.GetDCodeThrd(connection);
  return thread ? thread->Waiting() : 0;
}

std::array<int, kConnections> ToKernel::GetDecodeThrdCounts() const {
  std::array<int, kConnections> counts{};
  for (int i = 0; i < kConnections; ++i)
    if (const auto thread = state_->decoders.GetDCodeThrd(i)) counts[i] = thread->bad_packets;
  return counts;
}

razo::TrDecodeStatus ToKernel::GetDecodeStatus() const {
  razo::TrDecodeStatus status{};
  for (int i = 0; i < kConnections; ++i)
    if (const auto thread = state_->decoders.GetDCodeThrd(i)) {
      status.Connections[i].LastGoodPacket = thread->last_good_packet;
      status.Connections[i].HeldBytes = thread->held;
    }
  status.ClearingMarket = DuringClearMarket();
  return status;
}

void ToKernel::SetDecodeEnabled(bool enabled) {
  for (int i = 0; i < kConnections; ++i)
    if (const auto thread = state_->decoders.GetDCodeThrd(i)) thread->enabled = enabled;
}

void ToKernel::TerminateDCodeThrd(int connection) { state_->decoders.TerminateDCodeThrd(connection); }
void ToKernel::SetCeaseDecode(bool cease) { state_->cease_decode = cease; }

ByteSet ToKernel::LeadingSet() const { return state_->LeadingSet(); }
void ToKernel::SetLeadingSet(const ByteSet& leading) { state_->SetLeadingSet(leading); }
void ToKernel::DisableRankings() { state_->rankings_on = false; }
void ToKernel::DisableFutures() { state_->futures_on = false; }

void ToKernel::SetClearMktTime(int hhmm) {
  state_->clear_time = hhmm;
  LogTime(Format("Set ClearMktTime:%2.2d:%2.2d", hhmm / 100, hhmm % 100));
}

void ToKernel::DisableTimer() {
  state_->raw_data_timer->SetEnabled(false);
  state_->second_timer->SetEnabled(false);
}

TrDateW ToKernel::GetClearDate() const { return state_->context.record.TradingDate(); }
void ToKernel::ReadPrevTradeDate() {
  KernelRecord& record = state_->context.record;
  if (record.ClearDate == 0) record.PrevTradeDate = state_->context.owner.GetPrevTradeDate();
}
bool ToKernel::DuringClearMarket() const { return state_->context.during_clear; }
bool ToKernel::ClearTheRealMarket() { return state_->ClearTheRealMarket(); }
void ToKernel::DO_CREATE_STOCKLIST() { state_->DO_CREATE_STOCKLIST(); }
void ToKernel::SaveAllStores() { state_->SaveAllStores(); }
void ToKernel::WaitForFiles() { state_->context.files.WaitForBackground(); }

bool ToKernel::IsTradingTime() const {
  const int now = TimeOfDay().Hhmm();
  return state_->context.record.DateJ == state_->context.record.ClearDate && now >= 900 && now <= 1330;
}

void ToKernel::BackupKVREAL(int days_kept) {
  SaveAllStores();
  DayFiles& files = state_->context.files;
  if (state_->context.record.ClearDate == TGxUnionDate::Today()) files.Backup(Clock::Now());
  files.DeleteOldBackups(days_kept);
}

void ToKernel::ClearAllListsTicks() {
  for (const TolSecu* list : state_->lists.All()) {
    const auto members = list->All();
    for (const auto& security : *members) security->ReleaseTicks();
  }
}

void ToKernel::ClearOneSecu(std::string_view id) {
  const auto stock = state_->lists.stocks.Find(id);
  if (!stock || DuringClearMarket()) return;
  stock->ResetListRecord();
  stock->EditQuote([](TrSecu_STK& quote) { quote.KindByte = 0, quote.Capital = 0; });
  stock->SaveTicks();
}

void ToKernel::RequestAllLeading(int value) {
  if (value == -1) state_->resend.RequestAllLeading();
}
void ToKernel::NewResendRequestList() { state_->resend.NewResendRequestList(); }
int ToKernel::GetRsndCmdCount() const { return state_->resend.GetRsndCmdCount(); }
void ToKernel::SetBackgroundResendLevel(int commands_waiting) { state_->resend.level = commands_waiting; }

void ToKernel::PostEvent(const std::string& event) { state_->PostEvent(event); }
void ToKernel::WriteToKeep(std::string_view message) { state_->WriteToKeep(message); }
