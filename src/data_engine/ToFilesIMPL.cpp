// The front of the data service for lists, documents and numbered operations.
#include "data_engine/CreateFiles.h"
#include "data_engine/DataService.h"
#include "data_engine/Served.h"
#include "data_engine/ToKovadata.h"
#include "data_engine/documents.h"
#include "data_engine/maintenance/ToTolvanData.h"
#include "data_engine/numbered_operations.h"
#include "data_engine/service_settings.h"
#include "data_engine/subscriptions/ToSubsMgr.h"
#include "feed/ToKernel.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/TGxVAR.h"
#include "records/files/file_types.h"
#include "records/lists/TGxSysFileMgr.h"
#include "security_calc/CalcRequest.h"
#include "security_calc/ToSecuRawData.h"

namespace {

std::string WithSeparator(std::string_view folder) { return Files::FolderOf(Files::Combine(folder, "*")); }

// "#1" and "#2": the announcements of the exchange and of the market over the counter; "#3" and "#4": their notices.
std::optional<std::string> AnnouncementTitles(ToKernel* kernel, std::string_view key) {
  constexpr int kFirstNotice = 9000;
  if (key.size() != 2 || key[0] != '#' || key[1] < '1' || key[1] > '4') return {};
  std::string titles;
  if (!kernel) return titles;
  for (const Headline& headline : kernel->GetAnnouncements(key[1] == '1' || key[1] == '3' ? Board::TSE : Board::OTC))
    if ((headline.Number >= kFirstNotice) == (key[1] >= '3')) titles += headline.Text + "\r\n";
  return titles;
}

class ToFilesIMPL : public IFiles {
 public:
  bool GetSecuKindInfo(std::string_view id, int& kind, int& second) override {
    constexpr int kListedIndex = 100, kNotQuoted = 100;
    kind = second = -1;
    Guard("ToFilesIMPL.GetSecuKindInfo", [&] {
      const auto index = lists().Index(id);
      if (const int board = index ? index->Market % kNotQuoted - 1 : -1; board == 0 || board == 1)
        kind = kListedIndex + board, second = board;
      else if (const auto security = lists().Security(id))
        kind = security->Kind(), second = security->Market();
    });
    return kind >= 0;
  }

  // ---- Start and end

  Status INIT_MAINPATH_2(std::string_view options, std::uint8_t real_time, bool& ok) override {
    return Served("ToFilesIMPL.INIT_MAINPATH_2", ok)([&] {
      service_->Start(ParseStartOptions(options), real_time != 0);
      ok = true;
    });
  }
  Status DisableTimerThread() override { return service_->Warnings().Pending().StopWorker(), kDone; }
  Status ShutDown() override {
    return Served("ToFilesIMPL.ShutDown")([&] { service_->ShutDown(); });
  }
  Status FlushSysFiles() override { return kDone; }  // every writer saves at once

  // ---- The other interfaces

  Status GetKovadata(Ref<IKovadata>& data) override { return data = kovadata_, kDone; }
  Status CreateTolvanData(Ref<ITolvanData>& data) override {
    return data = std::make_shared<ToTolvanData>(Ref<Maintenance>(service_, &service_->Upkeep())), kDone;
  }
  Status CreateTolvanData2(Ref<ITolvanData>& data, bool& ok) override { return ok = true, CreateTolvanData(data); }

  Status RAZO_OP(int operation, const Bytes& arguments, Bytes& result, bool& ok) override {
    std::optional<Bytes> answer;  // the caller may pass one array for both
    const Status status = Served(Format("ToFilesIMPL.RAZO_OP: %d", operation))(
        [&] { answer = RunOperation(*service_, operation, arguments); });
    ok = answer.has_value();
    result = std::move(answer).value_or(Bytes());
    return status;
  }

  // ---- Settings and folders

