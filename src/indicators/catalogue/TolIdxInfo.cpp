#include "indicators/catalogue/TolIdxInfo.h"

#include <algorithm>
#include <stdexcept>

#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"
#include "indicators/formulas/function_code.h"

ToIdxInfo::ToIdxInfo(TolIdxInfo* owner, std::string_view line) : owner_(owner) {
  StringList columns;
  columns.SetCommaText(line);
  const auto column = [&](int i) { return i < columns.Count() ? Trim(columns[i]) : std::string(); };
  if (column(0).find("IDX_") == std::string::npos) return;
  IDX = TolIdxInfo::ParseIdxNumber(column(0));
  NAME = column(1).empty() ? column(0) : column(1);
  CHECKTYPE = ParseCode(column(2), -1);
  AllowNew = column(3).starts_with('1');
  NewFAT = ParseCode(column(4), -1);
  const std::vector<std::string> parameters = Split(column(5), ",");
  for (std::size_t i = 0; i < std::min(parameters.size(), NewPar.size()); ++i)
    NewPar[i] = static_cast<float>(ParseFloat(parameters[i]).value_or(0));
  ParamConutLimitMin = ParseCode(column(6), -1);
  ParamConutLimitMax = ParseCode(column(7), -1);
  ContentDefault = column(8);
}

std::string ToIdxInfo::Key() const { return Format("%8.8X", IDX); }

std::string ToIdxInfo::ToLine() const {
  StringList columns;
  columns.Add(TolIdxInfo::IdxKey(IDX));
  columns.Add(NAME);
  columns.Add(Format("%d", CHECKTYPE));
  columns.Add(AllowNew ? "1" : "0");
  columns.Add(Format("%d", NewFAT));
  columns.Add(Format("%f,%f,%f,%f", NewPar[0], NewPar[1], NewPar[2], NewPar[3]));
  columns.Add(Format("%d", ParamConutLimitMin));
  columns.Add(Format("%d", ParamConutLimitMax));
  columns.Add(ContentDefault);
  return columns.CommaText();
}

void ToIdxInfo::SetAllowNew(bool allow) {
  if (AllowNew == allow) return;
  AllowNew = allow;
  if (owner_) owner_->PutLine(IDX, ToLine());
}

void ToIdxInfo::SetContentDefault(std::string_view text) {
  if (ContentDefault == text) return;
  ContentDefault = text;
  if (owner_) owner_->PutLine(IDX, ToLine());
}

TolIdxInfo::TolIdxInfo(std::string_view file) : file_name_(file) {
  if (!TGxlFileMgr::FileExists(file) || !TGxlFileMgr::LoadStringList(lines_, file))
    throw std::runtime_error("cannot read " + file_name_);
  LoadLines();
}

TolIdxInfo::TolIdxInfo(StringList lines, std::string file_name)
    : lines_(std::move(lines)), file_name_(std::move(file_name)) {
  LoadLines();
}

TolIdxInfo::~TolIdxInfo() {
  if (changed_ && !file_name_.empty()) TGxlFileMgr::SaveToFile(lines_, file_name_);
}

void TolIdxInfo::LoadLines() {
  for (const auto& [line, object] : lines_)
    if (auto info = std::make_unique<ToIdxInfo>(this, line); info->IDX >= 0) infos_.push_back(std::move(info));
  // Of two lines for one indicator the first counts.
  std::ranges::stable_sort(infos_, {}, [](const auto& info) { return info->IDX; });
  const auto rest = std::ranges::unique(infos_, {}, [](const auto& info) { return info->IDX; });
  infos_.erase(rest.begin(), rest.end());
}

int TolIdxInfo::IndexOf(int indicator) const {
  const auto at = std::ranges::lower_bound(infos_, indicator, {}, [](const auto& info) { return info->IDX; });
  return at != infos_.end() && (*at)->IDX == indicator ? static_cast<int>(at - infos_.begin()) : -1;
}

ToIdxInfo* TolIdxInfo::Find(int indicator) const {
  const int i = IndexOf(indicator);
  return i < 0 ? nullptr : infos_[static_cast<std::size_t>(i)].get();
}

int TolIdxInfo::GetCheckType(int indicator) const {
  const ToIdxInfo* info = Find(indicator);
  return info ? info->CHECKTYPE : -1;
}

std::string TolIdxInfo::GetName(int indicator) const {
  const ToIdxInfo* info = Find(indicator);
  return info ? info->NAME : "";
}

bool TolIdxInfo::AllItemsValid(const TrDispInfo& record) {
  // The first code behind those of each family, the code without its lowest 12 bits. Higher families have no limit.
  constexpr int kLimits[] = {0x266,   0x1013,  0x2002,  0x3004,  0x400A,  0x500A,  0x6008,  0x7007,  0x8013,
                             0x9014,  0xA011,  0xB048,  0xC012,  0xD002,  0xE034,  0xF034,  0x10002, 0x11066,
                             0x12001, 0x1301E, 0x1401A, 0x1500F, 0x1600A, 0x17007, 0x1800D, 0x19062, 0x1A000};
  for (int i = 0; i < record.Count(); ++i) {
    const int code = record.IdxItemIds[i];
    if (code >= 0 && code >> 12 < std::ssize(kLimits) && code >= kLimits[code >> 12]) return false;
  }
  return true;
}

std::string TolIdxInfo::IdxKey(int indicator) { return Format("IDX_%4.4d", indicator); }

int TolIdxInfo::ParseIdxNumber(std::string_view key) {
  return key.size() < 5 ? -1 : std::max(-1, ParseInt(key.substr(4, 4), -1));
}

void TolIdxInfo::PutLine(int indicator, const std::string& line) {
  changed_ = true;
  for (int i = 0; i < lines_.Count(); ++i)
    if (ToIdxInfo(nullptr, lines_[i]).IDX == indicator) return lines_.Set(i, line);
  lines_.Add(line);
}
