#pragma once
// The display fields of a criteria group: the columns of values that its result tables show, in numbered sets.
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "screening/VersionedFile.h"

class ToCriGrp;

struct ToDispField {
  int SetNumber = 0, FieldNumber = 0;  // its place, from 0
  int Decimals = 2;
  std::string Criteria;             // its formula, which may name criteria of
  std::string GroupId;              // this group; "999999" when it names none
  const ToCriGrp* Group = nullptr;  // whose display field it is

  std::string GetCriteriaDisplayText() const;
  int GetCriteriaCode() const;    // of the formula's last token; -1: none
  bool IsStockTextField() const;  // the security's id or name, which are not calculated
};

// A copy is a working copy: it has no file. Fields stay at their address until they are removed, assigned or loaded.
class TolDispField {
 public:
  explicit TolDispField(const ToCriGrp& group) : group_(&group) {}  // empty, without a file
  TolDispField(const TolDispField& other) : group_(other.group_), fields_(other.fields_) {}
  TolDispField& operator=(const TolDispField&) = delete;
  void Assign(const TolDispField& other);  // its fields in place of these

  const ToDispField* Find(int set, int field) const;  // none: nullptr
  ToDispField* Find(int set, int field) { return const_cast<ToDispField*>(std::as_const(*this).Find(set, field)); }
  ToDispField& FindOrAdd(int set, int field);
  std::vector<ToDispField> GetFieldSet(int set) const;  // copies, by field number
  void Remove(int set, int field) { fields_.erase({set, field}); }
  void Clear() { fields_.clear(); }
  bool Empty() const { return fields_.empty(); }

  // From "BASE.FLD" in the criteria folder, or else from the group's ".DEF" file beside the program.
  void LoadFromFile(std::string_view file_base);
  bool SaveToFile();  // when something differs

  // The lines of the file. SetRecords answers whether it understood them all.
  TArrayOfString Records() const;
  bool SetRecords(const TArrayOfString& records);
  void ClaimReferences();  // fields that came from another group now name the criteria of this one

 private:
  const ToCriGrp* group_;
  std::map<std::pair<int, int>, ToDispField> fields_;
  VersionedFile file_;
};
