#include "records/layouts/record_interfaces.h"

#include <gtest/gtest.h>

using Numbers = std::vector<int>;

namespace {

constexpr int kEntry = 3;  // the index at which getters with an index are tried

template <class Interface>
Ref<Interface> Over(Bytes record) {
  const auto bytes = std::make_shared<Bytes>(std::move(record));
  return std::make_shared<Interface>(Ref<const std::uint8_t>(bytes, bytes->data()));
}
template <class Interface>
Ref<Interface> Over(const auto& record) {
  const auto* bytes = reinterpret_cast<const std::uint8_t*>(&record);
  return Over<Interface>(Bytes(bytes, bytes + sizeof record));
}

template <class Interface, class Owner, class Value>
Value Got(Interface& record, Status (Owner::*getter)(Value&) const) {
  Value value{};
  EXPECT_EQ((record.*getter)(value), kDone);
  return value;
}
template <class Interface, class Owner, class Value>
Value Got(Interface& record, Status (Owner::*getter)(int, Value&) const) {
  Value value{};
  for (const int outside : {-1, 1000}) {
    EXPECT_EQ((record.*getter)(outside, value), kFailed);
    EXPECT_TRUE(value == Value{});
  }
  EXPECT_EQ((record.*getter)(kEntry, value), kDone);
  return value;
}

// Where a getter reads: the first byte that changes its answer.
template <class Interface, class... Arguments>
int PlaceOf(Status (Interface::*getter)(Arguments...) const) {
  const std::size_t size = sizeof(typename Interface::Record);
  const auto untouched = Got(*Over<Interface>(Bytes(size, 0x55)), getter);
  for (std::size_t i = 0; i < size; ++i) {
    Bytes touched(size, 0x55);
    touched[i] = 0;
    if (Got(*Over<Interface>(touched), getter) != untouched) return static_cast<int>(i);
  }
  return -1;
}

}  // namespace

