#pragma once
// The records of a file as everybody outside the containers gets them: an object over one record, with a getter for
// each field. It only reads, and keeps the bytes alive by itself: it stays valid whatever becomes of its file.
//
// A getter gives its value through its last argument and answers kDone. Numbers come as singles, those stored as such
// bit for bit. An index outside the record gives an empty value and kFailed.
#include <iterator>
#include <memory>
#include <string>

#include "foundation/Guard.h"
#include "foundation/market/TGxSTKPRC.h"
#include "foundation/time/TGxUnionDate.h"
#include "records/layouts/fund_records.h"
#include "records/layouts/history_records.h"
#include "records/layouts/list_records.h"

template <class T>
using Ref = std::shared_ptr<T>;
using Status = std::int32_t;
inline constexpr Status kDone = 0, kFailed = 1;

// Sets the value to what `make` answers; when that fails it is empty, and the log has a line.
template <class Value, class Make>
Status Answer(Value& value, Make&& make) {
  value = {};
  return Guard("A record or a field of it could not be handed out", kFailed, [&] {
    value = make();
    return kDone;
  });
}

class IGenericFileRec {
 public:
  explicit IGenericFileRec(Ref<const std::uint8_t> record) : record_(std::move(record)) {}
  virtual ~IGenericFileRec() = default;
  Status RecordPtr(const std::uint8_t*& record) const { return record = record_.get(), kDone; }

 protected:
  template <class Field, class Value>
  Status Give(const Field& field, Value& value) const {
    if constexpr (std::is_same_v<Value, std::string>) {
      return Answer(value, [&] { return field.str(); });
    } else {
      value = static_cast<Value>(field);
      return kDone;
    }
  }
  template <class Part, class Interface>
  Status Give(const Part& part, Ref<Interface>& object) const {  // over a part of the record
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(&part);
    return Answer(object, [&] { return std::make_shared<Interface>(Ref<const std::uint8_t>(record_, bytes)); });
  }
  template <class Field, std::size_t N, class Value>
  Status GiveAt(const Field (&fields)[N], int i, Value& value) const {
    if (i >= 0 && i < static_cast<int>(N)) return Give(fields[i], value);
    value = {};
    return kFailed;
  }
  Ref<const std::uint8_t> record_;
};

template <class Layout, class Base = IGenericFileRec>
class Rec : public Base {
 public:
  using Record = Layout;
  using Base::Base;

 protected:
  const Record& r() const { return *reinterpret_cast<const Record*>(this->record_.get()); }
};

// Getters: of the field of that name, of another field or value, of an entry of an array.
#define GET_AS(Type, name, field) \
  Status name(Type& value) const { return this->Give(field, value); }
#define GET(Type, name) GET_AS(Type, name, this->r().name)
#define GET_AT(Type, name, fields) \
  Status name(int i, Type& value) const { return this->GiveAt(fields, i, value); }

struct IDatedFileRec : Rec<U16> {
  using Rec::Rec;
  GET_AS(TrDateW, Date, r())
};

// Bars.
struct IStkDataFileRec : Rec<TrSTKDATA, IDatedFileRec> {
  using Rec::Rec;
  GET(float, Open)
  GET(float, High)
  GET(float, Low)
  GET(float, Close)
  GET(float, Change)
  GET(float, Volume)
  GET(float, TradeCount)
  GET(float, InnerVolume)
  GET(float, OuterVolume)
};

struct IRealDataItemRec : Rec<TrRealItem> {
  using Rec::Rec;
  GET(float, Open)
  GET(float, High)
  GET(float, Low)
  GET(float, Close)
  GET(float, Volume)
};
template <class Layout>
struct RealItems : Rec<Layout> {
  using Rec<Layout>::Rec;
  GET_AS(int, ItemCount, this->r().Count())
  GET_AT(Ref<IRealDataItemRec>, Item, this->r().Items)
};
template <class Layout>
struct RealFileRec : Rec<Layout, IDatedFileRec> {
  using Rec<Layout, IDatedFileRec>::Rec;
  GET_AS(Ref<RealItems<Layout>>, Items, this->r())
};
using IRealDataItemRec_M01 = IRealDataItemRec;
using IRealDataItems_M05 = RealItems<TrREALDATA>;
using IRealDataItems_M01 = RealItems<TrREALDATA_M01>;
using IRealDataFileRec_M05 = RealFileRec<TrREALDATA>;
using IRealDataFileRec_M01 = RealFileRec<TrREALDATA_M01>;

