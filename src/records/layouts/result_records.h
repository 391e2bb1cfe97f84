#pragma once
// The record of a cached screen result: who the security is, and a value for each column.
#include "records/Record.h"

struct TrSecuInfo {
  ShortText<12> Code;  // an option's is the longest
  ShortText<12> Name;
  ShortText<2> Industry;
  std::uint8_t Kind;
  std::uint8_t Market;  // 0 listed, 1 over the counter, 2 future, 4 option, 5 emerging, 16 index, 255 unknown code
  I32 Value;            // from the stock table: the capital, in 億 * 100
  std::uint8_t MarginState, ShortState;  // bits 0-1: 1 restricted, 2 suspended
  std::uint8_t Percentage;               // shown with the name when above 10
};
static_assert(sizeof(TrSecuInfo) == 38 && alignof(TrSecuInfo) == 1);

struct TrKovaFile {
  static constexpr int kSlots = 25;
  TrSecuInfo Info;
  F32 Values[kSlots];  // kNoValue where nothing was computed; the last slot holds the screening flag
  std::uint8_t& ScreeningFlag() { return Values[kSlots - 1].bytes[0]; }
  bool Screened() const { return Values[kSlots - 1].bytes[0] == 1; }
  // Some screens keep a broker where others have the values from the 16th on.
  struct Broker {
    ShortText<6> Code;
    ShortText<10> Name;
  };
  Broker& BrokerText() { return *reinterpret_cast<Broker*>(Values + 15); }
  const Broker& BrokerText() const { return *reinterpret_cast<const Broker*>(Values + 15); }
};
static_assert(sizeof(TrKovaFile) == 138 && alignof(TrKovaFile) == 1);
using TarKovaFile = std::vector<TrKovaFile>;
