#include "records/layouts/list_records.h"
#include "sample/folder/Output.h"
#include "sample/folder/folder.h"
#include "sample/market/day_bars.h"
#include "sample/packets/packets.h"

namespace sample {
namespace {

// Of the attribute word: two bits for buying on margin, two for selling short. Most stocks have no such limits.
constexpr int kMarginRestricted = 1, kShortSuspended = 2 << 2;

int KindCode(Kind kind) {
  return kind == Kind::Receipt       ? 1
         : kind == Kind::Certificate ? 2
         : kind == Kind::Warrant     ? 4
         : kind == Kind::Bond        ? 5
                                     : 0;
}

ClassText TwoDigits(int n) {
  return {{static_cast<std::uint8_t>('0' + n / 10), static_cast<std::uint8_t>('0' + n % 10)}};
}

void WriteStockLists(Output& out, const Market& market) {
  std::vector<TrStkNameLstFile> names;
  std::vector<TrStkNameSrtFile> short_names;
  std::vector<TrCAPITALSTK> capitals;
  std::vector<TrOUTSIDESTK> floating;
  std::string emerging;
  for (const Security& s : market.Securities()) {
    if (s.kind == Kind::Emerging) emerging += Format("%s=%s\n", s.id, s.long_name);
    if (!s.InStockList()) continue;
    names.emplace_back().StockID.set(s.id), names.back().StockName.set(s.name);
    short_names.emplace_back().StockID.set(s.id), short_names.back().ShortName.set(s.name);
    capitals.emplace_back().StockID.set(s.id), capitals.back().Capital = s.capital * 100;
    floating.emplace_back().StockID.set(s.id), floating.back().Outstanding = s.capital * 7000;  // lots
  }
  out.File("REALSTK.E26", RealTimeList(market));
  for (const char* name : {"STKNAME.LST", "STKNAME.ALL"})
    out.File(name, BytesOfAll(names), {static_cast<std::uint16_t>(names.size())});
  out.File("STKNAME.SRT", BytesOfAll(short_names));
  out.File("CAPITAL.STK", BytesOfAll(capitals));
  out.File("OUTSIDE.STK", BytesOfAll(floating));
  out.Text("EMGSTK.TXT", emerging);
  out.Text("STOCK.NEW", Format("%s\n%s\n", kNewListing, kFewBars));
  out.Text("MSCI.TXT", Format("%s\n%s\n", kListedStock, kBlueChip));
  out.Text("DIVRIGHT.STK", Format("%-6s%-6s", kListedStock, kOtcStock));
}

void WriteFirmLists(Output& out, const Market& market) {
  std::vector<TrBrokerLst> brokers;
  std::vector<TrDeadBro> closed_brokers;
  for (const Firm& firm : market.Brokers()) {
    brokers.emplace_back().BrokerID.set(firm.id), brokers.back().BrokerName.set(firm.name);
    if (firm.closed) closed_brokers.emplace_back().BrokerID.set(firm.id);
  }
  std::vector<TrSELFBRKLST> dealers;
  std::vector<TrDeadSelfBro> closed_dealers;
  for (const Firm& firm : market.Dealers()) {
    dealers.emplace_back().DealerID.set(firm.id), dealers.back().DealerName.set(firm.name);
    if (firm.closed) closed_dealers.emplace_back().DealerID.set(firm.id);
  }
  out.File("BROKER.LST", BytesOfAll(brokers));
  out.File("DEAD.BRO", BytesOfAll(closed_brokers));
  out.File("SELFBRK.LST", BytesOfAll(dealers));
  out.File("DEADBRK.SLF", BytesOfAll(closed_dealers));
}

void WriteContractLists(Output& out, const Market& market) {
  // Id, name, product number, month (of an index: its number), three items that nothing reads, underlying, second
  // contract, the price of one unit in thousandths.
  std::string contracts, settlements;
  for (const Security* s : market.OfKind(Kind::Future))
    contracts += Format("%s %s 1 %d TXF 0 0 %s 255 10\n", s->id, s->name, s->month, kListedIndex);
  const Security& quoted = market[kQuotedIndex];
  contracts += Format("%s %s 0 %d TW50 0 0 %s 255 10\n", quoted.id, quoted.name, quoted.number, kListedIndex);
  const Ymd today = TGxUnionDate::Decode(market.Today());
  for (int month = today.month - 1; month < today.month + 13; ++month) {
    const Ymd day = TGxUnionDate::Decode(SettlementDay(today.year + month / 12, month % 12 + 1));
    settlements += Format("%3.3d-%2.2d-%2.2d\n", day.year, day.month, day.day);
  }
  out.Text("FUTURE.ALL", contracts);
  out.Text("FUTURE.COD", "TXF 台指 1\n");
  out.Text("TAIMEX.DAT", settlements);
  out.Text("OPTINFO.TXT", "TXO=1,台指選擇權\n");
}

}  // namespace

Bytes RealTimeList(const Market& market) {
  std::vector<TrRealStkE26File> records;
  for (const Security& s : market.Securities()) {
    if (!s.InStockList()) continue;
    TrRealStkE26File& record = records.emplace_back();
    record.StockID.set(s.id), record.LongName.set(s.long_name), record.ShortName.set(s.name);
    record.IndustryCode = TwoDigits(s.kind == Kind::Receipt ? 91 : s.kind == Kind::Bond ? 77 : s.industry);
    if (s.kind == Kind::Warrant) record.IndustryCode = {{'A', 'A'}};
    record.ClassCode = {{' ', ' '}};
    record.KindByte = static_cast<std::uint8_t>(KindCode(s.kind) | (s.board == Exchange::Otc) << 6);
    record.AttrWord = (s.id == kTodayWatched || s.id == kLastDayLimitUp ? kMarginRestricted : 0) |
                      (s.id == kTodayWatched || s.id == kLastDayLimitDown ? kShortSuspended : 0);
  }
  // A list of up to 1,000 counts as half received. The real one is mostly warrants of a class that nothing shows.
  for (int i = 0; records.size() <= 1000; ++i) {
    TrRealStkE26File& record = records.emplace_back();
    record.StockID.set(Format("08%4.4d", i));
    record.IndustryCode = record.ClassCode = {{'A', 'A'}};
    record.KindByte = 0x24;
  }
  return packets::ListFile(BytesOfAll(records), static_cast<int>(records.size()));
}

void WriteLists(Output& out, const Market& market) {
  WriteStockLists(out, market);
  WriteFirmLists(out, market);
  WriteContractLists(out, market);
}

}  // namespace sample
