#pragma once
// The members of a watch list while they are edited. A member is a security, or a title, whose code is its text.
#include "dialogs/pickers/PickList.h"
#include "foundation/Series.h"

struct MemberList {
  PickLines lines;

  int Count() const { return static_cast<int>(lines.size()); }
  int IndexOf(std::string_view code) const;  // -1: none
  TArrayOfString Codes() const;

  // Before that place; at the end when there is no such place.
  bool Add(const PickLine& security, int before = -1);  // false: it is a member already
  void AddTitle(std::string_view typed, int before = -1);
  void Append(const PickLines& securities);  // those that are no members yet
  void Remove(const PickLines& securities);
  void MoveBefore(int from, int before);
};
