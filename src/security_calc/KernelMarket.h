#pragma once
// Today's market as the real-time kernel has it.
#include "security_calc/CalcStore.h"

class ToKernel;
class ToSecu;

// A live value of 0 may stand for nothing, and would lie below every price: until the day's first quote has come,
// nothing is known of a stock, and until its first trade, it has no average price. Then it is missing.
float LiveValueIfKnown(ToSecu& security, int code, float value);

class KernelMarket : public LiveMarket {
 public:
  explicit KernelMarket(ToKernel& kernel) : kernel_(kernel) {}

  Listing ListingOf(std::string_view id) override;
  TrDateW TradeDate() override;
  std::optional<TrZdtStkData> DayBar(std::string_view id) override;
  TarZdtStkData MinuteSlots(std::string_view id) override;
  TarZdtStkData TickBars(std::string_view id) override;
  std::optional<float> QuoteField(std::string_view id, int code, int level) override;
  std::optional<float> TickField(std::string_view id, int code, int count, int seconds, int threshold) override;

 private:
  ToKernel& kernel_;
};
