#pragma once
// The maintenance interfaces: fronts of Maintenance, each of which keeps it alive.
#include "records/service/ITolvanData.h"

class Maintenance;

class ToTolvanData : public ITolvanData {
 public:
  explicit ToTolvanData(Ref<Maintenance> maintenance) : maintenance_(std::move(maintenance)) {}
  Status GetModifyData(Ref<IModifyData>& data) override;
  Status GetOnOffMarket(Ref<IOnOffMarket>& data) override;
  Status GetRecheckData(Ref<IRecheckData>& data) override;
  Status GetSaveDay(Ref<ISaveDay>& data) override;
  Status StopUpkeep() override;

 private:
  const Ref<Maintenance> maintenance_;
};
