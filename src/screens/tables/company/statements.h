#pragma once
// The eight tables of a company's reports: what each shows, and its rows from the company's record.
#include <string>
#include <vector>

#include "records/layouts/result_records.h"
#include "toolkit/Types.h"

struct TrFUNDDATA;

struct StatementCell {  // its place among the cells is its value slot; the first is the date
  // Inks that are no colour: of the row's year, by the sign, by the side of 50 %, by turns from row to row.
  static constexpr ui::Color kYear = 0x1000000, kSign = 0x2000000, kHalf = 0x3000000, kTurns = 0x4000000;
  enum Zero { Shown, Blank };

  int code;
  const char *caption, *unit;
  ui::Color ink = kSign;
  Zero zero = Shown;
  float factor = 1;
  int lower_column = -1;  // in the record's second line; the others stand in the first, in their order
};

struct StatementChart {
  int bar_slot;
  const char *unit, *title;
  int line_slot = 0;  // 0: none
  const char* line_title = "";
};

struct Statement {
  int screen;
  TArrayOfInteger families;  // a row for each of their dates
  TArrayOfSingle widths;
  std::vector<StatementCell> cells;
  std::vector<StatementChart> charts = {};
  int chart_years = 5;

  bool ByDay() const;                              // else its dates are months
  int Lines() const;                               // of one record
  int SlotAt(int line, int column) const;          // -1: nothing stands there
  TarKovaFile Rows(const TrFUNDDATA& fund) const;  // newest first
  std::string Text(const TrKovaFile& row, int slot, bool show_zeros = false) const;
  ui::Color Ink(const TrKovaFile& row, int slot, int line_of_page) const;
};

const Statement& StatementOf(int screen);        // throws for another number
