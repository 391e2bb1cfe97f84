#pragma once
// A number for the state of a security's history files on disk, the same from run to run until one of them is written,
// replaced, made or deleted, or can be read after all, or the program itself is another: it may compute something else
// from them. Whoever keeps what was calculated from them keeps the number with it. Any thread may call.
#include <bit>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <vector>

#include "calc_manager/stored/TolFileBuff.h"
#include "foundation/files/Files.h"

class HistoryStamps {
 public:
  // `forget` has to drop what is held of that security in memory. It is called before a number is first handed out, so
  // that nothing calculated afterwards is older than its number.
  HistoryStamps(TolFileBuff& files, std::function<void(const std::string& id)> forget,
                std::function<std::uint64_t()> program = Files::ProgramStamp)
      : buffer_(files), forget_(std::move(forget)), program_(std::move(program)) {}

  std::uint64_t Of(const std::string& id);  // looks at the disk at most once a second
  std::uint64_t OfAll();                    // likewise, with the system lists; `forget` is called with an empty id

 private:
  struct Watched {
    std::vector<FileWatch> files;
    int recoveries = 0;
  };
  TolFileBuff& buffer_;
  const std::function<void(const std::string&)> forget_;
  const std::function<std::uint64_t()> program_;
  std::mutex mutex_;  // guards watches_
  std::map<std::string, Watched> watches_;
  std::mutex all_mutex_;  // guards the two below; it is held long, while all files are looked at
  std::uint64_t of_all_ = 0;
  std::optional<std::int64_t> all_seen_at_;
};

constexpr std::uint64_t MixStamp(std::uint64_t stamp, std::uint64_t more) {
  stamp = (std::rotl(stamp, 29) ^ more) * 0x9E3779B97F4A7C15;  // turned, so that a stamp mixed with itself still counts
  return (stamp ^ stamp >> 32) + 1;
}
