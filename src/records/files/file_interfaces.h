#pragma once
// Record files as everybody outside the containers gets them: counts, bytes and record objects, as the methods of
// record_interfaces.h give them. The objects own their share of the file; a raw pointer is good until the file changes.
//
// A record may be asked for as what it is (Ref<IStkDataFileRec>) or as any of its bases; as another kind there is none.
#include "records/files/ToDatedFile.h"
#include "records/files/ToFundDataFile.h"
#include "records/files/ToIDedFile.h"
#include "records/layouts/record_interfaces.h"

class TGxSysFileMgr;

class IGenericFile {
 public:
  explicit IGenericFile(Ref<ToGenericFile> file) : file_(std::move(file)) {}
  virtual ~IGenericFile() = default;

  Status Count(int& count) const { return count = file_->Count(), kDone; }
  Status HeaderPtr(const std::uint8_t*& header, bool& found) const;
  Status GetFileData(Bytes& data, bool& found) const;  // header and records
  Status RecordPtr(int i, const std::uint8_t*& record, bool& found) const;
  Status HeaderSize(int& size) const { return size = file_->HeaderSize(), kDone; }
  Status RecordSize(int& size) const { return size = file_->RecordSize(), kDone; }
  Status SaveToFile(std::string_view name) const;  // makes its folders; kFailed: nothing was written

 protected:
  template <class Interface>
  Status Give(int i, Ref<Interface>& record, bool& found) const {
    Ref<IGenericFileRec> made;
    const Status status = MakeRecord(i, made);
    record = std::dynamic_pointer_cast<Interface>(made);
    found = record != nullptr;
    return status;
  }
  const Ref<ToGenericFile> file_;

 private:
  Status MakeRecord(int i, Ref<IGenericFileRec>& record) const;
};

class IDatedFile : public IGenericFile {
 public:
  explicit IDatedFile(Ref<ToDatedFile> file) : IGenericFile(file), dated_(*file) {}

  // A date word, or up to 10000 the records to count back from the newest one.
  template <class Interface>
  Status FindRecord(int date_or_age, Ref<Interface>& record, bool& found) const {
    return Give(dated_.IndexOfDateOrAge(date_or_age), record, found);
  }
  // Without that date: the records between which it would stand.
  template <class Interface>
  Status FindWithNeighbours(TrDateW date, Ref<Interface>& record, Ref<Interface>& before, Ref<Interface>& after,
                            bool& found) const {
    const auto place = dated_.SearchAscending(date);
    bool neighbour;
    return Give(place.before, before, neighbour) | Give(place.after, after, neighbour) |
           Give(place.found, record, found);
  }
  Status IndexOfDate(TrDateW date, int& index, bool& found) const;  // -1: not found
  Status SearchIndexes(TrDateW date, int& index, int& before, int& after, bool& found) const;
  Status LastDate(TrDateW& date) const { return date = dated_.LastDate(), kDone; }  // kNoDate: no records
  template <class Interface>
  Status RecordAt(int i, Ref<Interface>& record, bool& found) const {
    return Give(i, record, found);
  }

 private:
  const ToDatedFile& dated_;
};

class IFundDataFile : public IGenericFile {
 public:
  explicit IFundDataFile(Ref<ToFundDataFile> file) : IGenericFile(std::move(file)) {}
  Status FundRec(Ref<IFundDataFileRec>& record) const;
  Status FundRecEx(Ref<IFundDataFileRec>& record, bool& found) const { return Give(0, record, found); }
};

class IIDedFile : public IGenericFile {
 public:
  explicit IIDedFile(Ref<ToIDedFile> file) : IGenericFile(file), list_(*file) {}

  // By identifier, without regard to letter case.
  template <class Interface>
  Status FindRecord(std::string_view id, Ref<Interface>& record, bool& found) const {
    return Give(list_.IndexOfId(id), record, found);
  }
  // The place in the order of identifiers, which is not the index that RecordAt takes; -1: not found.
  Status IndexOfId(std::string_view id, int& index, bool& found) const;
  template <class Interface>
  Status RecordAt(int i, Ref<Interface>& record, bool& found) const {  // in the order of the file
    return Give(i, record, found);
  }

 protected:
  bool Has(std::string_view id) const { return list_.IndexOfKey(id) >= 0; }

 private:
  const ToIDedFile& list_;
};

class IRealStkLstFile : public IIDedFile {
 public:
  IRealStkLstFile(Ref<ToIDedFile> file, std::weak_ptr<TGxSysFileMgr> manager)
      : IIDedFile(std::move(file)), manager_(std::move(manager)) {}
  Status ChecksumWord(std::uint16_t& word) const;  // of the records; kFailed: the list is empty
  Status MarkChanged() const;                      // the manager reads the list again at the next request

 private:
  const std::weak_ptr<TGxSysFileMgr> manager_;
};
using IRealStkC21File = IRealStkLstFile;

struct IDeadBroFile : IIDedFile {  // brokers all of whose branches are closed, by the first three characters
  using IIDedFile::IIDedFile;
  Status IsDeadBroker(std::string_view code, bool& dead) const { return dead = Has(code.substr(0, 3)), kDone; }
};
struct IDeadSelfBroFile : IIDedFile {  // closed dealers
  using IIDedFile::IIDedFile;
  Status IsDeadSelfBroker(std::string_view code, bool& dead) const { return dead = Has(code), kDone; }
};

// The interface that belongs to an opened file; nullptr for no file and for other kinds.
Ref<IIDedFile> WrapSysFile(Ref<ToIDedFile> file, std::weak_ptr<TGxSysFileMgr> manager);
Ref<IGenericFile> WrapDatedFile(const Ref<ToGenericFile>& file);  // an IDatedFile or an IFundDataFile
