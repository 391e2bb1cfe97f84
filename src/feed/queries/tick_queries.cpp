// Windows of ticks, the ticks of a day as text, and the volume at each price.
#include "feed/kernel/KernelState.h"
#include "foundation/files/Files.h"

TickWindow ToKernel::GET_TICKLIST(std::string_view id, int count, int last, int log_number) {
  if (DuringClearMarket()) return {};
  const auto security = CaseOfSecuType(id);
  if (!security) WriteToKeep(Format("ToKernel.GET_TICKLIST:-1,%s:%d", id, log_number));
  return security && security->Type() <= kEmergingSecu ? security->getTickList(last, count) : TickWindow();
}

std::string ToKernel::QueryTicks(std::string_view id, std::string_view from_text, std::string_view to_text) {
  constexpr std::size_t kDateLength = 8, kMinuteLength = 12;
  const auto stock = state_->lists.stocks.Find(id);
  const std::string today = TGxUnionDate::FormatDate(GetClearDate(), 9999);
  const std::string from = from_text.size() < kMinuteLength ? today + "0900" : std::string(from_text);
  const std::string to = to_text.size() < kMinuteLength ? today + "1400" : std::string(to_text);
  const std::string date = from.substr(0, kDateLength);
  if (!stock || DuringClearMarket() || date.find_first_not_of("0123456789") != std::string::npos) return "NULL";

  std::vector<TrTick> ticks;
  if (date == today) {
    ticks = stock->Ticks();
  } else {
    Bytes file;
    const std::string& name = stock->SecurityID();
    Files::Load(state_->context.files.InRoot(Format("KVREAL.%s\\STKTICKS\\%s\\%s.0", date, name.substr(0, 2), name)),
                file);
    ticks = ExactRecordsOf<TrTick>(file);
  }
  TArrayOfString lines;
  for (const TrTick& t : ticks)
    if (const std::string minute = Format("%s%2.2d%2.2d", date, t.Hour, t.Minute); minute >= from && minute <= to)
      lines.push_back(Format("%.2f,%.0f,%s%2.2d.%3.3d,%.2f,%.2f", float{t.Price}, VolumeOf(t), minute, t.Second,
                             int{t.Sequence}, float{t.Bid}, float{t.Ask}));
  return lines.empty() ? "NULL" : Join(lines, "|");
}

std::optional<PriceVolumes> ToKernel::GetStkPqlPrcQty(std::string_view id) {
  const auto stock = state_->lists.stocks.Find(id);
  if (!stock || DuringClearMarket()) return {};
  stock->RequestResend(Security::Asker::Screen);
  std::map<float, double, std::greater<>> volumes;
  stock->WithTicks([&](const TickStore& store) {
    for (const TrTick& tick : store.All())
      if (tick.Price > 0 && VolumeOf(tick) >= 0.01f) volumes[tick.Price] += VolumeOf(tick);
  });
  const TrSecu_STK q = stock->Quote();
  PriceVolumes answer;
  for (const auto& [price, volume] : volumes) {
    answer.Flags.push_back(price == q.Last   ? 'C'
                           : price == q.Open ? 'O'
                           : price == q.High ? 'H'
                           : price == q.Low  ? 'L'
                                             : ' ');
    answer.Prices.push_back(price);
    answer.Quantities.push_back(static_cast<float>(volume));
  }
  return answer;
}

TrPQLDATA ToKernel::GetTodayPqlRec(std::string_view id) {
  TrPQLDATA record{};
  record.Date = GetClearDate();
  const PriceVolumes levels = GetStkPqlPrcQty(id).value_or(PriceVolumes());
  record.LevelCount = static_cast<std::int16_t>(std::min(levels.Prices.size(), std::size(record.LevelPrices)));
  for (int i = 0; i < record.Count(); ++i) {
    record.LevelBytes[i] = levels.Flags[i];
    record.LevelPrices[i] = levels.Prices[i];
    record.LevelVolumes[i] = levels.Quantities[i];
  }
  return record;
}
