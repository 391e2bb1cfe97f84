// For a double-click: starts what lies in "program" beside it, on the data folder around the folder for Windows or,
// built as the other starter, on the sample market.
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
#ifdef SAMPLE
  Files::SetStartFolder(ours);
  const std::string program = Files::Combine(ours, "program\\kova_sample.exe");
  TArrayOfString arguments{"sample-data", "program\\kova.exe"};
#else
  Files::SetStartFolder(Files::Combine(ours, ".."));
  if (!Files::Exists("CONFIG.VOR") && !Files::FolderExists("STKDATA"))
    return Refuse(L"請將整個資料夾放進資料商的資料夾（有 CONFIG.VOR 或 STKDATA 的那一個），再從那裡開啟。");
  const std::string program = Files::Combine(ours, "program\\kova.exe");
  TArrayOfString arguments;
#endif
  arguments.insert(arguments.end(), argv + 1, argv + argc);  // switches
  return StartProgram(program, arguments) ? 0 : Refuse(L"無法啟動，請重新解壓縮。");
}