  Status GetNoWarrant(bool& no_warrant) override {
    return Served("ToFilesIMPL.GetNoWarrant", no_warrant)([&] { no_warrant = ReadNoWarrant(); });
  }
  Status SetNoWarrant(bool no_warrant) override {
    const auto write = [&] { return WriteSetting(kNoWarrantKey, no_warrant ? "YES" : "NO"); };
    return Guard("ToFilesIMPL.SetNoWarrant", false, write) ? kDone : kFailed;
  }
  Status GetConfigID(std::string& id) override {
    return Served("ToFilesIMPL.GetConfigID", id)([&] { id = ReadSetting("ID"); });
  }
  Status GetConfigNO(std::string& no) override {
    return Served("ToFilesIMPL.GetConfigNO", no)([&] { no = ReadSetting("NO"); });
  }
  Status GetExecutePath(std::string& folder) override {
    return folder = WithSeparator(TGxPATH::ProgramFolder()), kDone;
  }
  Status GetImagePath(std::string& folder) override { return folder = WithSeparator(documents::ImageFolder()), kDone; }

  // ---- System lists

  Status OpenSysFile(int type, Ref<IIDedFile>& file, bool& ok) override {
    return Served("ToFilesIMPL.OpenSysFile", file, ok)([&] {
      file = WrapSysFile(lists().List(type), lists().Manager());
      ok = file != nullptr;
    });
  }
  Status SysFileOperation(int type, Bytes& file, bool& ok) override {
    return ServedIfAny("ToFilesIMPL.SysFileOperation", file, ok, [&] {
      const auto list = lists().List(type);
      return list ? list->ToVariant() : Bytes();
    });
  }
  Status GetSysFile25Count(int& count) override { return count = CountOf(file_type::kSecurities), kDone; }
  Status GetSysFile24Count(int& count) override { return count = CountOf(file_type::kFeedSecurities), kDone; }
  Status GetMSCIList(std::string& text, bool& ok) override {
    return ServedIfAny("ToFilesIMPL.GetMSCIList", text, ok,
                       [] { return FromBig5(documents::Content(FileNameOfType(file_type::kIndexMembers))); });
  }
  Status GetStkGroupText(std::string_view group, std::string& text) override {
    return Served("ToFilesIMPL.GetStkGroupText", text)([&] { text = service_->GetStkGroupText(group); });
  }

  // ---- Documents and pictures

  Status GetImageFileData(int picture, Bytes& file, bool& ok) override {
    return ServedIfAny("ToFilesIMPL.GetImageFileData", file, ok, [&] { return documents::Picture(picture); });
  }
  Status GetHelpFileData(std::string_view name, Bytes& file, bool& ok) override {
    return ServedIfAny("ToFilesIMPL.GetHelpFileData", file, ok, [&] { return documents::HelpFile(name); });
  }
  Status GetFuncDocPath(int function, std::string& path, bool& ok) override {
    return ServedIfAny("ToFilesIMPL.GetFuncDocPath", path, ok, [&] { return documents::SystemTextPath(function); });
  }
  Status GetTextListPath(std::string_view name, std::string& path, int& count, bool& ok) override {
    return Served("ToFilesIMPL.GetTextListPath", path, count, ok)([&] {
      path = documents::TextListPath(name);
      count = static_cast<int>(SplitLines(FromBig5(documents::Content(path))).size());
      ok = !path.empty();
    });
  }
  Status GetAnnouncement(std::string_view key, int& kind, std::string& text, bool& ok) override {
    constexpr int kMenu = -1;
    return Served("ToFilesIMPL.GetAnnouncement", kind, text, ok)([&] {
      const auto titles = AnnouncementTitles(service_->Kernel(), key);
      text = titles ? *titles : FromBig5(documents::Content(documents::TextListPath(key)));
      ok = !text.empty();
      if (ok && !titles && documents::IsMenu(key, text)) kind = kMenu;
    });
  }
  Status GET_INFORMATION(int code, std::string_view id, std::string& text) override {
    return Served("ToFilesIMPL.GET_INFORMATION", text)([&] {
      if (code == code::kNews) text = documents::CompanyNews(id);
      if (code != code::kDescription) return;
      FileWatch watch(history::FileName(history::kCompany, id));
      if (const auto company = files().ReadCompany(id, watch)) text = documents::CompanyDescription(*company);
    });
  }

