#include "hosts/ToSrvDataMgr.h"

#include <algorithm>

#include "foundation/Guard.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"
#include "foundation/values/TGxCRC.h"
#include "hosts/ToMyClientSocketShort.h"
#include "toolkit/Desktop.h"

namespace {

constexpr int kDefaultPort = 901, kTimeOutSeconds = 30;
constexpr int kBackOff = 5000, kReplyLife = 5000;
constexpr std::size_t kMostReplies = 100, kIdsOfLine = 10'000, kLongestNonFile = 15;

bool SwitchedOn() { return CloudMgr && CloudMgr->IsActive(); }

// Names come from security ids, and those from a host: they neither leave their folder nor add fields to a line.
bool IsFileName(std::string_view name) {
  return !name.empty() && name.find("..") == name.npos && name.find_first_of("\\/:|,\r\n") == name.npos;
}

}  // namespace

std::shared_ptr<ToSrvDataMgr> SrvDataMgr;
bool IsCloudActive() { return SrvDataMgr && SwitchedOn(); }

ToSrvDataMgr::ToSrvDataMgr(std::string data_folder, TArrayOfString& hosts, std::string extra, std::string vendor)
    : data_folder_(data_folder.empty() || data_folder.starts_with('.') ? TGxPATH::CurrentFolder()
                                                                       : std::move(data_folder)),
      hosts_(hosts),
      sender_{std::move(vendor), std::move(extra)} {}

bool ToSrvDataMgr::AskHosts(const std::function<bool(const HostPort&)>& ask) {
  for (const std::string& host : TArrayOfString(hosts_)) {  // the list may change during a wait
    if (const auto next = next_try_.find(host); next != next_try_.end() && next->second > Clock::Ticks()) continue;
    HostPort address = SplitHostPort(host);
    if (address.host.empty()) address.host = kDefaultHost;
    if (address.port == 0) address.port = kDefaultPort;
    if (ask(address)) {
      next_try_.erase(host);
      if (const auto at = std::ranges::find(hosts_, host); at != hosts_.end()) std::rotate(hosts_.begin(), at, at + 1);
      return true;
    }
    next_try_[host] = Clock::Ticks() + kBackOff;
  }
  for (const std::string& host : hosts_) next_try_[host] = Clock::Ticks() + kBackOff;
  return false;
}

std::string ToSrvDataMgr::GetResponseString(const std::string& line) {
  std::string reply;
  const bool answered = AskHosts([&](const HostPort& address) {
    if (!SwitchedOn()) return false;
    reply = Trim(TGxDATAREQ::DO_ReqS_string(address, kTimeOutSeconds, line).text);
    if (reply.empty()) ui::ShowMessage("連線失敗");
    return !reply.empty();
  });
  if (!answered) {
    ui::ShowMessage("讀取雲端主機資料失敗\r\n關閉雲端主機連線");
    if (CloudMgr) CloudMgr->SetActive(false);
  }
  return reply;
}

std::string ToSrvDataMgr::RequestCriteriaLines(const std::string& line) {
  request_sent_ = SwitchedOn() && !hosts_.empty();
  if (!request_sent_) return {};
  while (!replies_.empty() && (replies_.front().ticks < Clock::Ticks() - kReplyLife || replies_.size() > kMostReplies))
    replies_.pop_front();
  if (const auto known = std::ranges::find(replies_, line, &Cached::line); known != replies_.end()) return known->reply;
  std::string reply = GetResponseString(line);
  if (!reply.empty()) replies_.push_back({Clock::Ticks(), line, reply});
  return reply;
}

bool ToSrvDataMgr::GetDataFromSrvData_Criteria(const CriteriaQuestion& question, const TArrayOfString& ids,
                                               CriteriaValues& answer) {
  answer = {};
  if (ids.empty() || question.criteria.empty()) return false;
  const auto alive = shared_from_this();
  return Guard("ToSrvDataMgr.GetDataFromSrvData_Criteria", false, [&] {
    bool all = true;
    for (std::size_t first = 0; first < ids.size(); first += kIdsOfLine) {
      const auto batch = std::span(ids).subspan(first, std::min(kIdsOfLine, ids.size() - first));
      const std::string reply = RequestCriteriaLines(server_lines::CriteriaLine(sender_, question, batch));
      server_lines::AddCriteriaRows(answer, reply, question.codes);
      all = all && !reply.empty();
    }
    return all;
  });
}

std::string ToSrvDataMgr::MakeLocalPath(const File& file) const {
  if (!IsFileName(file.name) || file.folder.find("..") != file.folder.npos) return {};
  const bool absolute =
      file.folder.starts_with('\\') || file.folder.starts_with('/') || file.folder.find(':') != file.folder.npos;
  return Files::Native(Files::Combine(absolute ? file.folder : Files::Combine(data_folder_, file.folder), file.name));
}

std::string ToSrvDataMgr::FetchBinFile(const File& file) {
  std::string path = MakeLocalPath(file);
  SrvData_BinFile(file);
  return path;
}

bool ToSrvDataMgr::SrvData_BinFile(const File& file) {
  const std::string path = MakeLocalPath(file);
  if (path.empty() || hosts_.empty() || !SwitchedOn()) return false;
  const auto alive = shared_from_this();
  return Guard("ToSrvDataMgr.SrvData_BinFile:GetResponseFile:" + file.name, false, [&] {
    const std::uint16_t crc = TGxCRC::FileCRC(path);
    if (file.again == Again::NotOnceFetched && crc != 0 && fetched_.contains(path)) return true;
    const std::string line = server_lines::FileLine(sender_, {file.name, file.category}, crc);
    TGxDATAREQ::FileReply reply;
    AskHosts([&](const HostPort& address) {
      return (reply = TGxDATAREQ::DO_ReqS_file(address, kTimeOutSeconds, line)).answered;
    });
    if (!reply.file || reply.file->size() <= kLongestNonFile || !TGxU::SaveToFile(*reply.file, path)) return false;
    fetched_.insert(path);
    return true;
  });
}

TArrayOfString ToSrvDataMgr::GetBinaryFileBatch(const std::vector<File>& files) {
  TArrayOfString paths;
  std::vector<server_lines::RemoteFile> remote;
  for (const File& file : files) {
    paths.push_back(MakeLocalPath(file));
    remote.push_back({file.name, file.category});
  }
  if (files.empty() || std::ranges::count(paths, "") || !SwitchedOn()) return {};
  const auto alive = shared_from_this();
  return Guard("ToSrvDataMgr.GetBinaryFileBatch", TArrayOfString(), [&] {
    const TArrayOfString crcs = SplitDelimited(GetResponseString(server_lines::CrcLine(sender_, remote)), ',');
    if (crcs.size() != files.size()) return TArrayOfString();
    for (std::size_t i = 0; i < files.size(); ++i)
      if (ParseInt(crcs[i], -1) != TGxCRC::FileCRC(paths[i])) SrvData_BinFile(files[i]);
    return paths;
  });
}
