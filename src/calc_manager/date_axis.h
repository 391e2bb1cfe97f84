#pragma once
// The dates at which a family of function codes has data. A family is a code without its lowest twelve bits.
#include <optional>

#include "calc_manager/stored/history_names.h"
#include "security_calc/bars.h"

class Evaluation;
class ToDatedFile;
struct DataSources;

std::optional<HistoryKind> RecordKindOf(int family, bool of_weight_index);   // none: it has no dated file of its own
TArrayOfInteger BarsWithRecords(const ToDatedFile* file, const Bars& bars);  // ascending

// Oldest first. Families with records have their dates in the period in which they are stored, and in longer ones those
// of the bars with a record; company reports have for each bar the date of the one in force; all others the bars'.
std::vector<PackedDateTime> DateAxisOf(int family, Evaluation& evaluation, DataSources& sources);
