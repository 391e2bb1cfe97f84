#include "dialogs/groups/member_list.h"

#include <algorithm>
#include <unordered_set>

#include "foundation/text/Text.h"

namespace {

std::unordered_set<std::string> CodesOf(const PickLines& lines) {
  std::unordered_set<std::string> codes;
  for (const PickLine& line : lines) codes.insert(line.code);
  return codes;
}

void Insert(PickLines& lines, PickLine line, int before) {
  lines.insert(before >= 0 && before < std::ssize(lines) ? lines.begin() + before : lines.end(), std::move(line));
}

}  // namespace

int MemberList::IndexOf(std::string_view code) const {
  const auto found = std::ranges::find(lines, code, &PickLine::code);
  return found == lines.end() ? -1 : static_cast<int>(found - lines.begin());
}

TArrayOfString MemberList::Codes() const {
  TArrayOfString codes;
  for (const PickLine& line : lines) codes.push_back(line.code);
  return codes;
}

bool MemberList::Add(const PickLine& security, int before) {
  if (IndexOf(security.code) >= 0) return false;
  Insert(lines, security, before);
  return true;
}

void MemberList::AddTitle(std::string_view typed, int before) {
  const std::string title = Replace(Trim(typed), ",", ".");  // members travel as comma text
  Insert(lines, {title, title}, before);
}

void MemberList::Append(const PickLines& securities) {
  auto present = CodesOf(lines);
  for (const PickLine& security : securities)
    if (present.insert(security.code).second) lines.push_back(security);
}

void MemberList::Remove(const PickLines& securities) {
  const auto leaving = CodesOf(securities);
  std::erase_if(lines, [&](const PickLine& line) { return leaving.contains(line.code); });
}

void MemberList::MoveBefore(int from, int before) {
  if (from < 0 || from >= Count()) return;
  PickLine line = std::move(lines[from]);
  lines.erase(lines.begin() + from);
  Insert(lines, std::move(line), before > from ? before - 1 : before);
}