TEST(record_interfaces, GettersReadTheirOwnField) {
#define AT(getter, place) \
  { #getter, PlaceOf(&getter), place }
  const struct {
    const char* getter;
    int place, expected;
  } cases[] = {
      AT(IStkDataFileRec::Open, 6),
      AT(IStkDataFileRec::High, 10),
      AT(IStkDataFileRec::Low, 14),
      AT(IStkDataFileRec::Close, 2),
      AT(IStkDataFileRec::Change, 18),
      AT(IStkDataFileRec::Volume, 22),
      AT(IStkDataFileRec::TradeCount, 26),
      AT(IStkDataFileRec::InnerVolume, 30),
      AT(IStkDataFileRec::OuterVolume, 34),
      AT(IRealDataItemRec::Open, 4),
      AT(IRealDataItemRec::High, 8),
      AT(IRealDataItemRec::Low, 12),
      AT(IRealDataItemRec::Close, 0),
      AT(IRealDataItemRec::Volume, 16),
      AT(IMarDataMoneyRec::Buy, 0),
      AT(IMarDataMoneyRec::Sell, 4),
      AT(IMarDataMoneyRec::Repay, 8),
      AT(IMarDataMoneyRec::Balance, 12),
      AT(IMarDataMoneyRec::Limit, 16),
      AT(IMarDataStockRec::Buy, 4),
      AT(IMarDataStockRec::Sell, 0),
      AT(IMarDataStockRec::Repay, 8),
      AT(IMarDataStockRec::Balance, 12),
      AT(IMarDataStockRec::Limit, 16),
      AT(IAllMarMarginSheetRec::Buy, 0),
      AT(IAllMarMarginSheetRec::Sell, 4),
      AT(IAllMarMarginSheetRec::Repay, 8),
      AT(IAllMarMarginSheetRec::Balance, 12),
      AT(IAllMarStockSheetRec::Buy, 4),
      AT(IAllMarStockSheetRec::Sell, 0),
      AT(IAllMarStockSheetRec::Repay, 8),
      AT(IAllMarStockSheetRec::Balance, 12),
      AT(IAllMarStockMoneyRec::Buy, 4),
      AT(IAllMarStockMoneyRec::Sell, 0),
      AT(IBrkInOutItemRec::BuyVolume, 0),
      AT(IBrkInOutItemRec::BuyPrice, 2),
      AT(IBrkInOutItemRec::SellVolume, 4),
      AT(IBrkInOutItemRec::SellPrice, 6),
      AT(ISelfBrkInOutItemRec::BuyQty, 0),
      AT(ISelfBrkInOutItemRec::BuyPrice, 2),
      AT(ISelfBrkInOutItemRec::SellQty, 4),
      AT(ISelfBrkInOutItemRec::SellPrice, 6),
      AT(IForDataFileRec::BuyVolume, 10),
      AT(IForDataFileRec::SellVolume, 14),
      AT(IForDataFileRec::Holding, 6),
      AT(IForDataFileRec::Investable, 2),
      AT(IForDataFileRec::StatusByte, 18),
      AT(IDslfDataFileRec::BuyVolume, 2),
      AT(IDslfDataFileRec::SellVolume, 6),
      AT(IBrkSavDataFileRec::MainBuy, 2),
      AT(IBrkSavDataFileRec::MainSell, 6),
      AT(ITriDataFileRec::BuyerCount, 2),
      AT(ITriDataFileRec::SellerCount, 4),
      AT(ITriDataFileRec::Retail, 6),
      AT(ITriDataFileRec::Solid, 10),
      AT(ITriDataFileRec::Main, 14),
      AT(IPqlDataFileRec::LevelByte, 5),
      AT(IPqlDataFileRec::LevelPrice, 116),
      AT(IPqlDataFileRec::LevelVolume, 516),
      AT(IUDDataFileRec::Count1, 2),
      AT(IUDDataFileRec::Count2, 4),
      AT(IUDDataFileRec::Count3, 6),
      AT(ICapitalStkFileRec::StockID, 0),
      AT(ICapitalStkFileRec::Capital, 6),
      AT(IStkNameLstFileRec::StockID, 0),
      AT(IStkNameLstFileRec::StockName, 7),
      AT(IBrokerLstFileRec::BrokerID, 0),
      AT(IBrokerLstFileRec::BrokerName, 6),
      AT(IBrokerLstFileRec::BrokerFlag, 15),
      AT(IBrokerFndFileRec::LongText, 6),
      AT(IBrokerFndFileRec::BrokerID, 0),
      AT(IBrokerFndFileRec::Number, 5),
      AT(IBrokerFndFileRec::ShortText, 134),
      AT(IFutureAllFileRec::FutureID, 0),
      AT(IFutureAllFileRec::FutureName, 7),
      AT(IFutureAllFileRec::Item3, 14),
      AT(IFutureAllFileRec::Item4, 15),
      AT(IFutureAllFileRec::Item8Text, 25),
      AT(IFutureAllFileRec::Item9, 32),
      AT(IFutureAllFileRec::ScaleCode, 33),
      AT(IFutureCodFileRec::ProductCode, 0),
      AT(IFutureCodFileRec::ProductName, 4),
      AT(IFutureCodFileRec::ProductNo, 11),
      AT(IRealStkLstFileRec_E26::KindByte, 33),
      AT(IRealStkLstFileRec_E26::StockID, 0),
      AT(IRealStkLstFileRec_E26::IndustryCode, 29),
      AT(IRealStkLstFileRec_E26::AttrWord, 34),
      AT(IRealStkLstFileRec_E26::ShortName, 23),
      AT(IRealStkLstFileRec_E26::ClassCode, 31),
      AT(IFundCompanyRec::Address, 146),
      AT(IFundCompanyRec::FoundedDate, 273),
      AT(IFundCompanyRec::StockAgent, 232),
      AT(IFundCompanyRec::Chairman, 210),
      AT(IFundCompanyRec::ListedDate, 275),
      AT(IFundCompanyRec::GeneralManager, 221),
      AT(IFundCompanyRec::MainProducts, 0),
      AT(IFundCompanyRec::Phone, 197),
      AT(IFundHolderRec::HolderName, 52),
      AT(IFundHolderRec::Representative, 198),
      AT(IFundHolderRec::Title, 306),
      AT(IFundHolderRec::HoldingRatio, 423),
      AT(IFundInvestRec::BusinessName, 115),
      AT(IFundInvestRec::HoldingRatio, 393),
      AT(IFundProfitRec::EntryDate, 7),
      AT(IFundProfitRec::AfterTaxEPS, 533),
      AT(IFundProfitRec::NonOperatingIncome, 293),
      AT(IFundProfitRec::Revenue, 53),
      AT(IFundProfitRec::GrossProfit, 133),
      AT(IFundProfitRec::OperatingProfit, 213),
      AT(IFundProfitRec::PretaxEarnings, 373),
      AT(IFundProfitRec::AfterTaxEarnings, 453),
      AT(IFundAssetRec::CapitalReserve, 613),
      AT(IFundAssetRec::Equity, 853),
      AT(IFundAssetRec::LongTermLiabilities, 453),
      AT(IFundAssetRec::LongTermInvestments, 213),
      AT(IFundAssetRec::RetainedEarnings, 693),
      AT(IFundAssetRec::CurrentAssets, 53),
      AT(IFundAssetRec::CurrentLiabilities, 373),
      AT(IFundAssetRec::FixedAssets, 133),
      AT(IFundAssetRec::ShareCapital, 773),
      AT(IFundAssetRec::TotalAssets, 293),
      AT(IFundAssetRec::TotalLiabilities, 533),
      AT(IFundIncomeRec::EntryDate, 7),
      AT(IFundIncomeRec::Figure3, 613),
      AT(IFundIncomeRec::MonthlyRevenue, 133),
      AT(IFundIncomeRec::CumulativeRevenue, 373),
      AT(IFundEarnRec::CumulativeEarnings, 133),
      AT(IFundEarnRec::Figure2, 373),
      AT(IOffDataFileRec::DayTradeVolume, 2),
      AT(ISavDataFileRec::Value, 2),
      AT(ISheetDataFileRec::SheetValue, 2),
      AT(ITruDataFileRec::NetBuy, 2),
      AT(IStkNameSrtFileRec::StockID, 0),
      AT(IStkNameSrtFileRec::ShortName, 6),
      AT(ISelfBrkLstFileRec::DealerID, 0),
      AT(ISelfBrkLstFileRec::DealerName, 6),
      AT(IDeadBroFileRec::BrokerID, 0),
      AT(IDeadSelfBroFileRec::DealerID, 0),
      AT(IOutsideStkFileRec::StockID, 0),
      AT(IOutsideStkFileRec::Outstanding, 6),
      AT(ITypeNameC21FileRec::TypeID, 0),
      AT(ITypeNameC21FileRec::TypeName, 7),
      AT(IDatedFileRec::Date, 0),
  };
#undef AT
  for (const auto& c : cases) EXPECT_EQ(c.place, c.expected) << c.getter;
}

TEST(record_interfaces, ValuesThatAreMadeOfOthers) {
  TrInOutItem item{};
  item.BuyVolume = 3, item.BuyPrice = 0x9388;    // 500.0 and the flag
  item.SellVolume = 1, item.SellPrice = 0x13EC;  // 510.0
  const auto broker = Over<IBrkInOutItemRec>(item);
  const auto dealer = Over<ISelfBrkInOutItemRec>(item);
  EXPECT_EQ(
      (TArrayOfSingle{Got(*broker, &IBrkInOutItemRec::BuyPrice), Got(*broker, &IBrkInOutItemRec::BuyAmount),
                      Got(*broker, &IBrkInOutItemRec::SellAmount), Got(*broker, &IBrkInOutItemRec::NetAmount),
                      Got(*broker, &IBrkInOutItemRec::NetVolume), Got(*dealer, &ISelfBrkInOutItemRec::PriceDiff)}),
      (TArrayOfSingle{500, 1500, 510, 990, 2, -10}));
  EXPECT_EQ(Got(*broker, &IBrkInOutItemRec::BuyFlag), 1);
  EXPECT_EQ(Got(*broker, &IBrkInOutItemRec::SellFlag), 0);

  TrFORDATA foreign{};
  foreign.BuyVolume = 1000, foreign.SellVolume = 1500;
  EXPECT_EQ(Got(*Over<IForDataFileRec>(foreign), &IForDataFileRec::NetBuy), -500);
  foreign.BuyVolume = std::numeric_limits<int>::min(), foreign.SellVolume = 1;
  EXPECT_EQ(Got(*Over<IForDataFileRec>(foreign), &IForDataFileRec::NetBuy), 2147483648.f) << "wraps around";

  TrRealStkE26File security{};
  security.KindByte = 0x64, security.AttrWord = 0x03F5;
  security.IndustryCode = {{' ', ' '}};
  const auto listed = Over<IRealStkLstFileRec_E26>(security);
  using Listed = IRealStkLstFileRec_E26;
  EXPECT_EQ((Numbers{Got(*listed, &Listed::Kind), Got(*listed, &Listed::KindClass), Got(*listed, &Listed::Market),
                     Got(*listed, &Listed::AttrA), Got(*listed, &Listed::AttrB)}),
            (Numbers{4, 2, 1, 1, 1}));
  EXPECT_EQ(Got(*listed, &Listed::AttrC), 63);
  EXPECT_EQ(Got(*listed, &Listed::IndustryCode), "  ") << "blanks count in codes";

  TrSTKDATA bar{};
  bar.Close = kNoValue, bar.TradeCount = 16777217;
  EXPECT_FALSE(HasValue(Got(*Over<IStkDataFileRec>(bar), &IStkDataFileRec::Close)));
  EXPECT_EQ(Got(*Over<IStkDataFileRec>(bar), &IStkDataFileRec::TradeCount), 16777216) << "the nearest single";
  TrTRIDATA counts{};
  counts.BuyerCount = -1;
  EXPECT_EQ(Got(*Over<ITriDataFileRec>(counts), &ITriDataFileRec::BuyerCount), -1);
}

TEST(record_interfaces, PartsOfARecord) {
  TrREALDATA day{};
  day.ItemCount = 200;  // more than fit
  day.Items[89].Close = 12.5f;
  const auto bars = Got(*Over<IRealDataFileRec_M05>(day), &IRealDataFileRec_M05::Items);  // the only owner by now
  EXPECT_EQ(Got(*bars, &IRealDataItems_M05::ItemCount), 90);
  Ref<IRealDataItemRec> bar;
  ASSERT_EQ(bars->Item(89, bar), kDone);
  EXPECT_EQ(Got(*bar, &IRealDataItemRec::Close), 12.5f);
  for (const int outside : {-1, 90}) {
    EXPECT_EQ(bars->Item(outside, bar), kFailed);
    EXPECT_EQ(bar, nullptr);
  }

  // Brokers and dealers: the collection and its last item are kept.
  TrSELFDATA dealers{};
  dealers.Items[149].BuyVolume = 7;
  const auto record = Over<ISelfDataFileRec>(dealers);
  Ref<ISelfBrkInOutItems> items, again;
  ASSERT_EQ(record->Items(items), kDone);
  ASSERT_EQ(record->Items(again), kDone);
  EXPECT_EQ(items, again);
  EXPECT_EQ(Got(*items, &ISelfBrkInOutItems::ItemCount), 150);
  Ref<ISelfBrkInOutItemRec> seventh, other;
  ASSERT_EQ(items->Item(7, seventh), kDone);
  ASSERT_EQ(items->Item(7, other), kDone);
  EXPECT_EQ(seventh, other);
  ASSERT_EQ(items->Item(149, other), kDone);
  EXPECT_EQ(Got(*other, &ISelfBrkInOutItemRec::BuyQty), 7);
  for (const int outside : {-1, 150, 150}) {
    EXPECT_EQ(items->Item(outside, other), kFailed);
    EXPECT_EQ(other, nullptr);
  }
  ASSERT_EQ(items->Item(7, other), kDone);
  EXPECT_NE(seventh, other);
}

TEST(record_interfaces, PartsLieWhereTheirRecordHasThem) {
  const auto start = [](const auto& part) {
    const std::uint8_t* at = nullptr;
    part->RecordPtr(at);
    return at;
  };
  const auto market = Over<IAllMarDataFileRec>(TrALLMARDATA{});
  const auto margin = Got(*market, &IAllMarDataFileRec::MarginRec);
  const auto shorts = Got(*market, &IAllMarDataFileRec::ShortRec);
  EXPECT_EQ(start(Got(*margin, &IAllMarMarginRec::MoneyRec)) - start(market), 2);
  EXPECT_EQ(start(Got(*margin, &IAllMarMarginRec::SheetRec)) - start(market), 18);
  EXPECT_EQ(start(Got(*shorts, &IAllMarStockRec::MoneyRec)) - start(market), 34);
  EXPECT_EQ(start(Got(*shorts, &IAllMarStockRec::SheetRec)) - start(market), 42);
  const auto security = Over<IMarDataFileRec>(TrMARDATA{});
  EXPECT_EQ(start(Got(*security, &IMarDataFileRec::MarginRec)) - start(security), 2);
  EXPECT_EQ(start(Got(*security, &IMarDataFileRec::ShortRec)) - start(security), 22);

  const auto fund = Over<IFundDataFileRec>(TrFUNDDATA{});
  const auto block = [&]<class Block>(Status (IFundDataFileRec::*getter)(Ref<Block>&, bool&) const) {
    Ref<Block> given;
    bool found = false;
    ((*fund).*getter)(given, found);
    return found ? static_cast<int>(start(given) - start(fund)) : -1;
  };
  using Fund = IFundDataFileRec;
  EXPECT_EQ((Numbers{block(&Fund::CompanyRec), block(&Fund::InvestRec), block(&Fund::HolderRec),
                     block(&Fund::ProfitRec), block(&Fund::AssetRec), block(&Fund::IncomeRec), block(&Fund::EarnRec),
                     block(&Fund::RelProfitRec), block(&Fund::MeetingRec)}),
            (Numbers{0, 277, 698, 1149, 1750, 2751, 3592, 4193, 4414}));
}
