#pragma once
// Finding dates on an axis of date-times that runs newest first.
#include <optional>
#include <span>

#include "application/requests.h"

class ToKOVA;

constexpr bool HasDate(PackedDateTime value) { return value >> 16 >= 10000; }  // else it is the index of a bar

bool IsLater(float bar, PackedDateTime date);  // a bar without a date is not
// The newest of the bars of that date, else its neighbour; -1: there is none on that side.
int FindDate(std::span<const float> dates, PackedDateTime date, Nearest nearest);
// The bars from one date or index to the other, in any order. None: no bar lies between them.
std::optional<BarRange> BarsBetween(const ToKOVA& kova, int field, int period, std::string_view id, PackedDateTime a,
                                    PackedDateTime b);
