#include "indicators/catalogue/ToCustIdxMgr.h"

#include <algorithm>

#include "foundation/TGxU.h"
#include "foundation/TellUser.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/damaged_files.h"
#include "foundation/files/new_number.h"
#include "foundation/text/Text.h"
#include "indicators/catalogue/TolIdxInfo.h"
#include "indicators/catalogue/TrDispInfo.h"

namespace {

constexpr std::string_view kVersion = "20091016_01", kOldVersion = "20090101_01";

int ReadHex(std::string_view text) { return ParseInt('$' + Trim(text), -1); }
std::string FileOf(int number) { return TGxDirMgr::CriteriaFilePath(CustIdxKey(number) + ".IDX"); }

// Has it the form of a version? Anything else is a damaged line, which costs no more than itself.
bool IsVersion(std::string text) {
  std::ranges::replace_if(
      text, [](char c) { return c >= '0' && c <= '9'; }, '0');
  return text == "00000000_00";
}

// The lines of a file of this or the older version. `keep` is set when the file holds what could not be read, so that
// nothing may be written over it.
StringList LoadLines(const std::string& file, const char* kind, bool& keep) {
  StringList lines;
  keep = TGxlFileMgr::FileExists(file) && !TGxlFileMgr::LoadStringList(lines, file);
  const std::string version = TGxU::GetVersion(lines, kOldVersion);
  if (version == kVersion || version == kOldVersion || !IsVersion(version)) return lines;
  TellUser(Format("(%s) 檔案格式錯誤: %s", kind, Files::NameOf(file)));
  keep = true;
  return {};
}

// Has the line that many fields? Only the version and blank lines may have fewer.
bool IsRecord(const std::string& line, int fields, std::string_view file) {
  if (std::ranges::count(line, ';') + 1 >= fields) return true;
  if (!Trim(line).empty() && !UpperCase(line).starts_with("VERSION=")) damaged_files::Report(file);
  return false;
}

// A text as one field of a line: what would end the field or the line becomes "_".
std::string OneField(std::string_view text) {
  std::string field(text);
  std::ranges::replace_if(
      field, [](char c) { return c == ';' || c == '\r' || c == '\n'; }, '_');
  return field;
}

// Objects that stay where they are.
template <class T>
std::shared_ptr<void> Lent(T* object) {
  return std::shared_ptr<void>(std::shared_ptr<void>(), object);
}

// An empty list leaves no file.
bool SaveLines(StringList& lines, std::string_view file) {
  if (lines.Empty()) {
    TGxlFileMgr::MarkTemp(file);
    return true;
  }
  lines.Insert(0, "VERSION=" + std::string(kVersion));
  return TGxlFileMgr::SaveToFile(lines, file);
}

// The groups of the picker: runs of indicators, first and last, in the order in which they are shown.
struct Run {
  int group, first, last;
};
constexpr Run kGroups[] = {
    {0, 0, 42},    {1, 109, 111}, {1, 100, 108}, {1, 120, 121}, {2, 200, 204}, {3, 300, 316},
    {4, 400, 417}, {5, 500, 513}, {6, 600, 614}, {6, 620, 620}, {6, 618, 619}, {6, 621, 628},
    {7, 702, 705}, {7, 700, 701}, {8, 800, 810}, {8, 819, 819}, {9, 811, 812}, {9, 815, 815},
    {9, 817, 818}, {9, 404, 404}, {9, 413, 413}, {9, 416, 416}, {9, 503, 503},
};

std::vector<int> Members(int group) {
  std::vector<int> members;
  for (const Run& run : kGroups)
    for (int i = run.first; run.group == group && i <= run.last; ++i) members.push_back(i);
  return members;
}

}  // namespace

std::string CustIdxKey(int number) { return Format("%4.4X", number); }

std::string ToCustIdxItem::Key() const { return CustIdxKey(IdxNumber) + CustIdxKey(ItemNumber); }

std::string ToCustIdxItem::GetCaption() const {
  const ToCustIdxMgr::FormulaText& text = owner_.owner_.manager_.formula_text_;
  return Formula.empty() || !text ? "{未定義}" : text(Formula, GroupId);
}

TolCustIdxItem::TolCustIdxItem(ToCustIdx& owner, int number) : owner_(owner), number_(number) { LoadFromFile(); }

std::string TolCustIdxItem::FileName() const { return FileOf(number_); }

