#pragma once
// A file that is there and that nobody can read, not even root, while this lives.
#include <filesystem>
#ifdef _WIN32
#include <fcntl.h>
#include <io.h>
#include <share.h>
#include <sys/stat.h>
#endif

class UnreadableFile {
 public:
  explicit UnreadableFile(std::filesystem::path path) : path_(std::move(path)) {
#ifdef _WIN32  // somebody has it open for himself
    _wsopen_s(&handle_, path_.c_str(), _O_CREAT | _O_WRONLY, _SH_DENYRW, _S_IREAD | _S_IWRITE);
#else
    std::filesystem::create_symlink("/proc/self/mem", path_);
#endif
  }
  ~UnreadableFile() {
#ifdef _WIN32
    _close(handle_);
#endif
    std::filesystem::remove(path_);
  }
  UnreadableFile(const UnreadableFile&) = delete;
  UnreadableFile& operator=(const UnreadableFile&) = delete;

 private:
  std::filesystem::path path_;
#ifdef _WIN32
  int handle_ = -1;
#endif
};
