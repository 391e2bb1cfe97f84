#include "foundation/files/StartProgram.h"

#include "foundation/files/Files.h"

#ifdef _WIN32
#include <windows.h>
#else
#include <spawn.h>
#include <sys/wait.h>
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
  std::string line = '"' + Files::Native(file) + '"';
  for (const std::string& argument : arguments) line += ' ' + Quoted(argument);
  return Run(line, window);
}

bool StartOnce(std::string_view file) {
  const std::string name = '"' + Files::Native(file) + '"';
  return Run("cmd.exe /c \"call " + name + " & del " + name + '"', ProgramWindow::Hidden);
}

#else

namespace {

// The shell ends at once and hands its child to the system, so that nobody has to wait for it.
bool Run(std::string_view file, const TArrayOfString& arguments, const std::string& command) {
  const std::string path = Files::Native(file), folder = Files::StartFolder();
  const std::string script =
      "cd \"$1\" && [ -x \"$0\" ] || exit 1; shift; " + command + " </dev/null >/dev/null 2>&1 &";
  std::vector<const char*> words{"sh", "-c", script.c_str(), path.c_str(), folder.c_str()};
  for (const std::string& argument : arguments) words.push_back(argument.c_str());
  words.push_back(nullptr);
  pid_t shell = 0;
  int status = 0;
  return posix_spawn(&shell, "/bin/sh", nullptr, nullptr, const_cast<char**>(words.data()), environ) == 0 &&
         waitpid(shell, &status, 0) == shell && status == 0;
}

}  // namespace

bool StartProgram(std::string_view file, const TArrayOfString& arguments, ProgramWindow) {
  return Run(file, arguments, "\"$0\" \"$@\"");
}

bool StartOnce(std::string_view file) { return Run(file, {}, "{ \"$0\"; rm -f \"$0\"; }"); }

#endif
