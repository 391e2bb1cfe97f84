#pragma once
// Opens the system lists and keeps them open, and derives the combined list of real-time securities. Every operation
// may be called from any thread. A list that was handed out stays whole when it is reloaded; whoever wants to sort one
// takes a copy of his own.
#include <functional>
#include <memory>
#include <mutex>
#include <optional>

#include "foundation/text/StringList.h"
#include "records/files/ToDatedFile.h"
#include "records/files/ToIDedFile.h"
#include "records/files/file_types.h"

class TGxSysFileMgr {
 public:
  // Hears the check word of the real-time list whenever that is asked for or read (the feed compares it with its
  // host's).
  using CheckWordChanged = std::function<void(std::uint16_t check_word)>;
  explicit TGxSysFileMgr(CheckWordChanged changed = {}) : changed_(std::move(changed)) {}

  std::shared_ptr<ToIDedFile> GetSysFile(int type);     // nullptr: no such list, or no usable real-time list
  Bytes GetSysFileBytes(int type);                      // header and records; empty: none
  std::unique_ptr<ToIDedFile> CreateSysFile(int type);  // a copy for the caller alone
  void MarkChanged(int type);                           // read again at the next request
  void ReleaseRealStk() { MarkChanged(file_type::kFeedSecurities); }

  void RecreateRealStkC21File_E26();

  StringList LoadOffStockList();                       // the securities taken off the market
  bool FreeOffStockList(StringList& list, bool save);  // true: it was saved
  StringList GetNdxIdListFromNdxIdLst();               // codes of more than four characters

  // A file of the history of a security: nullptr when it is missing or no such type. The fund file (112) is named by
  // its company and always there.
  static std::shared_ptr<ToGenericFile> OpenDatedFile(int type, const std::string& name, int record_size = 0);

 private:
  // With the lock held; the check word is that of a real-time list that was read on the way.
  std::shared_ptr<ToIDedFile> Cached(int type, std::optional<std::uint16_t>& check_word);
  std::optional<std::uint16_t> Combine();
  StringList IndexCodes();
  void Report(std::optional<std::uint16_t> check_word);

  std::mutex mutex_;  // guards all below
  std::shared_ptr<ToIDedFile> files_[50];
  Bytes combined_;  // the real-time list and the named securities that it lacks; exists in memory only
  CheckWordChanged changed_;
};
