// Kernels of the charts that know closing prices only: three-line break and tower line.
#include <algorithm>
#include <array>

#include "foundation/time/TGxDTU.h"
#include "indicators/kernels/batch_cache.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxIDXCALC {

using namespace TGxCALC;

namespace {

struct Block {
  float start, end;
  bool up;
  float days;  // as bits
  float low() const { return std::min(start, end); }
  float high() const { return std::max(start, end); }
};

// Does a close against the direction of the last block turn it? By 5 % it does, else it has to pass the last three.
bool Turns(const std::vector<Block>& blocks, float close) {
  const Block& last = blocks.back();
  if (last.up ? close < 0.95 * last.end : close > 1.05 * last.end) return true;
  return std::all_of(blocks.end() - std::min<std::ptrdiff_t>(3, std::ssize(blocks)), blocks.end(),
                     [&](const Block& block) { return last.up ? close < block.low() : close > block.high(); });
}

std::vector<Block> ThreeLineBreak(const BatchCall& call) {
  const Series &dates = call.in[0], &reference = call.in[1], &close = call.in[2], &change = call.in[3];
  const auto day = [&](int i) { return static_cast<PackedDateTime>(TGxDTU::DateWordOf(AsDateTime(dates[i]))); };
  std::vector<Block> blocks;
  for (int i = 0, next = 0; i < std::ssize(close); ++i) {
    if (!HasValue(close[i])) continue;
    if (blocks.empty()) {
      if (haveValues({reference[i], change[i]}))
        blocks.push_back({reference[i], close[i], change[i] >= 0, kNoValue}), next = i;
      continue;
    }
    const Block last = blocks.back();
    if (close[i] == last.end) continue;
    const bool on = last.up == (close[i] > last.end);
    if (!on && !Turns(blocks, close[i])) continue;
    blocks.push_back({on ? last.end : last.start, close[i], on == last.up, AsElement(day(i) << 16 | day(next))});
    next = i + 1;
  }
  return blocks;
}

}  // namespace

bool CalcThreeLineBreak(const BatchCall& call, TArraysOfSingle& lines) {
  lines.clear();
  if (!HasSeries(call, 4)) return false;
  TakeOrCompute(call, std::array{0x248, 0x249, 0x247, 0x246}, {}, lines, nullptr, [&] {
    const std::vector<Block> blocks = ThreeLineBreak(call);
    auto block = blocks.rbegin();
    for (int i = call.key.last_index; i >= 0 && block != blocks.rend(); --i, ++block) {
      lines[0][i] = block->start;
      lines[1][i] = block->end;
      lines[2][i] = block->up ? 1.0f : -1.0f;
      lines[3][i] = block->days;
    }
  });
  return true;
}

bool CalcTowerLine(const BatchCall& call, TArraysOfSingle& lines) {
  lines.clear();
  if (!HasSeries(call, 2)) return false;
  TakeOrCompute(call, std::array{0x224, 0x225, 0x25C}, {}, lines, nullptr, [&] {
    const Series &open = call.in[0], &close = call.in[1];
    const int hidden = static_cast<int>(close.size()) - 1 - call.key.last_index;
    float before = kNoValue, turn = kNoValue, direction = kNoValue;  // `turn`: the price that the next close passes
    for (int i = 0; i < std::ssize(close); ++i) {
      float high = kNoValue, low = kNoValue;
      if (HasValue(close[i])) {
        const bool first = !HasValue(before);
        high = first ? 0 : std::max(close[i], before);
        low = first ? 0 : std::min(close[i], before);
        if (first) turn = HasValue(open[i]) ? open[i] : close[i], direction = 0;
        if (close[i] != turn) {
          direction = close[i] > turn ? 1.0f : -1.0f;
          if (!first) turn = close[i] > turn ? low : high;
        }
        before = close[i];
      }
      if (i < hidden) continue;
      lines[0][i - hidden] = high;
      lines[1][i - hidden] = low;
      lines[2][i - hidden] = direction;
    }
  });
  return true;
}

}  // namespace TGxIDXCALC
