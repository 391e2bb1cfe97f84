#pragma once
// The log files: plain text that keeps its newest lines, one line for each rare event. Nothing here raises, and any
// thread may call it. Never hand it a user name, a password or an account number.
#include <string_view>

namespace TGxDEBUG {

void LogExcept(std::string_view message);  // "EXCEPT.ERR": every caught error
void DebugLog(std::string_view message);   // "AAA.TXT"

// One line with the local time before the message. Without a file name: "RESULT.TXT". Without `append` the file
// starts anew. A file that cannot be written is tried five times, with 100 ms between; until it works again, its
// next lines are tried once.
void WriteLog(std::string_view file, std::string_view message, bool append = true, int limit = 10000);

// The lines of a text as they are. When that fails they go to the file's name with ".ERR" behind it.
void WriteToResult(std::string_view file, std::string_view text, bool append = true, int limit = 10000);

}  // namespace TGxDEBUG