  // ---- History files

  Status GetVorDataFileName(int type, int period, std::string_view id, std::string& path) override {
    return Served("ToFilesIMPL._GetVorDataFileName", path)([&] { path = history::FileName({type, period}, id); });
  }
  Status GET_VOR_DATAFILE(int type, int period, std::string_view id, Ref<IGenericFile>& file, bool& ok) override {
    return Served("ToFilesIMPL.GET_VOR_DATAFILE", file, ok)([&] {
      if (type != history::kCompany.type)  // the interface only reads
        file = WrapDatedFile(std::const_pointer_cast<ToDatedFile>(files().Get({type, period}, id)));
      else if (history::IsPlainName(id))
        file = WrapDatedFile(TGxSysFileMgr::OpenDatedFile(type, std::string(id)));
      ok = file != nullptr;
    });
  }
  Status GET_LAST_DATADAY(int type, int period, std::string_view id, TrDateW& date) override {
    return Served("ToFilesIMPL.GET_LAST_DATADAY", date)([&] {
      if (type == history::kDayBars.type || type == history::kEachDealer.type || type == history::kCustody.type)
        date = service_->LastDataDay({type, period}, id);
    });
  }
  Status GetPrevTradeDate(std::string_view, TrDateW& date) override {
    return Served("ToFilesIMPL.GetPrevTradeDate", date)([&] { date = service_->GetPrevTradeDate(); });
  }

  // ---- Raw data and subscriptions

  Status ReloadRawData(const Bytes& flags, const Bytes&, const Bytes&, bool& ok) override {
    return Served("ToFilesIMPL.ReloadRawData", ok)([&] {
      service_->ReloadRawData(FromBig5(flags));
      ok = true;
    });
  }
  Status RAZO_GetArrayOfData(int field, const Bytes& parameters, std::string_view id, int period, int start, int end,
                             int bars_before, Bytes& series, bool& ok) override {
    return ServedIfAny("ToFilesIMPL.DoGetArrayOfData", series, ok, [&] {
      const bool clearing = service_->Kernel() && service_->Kernel()->DuringClearMarket();
      const auto security = service_->RawData() && !clearing ? service_->RawData()->FindSecuData(id) : nullptr;
      if (!security) return Bytes();
      const TArrayOfSingle values =
          security->CalcValue({field, period, std::string(parameters.begin(), parameters.end()),
                               static_cast<PackedDateTime>(start), static_cast<PackedDateTime>(end), bars_before});
      security->ClearLiveBars();
      return TGxVAR::SinglesToVariant(values);
    });
  }

  // ---- Subscriptions

  Status GetSubsWarnResult(std::string_view lines, std::string& text, bool& ok) override {
    ToSubsMgr* subscriptions = service_->Subscriptions();
    return ServedIfAny("ToFilesIMPL.GetSubsWarnResult", text, ok,
                       [&] { return subscriptions ? subscriptions->InitK1000(lines) : ""; });
  }
  Status SubscribeWarnCri(std::string_view commands, std::string& reply, bool& ok) override {
    ToSubsMgr* subscriptions = service_->Subscriptions();
    return ServedIfAny("ToFilesIMPL.SubscribeWarnCri", reply, ok,
                       [&] { return subscriptions ? subscriptions->SubscribeK1000(commands) : ""; });
  }

 private:
  SystemLists& lists() { return service_->Sources().lists; }
  TolFileBuff& files() { return service_->Sources().files; }
  int CountOf(int type) {
    const auto list = lists().List(type);
    return list && list->Header() ? list->Count() : -1;
  }

  const Ref<DataService> service_ = std::make_shared<DataService>();
  const Ref<IKovadata> kovadata_ = CreateKovadata(service_);
};

}  // namespace

Ref<IFiles> CreateFiles() { return std::make_shared<ToFilesIMPL>(); }
