#include "foundation/files/StartProgram.h"

#include "foundation/files/Files.h"

#ifdef _WIN32
#include <windows.h>
#else
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <thread>
extern char** environ;
#endif

#ifdef _WIN32

namespace {

std::wstring Wide(const std::string& text) {
  std::wstring result(text.size() + 1, L'\0');
  MultiByteToWideChar(CP_UTF8, 0, text.c_str(), -1, result.data(), static_cast<int>(result.size()));
  return result;
}

// A program takes its command line apart itself: backslashes count double before a quote, and only there.
std::string Quoted(const std::string& argument) {
  if (!argument.empty() && argument.find_first_of(" \t\"") == argument.npos) return argument;
  std::string quoted = "\"";
  std::size_t backslashes = 0;
  for (const char c : argument) {
    if (c == '"') quoted.append(backslashes + 1, '\\');
    backslashes = c == '\\' ? backslashes + 1 : 0;
    quoted += c;
  }
  return quoted.append(backslashes, '\\') + '"';
}

bool Run(const std::string& line, ProgramWindow window) {
  std::wstring command = Wide(line);
  STARTUPINFOW start{};
  start.cb = sizeof start;
  PROCESS_INFORMATION process{};
  if (!CreateProcessW(nullptr, command.data(), nullptr, nullptr, FALSE,
                      window == ProgramWindow::Hidden ? CREATE_NO_WINDOW : 0, nullptr,
                      Wide(Files::StartFolder()).c_str(), &start, &process))
    return false;
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  return true;
}

}  // namespace

bool StartProgram(std::string_view file, const TArrayOfString& arguments, ProgramWindow window) {
  const std::string path = Files::Native(file);
  std::string parameters;
  for (const std::string& argument : arguments) parameters += ' ' + Quoted(argument);
  if (Run('"' + path + '"' + parameters, window)) return true;
  constexpr DWORD kElevationRequired = 740;  // only the desktop can ask the user for an administrator's rights
  return GetLastError() == kElevationRequired &&
         reinterpret_cast<INT_PTR>(ShellExecuteW(nullptr, nullptr, Wide(path).c_str(), Wide(parameters).c_str(),
                                                 Wide(Files::StartFolder()).c_str(), SW_SHOWNORMAL)) > 32;
}

bool StartOnce(std::string_view file) {
  const std::string name = '"' + Files::Native(file) + '"';
  return Files::Exists(file) && Run("cmd.exe /c \"call " + name + " & del " + name + '"', ProgramWindow::Hidden);
}

#else

bool StartProgram(std::string_view file, const TArrayOfString& arguments, ProgramWindow) {
  const std::string path = Files::Native(file), folder = Files::StartFolder();
  std::vector<char*> words{const_cast<char*>("sh"), const_cast<char*>(path.c_str())};
  for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
  words.push_back(nullptr);

  posix_spawnattr_t manner;
  posix_spawnattr_init(&manner);
  posix_spawnattr_setflags(&manner, POSIX_SPAWN_SETSID);
  posix_spawn_file_actions_t before;
  posix_spawn_file_actions_init(&before);
  posix_spawn_file_actions_addchdir_np(&before, folder.c_str());
  for (const int standard : {0, 1, 2}) posix_spawn_file_actions_addopen(&before, standard, "/dev/null", O_RDWR, 0);
  pid_t process = 0;
  int error = posix_spawn(&process, path.c_str(), &before, &manner, words.data() + 1, environ);
  if (Bytes content; error == ENOEXEC && Files::Load(path, content) == Files::Loaded::Yes &&
                     std::ranges::find(content, 0) == content.end())  // a batch file is the shell's
    error = posix_spawn(&process, "/bin/sh", &before, &manner, words.data(), environ);
  posix_spawn_file_actions_destroy(&before);
  posix_spawnattr_destroy(&manner);
  if (error != 0) return false;
  std::thread([process] { waitpid(process, nullptr, 0); }).detach();  // else it would stay listed after its end
  return true;
}

bool StartOnce(std::string_view file) {
  const std::string path = Files::Native(file);
  return access(path.c_str(), X_OK) == 0 && StartProgram("/bin/sh", {"-c", "\"$0\"; rm -f \"$0\"", path});
}

#endif
