// What is known of each company: its fund record and its chronicle. Money is in 億.
#include <algorithm>
#include <cmath>

#include "records/layouts/fund_records.h"
#include "sample/folder/Output.h"
#include "sample/market/cast.h"

namespace sample {
namespace {

float Cents(double value) { return static_cast<float>(std::round(value * 100) / 100); }

template <class Series>
void Append(Series& series, TrDateW date, std::initializer_list<double> figures) {
  const int entry = series.ItemCount++;
  series.EntryDate[entry] = date;
  for (int figure = 0; const double value : figures) series.Figures[figure++][entry] = Cents(value);
}

void FillProfile(TrFUNDDATA& fund, const Security& s, TrDateW today, Random& random) {
  constexpr const char* kCities[] = {"台北市", "新竹市", "台中市", "台南市", "高雄市"};
  const int year = TGxUnionDate::Decode(today).year;
  TrFundCompany& company = fund.Company;
  company.MainProducts.set(Format("%s之研發、製造與銷售", IndustryOf(s.industry).products));
  const char* city = kCities[random.Below(std::size(kCities))];
  company.Address.set(Format("%s範例路%d號", city, 1 + random.Below(300)));
  company.Phone.set(Format("00-0000%4.4d", random.Below(10'000)));
  company.Chairman.set(PersonName(random));
  company.GeneralManager.set(PersonName(random));
  company.StockAgent.set(PlaceName(1100 + random.Below(15)) + "證券股務代理部");
  const int month = 1 + random.Below(12);
  company.FoundedDate = TGxUnionDate::Encode(year - 25 - random.Below(25), month, 8);
  company.ListedDate =
      s.days.size() < 100 ? s.days[0].Date : TGxUnionDate::Encode(year - 12 - random.Below(12), month, 20);

  TrFundInvest& invest = fund.Invest;
  invest.ItemCount = static_cast<std::uint8_t>(3 + random.Below(6));
  for (int i = 0; i < invest.Count(); ++i) {
    const std::string place = PlaceName(random.Below(60));
    invest.BusinessName[i].set(place + Industries()[random.Below(std::ssize(Industries()))].trade + "股份有限公司");
    invest.HoldingRatio[i] = Cents(100 / (1 + i * random.Between(0.9, 1.1)));
  }
  TrFundHolder& holder = fund.Holder;
  holder.ItemCount = static_cast<std::uint8_t>(6 + random.Below(5));
  for (int i = 0; i < holder.Count(); ++i) {
    const bool firm = i % 2 == 1;
    holder.HolderName[i].set(i == 0 ? company.Chairman.str()
                             : firm ? PlaceName(random.Below(20)) + "投資"
                                    : PersonName(random));
    if (firm) holder.Representative[i].set(PersonName(random));
    holder.Title[i].set(i == 0 ? "董事長" : i < 5 ? "董事" : i < 7 ? "監察人" : "大股東");
    holder.HoldingRatio[i] = Cents(random.Between(14, 18) / (1 + i));
  }
}

// From January four years ago. Statements and earnings count from the start of their year.
void FillReports(TrFUNDDATA& fund, const Security& s, TrDateW today, Random& random) {
  const Ymd now = TGxUnionDate::Decode(today);
  const double shares = s.capital / 10, yearly_earnings = shares * s.reference / random.Between(9, 28);
  const double gross = random.Between(0.14, 0.5), growth = random.Between(-0.006, 0.014);
  const double debt = random.Between(0.4, 1.6), costs = gross * (random.Chance(0.12) ? 1.1 : 0.55);  // some make losses
  const int months = 4 * 12 + now.month - 1;
  double revenue = 0, gross_profit = 0, operating = 0, other = 0, retained = s.capital * random.Between(0.3, 1.5);
  double cycle = 0;
  for (int m = 0; m < months; ++m) {
    const int month = m % 12 + 1;
    const TrDateW date = TGxUnionDate::Encode(now.year - 4 + m / 12, month, 0);
    if (month == 1) revenue = gross_profit = operating = other = 0;
    cycle = cycle * 0.85 + random.Normal() * 0.05;
    const double sales =
        yearly_earnings / 12 / (gross * 0.4) * std::exp(growth * (m - months) + cycle) * (month == 2 ? 0.8 : 1);
    const double margin = gross * (1 + cycle * 0.6), earned = sales * (margin - costs);
    revenue += sales, gross_profit += sales * margin, operating += earned;
    other += sales * random.Between(-0.01, 0.025), retained += earned * 0.3;
    const double pretax = operating + other, after_tax = pretax > 0 ? pretax * 0.8 : pretax;
    Append(fund.Income, date, {sales, revenue, 0});
    Append(fund.Earn, date, {pretax, 0});
    if (month % 3 != 0) continue;  // the last quarter is out at once: the screens open on it
    Append(fund.Profit, date, {revenue, gross_profit, operating, other, pretax, after_tax, after_tax / shares});
    const double reserve = s.capital * 0.45, equity = s.capital + reserve + retained;
    const double owed = equity * debt * (1 + cycle), assets = equity + owed;
    Append(fund.Asset, date,
           {assets * 0.5, assets * 0.35, assets * 0.15, assets, owed * 0.65, owed * 0.35, owed, reserve, retained,
            s.capital, equity, equity / shares});
  }
}

void FillDividends(TrFUNDDATA& fund, const Security& s, TrDateW today, Random& random) {
  TrFundMeeting& meetings = fund.Meeting;
  const auto meet = [&](TrDateW date, const Dividend& dividend) {
    const int i = meetings.ItemCount++;
    meetings.EntryDate[i] = NewestWeekday(date);
    meetings.Address[i].set(fund.Company.Address.str() + "大會議廳");
    meetings.ExpectedCashDividend[i] = dividend.cash;
    meetings.StockDividendPart1[i] = Cents(dividend.stock * 2 / 3),
    meetings.StockDividendPart2[i] = Cents(dividend.stock / 3);
  };
  for (const Dividend& dividend :
       std::span(s.dividends).last(std::min<std::size_t>(s.dividends.size(), kFundEntries - 1))) {
    Append(fund.RelProfit, dividend.date, {dividend.cash, dividend.stock, 0, 0, s.capital * dividend.stock / 10});
    meet(AddDays(dividend.date, -40), dividend);
  }
  meet(AddDays(today, 20 + random.Below(70)), s.dividends.empty() ? Dividend{0, 1, 0} : s.dividends.back());
}

Bytes FileOf(const TrFUNDDATA& fund) {  // the net asset values were added later, at the end
  Bytes file(BytesOf(fund).begin(), BytesOf(fund).end());
  const auto tail = file.begin() + offsetof(TrFUNDDATA, Income);
  std::rotate(tail - sizeof fund.Asset.Figures[0], tail, file.end());
  return file;
}

std::string Chronicle(const Security& s, const TrFUNDDATA& fund) {
  const auto date = [](TrDateW d) { return TGxUnionDate::FormatDate(d, 2); };
  std::string text =
      Format("%s 大事紀（範例資料）\n\n%s 公司成立。\n%s 股票%s。\n", s.long_name, date(fund.Company.FoundedDate),
             date(fund.Company.ListedDate), s.board == Exchange::Otc ? "上櫃" : "上市");
  for (const Dividend& dividend : s.dividends)
    text += Format("%s 除權息：現金股利%.2f元，股票股利%.2f元。\n", date(dividend.date), dividend.cash, dividend.stock);
  return text;
}

}  // namespace

void WriteCompanies(Output& out, const Market& market) {
  for (const Security* s : market.OfKind(Kind::Stock)) {
    Random random(market.Made().seed, "company", s->id);
    TrFUNDDATA fund{};
    FillProfile(fund, *s, market.Today(), random);
    FillReports(fund, *s, market.Today(), random);
    FillDividends(fund, *s, market.Today(), random);
    out.File("FUND/" + s->id + ".FUN", FileOf(fund));
    out.Text("NEWS/" + s->id + ".TXT", Chronicle(*s, fund));
  }
}

}  // namespace sample
