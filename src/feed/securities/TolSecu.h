#pragma once
// The securities of one market, found by id without regard to letter case, and their list file. Any thread may call.
#include <memory>
#include <mutex>
#include <unordered_map>

#include "feed/securities/secu_kinds.h"

class TolSecu {
 public:
  using Members = std::vector<std::shared_ptr<Security>>;

  TolSecu(DayFiles& files, std::string file) : files_(files), file_(std::move(file)) {}

  std::shared_ptr<Security> FindSecurityObject(std::string_view id) const;
  std::shared_ptr<const Members> All() const;  // in the order of their ids, as they were at the call
  int GetCount() const;

  void doAddNewSecu(std::shared_ptr<Security> security);  // unless its id is there
  void Assign(const Members& members);                    // the ticks of those that are dropped are saved

  void SaveSecurityList();  // when a quote has changed
  void SaveAllTicks();
  void ClearListRec();  // for a new day
  void doClearList();   // the same, and then there are none

 protected:
  // The records of the list file, in either of its forms, each cut or filled up to `record_size`.
  Bytes ReadListFile(std::size_t record_size, std::size_t older_record_size);

 private:
  DayFiles& files_;
  const std::string file_;
  bool unsaved_ = false;  // under DayFiles::Writing: the last save failed

  mutable std::mutex mutex_;  // guards both
  std::unordered_map<std::string, std::shared_ptr<Security>> by_id_;
  mutable std::shared_ptr<const Members> sorted_;  // made when it is asked for
};

template <class Kind>
class ListOf : public TolSecu {
 public:
  using TolSecu::TolSecu;
  using Area = typename Kind::Area;

  std::shared_ptr<Kind> Find(std::string_view id) const {
    return std::static_pointer_cast<Kind>(FindSecurityObject(id));
  }
  template <class Visit>
  void ForEach(Visit visit) const {
    const auto members = All();
    for (const auto& member : *members) visit(static_cast<Kind&>(*member));
  }
  std::vector<Area> StoredQuotes() {
    return TGxVAR::FromVariant<Area>(ReadListFile(sizeof(Area), std::is_same_v<Kind, ToSecu_EMG> ? 100 : 500));
  }
};

// Futures and indices are named by their keys in packets.
class ContractList : public ListOf<ToSecu_FUT> {
 public:
  using ListOf::ListOf;
  void AssignContracts(const Members& members);
  std::shared_ptr<ToSecu_FUT> FindObject(int key1, int key2, int key3 = kNoKey) const;  // the first that has them

 private:
  mutable std::mutex keys_mutex_;  // guards by_keys_
  std::unordered_map<int, std::shared_ptr<ToSecu_FUT>> by_keys_;
};
