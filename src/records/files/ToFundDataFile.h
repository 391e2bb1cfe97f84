#pragma once
// The fundamental data of one company, read only. After loading, the quarterly pre-tax earnings stand among the monthly
// ones, as the newest word on each month.
#include "records/files/ToGenericFile.h"
#include "records/layouts/fund_records.h"

class ToFundDataFile : public ToGenericFile {
 public:
  ToFundDataFile(std::string data_root, std::string_view id);
  void SetFundId(std::string_view id);  // loads the file of another company

  TrFUNDDATA* FundRecord() const { return Record<TrFUNDDATA>(0); }  // there is always one; without a file, of zeros

 private:
  std::string data_root_, id_;
};

// The file keeps the last part of the balance sheets at its end; the record does not.
Bytes FundRecordBytes(const std::string& name, Bytes file);
