#include "feed/host_formats/server_lines.h"

#include <algorithm>
#include <charconv>

#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"
#include "foundation/time/TGxPRD.h"

namespace server_lines {
namespace {

constexpr int kFileRequest = 75025, kCrcRequest = 75027;
constexpr std::string_view kNoColumn = "[KEEP0]";

std::string DateField(PackedDateTime date, int period) {
  constexpr int kWithFiveMinutes = 666, kWithMinutes = 667;
  if (date >> 16 < 10000) return Format("%d", -static_cast<int>(date & 0xFFFF));
  return TGxUnionDate::FormatDateTime(date, TGxPRD::MinutesPerStep(period) == 1 ? kWithMinutes : kWithFiveMinutes);
}

int NumberOf(std::string_view code) {
  if (code.starts_with('[')) code.remove_prefix(1);
  int number = 0;
  std::from_chars(code.data(), code.data() + code.size(), number);
  return number;
}

}  // namespace

std::string CriteriaLine(const Sender& sender, const CriteriaQuestion& question, std::span<const std::string> ids) {
  TArrayOfString trimmed, codes = question.codes;
  for (const std::string& id : ids) trimmed.push_back(Trim(id));
  std::erase(codes, "");
  return Format("TOLVAN|%s|%s|%s|%d|%s|%s|0,0,0|%s", sender.vendor, sender.extra,
                DateField(question.date, question.period), question.period, JoinDelimited(trimmed, ','),
                question.criteria, Join(codes, ";"));
}

void AddCriteriaRows(CriteriaValues& to, std::string_view reply, const TArrayOfString& codes) {
  const auto columns = std::ssize(codes) - std::ranges::count(codes, kNoColumn);
  const TArrayOfString rows = SplitDelimited(reply, '|');
  for (std::size_t r = 1; r < rows.size(); ++r) {  // the first has the headings
    const TArrayOfString items = SplitDelimited(rows[r], ',');
    if (items.size() < 2) continue;
    to.ids.push_back(items[0]);
    TArrayOfSingle& values = to.values.emplace_back(columns);
    // The values are the last items of the row; an item is a date by the code at its own place.
    for (auto place = std::ssize(items) - columns; float& value : values) {
      if (place >= 1 && place < std::ssize(codes) && NumberOf(codes[place]) == family::kMeetings)
        value = AsElement(TGxUnionDate::ParseDateText(items[place], 0));
      else if (place >= 1)
        value = static_cast<float>(ParseFloat(items[place]).value_or(0));
      ++place;
    }
  }
}

std::string FileLine(const Sender& sender, const RemoteFile& file, std::uint16_t local_crc) {
  return Format("TOLVAN|%s|%s|-1|0|%d,%s,%s|%d", sender.vendor, sender.extra, local_crc, file.name, file.category,
                kFileRequest);
}

std::string CrcLine(const Sender& sender, std::span<const RemoteFile> files) {
  TArrayOfString pairs;
  for (const RemoteFile& file : files) pairs.push_back(file.name + "," + file.category);
  return JoinDelimited(TArrayOfString{"TOLVAN", sender.vendor, sender.extra, "-1", "0", JoinDelimited(pairs, ','),
                                      Format("%d", kCrcRequest)},
                       '|');
}

}  // namespace server_lines
