#pragma once
// The folder that is being written, and who writes what into it. Nothing is flushed or saved under another name first:
// all of it can be made again.
#include <set>
#include <span>
#include <string>
#include <string_view>

#include "sample/market/Market.h"

namespace sample {

class Output {  // names are relative, with "/"
 public:
  explicit Output(std::string folder) : folder_(std::move(folder)) {}

  void Claim();             // marks a missing or empty folder as the sample market's, then RequireOwn
  void RequireOwn() const;  // throws unless it has that mark

  void File(const std::string& name, std::span<const std::uint8_t> bytes, const TArrayOfWord& header = {});
  void Text(const std::string& name, std::string_view text);  // as Big5, lines ended by CR LF
  bool Has(const std::string& name) const;
  void Remove(const std::string& name);  // a file, or a folder with all in it
  std::string Path(const std::string& name) const { return folder_ + "/" + name; }

  // "FAMILY/23/2330" and the extension; no records, no file.
  template <class T>
  void Dated(std::string_view family, const Security& security, std::string_view extension,
             const std::vector<T>& records) {
    const auto count = static_cast<std::uint16_t>(records.size());
    if (count) File(NameOf(family, security, extension), BytesOfAll(records), {count, 0});
  }
  static std::string NameOf(std::string_view family, const Security& security, std::string_view extension);

 private:
  std::string folder_;
  std::set<std::string> made_;  // folders
};

void WriteLists(Output& out, const Market& market);
void WriteBars(Output& out, const Market& market);
void WriteChips(Output& out, const Market& market);
void WriteCompanies(Output& out, const Market& market);
void WriteDocuments(Output& out, const Market& market);
void WriteCriteria(Output& out);
void WriteUserLists(Output& out, const Market& market);
void WriteUserCriteria(Output& out);

}  // namespace sample
