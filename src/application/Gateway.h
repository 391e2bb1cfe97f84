#pragma once
// The services that screens and dialogs ask of the main window, without the window. Most go to the application
// object, where ToKOVA.h says what they answer. Without one they log a line and answer nothing.
#include <memory>
#include <optional>

#include "application/live/TickPage.h"
#include "application/requests.h"
#include "indicators/formulas/TrCalcParam.h"

struct BrokerDay;  // live/BrokerDay.h
struct IModifyData;

namespace Gateway {

// The indices of the two markets.
std::string GetWeightIndexID();
std::string GetWeightIndexName();
std::string GetOtcIndexID();
std::string GetOtcIndexName();

// The connection.
bool IsConnected();
bool IsReceiverConnected();
bool IsResenderConnected();
bool HasNewData();

// A numbered operation of the data service, as it is. None: it was refused.
std::optional<Bytes> RAZO_OP(int operation, const Bytes& arguments = {});
void RequestKernelOp21();  // decoding on

// Series. With `bars`, its first and last element are the request's start and end.
TArrayOfSingle GetArrayOfData(const TrCalcParam& request, Order order = Order::NewestFirst, std::string_view tag = {},
                              const TArrayOfInteger& bars = {});
TArrayOfString GetArrayOfDataStr(const TrCalcParam& request);
TArraysOfSingle GetArraysOfDataX(const TrCalcParam& request, const TArrayOfInteger& codes);
DateChoices GetPeriodSeries(int field, int period, std::string_view id, int date_style);
// The request for each of the codes in turn.
TArrayOfSingle GetOneValueFromServer(const TArrayOfInteger& codes, const ValueRequest& request);
TArrayOfSingle zGET_DATA_TABLE2C(const TArrayOfString& ids, const TArrayOfString& formulas, PackedDateTime start,
                                 PackedDateTime end, std::string_view tag = {});
int ReqDataCntFromServer(int field, int period, std::string_view id);
void ERASE_PREX_VALUE(TArrayOfSingle& series, std::string_view id, int field, int period, int count, int first,
                      int last);
std::optional<ConditionAverages> DO_CALC_TEST_K_Results(const ConditionTrial& trial);

// Live values.
TArrayOfSingle PreGet_RealDataBatch(std::string_view id, int argument, const TArrayOfInteger& codes);
TArrayOfSingle PreGet_RealDataBatch_Parameters(std::string_view id, const TArrayOfString& items);
TArrayOfSingle zGET_REAL_DATA_Batch(std::string_view id, const TArrayOfString& items);
TArrayOfSingle GetRealValueListOfT(int field, std::string_view id, int period);
TArraysOfSingle GetRealDataList_BCDKLM(const TArrayOfInteger& codes, int period);  // one for each code, maybe empty
MinuteDays zGET_REALDATA_NUMBER_LIST(int period, std::string_view id);
TickPage GetTickList(TickKind kind, std::string_view id, int last, int count);
TArrayOfString zGetSortedIdList(int kind);
TArrayOfString zGET_SORTED_IDLIST(int kind, int count);
NewsList zGET_NEWS_TITLE();
std::optional<std::string> zGET_NEWS_CONTENT(int number);
std::string zGET_FUTURE_EXECDATE(std::string_view id);
// One value; the quote has five (previous close, high, low, latest, change), the ticks as many as there are.
enum class ForexKind { Rate = 0, LowerPrice = 1, HigherPrice = 2, IndexQuote = 3, IndexTicks = 4 };
TArrayOfSingle zGetForexPer(ForexKind kind, int item);
// These two fill KOVA().Options().
void Update_PID_OBJLIST();
void UpdateOptionObjList(std::string_view product, int month);

// Warnings.
void zOpenWarnStk(std::string_view formula, int period, std::string_view key, const TArrayOfString& ids);
bool zCalcWarnStk(std::string_view key, const TArrayOfString& ids);
std::optional<TArrayOfString> zGetWarnStkRetStkList(std::string_view key);

// Stored data.
PriceVolume StatisticOfPqlData(std::string_view id, PackedDateTime date);
PriceVolume StatisticOfPqlData_Sum(std::string_view id, PackedDateTime first, PackedDateTime last);
Bytes zGET_KOVA_DATA(int code, int period, std::string_view id, int first = 0, int last = 0);
std::optional<BrokerDay> zGetBrkDataFileRec(std::string_view id, TrDateW date);
std::optional<BrokerDataList> GetBrokerDataList(std::string_view id, int period, const TArrayOfInteger& fields,
                                                PackedDateTime start, PackedDateTime end);
// Reads the whole market, and pumps meanwhile: the caller is ui::Busy.
std::optional<WeightValues> GetWeightValues(PackedDateTime date);

// Maintenance. SetSaveDay and RecheckData go through all history files: one other thread may call them, and
// GetSaveDay. What was computed from the files is then for the caller to forget.
struct SaveDays {  // records to keep
  int stock = 0, week = 0, real = 0, broker = 0, price_volume = 0, margin = 0;
};
SaveDays GetSaveDay();
void SetSaveDay(const SaveDays& days);
struct Outcome {
  int code = -1;        // 0: done
  std::string message;  // for the user
};
enum class Listing { Add = 0, Remove = 1, RemoveWarrants = 2, RemoveBonds = 3, Restore = 4 };
Outcome OnOffMarket(Listing what, std::string_view id = {}, std::string_view name = {});
// 0 day, 1 week, 2 month and 4 five-minute bars, 5 brokers, 6 price-volume, 7 margin, 8 foreign investors, 9 day
// trades, 11 dealers, 13 trusts. Other kinds do nothing.
Outcome RecheckData(int kind);
void StopUpkeep();                             // that of the two which is running fails after the file in hand
std::shared_ptr<IModifyData> GetModifyData();  // nullptr: there is no service
void CLEAR_REAL_DATA();
// Stores a new global id, which holds from the next start on.
void CHECK_USERID(std::string_view account_id, std::string_view account_no);

// Texts. The formats are styles of TGxUnionDate::FormatDate.
constexpr int GetDayDateFormat() { return 0; }
constexpr int GetMinuteDateFormat() { return 97; }
constexpr int GetRangeDateFormat() { return 13; }
constexpr int GetDateFormat83() { return 14; }
// The day, and of a minute bar its time. Without a style, minute bars have no year.
std::string BarDateTimeText(std::string_view id, int period, PackedDateTime bar, std::optional<int> date_style = {});
std::string DateRangeText(PackedDateTime first, PackedDateTime last);
// The time `index` steps of that many minutes after the security's opening; mode 1 "0930", else "09:30".
std::string IndexToTimeText(int step, std::string_view id, int mode, int index);
std::string GetFuncFileName(std::string_view folder, int screen);

// Codes.
int GetMarketOfCode(std::string_view id);  // TolStkGrpMgr::GetCodeMarket
int GetFloatPos(std::string_view id, float price);
bool IsInMsciList(std::string_view id);  // the list has no members: true for whatever is no stock

}  // namespace Gateway
