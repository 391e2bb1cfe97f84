#pragma once
// The folders of the program, and the making of folders. All are given absolute and without a separator at the end.
#include <string>
#include <string_view>

namespace TGxPATH {

std::string CurrentFolder();  // in which the program was started: user data lies below it
std::string MainPath();       // common data; the current folder until the settings name another
std::string Root();           // the main path
std::string ProgramFolder();  // of the executable; the current folder until it is set
std::string TempFolder();     // "KOVATEMP" below the current folder

// Set at the start, before other threads run. "" and whatever starts with "." stand for the current folder.
void SetMainPath(std::string_view folder);
void SetProgramFolder(std::string_view folder);

void StripTrailingBackslash(std::string& path);
bool DO_CHECK_DIRECTORY(std::string_view folder, bool create);  // does it exist, then? "" does
bool CheckFileFolder(std::string_view file, bool create);       // the same for the folder part of a file's name
void ForceDirectories(std::string_view folder);                 // with its parents; a failure is logged
bool NewsFileName(std::string_view id, std::string& file);      // whether that news text is there
std::string ExtractFilePath(std::string_view file);             // with the separator behind it
std::string ExtractFileName(std::string_view file);

}  // namespace TGxPATH
