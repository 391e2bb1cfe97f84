#pragma once
// Questions to the cloud hosts: who meets a criterion, and files that may have changed. Nothing is asked unless
// CloudMgr is active. Requests wait in place and pump (the caller is ui::Busy); the manager outlives those that are
// running.
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <set>

#include "feed/host_formats/server_lines.h"
#include "hosts/ToCloudMgr.h"
#include "hosts/socket_helpers.h"

class ToSrvDataMgr : public std::enable_shared_from_this<ToSrvDataMgr> {  // made by std::make_shared
 public:
  static constexpr char kDefaultHost[] = "cloud.kova.invalid";
  using CriteriaQuestion = server_lines::CriteriaQuestion;
  using CriteriaValues = server_lines::CriteriaValues;

  // `hosts` are "host:port" texts and stay the caller's; the one that answers moves to their front.
  ToSrvDataMgr(std::string data_folder, TArrayOfString& hosts, std::string extra = {}, std::string vendor = "TOLVAN");

  // True when all was answered; what came is in `answer` either way. The user is told of hosts that fail, and when all
  // do the cloud is switched off. The same question within five seconds is not sent again.
  bool GetDataFromSrvData_Criteria(const CriteriaQuestion& question, const TArrayOfString& ids, CriteriaValues& answer);
  bool SrvRequestSent() const { return request_sent_; }  // the last criteria went to the hosts

  enum class Again { Always, NotOnceFetched };
  struct File {
    std::string folder, name, category;  // a relative folder lies below the data folder
    Again again = Again::Always;
  };
  std::string FetchBinFile(const File& file);  // its local path, fetched or not; "" for a name that is no file's
  bool SrvData_BinFile(const File& file);      // true: the local file is the host's
  TArrayOfString GetBinaryFileBatch(const std::vector<File>& files);  // those whose CRC differs; the local paths

 private:
  std::string MakeLocalPath(const File& file) const;
  bool AskHosts(const std::function<bool(const HostPort&)>& ask);
  std::string GetResponseString(const std::string& line);
  std::string RequestCriteriaLines(const std::string& line);

  struct Cached {
    std::int64_t ticks;
    std::string line, reply;
  };
  std::string data_folder_;
  TArrayOfString& hosts_;
  server_lines::Sender sender_;
  std::deque<Cached> replies_;                    // oldest first
  std::map<std::string, std::int64_t> next_try_;  // ticks, by host
  std::set<std::string> fetched_;
  bool request_sent_ = false;
};

// The main window makes and frees it; null while the cloud is not used. Graphical thread only.
extern std::shared_ptr<ToSrvDataMgr> SrvDataMgr;
bool IsCloudActive();  // both exist, and the switch is on
