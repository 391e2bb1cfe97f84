#pragma once
// A value buffer: what one formula gave for one security on finished days, as records of a date-time and a single in
// date order, behind the stamp of the history that they were calculated from. It only spares work, so a file that has
// another stamp, or does not hold together, counts as empty.
#include <string>
#include <vector>

#include "foundation/time/TGxUnionDate.h"
#include "records/Record.h"

struct TrZdtVal {
  U32 Date;
  F32 Value;
};
static_assert(sizeof(TrZdtVal) == 8 && alignof(TrZdtVal) == 1);

class ToZdtValFile {
 public:
  ToZdtValFile(std::string name, std::uint64_t stamp);

  float ValueAt(PackedDateTime date) const;  // kNoValue: not held
  // Takes values in, in place of those of the same dates, and writes the file when that changed anything.
  void Store(std::vector<TrZdtVal> values);

 private:
  std::string name_;
  Bytes stamp_;
  std::vector<TrZdtVal> records_;
};
