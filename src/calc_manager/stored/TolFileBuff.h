#pragma once
// Opens the history files and keeps the ones used last, up to a number of bytes. Any thread may call it. A file that it
// hands out never changes, so that many may read it at once; when the disk has a newer one, the next request gets that.
#include <list>
#include <memory>
#include <mutex>
#include <set>
#include <unordered_map>

#include "calc_manager/stored/FileWatch.h"
#include "calc_manager/stored/history_names.h"
#include "records/files/ToDatedFile.h"

struct TrFUNDDATA;
struct TrRealItem;

// Of record i, which must exist. Minute files have as many slots as their record size leaves room for.
std::uint16_t DateOfRecord(const ToDatedFile& file, int i);
std::span<const TrRealItem> MinuteSlotsOf(const ToDatedFile& file, int i);

class TolFileBuff {
 public:
  using File = std::shared_ptr<const ToDatedFile>;
  // Data sources differ in how many slots a day of minute bars has. 0: the most there are. Before the first request.
  void SetMinuteRecordSizes(int five_minutes, int one_minute);

  // All of these answer nullptr for a file that is missing or cannot be read; the latter costs one line in the log.
  File Get(HistoryKind kind, std::string_view id);
  // For whoever keeps the content in a form of his own: the file that the watch names.
  std::shared_ptr<ToDatedFile> Read(HistoryKind kind, FileWatch& watch);
  std::shared_ptr<const TrFUNDDATA> ReadCompany(std::string_view id, FileWatch& watch);

  // Grows when a file that could not be read has become readable: what was calculated without it is to be made anew.
  int Recoveries();

  // For writers: a missing file has no records, and one that cannot be read throws.
  std::shared_ptr<ToDatedFile> Open(HistoryKind kind, const std::string& path) const;

  void Drop(HistoryKind kind, std::string_view id);
  void DropAll();

 private:
  struct Kept {
    FileWatch watch;
    File file;
    std::size_t Weight() const;
  };
  template <class Load>
  auto Reported(FileWatch& watch, Load load) -> decltype(load());
  void Erase(const std::string& path);

  int five_minute_size_ = 0, one_minute_size_ = 0;
  std::mutex mutex_;      // guards all below; no file is read under it
  std::list<Kept> kept_;  // the one used last in front
  std::unordered_map<std::string, std::list<Kept>::iterator> by_path_;
  std::size_t weight_ = 0;
  unsigned drops_ = 0;  // what was read before a drop is not kept after it
  std::set<std::string> unreadable_;
  int recoveries_ = 0;
};
