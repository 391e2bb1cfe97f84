#pragma once
// The rows of a quote list: who they are, their values, and what has changed in them. Nothing here needs a window.
#include <array>
#include <span>
#include <string>
#include <vector>

#include "screens/base/cells/cell_text.h"
#include "screens/base/results/display_fields.h"
#include "screens/base/securities.h"
#include "screens/realtime/base/cells.h"

namespace quote_rows {

inline constexpr int kFields = 11;                        // the user's, in the slots from 0 and the columns from 1
inline constexpr int kTripleSlot = 11, kStatusSlot = 14;  // reference and limits; the status word

TrKovaFile NewRow(const std::string& id);  // without values
std::string DisplayName(const std::string& id);

// How the values of a set of display fields are come by, worked out once.
class Filler {
 public:
  Filler() = default;
  explicit Filler(std::span<const DisplayField> fields);
  const TArrayOfInteger& Codes() const { return codes_; }  // of each slot; -1 for a formula of several tokens
  void Fill(TrKovaFile& row) const;
  // The calculated fields follow other securities and the stored data as well, which no event of the row tells.
  bool HasCalculated() const { return !formulas_.empty(); }
  void Calculate(TrKovaFile& row) const;  // those alone

 private:
  TArrayOfInteger codes_;
  TArrayOfString live_items_;  // "code,parameter"
  TArrayOfInteger live_slots_;
  DisplayFields formulas_;
};

// The columns to paint again. A new status word changes all of them; new limits the colours of all values.
std::vector<int> ChangedColumns(const TrKovaFile& before, const TrKovaFile& now, const TArrayOfInteger& codes);

float StatusOf(const TrKovaFile& row);                        // 0 when it is missing
int NameStatus(float status);                                 // for ToLEH::GetStockColor
std::optional<CellColors> OwnColors(int code, float status);  // none: those of all tables

struct TickerLine {
  std::string name;
  ui::Color name_color;
  float price, volume, reference, limit_up, limit_down, status;
  Cells Lay(int row) const;
};

std::string CategoryCaption(std::string_view name);  // without a leading "(code)" and blanks

}  // namespace quote_rows
