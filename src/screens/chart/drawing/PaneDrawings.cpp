#include "screens/chart/drawing/PaneDrawings.h"

#include <algorithm>

#include "application/lines.h"
#include "chart/drawings/user_graphs.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"
#include "indicators/catalogue/TrDispInfo.h"
#include "screens/chart/drawing/TVOR_DrawGannUp.h"

namespace {
int writes = 0;  // by all panes of all windows, so that a paint needs to open no file to know that none has changed
}

std::string DrawingFileName(const TrDispInfo& record) {
  const std::string code = Trim(record.Id());
  if (code.size() < 2 || code.find_first_of("/\\:") != code.npos || code.find("..") != code.npos) return {};
  return Files::Combine(TGxPATH::CurrentFolder(), Format("KOVAFILE\\USER\\LINE\\%8.8X-%2.2d-%s", int{record.IdxNumber},
                                                         int{record.PeriodIndex}, code));
}

std::optional<TArrayOfString> PaneDrawings::Read() const {
  StringList lines;
  if (!File().empty() && ReadLinesOrLog(lines, File()) == Files::Loaded::Unreadable) return {};
  TArrayOfString trimmed;
  for (const auto& line : lines) trimmed.push_back(Trim(line.text));
  return trimmed;
}

void PaneDrawings::Follow(const std::string& file, const std::array<int, 2>& series) {
  const bool same_file = file_ == file;
  if (same_file && writes_seen_ == writes) return;
  file_ = file;
  writes_seen_ = writes;
  const std::optional<TArrayOfString> lines = Read();
  if (same_file && (!lines || lines == stored_)) return;

  TArrayOfString kept = lines.value_or(TArrayOfString());
  if (same_file)
    for (const std::string& line : Lines())
      if (!stored_ || !std::ranges::count(*stored_, line)) kept.push_back(line);  // not saved yet
  stored_ = lines;
  List.Clear();
  TArrayOfString made;  // drawings invert what is below them, so two equal ones would show nothing
  for (const std::string& line : kept) {
    if (std::ranges::count(made, line)) continue;
    made.push_back(line);
    if (TVOR_DrawGannUp::IsLineOfFan(line))
      List.CreateFromText<TVOR_DrawGannUp>("", line, env_);
    else
      AddSavedGraph(List, env_, line, series[0], series[1]);
  }
  if (List.Count() < std::ssize(made)) Files::KeepBeforeChange(File());  // damaged, or of a kind that is not known
}

TArrayOfString PaneDrawings::Lines() const {
  TArrayOfString lines;
  for (const ToGraph* graph : List.ByAge())
    if (std::string line = Trim(graph->SaveToString()); !line.empty()) lines.push_back(std::move(line));
  return lines;
}

bool PaneDrawings::Save(const TArrayOfString& lines) {
  if (File().empty()) return lines.empty();
  if (!stored_) return false;
  if (lines.empty() ? Files::Exists(File()) && !Files::Delete(File()) : !TGxlFileMgr::SaveLines(lines, File()))
    return false;
  stored_ = lines;
  ++writes;
  return true;
}

bool PaneDrawings::AppendNewest() {
  TArrayOfString lines = stored_.value_or(TArrayOfString());
  if (!List.ByAge().empty()) lines.push_back(Trim(List.ByAge().back()->SaveToString()));
  return Save(lines);
}
