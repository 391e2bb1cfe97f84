#include "data_engine/documents.h"

#include <stdexcept>

#include "calc_manager/stored/history_names.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/numbered_files.h"
#include "foundation/text/StringList.h"
#include "records/layouts/fund_records.h"

namespace documents {
namespace {

constexpr std::string_view kDocuments = "KOVADOC", kHelp = "HELP", kRoot = "";

std::string PathIn(std::string_view folder, std::string_view name) {
  if (!history::IsPlainName(name)) return "";
  return Files::Combine(folder.empty() ? TGxPATH::Root() : Files::Combine(TGxPATH::Root(), folder), name);
}

std::string IfThere(const std::string& path) { return !path.empty() && Files::Exists(path) ? path : ""; }

}  // namespace

Bytes Content(std::string_view path) {
  Bytes bytes;
  if (!path.empty() && Files::Load(path, bytes) == Files::Loaded::Unreadable)
    throw std::runtime_error("cannot read " + std::string(path));
  return bytes;
}

std::string ImageFolder() { return PathIn(kRoot, "IMAGE"); }
Bytes Picture(int number) { return Content(PathIn("IMAGE", TGxU::PictureFileName(number))); }
Bytes HelpFile(std::string_view name) { return Content(PathIn(kHelp, name)); }

std::string SystemTextPath(int code) {
  constexpr int kFirstOutsideDocuments = 5096, kCompanyTerms = 5097;
  const std::string_view folder = code < kFirstOutsideDocuments ? kDocuments : code == kCompanyTerms ? kHelp : kRoot;
  return PathIn(folder, TGxU::SystemTextFileName(code));
}

std::string GetDocFilePath(std::string_view name) {
  const std::string bare = Files::NameOf(name);
  for (const std::string_view folder : {kDocuments, kRoot, kHelp}) {
    std::string path = IfThere(PathIn(folder, bare));
    if (!path.empty() && (bare == name || Files::Native(path) == Files::Native(name))) return path;
  }
  return "";
}

std::string TextListPath(std::string_view key) { return IfThere(PathIn(kDocuments, Trim(key) + ".TXT")); }

bool IsMenu(std::string_view key, std::string_view text) {
  constexpr int kCaptionColumns = 40;
  if (SameText(Trim(key), "PUBLIC")) return true;
  for (const std::string& line : SplitLines(text))
    if (!Trim(line).empty()) return !TextListPath(line.substr(CutColumns(line, kCaptionColumns).size())).empty();
  return false;
}

std::string CompanyDescription(const TrFUNDDATA& company) {
  std::string text = company.Company.MainProducts.str();
  const TrFundMeeting& meetings = company.Meeting;
  const int newest = meetings.Count() - 1;
  if (newest < 0) return text;
  const auto figure = [](float value) { return std::isfinite(value) ? double{value} : 0; };
  const double shares = figure(meetings.StockDividendPart1[newest]) + figure(meetings.StockDividendPart2[newest]);
  text += Format(" 預計配息%.2f元", figure(meetings.ExpectedCashDividend[newest]) * 1000);
  text += Format(" 預計配股%.2f股", shares * 100);
  if (const std::string address = meetings.Address[newest].str(); !address.empty()) text += " 地址:" + address;
  return Trim(text);
}

std::string CompanyNews(std::string_view id) {
  std::string path;
  return history::IsPlainName(id) && TGxPATH::NewsFileName(id, path) ? FromBig5(Content(path)) : "";
}

std::optional<SettlementDays> GetOverseasDayInfo(std::string_view calendar, TrDateW today) {
  const auto month_after = [](int month) { return month % 12 + 1; };
  const auto three_digit_year = [](std::string line) { return line.starts_with('9') ? '0' + line : line; };
  const TArrayOfString lines = SplitLines(FromBig5(Content(TGxDirMgr::AppFilePath(calendar))));
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const TrDateW date = TGxUnionDate::TextToDate(Trim(lines[i]), '-');
    if (date < today) continue;
    SettlementDays days;
    const int month = TGxUnionDate::Decode(today).month;
    days.this_month = TGxUnionDate::Decode(date).month == month ? month : month_after(month);
    days.next_month = month_after(days.this_month);
    days.first = three_digit_year(Trim(lines[i]));
    if (i + 1 < lines.size()) days.second = three_digit_year(Trim(lines[i + 1]));
    return days;
  }
  return {};
}

}  // namespace documents
