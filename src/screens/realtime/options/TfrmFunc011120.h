#pragma once
// The options board: the strikes of one product and month, calls left and puts right, and below them the day and the
// order book of both options of the current row.
#include "screens/realtime/base/TfrmFunc0110.h"
#include "screens/realtime/options/option_chain.h"

class TQDTabular;

class TfrmFunc011120 : public TfrmFunc0110 {
 public:
  enum Pane { kTitle, kHeader, kTable, kCallChart, kPutChart, kCallAxis, kPutAxis, kCallDepth, kPutDepth };
  using TfrmFunc0110::TfrmFunc0110;

  void SetActiveProduct(const std::string& id);
  void SetActiveMonth(int month);
  void SelectMonth();  // these two ask the user
  void SelectUnderlying();
  void OpenTrend(option_chain::Side side);         // of the current row's option
  const option_chain::Row* RowAt(int item) const;  // null: none. Those on the page have their quotes
  const option_chain::Row* CurrentRow() const;

  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void InitDefaultParams() override;
  void SaveExtraParams() override;
  void DoRefresh() override;
  void DoReload(Reload how = Reload::Keep) override;
  void DoMinute() override { MarkReload(); }
  void DoSetup(const std::string& = {}, const std::string& = {}) override { SelectMonth(); }
  TGxCIS::Set GetDisabledPopupTags() override { return {}; }
  TGxCIS::Set GetTablePanes() override { return TGxCIS::SetOf({kTable}); }
  TArrayOfString GetSubscribeList() override;
  void DoEvent(char letter, const TArrayOfString& fields) override;
  std::string GetLastStockId() override;
  std::vector<RankItem> CollectRecords() override;

 private:
  friend class Tleh011120;
  TQDTabular& Table() const;
  std::string SymbolOf(TrDateW month) const;  // under which the feed tells of new strikes
  int MonthNumber() const { return TGxUnionDate::Decode(chain_.month).month; }
  void RefreshUnderlying();
  void DO_PKT_I(int item, option_chain::Side side);

  std::string product_;
  TrDateW month_ = 0;       // chosen. Another is shown while it has no options: the feed tells of them one by one
  int remembered_row_ = 1;  // from which a trend was opened last
  option_chain::Underlying underlying_;
  option_chain::Chain chain_;
};
