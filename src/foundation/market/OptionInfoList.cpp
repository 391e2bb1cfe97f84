#include "foundation/market/OptionInfoList.h"

#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"

namespace {
StringList products;  // filled before other threads start
}

const StringList& OptionInfoList() { return products; }

void LoadOptionInfoList() { TGxU::LoadLines(products, "OPTINFO.TXT"); }

OptionInfo OptionInfoOf(std::string_view product) {
  const auto items = Split(products.Value(product), ",");
  OptionInfo info;
  const int divisor = ParseInt(items[0], 0);
  if (divisor >= 1 && divisor <= 255) info.divisor = divisor;
  if (items.size() > 1) info.name = Trim(items[1]);
  return info;
}