// Margin trading.
template <class Sums>
struct TradedRec : Rec<Sums> {
  using Rec<Sums>::Rec;
  GET(float, Buy)
  GET(float, Sell)
};
template <class Sums>
struct BalanceRec : TradedRec<Sums> {
  using TradedRec<Sums>::TradedRec;
  GET(float, Repay)
  GET(float, Balance)
};
template <class Sums>
struct QuotaRec : BalanceRec<Sums> {
  using BalanceRec<Sums>::BalanceRec;
  GET(float, Limit)
};
using IMarDataMoneyRec = QuotaRec<TrMARDATA::TrMargin>;
using IMarDataStockRec = QuotaRec<TrMARDATA::TrShort>;
struct IMarDataFileRec : Rec<TrMARDATA, IDatedFileRec> {
  using Rec::Rec;
  GET_AS(Ref<IMarDataMoneyRec>, MarginRec, r().Margin)
  GET_AS(Ref<IMarDataStockRec>, ShortRec, r().Short)
};

using IAllMarMarginMoneyRec = BalanceRec<TrMarginSums>;
using IAllMarMarginSheetRec = BalanceRec<TrMarginSums>;
using IAllMarStockMoneyRec = TradedRec<TrALLMARDATA::TrShort::TrMoney>;
using IAllMarStockSheetRec = BalanceRec<TrShortSums>;
struct IAllMarMarginRec : Rec<TrALLMARDATA::TrMargin> {
  using Rec::Rec;
  GET_AS(Ref<IAllMarMarginMoneyRec>, MoneyRec, r().Money)
  GET_AS(Ref<IAllMarMarginSheetRec>, SheetRec, r().Sheets)
};
struct IAllMarStockRec : Rec<TrALLMARDATA::TrShort> {
  using Rec::Rec;
  GET_AS(Ref<IAllMarStockMoneyRec>, MoneyRec, r().Money)
  GET_AS(Ref<IAllMarStockSheetRec>, SheetRec, r().Sheets)
};
struct IAllMarDataFileRec : Rec<TrALLMARDATA, IDatedFileRec> {
  using Rec::Rec;
  GET_AS(Ref<IAllMarMarginRec>, MarginRec, r().Margin)
  GET_AS(Ref<IAllMarStockRec>, ShortRec, r().Short)
};

// What brokers and dealers bought and sold. Amounts and differences are computed in singles.
class InOutItemRec : public Rec<TrInOutItem> {
 public:
  using Rec::Rec;
  GET_AS(float, BuyPrice, Price(r().BuyPrice))
  GET_AS(int, BuyFlag, r().BuyPrice >> 15)
  GET_AS(float, BuyAmount, Bought())
  GET_AS(float, NetAmount, Bought() - Sold())
  GET_AS(float, SellPrice, Price(r().SellPrice))
  GET_AS(int, SellFlag, r().SellPrice >> 15)
  GET_AS(float, SellAmount, Sold())

 protected:
  static float Price(std::uint16_t word) { return TGxSTKPRC::DecodeScaledPrice(word); }
  float Bought() const { return Price(r().BuyPrice) * static_cast<float>(r().BuyVolume); }
  float Sold() const { return Price(r().SellPrice) * static_cast<float>(r().SellVolume); }
};
struct IBrkInOutItemRec : InOutItemRec {
  using InOutItemRec::InOutItemRec;
  GET(float, BuyVolume)
  GET(float, SellVolume)
  GET_AS(float, NetVolume, r().BuyVolume - r().SellVolume)
};
struct ISelfBrkInOutItemRec : InOutItemRec {
  using InOutItemRec::InOutItemRec;
  GET_AS(float, BuyQty, r().BuyVolume)
  GET_AS(float, SellQty, r().SellVolume)
  GET_AS(float, PriceDiff, Price(r().BuyPrice) - Price(r().SellPrice))
};

