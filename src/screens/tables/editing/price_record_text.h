#pragma once
// A price record as the ten texts in which the user edits it.
#include <array>
#include <optional>
#include <string>

#include "records/layouts/history_records.h"
#include "screens/tables/editing/record_kinds.h"

using PriceTexts = std::array<std::string, 10>;  // date, open, high, low, close, change, volume, trades, inner, outer

PriceTexts TextsOfPriceRow(const RecordPage::Row& row);
// None: the date is no day of the calendar. A month may have the day 0. What is no number counts as 0.
std::optional<TrSTKDATA> PriceRecordOf(const PriceTexts& texts, int period);
