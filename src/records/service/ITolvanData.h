#pragma once
// Maintenance of the stored data, from IFiles::CreateTolvanData. Called as IFiles is. Where a message is given, it is
// for the user, and code 0 stands for success.
#include "records/layouts/record_interfaces.h"

struct IModifyData {  // kinds: 0 day, 1 week, 2 month bars; the key is the id of the security, "|" and the user
  static constexpr std::string_view kIdentifier = "{97E1756D-77C8-476F-BF1D-C0C2436F4477}";
  virtual ~IModifyData() = default;
  virtual Status ModifyRecords(int kind, std::string_view key, const Bytes& record, bool& ok) = 0;
  virtual Status GetRecords(int kind, std::string_view key, int date, bool& ok) = 0;  // deletes the record of that date
  virtual Status ModifyRecordsV(int kind, std::string_view key, const Bytes& record, bool& ok) {
    return ModifyRecords(kind, key, record, ok);
  }
};

// Which securities are listed. The names do not say what the methods do.
struct IOnOffMarket {
  static constexpr std::string_view kIdentifier = "{D08C8671-E484-4B3B-9BF1-ACFBB41CC7CC}";
  virtual ~IOnOffMarket() = default;
  // Removes the corporate bonds.
  virtual Status ApplyListingList(int& code, std::string& message, bool& ok) = 0;
  // Back to the default list.
  virtual Status RestoreSecuList(int& code, std::string& message, bool& ok) = 0;
  // Removes the security.
  virtual Status AddSecuList(std::string_view id, int& code, std::string& message, bool& ok) = 0;
  // Adds it.
  virtual Status AddOneSecu(std::string_view id, std::string_view name, int& code, std::string& message, bool& ok) = 0;
  // Removes the warrants.
  virtual Status ApplyDelistingList(int& code, std::string& message, bool& ok) = 0;
};

struct IRecheckData {  // each checks and repairs all files of one family
  static constexpr std::string_view kIdentifier = "{DC71F157-810C-4E29-9457-AE9255FDC51E}";
  virtual ~IRecheckData() = default;
  virtual Status RecheckNone(int& code, std::string& message, bool& ok) {
    return code = 0, message = "完成", ok = true, kDone;
  }
#define RECHECK(family) virtual Status Recheck##family(int& code, std::string& message, bool& ok) = 0;
  RECHECK(BRKDATA)
  RECHECK(BRKSAV)
  RECHECK(DSLFDATA)
  RECHECK(FORDATA)
  RECHECK(MARDATA)
  RECHECK(OFFDATA)
  RECHECK(PQLDATA)
  RECHECK(REALDATA_M05)
  RECHECK(REALDATA_M01)
  RECHECK(SAVDATA)
  RECHECK(SELFDATA)
  RECHECK(STKDATA)
  RECHECK(STKDATA_MON)
  RECHECK(STKDATA_WEK)
  RECHECK(BRKSAV_TRI)
  RECHECK(TRUDATA)
#undef RECHECK
};

struct ISaveDay {  // how many records the files of a family keep
  static constexpr std::string_view kIdentifier = "{6AC6D76F-6AB8-4FE6-9400-E65D9A5EBC7A}";
  virtual ~ISaveDay() = default;
  virtual Status GetBRKDAY(int& count) = 0;
  virtual Status GetMARDAY(int& count) = 0;
  virtual Status GetPQLDAY(int& count) = 0;
  virtual Status GetREALDAY(int& count) = 0;
  virtual Status GetSTKDAY(int& count) = 0;
  virtual Status GetWEEKDAY(int& count) = 0;
  virtual Status SetBRKDAY(int count) = 0;
  virtual Status SetMARDAY(int count) = 0;
  virtual Status SetPQLDAY(int count) = 0;
  virtual Status SetREALDAY(int count) = 0;
  virtual Status SetSTKDAY(int count) = 0;
  virtual Status SetWEEKDAY(int count) = 0;
};

struct ITolvanData {  // each call makes a new object
  static constexpr std::string_view kIdentifier = "{AADBA59E-D9F4-4BE0-ABDA-4A6FE3D3DABB}";
  virtual ~ITolvanData() = default;
  virtual Status GetModifyData(Ref<IModifyData>& data) = 0;
  virtual Status GetOnOffMarket(Ref<IOnOffMarket>& data) = 0;
  virtual Status GetRecheckData(Ref<IRecheckData>& data) = 0;
  virtual Status GetSaveDay(Ref<ISaveDay>& data) = 0;
  virtual Status StopUpkeep() = 0;  // a recheck or a cut that runs on another thread fails after the file in hand
};
