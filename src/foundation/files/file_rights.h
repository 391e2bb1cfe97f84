#pragma once
#include <string_view>

namespace Files {
void MakePrivate(std::string_view path);  // an existing file of this user: from now on nobody else can read it
}
