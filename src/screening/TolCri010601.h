#pragma once
// The criteria, taken from any groups, with which the multi-group screen searches the market.
#include <list>
#include <string>
#include <string_view>
#include <vector>

#include "screening/VersionedFile.h"

class ToCri;
class ToCriGrpMgr;

struct ToCri010601 {
  std::string GroupId, CriId;
  bool Active = false;  // the one that is chosen on the screen
  int OrderNo = 0;

  ToCri* Resolve(ToCriGrpMgr& manager) const;  // nullptr: it or its group is gone
};

class TolCri010601 {
 public:
  explicit TolCri010601(ToCriGrpMgr& manager) : manager_(manager) {}

  // Entries stay at their address until they are removed or the list is loaded.
  ToCri010601& Add(std::string group_id, std::string cri_id);  // at the end
  void Remove(const ToCri010601* entry);
  std::vector<ToCri010601*> GetOrderedList();  // by order number
  ToCri010601* GetActiveEntry();               // none: nullptr
  bool Names(std::string_view group_id, std::string_view cri_id) const;

  // "010601.LST" in the criteria folder. Entries whose criterion is gone are neither read nor written.
  void LoadFromFile();
  bool SaveToFile();

 private:
  TArrayOfString Records() const;

  ToCriGrpMgr& manager_;
  std::list<ToCri010601> entries_;
  VersionedFile file_;
};
