#pragma once
// What each broker bought and sold of one security over a range of days.
#include "screens/tables/base/TfrmFunc010400.h"

struct LotTotals;

class TfrmFunc010302 : public TfrmFunc010400 {
 public:
  TfrmFunc010302(TfrmBaseChild& child, int number);
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  std::unique_ptr<ToLEH> CreateLEH() override;

  void SetStockId(const std::string& id) override;
  void DoKeyDown(int& key, unsigned shift) override;
  void DoKeyPress(char32_t& character) override;
  std::optional<ChartLink> GetChartLink() override { return ChartLink{Param.laStock, Param.Period, Param.DateEnd}; }
  TGxCIS::Set GetExtraPopupTags() override { return TGxCIS::SetOf({kPopupBrokerChart}); }
  void ExportToChild(int index) override { ExportStockList(index); }
  std::vector<RankItem> CollectRecords() override;

  std::string GetFuncDataFileName(const TrFuncParam& par) override;
  ResultFile FuncDataFile_New_Stock(const TrCalcFilePar& par) override;  // with their values
  bool DoCalcBatches(TrCalcFilePar&, ResultFile&) override { return true; }

 private:
  TarKovaFile BrokerRows();  // as shown, without the user's lists, whose members have rows of their own
  void ShowRankStatistics();
  void ShowLotStatistics();
  void ShowTotals(const std::string& caption, const LotTotals& totals);
};

// The same of the whole market on one day.
class TfrmFunc010105 : public TfrmFunc010302 {
 public:
  using TfrmFunc010302::TfrmFunc010302;
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  void SetStockId(const std::string& id) override;  // it stays the weighted index
  void DoKeyDown(int& key, unsigned shift) override;
};
