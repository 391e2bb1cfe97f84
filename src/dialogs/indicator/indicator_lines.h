#pragma once
// The lines of an indicator as its dialogs see them: line n is item 7 + n of the pane's record.
#include <optional>
#include <string>
#include <string_view>

#include "indicators/catalogue/ToParamMgr.h"

class ToIdxInfo;

namespace indicator_lines {

inline constexpr int kMostLines = 6, kParameters = 4;
constexpr int ItemOf(int line) { return TrDispInfo::kBaseItems + line; }

int Count(const TrDispInfo& record);
int EditableCount(const TrDispInfo& record);  // without those that only serve the others
int ListedCount(const TrDispInfo& record);    // in the composition dialog

std::string_view ParameterCaptions(int code);
// None: the line has no such parameter.
std::optional<std::string> ParameterText(const TrDispInfo& record, int line, int parameter);
void SetParameter(TrDispInfo& record, int line, int parameter, std::string_view typed);
std::string TextOnLeaving(const TrDispInfo& record, int line, int parameter, const std::string& typed);

// Some indicators have one period for all their lines: that of the first.
bool IsLinked(const TrDispInfo& record, int line);
void CopyLinkedParameter(TrDispInfo& record);

bool CanAdd(const TrDispInfo& record, const ToIdxInfo* info);
bool CanRemove(const TrDispInfo& record, const ToIdxInfo* info);
void Add(TrDispInfo& record, const ToIdxInfo& info);
void AddPlain(TrDispInfo& record);  // a formula's line
// With all that belongs to the look of a line. The colour of a removed line goes to the end.
void Remove(TrDispInfo& record, ToParamMgr::Colours& colours, int line);
void Exchange(TrDispInfo& record, ToParamMgr::Colours& colours, int a, int b);

void SetMember(ItemSet& set, int line, bool member);

}  // namespace indicator_lines
