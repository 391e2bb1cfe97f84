#pragma once
// Files that were read and found damaged. The program goes on with what it understood of them; it never writes over
// the rest without keeping a copy, and it says so once. Any thread may call.
#include <cstdint>
#include <span>
#include <string_view>

#include "foundation/Series.h"

class StringList;

namespace damaged_files {

void Report(std::string_view file);  // a line in "EXCEPT.ERR", and a name for TakeNames
// A text with bytes that nobody types is reported. One that ends inside a line may have been cut, or edited by hand: it
// is kept, and logged if it is one of the user's, which this program wrote.
void CheckText(std::string_view file, std::span<const std::uint8_t> bytes);

void CheckList(std::string_view file, const StringList& lines);  // reports a file that exists and lists nothing

TArrayOfString TakeNames();  // those that the user has not been told of
void Forget();               // at the end of a run

}  // namespace damaged_files
