#pragma once
// The screens of a whole market's orders and trades, through which F6 goes. Each is of the listed market, and has a
// twin that names the other one.
#include "screens/realtime/base/TfrmFunc0110.h"
#include "screens/realtime/base/TlehWithCursor.h"
#include "screens/realtime/flow/flow_series.h"

class TfrmFuncFlow : public TfrmFunc0110 {
 public:
  TfrmFuncFlow(TfrmBaseChild& child, int number);
  virtual const StockMarket& GetStatMarket() const { return kListedMarket; }

  int GetOwnKey() override { return ui::kF6; }
  void RegisterWithChild() override;
  TArrayOfString GetSubscribeList() override { return GetStatMarket().Keys(); }
  void DoEvent(char letter, const TArrayOfString& fields) override;
  void DoMinute() override;
  void DoReload(Reload how = Reload::Keep) final;

 protected:
  virtual void FillAll() = 0;  // fetches what the panes show
  virtual void OnEventJ() {}   // the host has told its trading date, or begins to clear
};

// The handler of those with charts.
class TlehFlowCharts : public TlehWithCursor {
 public:
  TlehFlowCharts(TfrmFuncFlow& screen, const flow::Axis& axis)
      : TlehWithCursor(screen, *screen.Layout), market_(screen.GetStatMarket()), axis_(axis) {}
  int LastPosition() override { return axis_.LastBar(); }
  void Load();

 protected:
  virtual void LoadStatistics() = 0;
  const StockMarket& market_;
  flow::IndexDay index_;

 private:
  const flow::Axis& axis_;
};

class TfrmFuncFlowCharts : public TfrmFuncFlow {  // its handler is a TlehFlowCharts
 public:
  using TfrmFuncFlow::TfrmFuncFlow;
  bool GetRealKind() override { return true; }

 protected:
  void FillAll() override { static_cast<TlehFlowCharts&>(*Handler).Load(); }
};

template <class Listed>
class OtcTwin : public Listed {
 public:
  using Listed::Listed;
  const StockMarket& GetStatMarket() const override { return kOtcMarket; }
};
