#pragma once
// The folder KVREAL, in which the day survives a restart, and the one thread that works on it in the background.
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <set>
#include <string>
#include <thread>

#include "feed/wire/packets.h"
#include "foundation/time/Clock.h"
#include "foundation/values/TGxVAR.h"

class DayFiles {
 public:
  explicit DayFiles(std::string root) : root_(std::move(root)) {}
  ~DayFiles();  // finishes the work that waits

  std::string InRoot(std::string_view name) const;
  std::string Path(std::string_view name) const;  // of a file of the day

  // Held from the moment a store is copied until the copy is written, and through the whole market clear: so an older
  // copy never replaces a newer one, and nothing of yesterday reaches today's folder. Before any security's lock.
  [[nodiscard]] std::unique_lock<std::recursive_mutex> Writing() { return std::unique_lock(writing_); }

  Bytes Load(std::string_view name);  // a file that cannot be read has no bytes, and is never written or deleted
  void LogDamage(std::string_view name) const;  // no more than that: backfill brings the day again
  // Atomic; no bytes delete the file. Files that come in thousands do not wait for the disk.
  enum class Flush { Yes, No };
  bool Save(std::string_view name, ByteView bytes, Flush flush = Flush::Yes);

  void DO_RENAME_KVREAL_FOR_DELETE();  // the day begins without files
  void DeleteRealFolders();            // those moved aside and still there
  void Backup(DateTime day);           // in the background; the folder gets its name only when it is complete
  void DeleteOldBackups(int days_kept);

  void InBackground(std::function<void()> work);
  void WaitForBackground();

 private:
  void Work();
  bool CopyTree(const std::string& from, const std::string& to);

  const std::string root_;
  std::recursive_mutex writing_;

  std::mutex mutex_;  // guards all below; nothing is called under it
  std::condition_variable changed_;
  std::set<std::string, std::less<>> unreadable_;
  int days_begun_ = 0;
  std::deque<std::function<void()>> work_;  // the first is under way
  bool ending_ = false;
  std::thread thread_;
};

// The records of a file; none when it ends inside one.
template <class Record>
std::vector<Record> ExactRecordsOf(const Bytes& file) {
  return file.size() % sizeof(Record) == 0 ? TGxVAR::FromVariant<Record>(file) : std::vector<Record>();
}
