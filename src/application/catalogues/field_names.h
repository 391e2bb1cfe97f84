#pragma once
// "NAMEOFFA.TXT": what legends and headers call the function codes. The user may edit it.
#include <string>
#include <unordered_map>

std::unordered_map<int, std::string> LoadFieldNames();  // a missing or outdated file is written anew
