#pragma once
// What each packet does, under the market lock. False: it is too short, or of no use, and is not counted.
#include "feed/kernel/KernelState.h"

// quote_items.cpp
bool DecodeMsgI(KernelState& kernel, ByteView frame);
bool DecodeMsgI_81(KernelState& kernel, ByteView frame);
bool DecodeMsgQ(KernelState& kernel, ByteView frame);
bool DecodeMsgU(KernelState& kernel, ByteView frame);
bool DecodeMsgR(KernelState& kernel, ByteView frame);

// tick_batches.cpp
bool DecodeMsg13(KernelState& kernel, ByteView frame);
bool DecodeMsg13_81(KernelState& kernel, ByteView frame);
bool DecodeMsg15(KernelState& kernel, ByteView frame);
bool DecodeMsg17(KernelState& kernel, ByteView frame);
bool DecodeMsg19(KernelState& kernel, ByteView frame);
bool DecodeMsg21(KernelState& kernel, ByteView frame);

// emerging.cpp
bool DecodeMsgS(KernelState& kernel, ByteView frame);

// A contract's event goes out under its alias too.
void PostForContract(KernelState& kernel, char letter, const std::string& id, std::string_view tail);
std::shared_ptr<ToSecu_FUT> FindByIndexKey(KernelState& kernel, TrIndexKey key);
// With its scale set from the kernel's list of them.
std::shared_ptr<ToSecu_ZQ> FindCoBrand(KernelState& kernel, int leading, const TrCoBrandKey& key);

inline float ConvByUnit(int price, float scale) { return scale > 0 ? static_cast<float>(price / double{scale}) : 0; }
