#pragma once
// The system lists that arrive as text, a record for each line. Lines of another shape are left out.
#include <string>

#include "foundation/Series.h"

Bytes BrokerFndRecords(const std::string& name, Bytes text);
Bytes FutureAllRecords(const std::string& name, Bytes text);
Bytes FutureCodRecords(const std::string& name, Bytes text);
Bytes NdxIdRecords(const std::string& name, Bytes text);  // replaces the file by the built-in text when it is outdated
