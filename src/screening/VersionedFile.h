#pragma once
// The text files of the criteria folder: a VERSION line, then one record on each line.
//
// The file remembers the records that were last read or written, so its owner needs no marks of what has changed: it
// hands over all records, and only a difference is written. A file that was not wholly understood is never lost:
// before anything takes its name it is kept as "NAME.BAD" (then ".BAD1" and so on).
#include <optional>
#include <string>
#include <string_view>

#include "foundation/Series.h"

class VersionedFile {
 public:
  static constexpr std::string_view kVersion = "20091016_01";

  explicit VersionedFile(std::string path = {}) : path_(std::move(path)) {}
  const std::string& Path() const { return path_; }

  // The lines, without the version and blank ones. None: the file is missing, unreadable, or of an unknown version,
  // which the user is told as "(kind) 檔案格式錯誤". Without a kind every version is read.
  std::optional<TArrayOfString> Read(std::string_view kind);
  void NotUnderstood() const;                                               // one of its lines
  void SetStored(TArrayOfString records) { stored_ = std::move(records); }  // after reading: as they would be written

  bool Store(const TArrayOfString& records);  // no records: no file. False: the old file is still there

 private:
  std::string path_;
  TArrayOfString stored_;
};

bool IsVersionLine(std::string_view line);

// A name as it can stand in a record: ";", line breaks and brackets without a partner become "_".
std::string RecordName(std::string_view name);
