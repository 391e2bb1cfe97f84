#pragma once
// The style of a chart type: colours, sizes, flags and formulas in one comma text. Formulas hold commas themselves, so
// nobody else splits it. Places count from 0; fields that nobody asks for stay, missing ones read as the default.
//
//   line 0: width                  1-10: rising, falling, level, width
//   bar 11: width, hollow          12-21: above, below, at the base, base, width, hollow, centred
//   dot 22: size, hollow           23-32: rising, falling, level, size, hollow
//   candles: rising, falling, unchanged, wick, rising hollow, falling hollow; formulas open, high, low, close
//   OHLC bars: range, close; formulas high, low, close
//   two-colour bars: two colours, two hollow flags; two formulas
//   ribbons: two line colours, two fill colours; two formulas
//   arrows: buying, selling; the formulas of their places
#include <string>
#include <string_view>
#include <vector>

#include "foundation/Series.h"
#include "toolkit/Types.h"

class ChartStyle {
 public:
  struct Formula {  // two fields
    std::string group_id = "999999", text;
    bool operator==(const Formula&) const = default;
  };

  explicit ChartStyle(std::string_view text = {});
  static ChartStyle Of(int chart_type);                   // the user's, else the built-in one
  static std::vector<int> FormulaPlaces(int chart_type);  // of its family; each is the place of a group id

  int Count() const { return static_cast<int>(fields_.size()); }
  const TArrayOfString& Fields() const { return fields_; }
  std::string Field(int place) const;
  ui::Color Color(int place, ui::Color otherwise = 0) const;
  bool Flag(int place) const { return Field(place) == "1"; }
  float Number(int place, float otherwise = 0) const;
  int Pixels(int place, int otherwise = 1) const;  // a width or size, held within 0 to 100
  Formula FormulaAt(int place) const;

  // A place behind the last one adds fields.
  void SetField(int place, std::string_view typed);  // without what would shift the later fields
  void SetColor(int place, ui::Color color);
  void SetFlag(int place, bool set) { SetField(place, set ? "1" : "0"); }
  void SetFormula(int place, const Formula& formula);
  std::string Text() const;

 private:
  std::string& At(int place);
  TArrayOfString fields_;
};
