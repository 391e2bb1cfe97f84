#include "shell/screen_factory.h"

#include "foundation/Guard.h"
#include "foundation/text/Text.h"
#include "screens/base/TfrmBaseChild.h"
#include "screens/tables/TfrmFunc010000.h"

namespace {

struct ScreenRow {
  int first, last;
  TfrmFunc* (*make)(TfrmBaseChild&, int);
};

// clang-format off
constexpr ScreenRow kScreens[] = {
    {10000, 10000, Make<TfrmFunc010000>},

    // Closing tables and brokers

    // Companies

    // Chips, reports and rankings

    // Screening and news

    // Charts

    // Quote lists

    // Trend and boards

    // Order flow, options and the world

    // Data editing
};
// clang-format on

}  // namespace

TfrmFunc* CreateScreen(TfrmBaseChild& child, int number) {
  const auto line = [&](const char* what) {
    return Format("TfrmChild%2.2d.CREATE_FUNC_FORM: %s: _iFuncType=%d", child.GetChildType(), what, number);
  };
  const bool belongs_here = (number >= kEditStartScreen) == (child.GetChildType() == kEditChild);
  for (const ScreenRow& row : kScreens)
    if (belongs_here && number >= row.first && number <= row.last)
      return Guard(line("ERROR"), static_cast<TfrmFunc*>(nullptr), [&] { return row.make(child, number); });
  TGxDEBUG::LogExcept(line("else"));
  return nullptr;
}

TArrayOfInteger ScreenNumbers() {
  TArrayOfInteger numbers;
  for (const ScreenRow& row : kScreens)
    for (int number = row.first; number <= row.last; ++number) numbers.push_back(number);
  return numbers;
}
