#pragma once
// Notices that a file was written, replaced, made or deleted: the after-hours downloader does so while the program
// runs.
#include <array>
#include <cstdint>
#include <string>

#include "foundation/time/Clock.h"

class FileWatch {
 public:
  explicit FileWatch(std::string path);  // before the file is read, so that no change slips through
  const std::string& Path() const { return path_; }
  bool Existed() const { return stamp_.exists; }
  std::array<std::int64_t, 2> Times() const {  // made and written, as they were at first
    return {stamp_.created.time_since_epoch().count(), stamp_.written.time_since_epoch().count()};
  }

  bool Changed();                          // looks at the disk at most once a second; once true, it stays so
  void Distrust() { distrusted_ = true; }  // the file could not be read: the next look counts as a change

 private:
  struct Stamp {
    bool exists = false;
    DateTime created, written;
    bool operator==(const Stamp&) const = default;
  };
  Stamp Look() const;

  std::string path_;
  Stamp stamp_;
  std::int64_t looked_at_;
  bool distrusted_ = false, changed_ = false;
};
