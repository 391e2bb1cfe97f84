// The lines of the last computations. A chart asks for the lines of an indicator one by one, and each request computes
// all of them: the others are taken from here. A line is found within the same five seconds only, so nothing has to be
// dropped when prices change.
#include "indicators/kernels/batch_cache.h"

#include <algorithm>
#include <bit>
#include <chrono>
#include <cstring>
#include <memory>

#include "foundation/Guard.h"
#include "foundation/threads/ToCSNO.h"
#include "indicators/series/TGxCALC.h"

namespace TGxIDXCALC {
namespace {

constexpr int kCapacity = 100;
enum Owner { kReading = 1, kWriting = 2 };

// The newest first, also among those read. Its lock guards the list only: a series in it never changes, so it is copied
// outside.
ToStringList_CSNO& KeptLines() {
  static ToStringList_CSNO list("TGxIDXCALC.F_oStkObjBuffList_CSNO");
  return list;
}
using Kept = std::shared_ptr<TArrayOfSingle>;

int PlaceOf(const StringList& list, std::string_view key) {  // -1: none
  const auto line = std::find_if(list.begin(), list.end(), [&](const auto& line) { return line.text == key; });
  return line == list.end() ? -1 : static_cast<int>(line - list.begin());
}

// Both texts are made for every call, so they are put together by hand.
std::string KeyStart(const BatchKey& key) {
  const auto seconds = std::chrono::floor<std::chrono::seconds>(Clock::Now()).time_since_epoch().count();
  std::string text = std::to_string(seconds / 5) + '|' + key.security;
  for (const std::int64_t number : {std::int64_t{key.period}, std::int64_t{key.end}, std::int64_t{key.last_index}})
    text += '|' + std::to_string(number);
  return text + '|';
}

std::string Label(std::string_view operation, const BatchKey& key, const std::string& line) {
  return std::string(operation) + "(_sSecuID:" + key.security + ";_iPrd:" + std::to_string(key.period) +
         ";_zdt:" + TGxUnionDate::FormatDateTime(key.end, 0) + ";_iPreDay:" + std::to_string(key.last_index) +
         ";_strParam:" + line;
}

TArrayOfString LineTexts(std::span<const int> codes, std::span<const int> parameters, bool with_extra) {
  std::string suffix = parameters.empty() ? "" : "_";
  for (const int parameter : parameters) suffix += "[978961_" + std::to_string(parameter) + ']';
  TArrayOfString result;
  for (const int code : codes) result.push_back('[' + std::to_string(code) + suffix + ']');
  if (with_extra && !codes.empty()) result.push_back('[' + std::to_string(codes[0]) + '$' + suffix + ']');
  return result;
}

// All of the lines, or none.
std::vector<Kept> Read(const BatchKey& key, std::span<const std::string> lines) {
  return Guard(Label("ReadStockObjBuffer", key, lines.front()), std::vector<Kept>(), [&] {
    const std::string start = KeyStart(key);
    std::vector<Kept> result;
    ToStringList_CSNO& list = KeptLines();
    const CSNOGuard lock(list.Lock(), kReading);
    if (!lock) return result;
    for (const std::string& line : lines) {
      const int i = PlaceOf(list, start + line);
      if (i < 0) return std::vector<Kept>();
      const StringList::Line found = list.begin()[i];
      list.Delete(i);
      list.Insert(0, found.text, found.object);
      result.push_back(std::static_pointer_cast<TArrayOfSingle>(found.object));
      if (result.back()->empty()) return std::vector<Kept>();
    }
    return result;
  });
}

void Write(const BatchKey& key, std::span<const std::string> lines, std::span<const TArrayOfSingle> series) {
  const std::string length = ";Length(_af):" + std::to_string(series.front().size());
  Guard(Label("WriteStockObjBuffer", key, lines.front()) + length, [&] {
    const std::string start = KeyStart(key), slot = start.substr(0, start.find('|') + 1);
    std::vector<Kept> copies;
    for (const TArrayOfSingle& x : series.first(lines.size())) copies.push_back(std::make_shared<TArrayOfSingle>(x));
    ToStringList_CSNO& list = KeptLines();
    const CSNOGuard lock(list.Lock(), kWriting);
    if (!lock) return;
    const auto replaced = [&](std::string_view text) {
      return text.starts_with(start) && std::ranges::find(lines, text.substr(start.size())) != lines.end();
    };
    for (int i = list.Count() - 1; i >= 0; --i)  // what is past its time is never found again, and can be large
      if (!list[i].starts_with(slot) || replaced(list[i])) list.Delete(i);
    for (std::size_t k = 0; k < lines.size(); ++k) list.Insert(0, start + lines[k], copies[k]);
    while (list.Count() > kCapacity) list.Delete(list.Count() - 1);
  });
}

// Series of equal hash are taken for equal. Eight lanes, since a multiplication waits for the one before.
std::uint64_t HashOf(std::span<const TArrayOfSingle> in) {
  constexpr std::uint64_t kFactor = 0x9E3779B97F4A7C15;
  constexpr int kLanes = 8;
  std::uint64_t lanes[kLanes] = {1, 2, 3, 4, 5, 6, 7, 8};
  const auto mix = [](std::uint64_t& lane, std::uint64_t word) { lane = std::rotl(lane ^ word, 29) * kFactor; };
  for (const TArrayOfSingle& x : in) {
    mix(lanes[0], x.size());
    std::size_t i = 0;
    for (; i + 2 * kLanes <= x.size(); i += 2 * kLanes) {
      std::uint64_t words[kLanes];
      std::memcpy(words, &x[i], sizeof words);
#pragma GCC unroll 8
      for (int k = 0; k < kLanes; ++k) mix(lanes[k], words[k]);
    }
    for (; i < x.size(); ++i) mix(lanes[i % kLanes], std::bit_cast<std::uint32_t>(x[i]));
  }
  for (int k = 1; k < kLanes; ++k) mix(lanes[0], lanes[k]);
  return lanes[0] ^ lanes[0] >> 32;
}

}  // namespace

std::string MakeBufferKey(const BatchKey& key, std::string_view line) { return KeyStart(key) + std::string(line); }

bool ReadStockObjBuffer(const BatchKey& key, std::string_view line, TArrayOfSingle& series) {
  series.clear();
  const std::string text(line);
  if (const auto found = Read(key, {&text, 1}); !found.empty()) series = *found.front();
  return !series.empty();
}

void WriteStockObjBuffer(const BatchKey& key, std::string_view line, const TArrayOfSingle& series) {
  const std::string text(line);
  Write(key, {&text, 1}, {&series, 1});
}

bool GetCachedResult(const BatchKey& key, std::span<const int> codes, std::span<const int> parameters, bool with_extra,
                     TArraysOfSingle& result) {
  result.clear();
  if (codes.empty()) return false;
  for (const Kept& found : Read(key, LineTexts(codes, parameters, with_extra))) result.push_back(*found);
  return !result.empty();
}

void PutCachedResult(const BatchKey& key, std::span<const int> codes, std::span<const int> parameters, bool with_extra,
                     const TArraysOfSingle& series) {
  if (codes.empty() || series.size() < codes.size()) return;
  Write(key, LineTexts(codes, parameters, with_extra && series.size() > codes.size()), series);
}

bool HasSeries(const BatchCall& call, std::size_t count) {
  return call.in.size() >= count && call.key.last_index >= 0 && TGxCALC::SameLengthSeries(call.in.first(count));
}

bool Nothing(TArraysOfSingle& lines, TArrayOfSingle& extra) {
  lines.clear();
  extra.clear();
  return false;
}

void TakeOrCompute(const BatchCall& call, std::span<const int> codes, std::vector<int> parameters,
                   TArraysOfSingle& lines, TArrayOfSingle* extra, const std::function<void()>& compute) {
  if (call.use_cache) {
    const std::uint64_t hash = HashOf(call.in);
    parameters.push_back(static_cast<int>(hash));
    parameters.push_back(static_cast<int>(hash >> 32));
    if (TArraysOfSingle found; GetCachedResult(call.key, codes, parameters, extra != nullptr, found)) {
      lines = std::move(found);
      if (extra) *extra = std::move(lines.back()), lines.pop_back();
      return;
    }
  }
  const std::size_t length = static_cast<std::size_t>(call.key.last_index) + 1;
  lines.resize(codes.size());
  for (TArrayOfSingle& line : lines) line.assign(length, kNoValue);
  compute();
  if (!call.use_cache) return;
  if (extra) lines.push_back(*extra);
  PutCachedResult(call.key, codes, parameters, extra != nullptr, lines);
  lines.resize(codes.size());
}

}  // namespace TGxIDXCALC