void TolCustIdxItem::LoadFromFile() {
  items_.Clear();
  for (const auto& [line, object] : LoadLines(FileName(), "自訂指標", keep_file_)) {
    const std::vector<std::string> fields = Split(line, ";");
    if (!IsRecord(line, 5, FileName())) continue;
    const auto item = std::make_shared<ToCustIdxItem>(*this);
    item->IdxNumber = ReadHex(fields[0]);
    item->ItemNumber = ReadHex(fields[1]);
    item->Order = TGxU::LeadingNumberToInt(fields[2]);
    item->GroupId = fields[3];
    item->Formula = fields[4];
    TGxU::FormulaIdOfCode(item->Formula, item->GroupId);
    items_.Add(item->Key(), item);
  }
}

bool TolCustIdxItem::SaveToFile() {
  if (!owner_.changed_) return true;
  if (keep_file_) return false;
  StringList lines;
  for (int i = 0; i < Count(); ++i) {
    const ToCustIdxItem& item = *(*this)[i];
    lines.Add(Format("%4.4X;%4.4X;%6.6d;%s;%s", item.IdxNumber, item.ItemNumber, item.Order, OneField(item.GroupId),
                     OneField(item.Formula)));
  }
  const bool saved = SaveLines(lines, FileName());
  owner_.changed_ = !saved;
  return saved;
}

ToCustIdxItem* TolCustIdxItem::Find(int indicator, int item, int* place) const {
  const int i = items_.IndexOf(CustIdxKey(indicator) + CustIdxKey(item));
  if (place) *place = i;
  return i < 0 ? nullptr : (*this)[i];
}

ToCustIdxItem* TolCustIdxItem::Add() {
  const auto item = std::make_shared<ToCustIdxItem>(*this);
  item->IdxNumber = number_;
  item->ItemNumber = NewNumber(FileName(), 0x10000, [this](int line) { return Find(number_, line) != nullptr; });
  item->Order = Count();
  items_.Add(item->Key(), item);
  owner_.SetChanged(true);
  return item.get();
}

void TolCustIdxItem::Delete(int place) {
  if (place < 0 || place >= Count()) return;
  RetireNumber(FileName(), (*this)[place]->ItemNumber);
  items_.Delete(place);
  Renumber();
  owner_.SetChanged(true);
}

StringList TolCustIdxItem::SortedKeys() const {
  StringList keys(true, StringList::Duplicates::Accept);
  for (int i = 0; i < Count(); ++i) keys.Add(CustIdxKey((*this)[i]->Order), Lent((*this)[i]));
  return keys;
}

void TolCustIdxItem::Renumber() {
  const StringList keys = SortedKeys();
  for (int i = 0; i < keys.Count(); ++i) keys.Object<ToCustIdxItem>(i)->Order = i;
}

std::string ToCustIdx::Key() const { return CustIdxKey(number_); }

void ToCustIdx::SetName(std::string_view name) {
  std::string text = OneField(name);
  if (text == name_) return;
  name_ = std::move(text);
  manager_.changed_ = true;
}

void ToCustIdx::SetOrder(int order) {
  if (order == order_) return;
  order_ = order;
  manager_.changed_ = true;
}

ToCustIdxMgr::ToCustIdxMgr(std::string_view file, const TolIdxInfo* infos, FormulaText formula_text)
    : infos_(infos), formula_text_(std::move(formula_text)) {
  LoadFromFile(file);
}

void ToCustIdxMgr::LoadFromFile(std::string_view file) {
  for (const auto& [line, object] : LoadLines(std::string(file), "自訂指標群組", keep_file_)) {
    const std::vector<std::string> fields = Split(line, ";");
    if (!IsRecord(line, 3, file)) continue;
    const auto indicator = std::make_shared<ToCustIdx>(*this, ReadHex(fields[0]));
    indicator->SetName(fields[1]);
    indicator->SetOrder(TGxU::LeadingNumberToInt(fields[2], Count()));
    indicators_.Add(indicator->Key(), indicator);
  }
  changed_ = false;
}

std::string ToCustIdxMgr::ListFile() { return TGxDirMgr::CriteriaFilePath("CUSTIDX.TXT"); }

bool ToCustIdxMgr::SaveToFile(std::string_view file) {
  if (!changed_) return true;
  if (keep_file_) return false;
  StringList lines;
  for (int i = 0; i < Count(); ++i) {
    const ToCustIdx& indicator = *indicators_.Object<ToCustIdx>(i);
    lines.Add(Format("%4.4X;%s;%d", indicator.Number(), indicator.Name(), indicator.Order()));
  }
  const bool saved = SaveLines(lines, file);
  changed_ = !saved;
  return saved;
}

