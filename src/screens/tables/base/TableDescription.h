#pragma once
// What a table screen asks, computes and shows. A description is a function that makes one from the screen's
// parameters; it is called again whenever they change.
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "application/TrFuncParam.h"
#include "screens/base/cells/cell_text.h"
#include "screens/base/results/result_header.h"

namespace tables {

struct TableArgs {
  int screen;
  const TrFuncParam& par;
  bool telex;  // the kind of account that gets simpler tables
};

// ---- The set-up dialog

enum class Dates {
  None,                // there is no dialog
  LastDataDay,         // none either: both dates are always that day
  Day,                 // start and end are the same, as in the last two
  Range,               // at first the newest day alone
  RangeFromDayBefore,  // at first the two newest days
  Month,               // a finished one, with day 0
  Quarter,
};
struct DayCount {
  std::string label;
  int TrFuncParam::*field;
  bool enabled = true;
};
struct Setup {
  Dates dates = Dates::Day;
  int date_family = 0;      // the days on which this family of codes has data are offered
  bool stored_day = false;  // the figures come after the close: at first it ends on the newest stored day
  bool group = false;       // the button that chooses the watch list
  bool stock = false;       // the one that chooses laStock, whose days are offered and whose code names the result
  std::vector<DayCount> day_counts = {};
  TArrayOfString modes = {};  // of CalcMode
};

// ---- Values

struct Slot {
  int code = -1;          // < 0: the screen fills it
  int parameter = 0;      // 0: none
  bool last_day = false;  // as of the newest day, whatever the dates say
};

struct TableResult {
  TrResultHeader header;
  TarKovaFile rows;
};

// ---- Looks

using Ink = std::function<CellColors(const TrKovaFile& row, float value)>;  // empty: by the slot's code

struct Column {
  std::string caption;
  float width;  // in cells
  int slot;     // or a kind of cell_text.h; the table is sorted by it
  int format = kTwoDecimals;
  Ink ink = {};
  std::string unit = {};
  std::function<std::string(const TrKovaFile&)> text = {};  // in place of the number: dates, names of brokers
};
using ColumnList = std::vector<Column>;
ColumnList StockColumns();  // row number, name and code

// Panes 0 to 4 are title, help line, clock, header and table; the last one shows the progress.
enum class Frame {
  Plain,
  Facing,   // 5 and 6: header and table that count from the end
  Summary,  // 7 stands above the header, for the handler's DrawPane7; 5 and 6 have no area
  Units,    // 5: the columns' units, below the table; 6: the information line above the header, if there is one
};
struct InfoCell {
  std::string text;
  float width;
};

struct TableDescription {
  Setup setup = {};
  std::optional<int> period = {};               // none: that of the screen's settings
  std::function<TArrayOfString()> stocks = {};  // the rows; empty: the watch list in use
  std::string stamp = {};                       // what the values depend on and the result's name leaves out
  bool formulas = false;                        // the user's or the provider's: those of days follow 還原權值

  std::vector<Slot> slots = {};             // prices are coloured against the three from the first kPriceTriple[0] on
  std::optional<int> last_day_period = {};  // none: the screen's
  std::function<void(TrFuncParam&)> adjust = {};  // the dates for which the other slots are asked
  std::function<void(TrKovaFile&)> derive = {};   // one row, once it has its values
  TArrayOfInteger zero_slots = {};                // then a missing value becomes 0 in these,
  TArrayOfInteger needed_slots = {};              // drops its row in these,
  std::function<void(TableResult&)> finish = {};  // and this sees all rows: scores, sums, counts

  Frame frame = Frame::Plain;  // of the current display mode, as the columns are
  int display_modes = 1;
  int facing_grid = 20;          // cells across each of the facing tables
  ui::Size summary_grid{40, 2};  // the summary takes as many lines of the screen as it has rows
  std::string title = {};        // "": the catalogue's
  std::string code = {};         // before the heading: of a stock or a broker
  std::string heading = {};      // left of the title
  std::string date_text = {};    // "": the range of dates
  std::string help = {};         // with commas; "": Insert, Delete when there are two modes, F5 and Esc
  std::vector<InfoCell> information = {};
  ColumnList lead = StockColumns();  // the fixed columns; the others stand behind them
  ColumnList columns = {};
};

using Description = TableDescription (*)(const TableArgs&);

}  // namespace tables
