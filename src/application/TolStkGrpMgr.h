#pragma once
// The user's watch lists, the groups that the program makes from its tables, and what a code is and is called.
// Codes may have blanks around them. A list whose file exists and cannot be read counts as empty, and saving it fails.
#include <optional>

#include "application/reference_records.h"
#include "foundation/Series.h"
#include "foundation/text/StringList.h"

class ReferenceTables;

enum class StkName { Short = 0, Long = 1 };
enum class Blanks { Keep, Strip };

class TolStkGrpMgr {
 public:
  static constexpr std::string_view kAllStocks = "999999";

  explicit TolStkGrpMgr(const ReferenceTables& tables);
  ~TolStkGrpMgr();  // saves the list of groups
  TolStkGrpMgr(const TolStkGrpMgr&) = delete;
  TolStkGrpMgr& operator=(const TolStkGrpMgr&) = delete;

  // The groups, most recently used first: the first is the current one. kAllStocks is always among them.
  int GetCount() const;
  std::string GetGroupID(int index) const;                  // "" outside the list
  std::string GetGroupName(int index) const;                // "自選" for one without a name, and outside the list
  std::string GetGroupNameByID(std::string_view id) const;  // "": no such group
  std::string GetGroupFileName(int index) const;
  // For a new group: never given before, and without members on the disk, which a damaged list may have lost sight of.
  std::string FreeGroupID() const;
  int FindGroupIndex(std::string_view id) const;  // -1: none
  void MoveGroupIndexToTop(int index);
  void MoveGroupToTop(std::string_view id);
  StringList& GroupList() { return groups_; }  // the lines "id=name", for the dialog that edits them
  bool SaveGroupList();
  bool DeleteGroup(int index);  // and its members; false: the list could not be saved, and nothing is gone

  // Members, in the user's order.
  TArrayOfString LoadGroup(int index) const;
  TArrayOfString LoadGroupByID(std::string_view id) const;  // "": the current group
  TArrayOfString LoadCurrentGroup() const { return LoadGroup(0); }
  TArrayOfString LoadGroupKnownOnly(std::string_view id) const;  // options, and what has a name
  bool SaveGroup(int index, const TArrayOfString& codes);

  // Groups made on demand.
  static std::string_view SystemGroupName(SystemGroup group);
  // The system group whose name occurs in `name`, else the industry of exactly that name.
  TArrayOfString GetSystemGroupCodes(std::string_view name, const Categories& industries = {}) const;
  TArrayOfString GetIndustryCodes(int industry) const;  // 0: beneficiary certificates, 91: depositary receipts
  TArrayOfString GetAllStockCodes() const;              // the ordinary stocks, sorted
  static TArrayOfString GetLegacyGroupCodes(int number);

  // Names; "" for a code that no table knows.
  std::string GetStkName(std::string_view code, StkName kind = StkName::Short, Blanks blanks = Blanks::Strip) const;
  TArrayOfString GetCodeNameLines(const TArrayOfString& codes) const;  // the code in 6 columns, then the short name
  std::optional<std::string> FindEmgStkName(std::string_view code) const;
  struct Industry {
    std::string code, name;
  };
  std::optional<Industry> GetStkIndustry(std::string_view code) const;  // none: not in the stock table

  // The board of a stock (0, 1); 3 futures, 4 options, 5 emerging stocks and indices, 255 anything else.
  int GetCodeMarket(std::string_view code) const;
  bool IsStock(std::string_view code) const;  // anything in the stock table, warrants and bonds too
  bool IsBenefitCert(std::string_view code) const;
  bool IsWarrant(std::string_view code) const;
  bool IsCallWarrant(std::string_view code) const;
  bool IsPutWarrant(std::string_view code) const;
  bool IsFutures(std::string_view code) const;
  bool IsStockFutures(std::string_view code) const;
  bool CheckIsOptionObj(std::string_view code) const;

  // Places in the tables of the application object; -1 or nullptr: not there.
  int FindStkIndex(std::string_view code) const;
  int FindFutIndex(std::string_view code) const;
  const TrStkInfoRec* FindStkRec(std::string_view code) const;
  const TrFutInfoRec* FindFutRec(std::string_view code) const;
  const TrNdxIdLst* FindIndexNameRec(std::string_view code) const;  // indices of the two markets only

 private:
  const ReferenceTables& tables_;
  StringList groups_;
  std::string saved_;  // the text of the file as it is on disk
  bool unreadable_ = false;
  mutable StringList unread_members_{true};  // files that could not be read when their group was last loaded
};
