#include "feed/market/SideStores.h"

#include <utility>

#include "feed/kernel/DayFiles.h"

namespace {

constexpr char kNewsFile[] = "NEWS.DB", kForexFile[] = "FOREX.DB", kIntlFile[] = "INTL.DB";
constexpr struct {
  const char *records, *text;
} kAnnouncementFiles[] = {{"ANNOUCE.TSE", "ANNOUNCE_TSE.TXT"}, {"ANNOUCE.OTC", "ANNOUNCE_OTC.TXT"}};

std::string BodyFile(int number) { return Format("NEWS\\%6.6d.TXT", number); }
std::string IntlTickFile(int item) { return Format("INTLTICK\\%4.4d.0", item); }

template <int N>
ShortText<N> AsReceived(const FixedText<N>& text) {
  ShortText<N> kept{N, {}};
  std::ranges::copy(text.bytes, kept.bytes);
  return kept;
}

template <int N>
std::string RightTrimmed(const ShortText<N>& text) {  // an indentation stays
  const std::uint8_t* end = std::find(text.bytes, text.bytes + std::min<int>(text.length, N), 0);
  while (end != text.bytes && end[-1] <= ' ') --end;
  return FromBig5({text.bytes, end});
}

template <class Records>
std::vector<Headline> HeadlinesOf(const Records& records) {
  std::vector<Headline> headlines;
  for (const auto& [number, record] : records) headlines.push_back({number, RightTrimmed(record.Text)});
  return headlines;
}

template <class Stores>
std::vector<int> NumbersOf(const Stores& stores) {
  std::vector<int> numbers;
  for (const auto& entry : stores) numbers.push_back(entry.first);
  return numbers;
}

}  // namespace

template <class Record>
bool SideStores::Store<Record>::Put(const Record& record) {
  changed = true;
  return records.insert_or_assign(record.Number, record).second;
}

template <class Record>
void SideStores::Store<Record>::Fill(const std::vector<Record>& loaded) {
  records.clear();
  for (const Record& record : loaded) Put(record);
  changed = false;
}

template <class Record>
std::optional<Record> SideStores::Store<Record>::Find(int number) const {
  const auto found = records.find(number);
  return found == records.end() ? std::nullopt : std::optional(found->second);
}

template <class Record>
std::vector<Record> SideStores::Store<Record>::All() const {
  std::vector<Record> all;
  for (const auto& entry : records) all.push_back(entry.second);
  return all;
}

SideStores::Store<TrNewsLine>& SideStores::BodyOf(int number) {
  const auto [body, is_new] = bodies_.try_emplace(number);
  if (is_new) body->second.Fill(ExactRecordsOf<TrNewsLine>(files_.Load(BodyFile(number))));
  return body->second;
}

void SideStores::DecodeNewsHeadline(const TrNewsPacket& packet) {
  TrNews news{{}, packet.Line, packet.Number, {}};
  news.Text.set(packet.Text.str());
  const std::lock_guard lock(mutex_);
  if (news_.Find(packet.Number)) news.Received = Clock::DayNumber(Clock::Now());
  news_.Put(news);
}

void SideStores::DecodeNewsLine(const TrNewsPacket& packet) {
  const std::lock_guard lock(mutex_);
  if (news_.Find(packet.Number)) BodyOf(packet.Number).Put({packet.Line, AsReceived(packet.Text)});
}

bool SideStores::DecodeAnnouncement(Board board, const TrAnnouncement& packet) {
  TrAnnou announcement{packet.Number, AsReceived(packet.Text)};
  if (board == Board::TSE) announcement.Text.set(packet.Text.str());
  const std::lock_guard lock(mutex_);
  return announcements_[board == Board::OTC].Put(announcement);
}

void SideStores::DecodeForexItem(const TrForexPacket& packet) {
  if (packet.First <= 0 || packet.Second <= 0) return;
  TrForex forex{packet.Item, packet.Flag, {}, {}};
  forex.First = static_cast<float>(packet.First);
  forex.Second = static_cast<float>(packet.Second);
  const std::lock_guard lock(mutex_);
  forex_.Put(forex);
}