template <class Layout, class ItemRec>
class InOutItems : public Rec<Layout> {
 public:
  using Rec<Layout>::Rec;
  Status Item(int i, Ref<ItemRec>& item) {  // the same object as long as the same index is asked for
    const Status status = last_ && i == index_ ? kDone : this->GiveAt(this->r().Items, i, last_);
    index_ = i;
    item = last_;
    return status;
  }

 private:
  int index_ = -1;
  Ref<ItemRec> last_;
};
struct IBrkInOutItems : InOutItems<TrBRKDATA, IBrkInOutItemRec> {
  using InOutItems::InOutItems;
  GET_AS(int, Count, std::size(r().Items))
};
struct ISelfBrkInOutItems : InOutItems<TrSELFDATA, ISelfBrkInOutItemRec> {
  using InOutItems::InOutItems;
  GET_AS(int, ItemCount, std::size(r().Items))
};
template <class Layout, class ItemsRec>
class InOutFileRec : public Rec<Layout, IDatedFileRec> {
 public:
  using Rec<Layout, IDatedFileRec>::Rec;
  Status Items(Ref<ItemsRec>& items) {  // always the same object
    const Status status = items_ ? kDone : this->Give(this->r(), items_);
    items = items_;
    return status;
  }

 private:
  Ref<ItemsRec> items_;
};
using IBrkDataFileRec = InOutFileRec<TrBRKDATA, IBrkInOutItems>;
using ISelfDataFileRec = InOutFileRec<TrSELFDATA, ISelfBrkInOutItems>;

// Other figures of a day.
struct IForDataFileRec : Rec<TrFORDATA, IDatedFileRec> {
  using Rec::Rec;
  GET(float, BuyVolume)
  GET(float, SellVolume)
  GET(float, Holding)
  GET(float, Investable)
  GET(int, StatusByte)
  GET_AS(float, NetBuy, Minus(r().BuyVolume, r().SellVolume))

 private:
  static std::int32_t Minus(std::int32_t a, std::int32_t b) {  // wraps around
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(a) - static_cast<std::uint32_t>(b));
  }
};
struct IDslfDataFileRec : Rec<TrDSLFDATA, IDatedFileRec> {
  using Rec::Rec;
  GET(float, BuyVolume)
  GET(float, SellVolume)
};
struct IBrkSavDataFileRec : Rec<TrBRKSAVDATA, IDatedFileRec> {
  using Rec::Rec;
  GET(float, MainBuy)
  GET(float, MainSell)
};
struct IOffDataFileRec : Rec<TrOFFDATA, IDatedFileRec> {
  using Rec::Rec;
  GET(float, DayTradeVolume)
};
struct ITriDataFileRec : Rec<TrTRIDATA, IDatedFileRec> {
  using Rec::Rec;
  GET(float, BuyerCount)
  GET(float, SellerCount)
  GET(float, Retail)
  GET(float, Solid)
  GET(float, Main)
};
struct ISavDataFileRec : Rec<TrSAVDATA, IDatedFileRec> {
  using Rec::Rec;
  GET(float, Value)
};
struct IPqlDataFileRec : Rec<TrPQLDATA, IDatedFileRec> {
  using Rec::Rec;
  GET_AS(int, LevelCount, r().Count())
  GET_AT(int, LevelByte, r().LevelBytes)
  GET_AT(float, LevelPrice, r().LevelPrices)
  GET_AT(float, LevelVolume, r().LevelVolumes)
};
struct ISheetDataFileRec : Rec<TrSHEETDATA, IDatedFileRec> {
  using Rec::Rec;
  GET(float, SheetValue)
};
struct IUDDataFileRec : Rec<TrUDDATA, IDatedFileRec> {
  using Rec::Rec;
  GET(float, Count1)
  GET(float, Count2)
  GET(float, Count3)
};
struct ITruDataFileRec : Rec<TrTRUDATA, IDatedFileRec> {
  using Rec::Rec;
  GET(float, NetBuy)
};

