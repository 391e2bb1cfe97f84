#pragma once
// Asking the user for a file to write or to read.
#include <optional>
#include <string>

#include "toolkit/Desktop.h"

std::string ExportFolder();   // of watch lists, layouts and criteria that are handed on
std::string PictureFolder();  // of pictures and reports

// The folder is made first. None: the user cancelled, or the file to read does not exist.
std::optional<std::string> AskFile(ui::Form* owner, const ui::FileQuestion& question);
std::string FilterOf(const std::string& extension);  // of ".TXT"

// The file's name in upper case and with that extension; its folder stays as it is.
std::string WithExtension(const std::string& file, const std::string& extension);
std::string FirstFreeFile(const std::string& folder, const std::string& stem, const std::string& extension);  // from 1
