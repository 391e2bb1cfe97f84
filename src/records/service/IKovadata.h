#pragma once
// The data front of the data-file service: formulas, quotes and lists. Called as IFiles is. Ids are those of
// securities; a list of them has commas between, or a line each.
#include "foundation/time/TGxUnionDate.h"
#include "records/layouts/record_interfaces.h"

struct IKovadata {
  static constexpr std::string_view kIdentifier = "{2CBE5ADC-95E9-4FA4-9D72-08FB8D69F016}";
  virtual ~IKovadata() = default;

  // The requester is the user's global id, "|" and the request.
  virtual Status GetFormulaValues(std::string_view formula, int period, std::string_view id, PackedDateTime start,
                                  PackedDateTime end, std::string_view requester, Bytes& series, bool& ok) = 0;
  virtual Status ProcessWarnObj(std::string_view key, std::string_view ids, bool& ok) = 0;
  virtual Status GetFieldTexts(int field, std::string_view id, int start, int end, std::string& lines, bool& ok) = 0;
  virtual Status Reserved3(int, std::string_view, int, int, Bytes& data, bool& ok) { return None(data, ok); }
  virtual Status Reserved4(std::string_view, int, int, Bytes& data, Bytes& more, bool& ok) {
    return more.clear(), None(data, ok);
  }
  virtual Status GetStkFieldTable(const Bytes&, std::string_view, int, int, std::string_view, Bytes& data, bool& ok) {
    return None(data, ok);
  }
  virtual Status GetStkFieldTableEx(std::string_view, std::string_view, int, int, std::string_view, Bytes& data,
                                    bool& ok) {
    return None(data, ok);
  }
  virtual Status RunScreening(std::string_view, int, int, std::string_view, Bytes& data, bool& ok) {
    return None(data, ok);
  }
  virtual Status RunScreeningEx(std::string_view ids, std::string_view requests, int start, int end,
                                std::string_view requester, Bytes& values, bool& ok) = 0;
  virtual Status Reserved9(std::string_view, int, int, int, Bytes& data, bool& ok) { return None(data, ok); }
  virtual Status Reserved10(int, int, int, int, Bytes& data, bool& ok) { return None(data, ok); }
  virtual Status CalcFormulaArray(std::string_view formula, std::string_view id, int date, std::string_view requester,
                                  Bytes& series, bool& ok) = 0;
  virtual Status Reserved12(int, int, int, bool& ok) { return ok = false, kDone; }
  virtual Status GetNewsText(int number, std::string& text, bool& ok) = 0;
  virtual Status GetNewsList(Bytes& numbers, std::string& headlines, bool& ok) = 0;
  virtual Status GetSpotIdList(std::string& ids) = 0;
  virtual Status GetOptIdList(std::string_view product, int kind, std::string& ids, bool& ok) = 0;
  virtual Status GetListL(Bytes& list, bool& ok) = 0;
  virtual Status GetListM(Bytes& list, bool& ok) = 0;
  virtual Status GetListK(Bytes& list, bool& ok) = 0;
  virtual Status GetTradeAttrText(std::string_view id, std::string& text) = 0;
  virtual Status GetClearDate(TrDateW& date) = 0;
  virtual Status GET_REAL_DATA_Batch(std::string_view ids, std::string_view requests, Bytes& values, bool& ok) = 0;
  virtual Status GetMarketStatVariant(int code, int period, Bytes& statistics, bool& ok) = 0;
  // Of a minute period: the trading days, and how many bars each has.
  virtual Status GetMinuteBars(int period, std::string_view id, Bytes& days, Bytes& counts, bool& ok) = 0;
  virtual Status GetMinuteBars2(int period, std::string_view id, int& count) = 0;
  virtual Status GetStkListByKind(int kind, int count, std::string& ids) = 0;
  // The last index counts from the end when negative. Without ticks `first` is 0 and `total` -1.
  virtual Status GET_TICKLIST(std::string_view id, std::string_view function, int last, int count, Bytes& ticks,
                              int& first, int& total, bool& ok) = 0;
  virtual Status GetTickListVariant(int period, std::string_view id, int field, Bytes& series, bool& ok) = 0;
  virtual Status GetListD(Bytes& list, bool& ok) = 0;
  virtual Status GetListC(Bytes& list, bool& ok) = 0;
  virtual Status GetMarketCapTotals(TrDateW date, Bytes& totals, bool& ok) = 0;  // listed, over the counter
  virtual Status GetListB(Bytes& list, bool& ok) = 0;
  virtual Status GetDataWhole(int code, int period, std::string_view id, int first, int last, Bytes& records,
                              int& count, bool& ok) = 0;
  virtual Status GetFamilyDataVariant(int family, int period, std::string_view id, int& count) = 0;
  virtual Status GetForexBid(int item, float& price, bool& ok) = 0;
  virtual Status GetForexAsk(int item, float& price, bool& ok) = 0;
  virtual Status GetFamilyDataArray(int family, int period, std::string_view id, int first, int last, Bytes& series,
                                    int& count, bool& ok) = 0;
  virtual Status GetForexRate(int item, float& price, bool& ok) = 0;
  virtual Status GetFutureExecDate(std::string_view id, std::string& date) = 0;
  virtual Status GetIntlIndexOHLC(int item, float& reference, float& change, float& d, float& c, float& b,
                                  bool& ok) = 0;  // d, c, b: values of the quote by their feed letters
  virtual Status GetIntlIndexTicks(int index, Bytes& ticks, bool& ok) = 0;
  virtual Status CalcLikeness(int kind, const Bytes& values, int level_count, int length, std::string_view options,
                              Bytes& grid, int& rows, int& columns, bool& ok) = 0;
  virtual Status GetSortedIdList(int kind, std::string& ids, bool& ok) = 0;
  virtual Status GetWarnStkRetStkList(std::string_view key, std::string& ids, bool& ok) = 0;
  virtual Status ForceClearMarket() = 0;
  virtual Status OpenWarnStk(std::string_view formula, int period, std::string_view key, std::string_view ids) = 0;
  virtual Status ReleaseFileBuff105() = 0;  // the margin file of the whole market

 protected:
  static Status None(Bytes& data, bool& ok) { return data.clear(), ok = false, kDone; }
};
