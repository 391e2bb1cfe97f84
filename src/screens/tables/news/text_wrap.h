#pragma once
#include <vector>

#include "foundation/Series.h"

struct WrappedText {
  TArrayOfString lines;
  TArrayOfInteger source;  // for each line, the one of which it is a part
};
// A line of more than `columns` is cut after one column less, or behind the Chinese character that stands there.
WrappedText WrapLines(const TArrayOfString& lines, int columns);
