#pragma once
// 即時個股走勢: one stock, contract or index through the trading day, or the list of its trades.
#include "screens/realtime/base/TfrmFunc0110.h"
#include "screens/realtime/trend/TrendMode.h"

class Tleh011101;
class Tlo011101;

class TfrmFunc011101 : public TfrmFunc0110 {
 public:
  using TfrmFunc0110::TfrmFunc0110;
  Tleh011101& Trend() const;
  Tlo011101& Panes() const;

  // The mode is Param.DisplayMode; whoever sets it calls CycleDisplayMode(0).
  TrendMode Mode() const { return TrendMode::Of(Param.DisplayMode); }
  int GetDisplayKind() const { return Mode().kind; }
  int GetDisplayVariant() const { return Mode().variant; }
  void CycleDisplayMode(int step);  // to the security's chart; a step of 10 is its next variant
  bool GetEnlarged() const;
  void SetEnlarged(bool enlarged);  // of a stock's chart only

  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void AfterCreate() override;
  void SaveExtraParams() override;
  void DoReload(Reload how = Reload::Keep) override;

  void SetStockId(const std::string& id) override;
  bool CheckStock() override;
  bool SelectStock(std::string& text) override;
  std::optional<ChartLink> GetChartLink() override;
  std::optional<ChartLink> GetChartLinkC() override;
  std::vector<RankItem> CollectRecords() override;
  TGxCIS::Set GetExtraPopupTags() override;

  bool GetRealKind() override { return true; }
  int GetOwnKey() override { return ui::kF5; }
  void DoKeyDown(int& key, unsigned shift) override;
  void DoKeyPress(char32_t& character) override;

  TArrayOfString GetSubscribeList() override;
  void DoEvent(char letter, const TArrayOfString& fields) override;
  void DoTimer() override;
  void DoMinute() override { DoRecalc(); }

 private:
  void Show(TrendMode mode);
  void ToggleTickList();
  bool ChartKey(int key, unsigned shift);  // true: it was used
  bool TickListKey(int key);
  void ReloadQuote();
  TrendMode::Kind chart_ = TrendMode::kStock;  // of the last security that was known
};
