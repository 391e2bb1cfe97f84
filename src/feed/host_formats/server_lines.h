#pragma once
// The request lines of the cloud hosts, without their CR, and the reading of their text replies.
#include <span>
#include <string>
#include <string_view>

#include "foundation/time/TGxUnionDate.h"

namespace server_lines {

struct Sender {
  std::string vendor, extra;
};

struct CriteriaQuestion {
  PackedDateTime date = 0;  // a small number: that many bars before the newest
  int period = 0;
  TArrayOfString codes;  // whose values are wanted, such as "[6]"; "[KEEP0]" is sent and has none
  std::string criteria;
};
std::string CriteriaLine(const Sender& sender, const CriteriaQuestion& question, std::span<const std::string> ids);

struct CriteriaValues {
  TArrayOfString ids;      // those that meet the criteria
  TArraysOfSingle values;  // a row for each
};
void AddCriteriaRows(CriteriaValues& to, std::string_view reply, const TArrayOfString& codes);

struct RemoteFile {
  std::string name, category;
};
std::string FileLine(const Sender& sender, const RemoteFile& file, std::uint16_t local_crc);
std::string CrcLine(const Sender& sender, std::span<const RemoteFile> files);  // answered by a "," list of CRCs

}  // namespace server_lines