void SideStores::DecodeIntlItem(const TrIntlPacket& packet) {
  if (packet.Open <= 0 || packet.High <= 0 || packet.Low <= 0 || packet.Latest <= 0) return;
  TrIntlTick tick{packet.Time, {}, {}, {}, {}};
  tick.Open = static_cast<float>(packet.Open);
  tick.High = static_cast<float>(packet.High);
  tick.Low = static_cast<float>(packet.Low);
  tick.Latest = static_cast<float>(packet.Latest);

  const std::lock_guard lock(mutex_);
  TrIntl index = intl_.Find(packet.Item).value_or(TrIntl{{}, tick, {}});
  index.Number = packet.Item;
  if (packet.Time == 0)
    index.Reference = tick.Latest;
  else if (packet.Time >= index.Newest.Number)
    index.Newest = tick;
  intl_.Put(index);
  intl_ticks_[packet.Item].Put(tick);
}

std::vector<Headline> SideStores::NewsList() const {
  const std::lock_guard lock(mutex_);
  return HeadlinesOf(news_.records);
}

std::optional<std::string> SideStores::NewsText(int number) {
  const std::lock_guard lock(mutex_);
  if (!news_.Find(number)) return {};
  std::string text;
  for (const auto& entry : BodyOf(number).records) text += RightTrimmed(entry.second.Text) + "\r\n";
  return text;
}

std::vector<Headline> SideStores::Announcements(Board board) const {
  const std::lock_guard lock(mutex_);
  return HeadlinesOf(announcements_[board == Board::OTC].records);
}

std::optional<TrForex> SideStores::Forex(int item) const {
  const std::lock_guard lock(mutex_);
  return forex_.Find(item);
}

std::optional<TrIntl> SideStores::Intl(int item) const {
  const std::lock_guard lock(mutex_);
  return intl_.Find(item);
}

std::vector<TrIntlTick> SideStores::IntlTicks(int item) const {
  const std::lock_guard lock(mutex_);
  const auto found = intl_ticks_.find(item);
  return found == intl_ticks_.end() ? std::vector<TrIntlTick>() : found->second.All();
}

void SideStores::Load() {
  const std::lock_guard lock(mutex_);
  news_.Fill(ExactRecordsOf<TrNews>(files_.Load(kNewsFile)));
  forex_.Fill(ExactRecordsOf<TrForex>(files_.Load(kForexFile)));
  intl_.Fill(TGxVAR::FromVariant<TrIntl>(files_.Load(kIntlFile)));
  for (const int item : NumbersOf(intl_.records))
    intl_ticks_[item].Fill(TGxVAR::FromVariant<TrIntlTick>(files_.Load(IntlTickFile(item))));
  for (const int board : {0, 1})
    announcements_[board].Fill(ExactRecordsOf<TrAnnou>(files_.Load(kAnnouncementFiles[board].records)));
}

// True: it had changed, and is written. Only Clear removes a store, and that waits for DayFiles::Writing.
template <class Record>
bool SideStores::SaveStore(Store<Record>& store, const std::string& file) {
  std::unique_lock lock(mutex_);
  if (!std::exchange(store.changed, false)) return false;
  const std::vector<Record> copy = store.All();
  lock.unlock();
  constexpr auto kFlush = std::is_same_v<Record, TrNewsLine> ? DayFiles::Flush::No : DayFiles::Flush::Yes;
  if (files_.Save(file, BytesOfAll(copy), kFlush)) return true;
  lock.lock();
  store.changed = true;
  return false;
}

void SideStores::Save(TrDateW trading_date) {
  const auto writing = files_.Writing();
  const auto save_each = [this](auto& stores, auto file_of) {
    std::unique_lock lock(mutex_);
    for (auto& [number, store] : stores) {  // a map's places stay valid while others are added
      lock.unlock();
      SaveStore(store, file_of(number));
      lock.lock();
    }
  };
  SaveStore(news_, kNewsFile);
  save_each(bodies_, BodyFile);
  SaveStore(forex_, kForexFile);
  SaveStore(intl_, kIntlFile);
  save_each(intl_ticks_, IntlTickFile);
  for (const Board board : {Board::TSE, Board::OTC}) {
    const auto& names = kAnnouncementFiles[board == Board::OTC];
    if (!SaveStore(announcements_[board == Board::OTC], names.records)) continue;
    std::string text = TGxUnionDate::FormatDate(trading_date, 2) + "\r\n\r\n";
    for (const Headline& announcement : Announcements(board)) text += announcement.Text + "\r\n";
    files_.Save(names.text, ToBig5(text));
  }
}

void SideStores::Clear() {
  const auto writing = files_.Writing();
  const std::lock_guard lock(mutex_);
  news_ = {};
  bodies_.clear();
  announcements_[0] = announcements_[1] = {};
  forex_ = {};
  intl_ticks_.clear();
  for (auto& entry : intl_.records) entry.second = {entry.second.Number, {}, {}};
  intl_.changed = !intl_.records.empty();
}
