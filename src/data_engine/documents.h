#pragma once
// The texts and pictures below the data root. A name that would lead out of its folder names nothing.
#include <optional>
#include <string>
#include <string_view>

#include "feed/FeedOwner.h"

struct TrFUNDDATA;

namespace documents {

Bytes Content(std::string_view path);  // empty: there is no such file. Throws when it cannot be read.

std::string ImageFolder();
Bytes Picture(int number);
Bytes HelpFile(std::string_view name);
std::string SystemTextPath(int code);  // "": no such code

// A bare name is looked for in KOVADOC, the data root and HELP; a whole path must lie in one of these. "": not there.
std::string GetDocFilePath(std::string_view name);

std::string TextListPath(std::string_view key);  // "": not there
// A menu has a caption of 40 columns and then the key of another text in each line.
bool IsMenu(std::string_view key, std::string_view text);

std::string CompanyDescription(const TrFUNDDATA& company);  // its products, and what its newest meeting decides
std::string CompanyNews(std::string_view id);

// The next two days of a calendar in the program's folder, from today on.
std::optional<SettlementDays> GetOverseasDayInfo(std::string_view calendar, TrDateW today);

}  // namespace documents
