#include "records/files/whole_records.h"

#include <algorithm>
#include <cstdlib>

#include "foundation/time/TGxUnionDate.h"
#include "records/Record.h"

namespace {

// The exchange opened in 1962. No price, as the upper half of its float, and few volumes are a date since then.
constexpr TrDateW kFirstDay = TGxUnionDate::Encode(51, 2, 9);
constexpr int kYear = TGxUnionDate::Encode(1, 0, 0);
constexpr int kCostOfAShift = 2;  // in records that must fit better at the other steps

// The source dates the bars of months by a day or by none, but not both.
bool AreNeighbours(TrDateW a, TrDateW b) {
  const Ymd x = TGxUnionDate::Decode(a), y = TGxUnionDate::Decode(b);
  return a != b && std::min(a, b) >= kFirstDay && std::abs(12 * (x.year - y.year) + x.month - y.month) <= 1 &&
         (x.day == 0) == (y.day == 0) && TGxUnionDate::IsValidDate(a) && TGxUnionDate::IsValidDate(b);
}

class Steps {
 public:
  Steps(std::span<const std::uint8_t> file, int record_size) : file_(file), record_size_(record_size) {}

  int Last() const { return static_cast<int>(file_.size()) - record_size_; }
  int Next(int at) const { return at + record_size_; }
  const std::uint8_t* Record(int at) const { return &file_[static_cast<std::size_t>(at)]; }
  TrDateW Date(int at) const { return *reinterpret_cast<const U16*>(Record(at)); }
  bool AreInStep(int at) const { return Last() - at > 1 && AreNeighbours(Date(at), Date(Next(at))); }  // and the next
  bool IsWhole(int at) const { return at == Last() || AreInStep(at); }
  // The zeros that follow may have taken the end of this record too: then it has more of them than those before it.
  bool MeetsZeros(int at) const { return Last() - at > 1 && Date(Next(at)) == 0; }
  bool IsCutByZeros(int at) const {
    int usual = at < record_size_ ? record_size_ : 0;
    for (int i = 1, before = at; i <= 10 && (before -= record_size_) >= 0; ++i)
      usual = std::max(usual, ZerosAtEnd(before));
    return ZerosAtEnd(at) > usual;
  }

 private:
  int ZerosAtEnd(int at) const {
    int zeros = 0;
    while (zeros < record_size_ && Record(Next(at))[-1 - zeros] == 0) ++zeros;
    return zeros;
  }

  std::span<const std::uint8_t> file_;
  int record_size_;
};

}  // namespace

std::vector<const std::uint8_t*> WholeRecords(std::span<const std::uint8_t> file, int header_size, int record_size) {
  const Steps steps(file, record_size);
  const int last = steps.Last();
  if (record_size < 2 || last < 0) return {};

  // For a record at each byte: the one that best comes before it, and how many are whole up to its end.
  constexpr int kNone = -1;
  struct Place {
    int before = kNone, whole = -kCostOfAShift;
  };
  std::vector<Place> places(static_cast<std::size_t>(last) + 1);
  const auto place = [&](int at) -> Place& { return places[static_cast<std::size_t>(at)]; };
  if (header_size <= last) place(header_size).whole = 0;
  Place best, end;
  for (int at = 0; at <= last; ++at) {
    Place& here = place(at);
    if (const int before = at - record_size; before >= 0) {
      const int whole = place(before).whole;
      if (whole > best.whole) best = {before, whole};
      if (whole >= here.whole) here = {before, whole};
      if (best.whole - kCostOfAShift > here.whole) here = {best.before, best.whole - kCostOfAShift};
    }
    here.whole += steps.IsWhole(at);
    if (here.whole >= end.whole) end = {at, here.whole};
  }

  // Noise has dates too, but of any year: neither of those that stand in a row nor of its neighbours'.
  int first_date = 0xFFFF, last_date = 0;
  for (int at = end.before, next = kNone; at != kNone; next = at, at = place(at).before)
    if (next == steps.Next(at) && steps.AreInStep(at) && steps.AreInStep(next)) {
      first_date = std::min<int>(first_date, steps.Date(at));
      last_date = std::max<int>(last_date, steps.Date(next));
    }
  const auto is_strange = [&](int at, int following) {
    const int date = steps.Date(at);
    const auto is_near = [&](int other) { return other != kNone && std::abs(steps.Date(other) - date) < kYear; };
    return first_date <= last_date && (date < first_date - kYear || date > last_date + kYear) &&
           !is_near(place(at).before) && !is_near(following);
  };
  // The first record behind a shift may have lost the beginning of its date.
  const auto is_out_of_order = [&](int at, int following) {
    const int before = place(at).before;
    if (at == header_size || before == at - record_size || following == kNone) return false;
    return steps.Date(at) >= steps.Date(following) || (before != kNone && steps.Date(at) <= steps.Date(before));
  };

  std::vector<const std::uint8_t*> records;
  for (int at = end.before, following = kNone, taken = kNone; at != kNone; following = at, at = place(at).before) {
    const bool followed = taken == steps.Next(at);  // then it is whole too, however the dates are ordered
    const bool whole = steps.MeetsZeros(at) ? !steps.IsCutByZeros(at) : followed || steps.IsWhole(at) || last - at < 2;
    if (!whole || is_strange(at, following) || is_out_of_order(at, following)) continue;
    records.push_back(steps.Record(at));
    taken = at;
  }
  std::ranges::reverse(records);
  return records;
}
