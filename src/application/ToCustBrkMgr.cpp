#include "application/ToCustBrkMgr.h"

#include "application/lines.h"
#include "application/tables/ReferenceTables.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/new_number.h"
#include "foundation/files/utility_files.h"

namespace {

std::string ListFile() { return TGxDirMgr::UserFilePath("BROKER\\UDBLIST.TXT"); }

TArrayOfString NameAndCodes(std::string_view value) {
  StringList items;
  items.SetCommaText(value);
  return ToArray(items);
}

}  // namespace

std::string ToCustBrkMgr::List::DisplayLine() const { return Format("%-4s %s", id, name); }

ToCustBrkMgr::ToCustBrkMgr(const ReferenceTables& tables) : tables_(tables) {
  unreadable_ = ReadLinesOrLog(lines_, ListFile()) == Files::Loaded::Unreadable;
  for (int i = lines_.Count() - 1; i >= 0; --i)
    if (Trim(lines_[i]).empty()) lines_.Delete(i);
  saved_ = lines_.Text();
}

ToCustBrkMgr::~ToCustBrkMgr() { SaveToFile(); }

std::string ToCustBrkMgr::GetListID(int index) const {
  return index >= 0 && index < GetCount() ? lines_.Name(index) : "";
}

std::string ToCustBrkMgr::GetListName(std::string_view id) const {
  const TArrayOfString items = IsList(id) ? NameAndCodes(lines_.Value(Trim(id))) : TArrayOfString();
  return items.empty() ? "" : items.front();
}

bool ToCustBrkMgr::IsList(std::string_view id) const { return !Trim(id).empty() && lines_.IndexOfName(Trim(id)) >= 0; }

std::vector<ToCustBrkMgr::List> ToCustBrkMgr::GetListTexts() const {
  std::vector<List> lists;
  for (int i = 0; i < GetCount(); ++i) {
    const TArrayOfString items = NameAndCodes(lines_.Value(i));
    lists.push_back({lines_.Name(i), items.empty() ? "" : items.front()});
  }
  return lists;
}

TArrayOfString ToCustBrkMgr::GetBrokerLines(std::string_view id) const {
  TArrayOfString items = IsList(id) ? NameAndCodes(lines_.Value(Trim(id))) : TArrayOfString();
  if (!items.empty()) items.erase(items.begin());
  std::erase(items, "");
  return items;
}

std::string ToCustBrkMgr::GetBrokerCommaText(std::string_view id) const {
  return IsList(id) && !lines_.Value(Trim(id)).empty() ? Join(GetBrokerLines(id), ",") : std::string(id);
}

int ToCustBrkMgr::FindBrokerIndex(std::string_view code) const { return tables_.Brokers().IndexOf(code); }

TArrayOfInteger ToCustBrkMgr::GetBrokerIndexes(std::string_view id) const {
  TArrayOfInteger indexes;
  for (const std::string& code : IsList(id) ? GetBrokerLines(id) : TArrayOfString{std::string(id)})
    if (const int index = FindBrokerIndex(code); index >= 0) indexes.push_back(index);
  return indexes;
}

std::optional<ToCustBrkMgr::List> ToCustBrkMgr::NewBrkList() {
  constexpr int kMost = 1000;
  const auto id_of = [](int number) { return Format("%3.3d", number); };
  const int number = NewNumber(ListFile(), kMost, [&](int n) { return IsList(id_of(n)); });
  if (number == kMost) return {};
  const List list{id_of(number), "自訂" + id_of(number)};
  SetList(list.id, list.name, {});
  return list;
}

void ToCustBrkMgr::SetList(std::string_view id, std::string_view name, const TArrayOfString& codes) {
  StringList items = ToList(codes);
  items.Insert(0, std::string(name));
  lines_.SetValue(Trim(id), items.CommaText());
}

void ToCustBrkMgr::DeleteList(std::string_view id) {
  if (!IsList(id)) return;
  lines_.Delete(lines_.IndexOfName(Trim(id)));
  RetireNumber(ListFile(), ParseInt(id, -1));
}

bool ToCustBrkMgr::SaveToFile() {
  if (lines_.Text() == saved_) return true;
  if (unreadable_ || !TGxU::SaveToFile(lines_, ListFile())) return false;
  saved_ = lines_.Text();
  return true;
}