// The system lists.
struct ICapitalStkFileRec : Rec<TrCAPITALSTK> {
  using Rec::Rec;
  GET(std::string, StockID)
  GET(float, Capital)
};
struct IStkNameLstFileRec : Rec<TrStkNameLstFile> {
  using Rec::Rec;
  GET(std::string, StockID)
  GET(std::string, StockName)
};
struct IStkNameSrtFileRec : Rec<TrStkNameSrtFile> {
  using Rec::Rec;
  GET(std::string, StockID)
  GET(std::string, ShortName)
};
struct IBrokerLstFileRec : Rec<TrBrokerLst> {
  using Rec::Rec;
  GET(std::string, BrokerID)
  GET(std::string, BrokerName)
  GET(int, BrokerFlag)
};
struct ISelfBrkLstFileRec : Rec<TrSELFBRKLST> {
  using Rec::Rec;
  GET(std::string, DealerID)
  GET(std::string, DealerName)
};
struct IBrokerFndFileRec : Rec<TrBrkFnd> {
  using Rec::Rec;
  GET(std::string, LongText)
  GET(std::string, BrokerID)
  GET(int, Number)
  GET(std::string, ShortText)
};
struct IDeadBroFileRec : Rec<TrDeadBro> {
  using Rec::Rec;
  GET(std::string, BrokerID)
};
struct IDeadSelfBroFileRec : Rec<TrDeadSelfBro> {
  using Rec::Rec;
  GET(std::string, DealerID)
};
struct IOutsideStkFileRec : Rec<TrOUTSIDESTK> {
  using Rec::Rec;
  GET(std::string, StockID)
  GET(float, Outstanding)
};
struct IFutureAllFileRec : Rec<TrFutureAll> {
  using Rec::Rec;
  GET(std::string, FutureID)
  GET(std::string, FutureName)
  GET(int, Item3)
  GET(int, Item4)
  GET(std::string, Item8Text)
  GET(int, Item9)
  GET(int, ScaleCode)
};
struct IFutureCodFileRec : Rec<TrFutureCod> {
  using Rec::Rec;
  GET(std::string, ProductCode)
  GET(std::string, ProductName)
  GET(int, ProductNo)
};
struct IRealStkLstFileRec_E26 : Rec<TrRealStkE26File> {
  using Rec::Rec;
  GET(int, KindByte)
  GET(std::string, StockID)
  GET(std::string, IndustryCode)
  GET_AS(int, Kind, r().Kind())
  GET(int, AttrWord)
  GET_AS(int, AttrA, r().AttrA())
  GET_AS(int, AttrB, r().AttrB())
  GET_AS(float, AttrC, r().AttrC())
  GET_AS(int, Market, r().Market())
  GET(std::string, ShortName)
  GET_AS(int, KindClass, r().KindClass())
  GET(std::string, ClassCode)
};
using IRealStkC21FileRec_E26 = IRealStkLstFileRec_E26;
struct ITypeNameC21FileRec : Rec<TrNdxIdLst> {
  using Rec::Rec;
  GET(std::string, TypeID)
  GET(std::string, TypeName)
};

