#pragma once
// The user's own lists of brokers, which tables and charts take as one broker. "UDBLIST.TXT" has a line
// "id=name,code,code..." for each. After a change, ToKOVA::ReloadTables brings them into the broker table.
#include <optional>

#include "foundation/Series.h"
#include "foundation/text/StringList.h"

class ReferenceTables;

class ToCustBrkMgr {
 public:
  struct List {
    std::string id, name;
    std::string DisplayLine() const;
  };

  explicit ToCustBrkMgr(const ReferenceTables& tables);
  ~ToCustBrkMgr();  // saves what has changed
  ToCustBrkMgr(const ToCustBrkMgr&) = delete;
  ToCustBrkMgr& operator=(const ToCustBrkMgr&) = delete;

  int GetCount() const { return lines_.Count(); }
  std::string GetListID(int index) const;              // "" outside the list
  std::string GetListName(std::string_view id) const;  // "": no such list
  bool IsList(std::string_view id) const;
  std::vector<List> GetListTexts() const;  // in the order of the file
  std::string GetAllText() const { return lines_.Text(); }
  TArrayOfString GetBrokerLines(std::string_view id) const;   // the codes of a list
  std::string GetBrokerCommaText(std::string_view id) const;  // the same as a tag; of what is no list, the id itself

  int FindBrokerIndex(std::string_view code) const;  // in the broker table; -1: not there
  // Of the members of a list, or of the one broker with that code. Those that the table lacks are left out.
  TArrayOfInteger GetBrokerIndexes(std::string_view id) const;

  std::optional<List> NewBrkList();  // none: all 1000 ids are used
  void SetList(std::string_view id, std::string_view name, const TArrayOfString& codes);
  void DeleteList(std::string_view id);
  StringList& Lines() { return lines_; }  // for the editor: to reorder them, or to take its changes back
  bool SaveToFile();  // when changed. False: not written, also when the file exists and could not be read

 private:
  const ReferenceTables& tables_;
  StringList lines_;
  std::string saved_;  // the text last read or written
  bool unreadable_ = false;
};
