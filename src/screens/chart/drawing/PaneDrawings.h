#pragma once
// The user's drawings on one pane, and their file: one for each indicator, period and security, with a line for each
// drawing. Saving is the user's command; until then they stay, also when somebody else writes the file, unless it is
// another one.
#include <array>

#include "chart/drawings/TGenericGraphEnv.h"
#include "chart/drawings/TolGraph.h"

std::string DrawingFileName(const TrDispInfo& record);  // "": its code names no file

class PaneDrawings {
 public:
  PaneDrawings(TolGraph& list, const TGenericGraphEnv& env) : List(list), env_(env) {}
  TolGraph& List;

  // Before each use. Price labels stand between the two series.
  void Follow(const std::string& file, const std::array<int, 2>& series);
  void Doubt() { writes_seen_ = -1; }  // the next Follow looks whether the file has changed
  void Reload() { file_.reset(); }     // it reads the file in any case

  TArrayOfString Lines() const;  // as they are saved
  // False: the file is as it was. One that cannot be read is not written over.
  bool Save() { return Save(Lines()); }
  bool Save(const TArrayOfString& lines);  // with those of other panes that show the same file
  bool AppendNewest();
  std::string File() const { return file_.value_or(""); }

 private:
  std::optional<TArrayOfString> Read() const;

  const TGenericGraphEnv& env_;
  std::optional<std::string> file_;
  std::optional<TArrayOfString> stored_;  // as last read or written; none: it could not be read
  int writes_seen_ = -1;
};