ToCustIdx* ToCustIdxMgr::Find(int number) const {
  const int i = indicators_.IndexOf(CustIdxKey(number));
  return i < 0 ? nullptr : indicators_.Object<ToCustIdx>(i);
}

void ToCustIdxMgr::Add(std::shared_ptr<ToCustIdx> indicator) {
  std::string key = indicator->Key();
  indicators_.Add(std::move(key), std::move(indicator));
  changed_ = true;
}

std::shared_ptr<ToCustIdx> ToCustIdxMgr::NewCustomIndicator(bool add) {
  // Indicators of a list that could not be read still have their lines.
  const auto taken = [&](int n) { return Exists(n) || (keep_file_ && TGxlFileMgr::FileExists(FileOf(n))); };
  const int number = TrDispInfo::kFirstCustom +
                     NewNumber(ListFile(), 100'000, [&](int place) { return taken(TrDispInfo::kFirstCustom + place); });
  // The lines of a former indicator of this number are gone before the new one looks for its own.
  TGxlFileMgr::MarkTemp(FileOf(number));
  auto indicator = std::make_shared<ToCustIdx>(*this, number);
  indicator->SetName(Format("指標-%d", number - TrDispInfo::kFirstCustom));
  int order = 0;  // the last, also after deletions
  for (int i = 0; i < Count(); ++i) order = std::max(order, indicators_.Object<ToCustIdx>(i)->Order() + 1);
  indicator->SetOrder(order);
  changed_ = true;
  if (add) Add(indicator);
  return indicator;
}

void ToCustIdxMgr::Delete(int number) {
  ToCustIdx* indicator = Find(number);
  if (!indicator) return;
  indicator->SetChanged(false);
  TGxlFileMgr::MarkTemp(indicator->Items().FileName());
  indicators_.Delete(indicators_.IndexOf(CustIdxKey(number)));
  RetireNumber(ListFile(), number - TrDispInfo::kFirstCustom);
  changed_ = true;
}

void ToCustIdxMgr::Rename(int number, std::string_view name) {
  if (ToCustIdx* indicator = number >= TrDispInfo::kFirstCustom ? Find(number) : nullptr) indicator->SetName(name);
}

StringList ToCustIdxMgr::Listed(const std::function<std::string(const ToCustIdx&)>& key) const {
  StringList list(true, StringList::Duplicates::Accept);
  for (int i = 0; i < Count(); ++i) {
    ToCustIdx* indicator = indicators_.Object<ToCustIdx>(i);
    list.Add(key(*indicator), Lent(indicator));
  }
  return list;
}

StringList ToCustIdxMgr::ListByName() const {
  return Listed([](const ToCustIdx& indicator) { return indicator.Name(); });
}

StringList ToCustIdxMgr::ListByOrder() const {
  return Listed([](const ToCustIdx& indicator) { return Format("%8.8d", indicator.Order()); });
}

std::string ToCustIdxMgr::IndicatorName(int number) const {
  if (!infos_) return "";
  if (const std::string name = infos_->GetName(number); !name.empty()) return name;
  const ToCustIdx* indicator = Find(number);
  return indicator ? indicator->Name() : Format("錯誤的指標編號!%d", number);
}

ToCustIdxMgr::Group ToCustIdxMgr::GroupDisplayList(int group) const {
  Group list{Members(group), ""};
  TArrayOfString names;
  for (const int member : list.members) {
    const std::string name = infos_ ? infos_->GetName(member) : "";
    names.push_back(Format("%.2d.%s", names.size() + 1, name.empty() ? Format("%d", member) : name));
  }
  list.names = Join(names, ",");
  return list;
}

ToCustIdxMgr::Place ToCustIdxMgr::FindInGroups(std::span<const int> groups, int number) const {
  if (number >= TrDispInfo::kFirstCustom) {
    const StringList list = ListByOrder();
    for (int i = 0; i < list.Count(); ++i)
      if (list.Object<ToCustIdx>(i)->Number() == number) return {i, clsCustom};
    return {};
  }
  for (const int group : groups) {
    const std::vector<int> members = Members(group);
    const auto at = std::ranges::find(members, number);
    if (at != members.end()) return {static_cast<int>(at - members.begin()), group};
  }
  return {};
}
