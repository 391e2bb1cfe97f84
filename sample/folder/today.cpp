// What the kernel would have left in "KVREAL" earlier on the played day.
#include "feed/quote_areas.h"
#include "foundation/files/Files.h"
#include "sample/folder/Output.h"
#include "sample/folder/folder.h"
#include "sample/hosts/quotes.h"
#include "sample/hosts/world.h"

namespace sample {
namespace {

// The screens keep their settings among the temporary files.
void RemoveTemporaryFiles(Output& out, const std::string& folder) {
  for (const Files::Entry& entry : Files::List(out.Path(folder)))
    if (entry.folder && !entry.link)
      RemoveTemporaryFiles(out, folder + "/" + entry.name);
    else if (!UpperCase(entry.name).ends_with(".PAR"))
      out.Remove(folder + "/" + entry.name);
}

// What stocks and futures have alike.
template <class Area>
Area QuoteArea(const Security& s, const Quote& quote) {
  Area area{};
  area.Id.set(s.id);
  area.Reference = s.reference, area.LimitUp = s.limit_up, area.LimitDown = s.limit_down;
  const Trade* last = quote.trades.empty() ? nullptr : &quote.trades.back();
  if (!last) return area;
  const auto single = [](double value) { return static_cast<float>(value); };
  const Book book = BookAt(s, last);
  for (int i = 0; i < 5; ++i) {
    area.Bid[i] = book.bids[i].price, area.BidVolume[i] = single(book.bids[i].lots);
    area.Ask[i] = book.asks[i].price, area.AskVolume[i] = single(book.asks[i].lots);
  }
  area.Open = quote.open, area.High = quote.high, area.Low = quote.low, area.Last = quote.last;
  area.Volume = single(quote.volume), area.TickVolume = single(last->volume);
  area.SoldVolume = area.InsideVolume = single(quote.inner);
  area.BoughtVolume = area.OutsideVolume = single(quote.outer);
  area.Turnover = single(quote.money);
  area.InsideTurnover = single(quote.inner_money), area.OutsideTurnover = single(quote.outer_money);
  area.TradeTime = ClockTime(last->second).Packed();
  area.Side = last->side;
  area.Sequence = NumberOf(quote.trades);
  return area;
}

TrSecu_STK StockArea(const Security& s, const Quote& quote) {
  auto area = QuoteArea<TrSecu_STK>(s, quote);
  area.Status = StatusOf(s), area.Attributes = AttributesOf(s);
  area.MatchInterval = static_cast<std::uint16_t>(MatchIntervalOf(s));
  return area;
}

TrSecu_FUT FutureArea(const Security& s, const Quote& quote) {
  auto area = QuoteArea<TrSecu_FUT>(s, quote);
  area.Key1 = 1, area.Key2 = static_cast<std::uint8_t>(s.month), area.Key3 = 255;  // as in "FUTURE.ALL"
  area.Decimals = 2;
  return area;
}

TrSecu_FUT IndexArea(const Security& s, const Quote& quote) {
  TrSecu_FUT area{};
  area.Id.set(s.id);
  area.Key2 = static_cast<std::uint8_t>(s.number);
  area.Reference = s.reference;
  area.Open = quote.open, area.High = quote.high, area.Low = quote.low, area.Last = quote.last;
  area.Volume = static_cast<float>(quote.money / 100);  // hundredths of a 億
  return area;
}

template <class Area>
void WriteList(Output& out, const std::string& name, const std::vector<Area>& areas) {
  out.File("KVREAL/" + name, BytesOfAll(areas), {static_cast<std::uint16_t>(areas.size()), 0});
}

}  // namespace

void BeginDay(const Market& market, const std::string& folder) {
  Output out(folder);
  out.RequireOwn();
  out.Remove("KVREAL");
  RemoveTemporaryFiles(out, "KOVATEMP");
  TArrayOfWord record = {market.Today(), 0, market.Today(), market.LastDay()};  // of the time packet, of the clear
  record.resize(512);
  out.File("KVREAL/KERNELREC.DB", {}, record);
}

void WriteQuotes(const TradingDay& day, int second, const std::string& folder) {
  std::vector<TrSecu_STK> stocks;
  std::vector<TrSecu_FUT> futures, indices;
  for (const Security& s : day.Of().Securities()) {
    if (s.InStockList() && s.kind != Kind::Warrant) stocks.push_back(StockArea(s, day.QuoteAt(s, second)));
    if (s.kind == Kind::Future) futures.push_back(FutureArea(s, day.QuoteAt(s, second)));
    if (s.kind == Kind::Index) indices.push_back(IndexArea(s, day.QuoteAt(s, second)));
  }
  Output out(folder);
  out.RequireOwn();
  WriteList(out, "STKLIST.DB", stocks);
  WriteList(out, "FUTLIST.DB", futures);
  WriteList(out, "EXNDXLIST.DB", indices);
  const auto slots = static_cast<std::size_t>(SlotAt(second) + 1);
  for (const auto& [board, extension] : {std::pair(Exchange::Listed, "TSE"), {Exchange::Otc, "OTC"}}) {
    Statistics statistics(day, board);
    statistics.trades.resize(slots), statistics.orders.resize(slots);
    out.File(Format("KVREAL/TRADINFO.%s", extension), BytesOfAll(statistics.trades));
    out.File(Format("KVREAL/ENTRUSTS.%s", extension), BytesOfAll(statistics.orders));
  }
}

}  // namespace sample
