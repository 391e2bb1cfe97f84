#pragma once
#include <string>

// Held by the one running copy of the program under a name, for each user of the machine. The system lets it go when
// the program ends, however it ends.
class OnlyCopy {
 public:
  explicit OnlyCopy(const std::string& name);
  ~OnlyCopy();
  OnlyCopy(const OnlyCopy&) = delete;
  OnlyCopy& operator=(const OnlyCopy&) = delete;
  explicit operator bool() const { return held_; }  // false: another one runs

 private:
  bool held_ = false;
#ifdef _WIN32
  void* mutex_ = nullptr;
#else
  int socket_ = -1;
#endif
};
