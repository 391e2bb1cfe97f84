#pragma once
// Function codes name what is computed: a field of the bar, an indicator's line, a formula function. In texts that
// people edit they stand as decimals or as hexadecimals, "$200" or "0x200".
#include <string>
#include <string_view>

#include "foundation/text/Text.h"

inline int ParseCode(std::string_view text, int otherwise) {
  const std::string code = Trim(text);
  const bool c_style = code.starts_with("0x") || code.starts_with("0X");
  return ParseInt(c_style ? '$' + code.substr(2) : code, otherwise);
}
