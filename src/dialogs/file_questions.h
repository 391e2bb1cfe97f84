#pragma once
// Asking the user for a file to write or to read.
#include <optional>
#include <string>

#include "toolkit/Desktop.h"

std::string ExportFolder();   // of watch lists, layouts and criteria that are handed on
std::string PictureFolder();  // of pictures and reports

// The folder is made first. None: the user cancelled, or the file to read does not exist. A file to write gets a name
// in upper case with the extension, if one is given; when there is one of that name, the user has agreed to replace it.
std::optional<std::string> AskFile(ui::Form* owner, ui::FileQuestion question, const std::string& extension = {});
std::string FilterOf(const std::string& extension);  // of ".TXT"

std::string FirstFreeFile(const std::string& folder, const std::string& stem, const std::string& extension);  // from 1
