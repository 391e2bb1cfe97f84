#include "foundation/files/unsaved_files.h"

#include <set>
#include <utility>

namespace {
std::set<std::string> reported;
TArrayOfString untold;
int reports = 0;
}  // namespace

void unsaved_files::Report(const std::string& what) {
  ++reports;
  if (reported.insert(what).second) untold.push_back(what);
}

int unsaved_files::Reports() { return reports; }

TArrayOfString unsaved_files::Take() { return std::exchange(untold, {}); }

void unsaved_files::Forget() {
  reported.clear();
  untold.clear();
}
