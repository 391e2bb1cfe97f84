#pragma once
// Today's market as the real-time kernel has it.
#include "security_calc/CalcStore.h"

class ToKernel;

class KernelMarket : public LiveMarket {
 public:
  explicit KernelMarket(ToKernel& kernel) : kernel_(kernel) {}

  Listing ListingOf(std::string_view id) override;
  TrDateW TradeDate() override;
  std::optional<TrZdtStkData> DayBar(std::string_view id) override;
  TarZdtStkData MinuteSlots(std::string_view id) override;
  TarZdtStkData TickBars(std::string_view id) override;
  std::optional<float> LiveField(std::string_view id, int code, int n, int seconds, int threshold) override;

 private:
  ToKernel& kernel_;
};
