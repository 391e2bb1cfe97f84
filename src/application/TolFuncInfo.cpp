#include "application/TolFuncInfo.h"

#include <algorithm>

#include "foundation/text/StringList.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"

TolFuncInfo::TolFuncInfo(const StringList& lines) {
  for (const auto& line : lines) {
    const TArrayOfString fields = TGxU::SplitFields(line.text, ',');
    const std::size_t mark = fields.size() < 3 ? std::string::npos : fields[0].find("fft");
    if (mark == std::string::npos) continue;
    const auto number = [](std::string_view text, int otherwise) {
      return TGxU::LeadingNumberToInt(Trim(text), otherwise);
    };
    entries_.push_back({number(fields[0].substr(mark + 3, 10), -1), Trim(fields[1]), number(fields[2], 0),
                        fields.size() > 3 ? number(fields[3], -1) : -1});
  }
  std::ranges::stable_sort(entries_, {}, &ToFuncInfo::Number);
  entries_.erase(std::ranges::unique(entries_, {}, &ToFuncInfo::Number).begin(), entries_.end());
}

StringList TolFuncInfo::BuiltInLines() {
  StringList lines;
  lines.SetText(
#include "application/catalogues/screens.inc"
  );
  return lines;
}

int TolFuncInfo::FindFunc(int screen) const {
  const auto found = std::ranges::lower_bound(entries_, screen, {}, &ToFuncInfo::Number);
  return found != entries_.end() && found->Number == screen ? static_cast<int>(found - entries_.begin()) : -1;
}

const ToFuncInfo* TolFuncInfo::GetFuncInfo(int index) const {
  return index >= 0 && index < Count() ? &entries_[index] : nullptr;
}

std::string TolFuncInfo::GetFuncName(int screen) const {
  const ToFuncInfo* entry = Find(screen);
  return entry ? entry->Caption : "";
}
