#pragma once
// The cached result of a screen: the header belongs to the screen, each security has one record. Sorts by any column.
#include "records/files/ToIDedFile.h"
#include "records/layouts/result_records.h"

class ToKOVA_File : public ToIDedFile {
 public:
  explicit ToKOVA_File(std::string name);
  explicit ToKOVA_File(Bytes content);
};

bool AllocKOVAFileRec(TarKovaFile& records, int n);  // n zeroed records; true when there are any
