#include "application/warnings/price_alert.h"

#include <algorithm>

#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"

namespace {

constexpr std::string_view kComparisons =
    R"(成交價突破(大於)=%s;%s突破%.2f元;[106500,-1,X][978956,-1,X,>>][978961,-1,X,%.2f]
成交價跌破(小於)=%s;%s跌破%.2f元;[106500,-1,X][978955,-1,X,<<][978961,-1,X,%.2f]
成交價漲到(大於或等於)=%s;%s漲到%.2f元;[106500,-1,X][978958,-1,X,>=][978961,-1,X,%.2f]
成交價跌到(小於或等於)=%s;%s跌到%.2f元;[106500,-1,X][978957,-1,X,<=][978961,-1,X,%.2f]
成交量突破(大於)=%s;%s突破%.0f張;[106501,-1,X][978956,-1,X,>>][978961,-1,X,%.0f]
成交價突破均價(大於)=%s;%s突破%.0f日均價;[106500,-1,X][978956,-1,X,>>][258,-1,X,[978961,-1,X,%.0f]]
成交價跌破均價(小於)=%s;%s跌破%.0f日均價;[106500,-1,X][978955,-1,X,<<][258,-1,X,[978961,-1,X,%.0f]]
成交量突破均量(大於)=%s;%s突破%.0f均量;[106501,-1,X][978956,-1,X,>>][259,-1,X,[978961,-1,X,%.0f]]
)";

// Of the number format with which the text begins; 0: it begins with none. The file is the user's, so no more than two
// digits of width and of precision pass.
std::size_t FormatLength(std::string_view text) {
  if (!text.starts_with('%')) return 0;
  std::size_t i = text.starts_with("%-") ? 2 : 1;
  const auto skip_digits = [&] { i = std::min({text.find_first_not_of("0123456789", i), i + 2, text.size()}); };
  skip_digits();
  if (text.substr(i).starts_with('.')) ++i, skip_digits();
  return text.substr(i).starts_with('f') ? i + 1 : 0;
}

}  // namespace

StringList LoadAlertComparisons() {
  StringList lines;
  TGxU::LoadVersionedText(lines, TGxDirMgr::AppFilePath("PVWARN.LST"), kComparisons, "");
  return lines;
}

std::string FillAlertTemplate(std::string_view text, std::string_view stock, double number) {
  std::string result;
  while (!text.empty()) {
    std::size_t length = FormatLength(text);
    if (length > 0) {
      result += TGxU::TrimTrailingZeros(Trim(Format(text.substr(0, length), number)));
    } else {
      length = text.starts_with("%s") ? 2 : 1;
      result += length == 2 ? stock : text.substr(0, 1);
    }
    text.remove_prefix(length);
  }
  return result;
}
