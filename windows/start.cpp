// For a double-click: starts what lies in "program" beside it, on the data folder around the folder for Windows or,
// built as the other starter, on the sample market. Windows unpacks a zip into one more folder of the same name.
#include <windows.h>

#include <filesystem>
#include <string>

#include "foundation/files/Files.h"
#include "foundation/files/StartProgram.h"

namespace {

std::string OwnFolder() {  // without a separator at the end
  wchar_t name[32'768];
  const std::wstring_view file(name, GetModuleFileNameW(nullptr, name, std::size(name)));
  const auto text = std::filesystem::path(file).parent_path().u8string();
  return {text.begin(), text.end()};
}

int Refuse(const wchar_t* sentence) {
  MessageBoxW(nullptr, sentence, L"青雲帆股票期貨分析系統", MB_ICONWARNING);
  return 1;
}

}  // namespace

int main(int argc, char** argv) {
  const std::string ours = OwnFolder();
  if (ours.starts_with("\\\\"))
    return Refuse(L"這個資料夾在網路上，需要磁碟機代號。請先用「連線網路磁碟機」給它一個，再從那個磁碟機開啟。");
#ifdef SAMPLE
  Files::SetStartFolder(ours);
  const std::string program = Files::Combine(ours, "program\\kova_sample.exe");
  TArrayOfString arguments{"sample-data", "program\\kova.exe"};
#else
  const auto holds_data = [&](const char* around) {
    Files::SetStartFolder(Files::Combine(ours, around));
    return Files::Exists("CONFIG.VOR") || Files::FolderExists("STKDATA");
  };
  if (!holds_data("..") && !holds_data("..\\.."))
    return Refuse(L"請將整個資料夾放進資料商的資料夾（有 CONFIG.VOR 或 STKDATA 的那一個），再從那裡開啟。");
  const std::string program = Files::Combine(ours, "program\\kova.exe");
  TArrayOfString arguments;
#endif
  arguments.insert(arguments.end(), argv + 1, argv + argc);  // switches
  return StartProgram(program, arguments) ? 0 : Refuse(L"無法啟動，請重新解壓縮。");
}
