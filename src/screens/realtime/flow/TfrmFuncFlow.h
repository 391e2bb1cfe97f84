#pragma once
// The screens of a whole market's orders and trades, through which F6 goes. Each is of the listed market, and has a
// twin that names the other one.
#include "screens/realtime/base/TfrmFunc0110.h"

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
  virtual void OnEventJ() {}   // the host has told the time
};

template <class Listed>
class OtcTwin : public Listed {
 public:
  using Listed::Listed;
  const StockMarket& GetStatMarket() const override { return kOtcMarket; }
};
