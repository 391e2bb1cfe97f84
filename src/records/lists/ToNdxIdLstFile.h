#pragma once
// The indices, sectors and special groups that the program knows. The user may edit their text file; one that is
// missing or older than the program is replaced by the built-in text.
#include <bitset>

#include "records/files/ToIDedFile.h"
#include "records/layouts/list_records.h"

class ToNdxIdLstFile : public ToIDedFile {
 public:
  explicit ToNdxIdLstFile(std::string name) : ToIDedFile(file_type::kIndices, std::move(name)) {}
  explicit ToNdxIdLstFile(Bytes records) : ToIDedFile(file_type::kIndices, std::move(records)) {}

  std::string DisplayNameAt(int i) const;                      // "(01)水泥工業", or the name alone
  std::string DisplayNameOf(std::string_view shortcut) const;  // of the first record with that shortcut
  bool GetRecordIfMarket(int i, const std::bitset<256>& markets, TrNdxIdLst*& record) const;  // no markets: any
};
