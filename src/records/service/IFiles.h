#pragma once
// The data-file service: the one way from the screens to stored and live data.
//
// A method answers kDone, or another status when it failed; what it gives has then no meaning. Its results are its last
// arguments; `ok` tells whether there were any. Texts are UTF-8, and bulk data are bytes: whole records or files, or
// the values of a series one after another (TGxVAR). Empty means no data. Methods with a body here have nothing to
// give.
#include "records/files/file_interfaces.h"

struct IKovadata;
struct ITolvanData;

struct IFiles {
  static constexpr std::string_view kIdentifier = "{28A42E82-521D-41B4-BF70-89CA0C395FCC}";
  virtual ~IFiles() = default;

  virtual bool GetSecuKindInfo(std::string_view id, int& kind, int& second) = 0;  // false: both are -1
  virtual Status GetImageFileData(int picture, Bytes& file, bool& ok) = 0;
  virtual Status GET_INFORMATION(int code, std::string_view id, std::string& text) = 0;
  virtual Status GET_LAST_DATADAY(int type, int period, std::string_view id, TrDateW& date) = 0;
  virtual Status GET_VOR_DATAFILE(int type, int period, std::string_view id, Ref<IGenericFile>& file, bool& ok) = 0;
  virtual Status OpenSysFile(int type, Ref<IIDedFile>& file, bool& ok) = 0;
  virtual Status GetAnnouncement(std::string_view key, int& count, std::string& text, bool& ok) = 0;
  virtual Status GetRawDataArray(int, std::string_view, int, int, Bytes& data, int& count, bool& ok) {
    return data.clear(), count = 0, None(ok);
  }
  virtual Status SysFileOperation(int type, Bytes& file, bool& ok) = 0;  // the bytes of a system list
  virtual Status GetHelpFileData(std::string_view name, Bytes& file, bool& ok) = 0;
  virtual Status GetFuncDocPath(int function, std::string& path, bool& ok) = 0;
  virtual Status GetSysFile25Count(int& count) = 0;  // -1: no such list
  virtual Status GetSysFile24Count(int& count) = 0;
  virtual Status GetExecutePath(std::string& folder) = 0;  // with a separator at the end, as the next
  virtual Status GetImagePath(std::string& folder) = 0;
  virtual Status GetPrevTradeDate(std::string_view unused, TrDateW& date) = 0;
  virtual Status GetVorDataFileName(int type, int period, std::string_view id, std::string& path) = 0;
  virtual Status CreateTolvanData(Ref<ITolvanData>& data) = 0;
  virtual Status CreateTolvanData2(Ref<ITolvanData>& data, bool& ok) = 0;
  virtual Status GetMSCIList(std::string& text, bool& ok) = 0;
  virtual Status GetNoWarrant(bool& no_warrant) = 0;
  virtual Status GetStkGroupText(std::string_view group, std::string& text) = 0;
  virtual Status GetTextListPath(std::string_view name, std::string& path, int& count, bool& ok) = 0;
  virtual Status GetConfigID(std::string& id) = 0;
  virtual Status GetConfigNO(std::string& no) = 0;
  virtual Status GetKovadata(Ref<IKovadata>& data) = 0;
  virtual Status Reserved26(int, bool& ok) { return None(ok); }
  virtual Status INIT_MAINPATH_2(std::string_view options, std::uint8_t real_time, bool& ok) = 0;
  virtual Status GetSubsWarnResult(std::string_view lines, std::string& text, bool& ok) = 0;
  virtual Status RAZO_GetArrayOfData(int field, const Bytes& parameters, std::string_view id, int range1, int range2,
                                     int range3, int range4, Bytes& series, bool& ok) = 0;
  virtual Status GetRawDataQuery(std::string_view, std::string& text, Bytes& integers, bool& ok) {
    return text.clear(), integers.clear(), None(ok);
  }
  virtual Status RAZO_OP(int operation, const Bytes& arguments, Bytes& result, bool& ok) = 0;
  virtual Status SubscribeWarnCri(std::string_view commands, std::string& reply, bool& ok) = 0;
  virtual Status Reserved33() { return kDone; }
  virtual Status Reserved34() { return kDone; }
  virtual Status ReloadRawData(const Bytes& flags, const Bytes&, const Bytes&, bool& ok) = 0;
  virtual Status SetNoWarrant(bool no_warrant) = 0;
  virtual Status FlushSysFiles() = 0;
  virtual Status DoAppCallback(const Bytes&) { return kDone; }
  virtual Status DisableTimerThread() = 0;
  virtual Status ShutDown() = 0;

 protected:
  static Status None(bool& ok) { return ok = false, kDone; }
};
