#pragma once
// The international screens, through which F9 goes: cross rates; rates, indices and metals; the day of three indices.
#include "screens/realtime/base/TfrmFunc0110.h"

class TfrmFuncWorld : public TfrmFunc0110 {
 public:
  TfrmFuncWorld(TfrmBaseChild& child, int number);
  int GetOwnKey() override { return ui::kF9; }
  void DoReload(Reload how = Reload::Keep) override;
  void DoMinute() override { MarkReload(); }
  TArrayOfString GetSubscribeList() override;
  void DoEvent(char letter, const TArrayOfString& fields) override;

 protected:
  virtual bool Shows(int item) const = 0;  // a world::Item
  virtual void ItemChanged(int /*item*/) { MarkReload(); }
};

class TfrmFunc011121 : public TfrmFuncWorld {
 public:
  using TfrmFuncWorld::TfrmFuncWorld;
  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;

 protected:
  bool Shows(int item) const override;
};

class TfrmFunc011122 : public TfrmFuncWorld {
 public:
  using TfrmFuncWorld::TfrmFuncWorld;
  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;

 protected:
  bool Shows(int item) const override;
  void ItemChanged(int item) override;
};

class TfrmFunc011123 : public TfrmFuncWorld {
 public:
  using TfrmFuncWorld::TfrmFuncWorld;
  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  bool GetRealKind() override { return true; }
  void DoReload(Reload how = Reload::Keep) override;
  void DoMinute() override;
  TArrayOfString GetSubscribeList() override;
  void DoEvent(char letter, const TArrayOfString& fields) override;

 protected:
  bool Shows(int item) const override;
};
