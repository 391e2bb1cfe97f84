#pragma once
// A record file that several hold, and the cached result of a screen as the screens use it. Both answer directly; a
// pointer is good until the file grows or is released.
#include <memory>

#include "records/files/ToDatedFile.h"
#include "records/files/ToKOVA_File.h"

class ITheIFile {
 public:
  explicit ITheIFile(std::shared_ptr<ToGenericFile> file) : file_(std::move(file)) {}
  virtual ~ITheIFile() = default;

  ToGenericFile* AsGenericFile() const { return file_.get(); }
  ToDatedFile* AsDatedFile() const { return dynamic_cast<ToDatedFile*>(file_.get()); }  // nullptr: it is none
  ToIDedFile* AsIDedFile() const { return dynamic_cast<ToIDedFile*>(file_.get()); }
  int Count() const { return file_->Count(); }
  bool RecordPtr(int i, std::uint8_t*& record) const { return (record = file_->Record(i)) != nullptr; }

 private:
  const std::shared_ptr<ToGenericFile> file_;
};

class IKOVA_File : public ITheIFile {
 public:
  explicit IKOVA_File(std::shared_ptr<ToKOVA_File> file) : ITheIFile(file), results_(*file) {}

  int SortType() const { return results_.SortType(); }
  std::uint8_t* HeaderPtr() const { return results_.Header(); }  // the screen's own; nullptr: there is no file
  bool GetIdsText(std::string& ids) const;                       // a line each, in the order of the file
  void GetNamesText(std::string& names) const;                   // in the sort order, as the next
  void GetSortedIdsText(std::string& ids) const;
  TrKovaFile* RecordBySortIndex(int i) const { return AsRecord(results_.RecordBySortIndex(i)); }
  bool TryRecordBySortIndex(int i, TrKovaFile*& record) const { return (record = RecordBySortIndex(i)) != nullptr; }
  void KeysText(int sort_type, int n, std::string& ids) { ids = results_.KeysText(sort_type, n); }
  // In a file that runs newest first: the last record less than so many years older than the first one.
  int IndexOfYearsBack(int years) const;
  TrKovaFile* RecordAt(int i) const { return AsRecord(results_.Record(i)); }
  void SortBy(int sort_type) { results_.SortBy(sort_type); }

 private:
  static TrKovaFile* AsRecord(std::uint8_t* record) { return reinterpret_cast<TrKovaFile*>(record); }
  ToKOVA_File& results_;
};

namespace TGxPATH {
std::shared_ptr<IKOVA_File> OpenStreamAsKovaFile(Bytes content);  // nullptr: there is none
}
