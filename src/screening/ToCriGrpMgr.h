#pragma once
// All criteria groups: the user's, the two built-in ones, and one for the display fields of each of the screens 010516,
// 010517 and 011000. Graphical thread only. A group stays at its address until it is deleted.
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/text/StringList.h"
#include "screening/ToCriGrp.h"
#include "screening/TolCri010601.h"

class ToCriGrpMgr {
 public:
  ToCriGrpMgr();   // reads the type map, "CRIGROUP.TXT" and the files of every group from the criteria folder
  ~ToCriGrpMgr();  // saves
  ToCriGrpMgr(const ToCriGrpMgr&) = delete;
  ToCriGrpMgr& operator=(const ToCriGrpMgr&) = delete;

  void EnsureOneGroup();  // a user without groups gets the provider's "000000_DEF", or an empty one
  bool SaveToFile();      // whatever differs from its file; false: something could not be written

  // None: nullptr.
  const ToCriGrp* FindCriGrp(std::string_view id) const;
  ToCriGrp* FindCriGrp(std::string_view id) { return const_cast<ToCriGrp*>(std::as_const(*this).FindCriGrp(id)); }
  ToCri* FindCri(std::string_view group_id, std::string_view cri_id);
  std::vector<ToCriGrp*> GetGroupsByPosition();  // the user's, which are numbered anew from 0

  ToCriGrp& GetActiveCriGrp();  // when none is chosen the first, which may be a built-in one
  void SetActiveCriGrp(std::string_view id);
  ToCri* GetActiveCri() { return GetActiveCriGrp().GetActiveCri(); }
  TolDispField& GetActiveDispFields() { return GetActiveCriGrp().DispFields; }

  ToCriGrp& NewCriGrp();                         // with an id of its own and the first free name, at the end
  ToCriGrp& CopyCriGrp(const ToCriGrp& source);  // the same, with its criteria and display fields; saves
  bool DeleteCriGrp(std::string_view id);        // one of the user's, with its files; saves

  // A group as Name=Value lines, and back. `overwrite` is asked whether it may replace one of its name: criteria of the
  // same kind and name keep their ids then, and `changed` tells how whoever names the imported ones finds them.
  // Nullptr: the lines are no group, or were not written; nothing has changed.
  StringList ExportGroupText(const ToCriGrp& group, std::string_view name) const;
  ToCriGrp* ImportGroupText(const StringList& values, const std::function<bool(const std::string& name)>& overwrite,
                            NewIds* changed = nullptr);

  TolCri010601& MultiGroupList() { return multi_group_list_; }

  // Formulas, display fields, the multi-group list, warnings and charts may outlive a criterion that they name. Another
  // one with its id would silently take its place there. An empty `cri_id` is any criterion of the group.
  bool IsNamed(std::string_view group_id, std::string_view cri_id) const;
  std::function<bool(std::string_view group_id, std::string_view cri_id)> IsNamedElsewhere;  // by warnings or charts

  // The formula (a run of tokens, or a criterion's record) with the types and the criteria of that group, and in the
  // fixed period of the criterion `cri_id` when one is given. Calculations take `lines.Text()`.
  Expansion GetCalcFormula(std::string_view group_id, std::string_view formula, std::string_view cri_id = {}) const;
  const StringList& TypeMap() const { return type_map_; }

  // One token in words. The group "FFFFFF" is the active one.
  std::string FormatToken(std::string_view token, std::string_view group_id);

 private:
  using Groups = std::map<std::string, ToCriGrp, std::less<>>;
  ToCriGrp& Add(Groups& groups, std::string_view id);
  void ReadGroupList();
  TArrayOfString Records() const;
  bool SaveGroupList() { return file_.Store(Records()); }
  std::string FreeId() const;
  ToCriGrp* FindByName(std::string_view name);
  std::string FreeName(const std::string& wanted);  // with a number behind it if another has it

  StringList type_map_;
  VersionedFile file_;
  Groups groups_, screen_groups_;
  std::string active_id_;
  TolCri010601 multi_group_list_{*this};
};
