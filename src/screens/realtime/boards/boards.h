#pragma once
// The boards besides TfrmFunc011103.
#include "screens/realtime/boards/TfrmFunc011103.h"
#include "screens/realtime/boards/built_in_layouts.h"

struct TfrmFunc011102 : TfrmFunc011103 {  // 上市類股指數
  using TfrmFunc011103::TfrmFunc011103;
  std::string GetDefaultLayoutText() const override { return ListedSectorsLayout(); }
  std::string GetLayoutVersion() const override { return "20231110"; }
};

struct TfrmFunc011104 : TfrmFunc011103 {  // 類股漲跌資訊
  using TfrmFunc011103::TfrmFunc011103;
  std::string GetDefaultLayoutText() const override { return MarketStateLayout(); }
  std::string GetLayoutVersion() const override { return "20231110"; }
};

struct TfrmFunc011105 : TfrmFunc011103 {  // 上市霞谷指標
  using TfrmFunc011103::TfrmFunc011103;
  std::string GetDefaultLayoutText() const override { return LeadingLayout(kListedMarket, FlowUnit::Volumes); }
  std::string GetLayoutVersion() const override { return {}; }
  std::unique_ptr<ToLEH> CreateLEH() override { return std::make_unique<Tleh011105>(*this); }
};

struct TfrmFunc011106 : TfrmFunc011105 {  // 上櫃霞谷指標
  using TfrmFunc011105::TfrmFunc011105;
  std::string GetDefaultLayoutText() const override { return LeadingLayout(kOtcMarket, FlowUnit::Volumes); }
};

struct TfrmFunc011107 : TfrmFunc011105 {  // 上市霞谷指標(值)
  using TfrmFunc011105::TfrmFunc011105;
  std::string GetDefaultLayoutText() const override { return LeadingLayout(kListedMarket, FlowUnit::Values); }
};

struct TfrmFunc011108 : TfrmFunc011105 {  // 上櫃霞谷指標(值)
  using TfrmFunc011105::TfrmFunc011105;
  std::string GetDefaultLayoutText() const override { return LeadingLayout(kOtcMarket, FlowUnit::Values); }
};

struct TfrmFunc011111 : TfrmFunc011103 {  // 八圖
  TfrmFunc011111(TfrmBaseChild& child, int number) : TfrmFunc011103(child, number) {
    ScreenCycle = {11111, 11118, 11119};
  }
  std::string GetDefaultLayoutText() const override { return RankingsLayout(0, {12, 12, 12, 12, 12, 12, 12, 12}); }
  std::string GetLayoutVersion() const override { return {}; }
  int GetOwnKey() override { return ui::kF2; }
  void RegisterWithChild() override {}
  void SaveExtraParams() override { SaveSortTypes(sort_types_, sort_types_); }
};

struct TfrmFunc011118 : TfrmFunc011111 {  // 四圖(上)
  using TfrmFunc011111::TfrmFunc011111;
  std::string GetDefaultLayoutText() const override { return RankingsLayout(0, {20, 25, 25, 25}); }
};

struct TfrmFunc011119 : TfrmFunc011111 {  // 四圖(下)
  using TfrmFunc011111::TfrmFunc011111;
  std::string GetDefaultLayoutText() const override { return RankingsLayout(4, {25, 25, 25, 25}); }
};
