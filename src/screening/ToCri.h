#pragma once
// A criterion: one named condition, formula or price pattern of a criteria group. Like the groups and their manager it
// belongs to the graphical thread; workers get texts. Whatever outlives a dialog keeps the group's id and the
// criterion's and looks them up at each use.
#include <optional>
#include <string>
#include <string_view>

#include "foundation/time/TGxUnionDate.h"
#include "indicators/likeness/TrLikePar.h"

class ToCriGrp;

class ToCri {
 public:
  enum : char { kCondition = 'C', kFormula = 'F', kCandles = 'K', kLines = 'L', kBars = 'B' };  // the kinds
  static constexpr std::string_view kDrawnSample = "AAAA";
  static std::string KindName(char kind);  // "條件", "公式", "K形態" ...

  // Change them freely: the group writes what differs from its file.
  std::string Id;       // six digits
  bool Active = false;  // the condition that the group screens with; see ToCriGrp::SetActiveCri
  char Kind = kCondition;
  int OrderNo = 0;           // its place among those of its kind
  int FieldSetNo = 0;        // the display fields that are shown with it
  int Period = -1;           // -1: that of the screen
  std::string SecuID = "X";  // "X": the security that is being screened
  std::string Formula;       // of a condition or formula: a run of tokens
  struct {                   // of a pattern
    int Period = 0;
    std::string SecuID;      // where it was taken from, or kDrawnSample
    PackedDateTime End = 0;  // its last bar
    std::string Pattern;     // "[[options],days,levels,columns,rows,grid]"
    std::string Extra;       // kept as read
  } Sample;
  const ToCriGrp* Group = nullptr;  // that holds it, or its original

  const std::string& Name() const { return name_; }
  void SetName(std::string_view name);  // what a record cannot hold becomes "_"
  bool IsPattern() const { return Kind == kCandles || Kind == kLines || Kind == kBars; }
  void Assign(const ToCri& edited);  // all but the active flag, the display fields and the group

  // The record: "id;A;C;order;fields;period;security;name;formula"; a pattern has its sample in place of the formula.
  std::string GetSerialText() const;
  static std::optional<ToCri> FromSerialText(std::string_view record);  // none: it is no record

  std::string GetReference() const;    // the token by which other formulas of its group name it
  std::string GetDisplayText() const;  // the formula in words
  TrLikePar GetLikePar() const;        // of a pattern; without a grid when it is damaged
  void SetLikePar(const TrLikePar& like);

  // The form that the provider's server takes, as a condition list or, for the kind F, as one term. Kind 0: its own.
  std::string GetCalcFormula(char kind = 0) const;
  bool HasCalcFormula() const;

 private:
  std::string Expanded() const;
  std::string name_;
};
