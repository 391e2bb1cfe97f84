#pragma once
// Where a drawing of the user stands: on a bar and a price, so that it follows the chart when that scrolls, zooms or
// changes its period. And the line of text that keeps a drawing: fields between commas, the first names its kind.
#include <string>
#include <string_view>

#include "foundation/time/TGxDTU.h"

struct GraphPoint {
  TrDateW Date = 0;
  TrTimeW Time = 0;
  float Price = 0;

  GraphPoint() = default;
  GraphPoint(TrDateW date, TrTimeW time, float price) : Date(date), Time(time), Price(price) {}
  GraphPoint(PackedDateTime when, float price)
      : Date(TGxDTU::DateWordOf(when)), Time(TGxDTU::TimeWordOf(when)), Price(price) {}
  PackedDateTime When() const { return TGxDTU::PackDateTime(Date, Time); }
  std::string Text() const;  // its three fields
  bool operator==(const GraphPoint&) const = default;
};

// A line being read. A field that is missing or no number is 0, so that a damaged line costs nothing but itself.
class GraphLine {
 public:
  explicit GraphLine(std::string_view line);
  static std::string Quoted(const std::string& text);  // only a text with commas or quotes needs it
  std::string Text(std::size_t i) const { return i < fields_.size() ? fields_[i] : std::string(); }
  int Integer(std::size_t i) const;
  float Number(std::size_t i) const;      // "NAN" and what no price can be: none
  GraphPoint Point(std::size_t i) const;  // three fields

 private:
  TrDateW Word(std::size_t i) const;
  TArrayOfString fields_;
};

std::string GraphNumber(double value);  // as these lines have it
