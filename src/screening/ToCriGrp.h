#pragma once
// A criteria group: a named set of criteria that may refer to each other, with its display fields.
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "screening/ToCri.h"
#include "screening/TolDispField.h"
#include "screening/VersionedFile.h"
#include "screening/formula_expansion.h"

class ToCriGrpMgr;

class ToCriGrp {
 public:
  static constexpr std::string_view kBlankId = "999999";   // always empty: the group of formulas that name no criterion
  static constexpr std::string_view kAlertsId = "999998";  // the criteria of the price and volume alerts

  // Reads "ID.CRI" and "ID.FLD" from the criteria folder; the criteria of an id that begins with no digit ("KTYPES")
  // come with the program, in KOVADOC. With a file base the files of that name are read instead. Nothing is written
  // but by SaveToFile, so a group of one's own can simply be dropped.
  ToCriGrp(const ToCriGrpMgr& manager, std::string id, std::string_view file_base = {});
  ToCriGrp(const ToCriGrp&) = delete;
  ToCriGrp& operator=(const ToCriGrp&) = delete;

  const ToCriGrpMgr& Manager() const { return manager_; }
  const std::string& Id() const { return id_; }
  const std::string& Name() const { return name_; }
  void SetName(std::string_view name);  // what a record cannot hold becomes "_"; an empty name changes nothing
  int OrderNo = 0;                      // its place in the user's list
  bool Reserved = false;                // kept as read
  TolDispField DispFields{*this};

  // Criteria stay at their address until they are deleted or the group is imported anew. None: nullptr.
  const ToCri* FindCri(std::string_view id) const;
  ToCri* FindCri(std::string_view id) { return const_cast<ToCri*>(std::as_const(*this).FindCri(id)); }
  const ToCri* FindCriByName(std::string_view name) const;
  std::vector<ToCri*> GetOrderedCriList(char kind);  // by order number
  ToCri* GetActiveCri();
  void SetActiveCri(std::string_view id);  // only a condition can be

  // With the first free id and name, at that place among the others or at their end.
  ToCri* NewCri(char kind, int position = -1);
  ToCri* AddCriFromText(std::string_view record);  // nullptr: no record, or its id is taken
  bool DeleteCri(std::string_view id);
  std::string GetFreeCriID() const;  // one that nothing names any more; "": there is none
  std::string GetFreeCriName(char kind) const;

  Expansion ExpandFormula(std::string_view formula) const;  // with this group's criteria and the manager's types

  bool SaveToFile();  // criteria and display fields, when something differs

  // The lines of the criteria file. SetRecords answers whether it understood them all.
  TArrayOfString Records() const;
  bool SetRecords(const TArrayOfString& records);

 private:
  const ToCriGrpMgr& manager_;
  std::string id_, name_;
  std::map<std::string, ToCri, std::less<>> criteria_;
  VersionedFile file_;
};