// Fundamental data. Entries run from 0 to Count() - 1, oldest first.
struct IFundCompanyRec : Rec<TrFundCompany> {
  using Rec::Rec;
  GET(std::string, Address)
  GET(TrDateW, FoundedDate)
  GET(std::string, StockAgent)
  GET(std::string, Chairman)
  GET(TrDateW, ListedDate)
  GET(std::string, GeneralManager)
  GET(std::string, MainProducts)
  GET(std::string, Phone)
};
template <class Block>
struct FundEntriesRec : Rec<Block> {
  using Rec<Block>::Rec;
  GET_AS(int, Count, this->r().Count())
};
struct IFundInvestRec : FundEntriesRec<TrFundInvest> {
  using FundEntriesRec::FundEntriesRec;
  GET_AT(std::string, BusinessName, r().BusinessName)
  GET_AT(float, HoldingRatio, r().HoldingRatio)
};
struct IFundHolderRec : FundEntriesRec<TrFundHolder> {
  using FundEntriesRec::FundEntriesRec;
  GET_AT(std::string, HolderName, r().HolderName)
  GET_AT(std::string, Representative, r().Representative)
  GET_AT(std::string, Title, r().Title)
  GET_AT(float, HoldingRatio, r().HoldingRatio)
};
template <class Block>
struct FundDatedRec : FundEntriesRec<Block> {
  using FundEntriesRec<Block>::FundEntriesRec;
  GET_AT(TrDateW, EntryDate, this->r().EntryDate)
};
struct IFundMeetingRec : FundDatedRec<TrFundMeeting> {
  using FundDatedRec::FundDatedRec;
  GET_AT(std::string, Address, r().Address)
  GET_AT(float, ExpectedCashDividend, r().ExpectedCashDividend)
  GET_AT(float, StockDividendPart1, r().StockDividendPart1)
  GET_AT(float, StockDividendPart2, r().StockDividendPart2)
};

#define FIGURE(name) GET_AT(float, name, r().Figures[Record::name])
struct IFundProfitRec : FundDatedRec<TrFundProfit> {
  using FundDatedRec::FundDatedRec;
  FIGURE(AfterTaxEPS)
  FIGURE(NonOperatingIncome)
  FIGURE(Revenue)
  FIGURE(GrossProfit)
  FIGURE(OperatingProfit)
  FIGURE(PretaxEarnings)
  FIGURE(AfterTaxEarnings)
};
struct IFundAssetRec : FundDatedRec<TrFundAsset> {
  using FundDatedRec::FundDatedRec;
  FIGURE(CapitalReserve)
  FIGURE(Equity)
  FIGURE(LongTermLiabilities)
  FIGURE(LongTermInvestments)
  FIGURE(RetainedEarnings)
  FIGURE(CurrentAssets)
  FIGURE(CurrentLiabilities)
  FIGURE(FixedAssets)
  FIGURE(ShareCapital)
  FIGURE(TotalAssets)
  FIGURE(TotalLiabilities)
};
struct IFundIncomeRec : FundDatedRec<TrFundIncome> {
  using FundDatedRec::FundDatedRec;
  FIGURE(Figure3)
  FIGURE(MonthlyRevenue)
  FIGURE(CumulativeRevenue)
};
struct IFundEarnRec : FundDatedRec<TrFundEarn> {
  using FundDatedRec::FundDatedRec;
  FIGURE(CumulativeEarnings)
  FIGURE(Figure2)
};
struct IFundRelProfitRec : FundDatedRec<TrFundRelProfit> {
  using FundDatedRec::FundDatedRec;
  FIGURE(RightsIssuePrice)
  FIGURE(RightsIssue)
  FIGURE(CapitalIncrease)
  FIGURE(CashDividend)
  FIGURE(StockDividend)
};
#undef FIGURE

#define BLOCK(Interface, name, part)                         \
  Status name(Ref<Interface>& block, bool& found) const {    \
    const Status status = this->Give(this->r().part, block); \
    found = block != nullptr;                                \
    return status;                                           \
  }
struct IFundDataFileRec : Rec<TrFUNDDATA> {
  using Rec::Rec;
  BLOCK(IFundAssetRec, AssetRec, Asset)
  BLOCK(IFundCompanyRec, CompanyRec, Company)
  BLOCK(IFundEarnRec, EarnRec, Earn)
  BLOCK(IFundHolderRec, HolderRec, Holder)
  BLOCK(IFundIncomeRec, IncomeRec, Income)
  BLOCK(IFundInvestRec, InvestRec, Invest)
  BLOCK(IFundMeetingRec, MeetingRec, Meeting)
  BLOCK(IFundProfitRec, ProfitRec, Profit)
  BLOCK(IFundRelProfitRec, RelProfitRec, RelProfit)
};
#undef BLOCK
#undef GET_AT
#undef GET
#undef GET_AS
