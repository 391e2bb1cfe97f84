#include "foundation/files/TGxDEBUG.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>

#include "foundation/files/Files.h"
#include "foundation/text/StringList.h"
#include "foundation/text/Text.h"
#include "foundation/time/Clock.h"

namespace {

struct Log {
  std::int64_t size = -1;  // when we wrote it last; another one means that someone else did
  std::ptrdiff_t lines = 0;
  bool failing = false;
};
std::mutex mutex;                                                    // guards the logs and all writing to their files
std::map<std::string, Log>& logs = *new std::map<std::string, Log>;  // not freed: logging works until the very end

std::string PathOf(std::string_view file) { return Files::Native(file.empty() ? "RESULT.TXT" : file); }

// Most writes only append. A log is cut to its limit when it is longer by a tenth, since that costs a whole rewrite.
bool Write(const std::string& path, Log& log, Bytes added, bool append, int limit) {
  const auto count = [](const Bytes& bytes) { return std::ranges::count(bytes, '\n'); };
  Bytes text;
  const bool known = append && log.size >= 0 && log.size == Files::Size(path);
  if (append && !known) {
    if (Files::Load(path, text) == Files::Loaded::Unreadable) return false;
    log.lines = count(text);
    if (!text.empty() && text.back() != '\n') added.insert(added.begin(), {'\r', '\n'});  // an interrupted write
  }
  const std::ptrdiff_t most = std::max(1, limit);
  std::ptrdiff_t lines = (append ? log.lines : 0) + count(added);
  bool written = false;
  if (append && lines - most < std::max<std::ptrdiff_t>(1, most / 10)) {
    written = Files::Append(path, added);
  } else {
    if (known && Files::Load(path, text) == Files::Loaded::Unreadable) return false;
    text.insert(text.end(), added.begin(), added.end());
    auto start = text.begin();
    for (lines = count(text); lines > most; --lines) start = std::find(start, text.end(), '\n') + 1;
    written = Files::Rewrite(path, {start, text.end()});
  }
  log.size = written ? Files::Size(path) : -1;
  log.lines = lines;
  return written;
}

}  // namespace

void TGxDEBUG::LogExcept(std::string_view message) { WriteLog("EXCEPT.ERR", message); }
void TGxDEBUG::DebugLog(std::string_view message) { WriteLog("D:\\AAA.TXT", message); }

void TGxDEBUG::WriteLog(std::string_view file, std::string_view message, bool append, int limit) {
  const std::string path = PathOf(file);
  if (!Files::MakeFolder(Files::FolderOf(path))) return;
  const std::string line = Clock::Format(Clock::Now(), "YYYY/MM/DD hh:nn:ss ") + std::string(message);
  std::string tried = line;
  for (int attempt = 1;; ++attempt) {
    {
      const std::lock_guard lock(mutex);
      Log& log = logs[path];
      const bool written = Write(path, log, ToBig5(tried + "\r\n"), append, limit);
      const bool once = std::exchange(log.failing, !written && (log.failing || attempt == 5));
      if (written || once) return;
      Files::Rewrite("EXCEPTERR.ERR", ToBig5(attempt == 1 ? "\r\n" : tried + "\r\n"));
    }
    if (attempt == 5) return;
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    tried = Trim(line) + Format(" try=%d", attempt);
  }
}

void TGxDEBUG::WriteToResult(std::string_view file, std::string_view text, bool append, int limit) {
  const std::string path = PathOf(file);
  if (!Files::MakeFolder(Files::FolderOf(path))) return;
  StringList lines;
  lines.SetText(text);
  const Bytes added = ToBig5(lines.Text());
  const std::lock_guard lock(mutex);
  if (!Write(path, logs[path], added, append, limit)) Write(path + ".ERR", logs[path + ".ERR"], added, append, limit);
}
