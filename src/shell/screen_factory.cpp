#include "shell/screen_factory.h"

#include "foundation/Guard.h"
#include "foundation/text/Text.h"
#include "screens/base/TfrmBaseChild.h"
#include "screens/chart/TfrmFunc0108.h"
#include "screens/realtime/boards/boards.h"
#include "screens/realtime/flow/TfrmFunc011112.h"
#include "screens/realtime/flow/TfrmFunc011114.h"
#include "screens/realtime/flow/TfrmFunc011116.h"
#include "screens/realtime/flow/TfrmFunc011124.h"
#include "screens/realtime/options/TfrmFunc011120.h"
#include "screens/realtime/quotes/TfrmFunc011001.h"
#include "screens/realtime/trend/TfrmFunc011101.h"
#include "screens/realtime/world/TfrmFunc011121.h"
#include "screens/tables/TfrmFunc010000.h"
#include "screens/tables/analyses/TfrmFunc010300.h"
#include "screens/tables/analyses/analyses.h"
#include "screens/tables/brokers/TfrmFunc010106.h"
#include "screens/tables/brokers/TfrmFunc010302.h"
#include "screens/tables/closing/TfrmFunc010100.h"
#include "screens/tables/closing/TfrmFunc010107.h"
#include "screens/tables/company/TfrmFunc010210.h"
#include "screens/tables/company/TfrmFunc010213.h"
#include "screens/tables/company/TfrmFunc010222.h"
#include "screens/tables/editing/TfrmFunc0201.h"
#include "screens/tables/news/TfrmFunc010600.h"
#include "screens/tables/screening/TfrmFunc010429.h"
#include "screens/tables/screening/TfrmFunc010515.h"
#include "screens/tables/screening/TfrmFunc010516.h"
#include "screens/tables/search/TfrmFunc010421.h"
#include "screens/tables/sectors/TfrmFunc010103.h"

namespace {

struct ScreenRow {
  int first, last;
  TfrmFunc* (*make)(TfrmBaseChild&, int);
};

// clang-format off
constexpr ScreenRow kScreens[] = {
    {10000, 10000, Make<TfrmFunc010000>},

    // Closing tables and brokers
    {10100, 10102, Make<TfrmFunc010100>},
    {10103, 10104, Make<TfrmFunc010103>},
    {10105, 10105, Make<TfrmFunc010105>},
    {10106, 10106, Make<TfrmFunc010106>},
    {10107, 10107, Make<TfrmFunc010107>},
    {10110, 10110, Make<TfrmFunc010100>},
    {10302, 10302, Make<TfrmFunc010302>},

    // Companies
    {10210, 10211, Make<TfrmFunc010210>},
    {10213, 10220, Make<TfrmFunc010213>},
    {10221, 10222, Make<TfrmFunc010222>},

    // Chips, reports and rankings
    {10300, 10300, Make<TfrmFunc010300>},
    {10400, 10407, Make<TableScreen<tables::ChipTable>>},
    {10408, 10411, Make<TableScreen<tables::MarginTable>>},
    {10412, 10418, Make<TableScreen<tables::ReportTable>>},
    {10419, 10420, Make<TableScreen<tables::PayoutTable>>},
    {10421, 10421, Make<TfrmFunc010421>},
    {10422, 10427, Make<TableScreen<tables::RankingTable>>},
    {10604, 10605, Make<TfrmFunc010421>},

    // Screening and news
    {10429, 10514, Make<TfrmFunc010429>},
    {10515, 10515, Make<TfrmFunc010515>},
    {10516, 10516, Make<TfrmFunc010516>},
    {10517, 10517, Make<TfrmFunc010517>},
    {10518, 10599, Make<TfrmFunc010429>},
    {10600, 10600, Make<TfrmFunc010600>},
    {10601, 10601, Make<TfrmFunc010601>},
    {10602, 10603, Make<TfrmFunc010602>},

    // Charts
    {10800, 10803, Make<TfrmFunc0108>},

    // Quote lists
    {11000, 11000, Make<TfrmFunc011000>},
    {11001, 11001, Make<TfrmFunc011001>},
    {11002, 11002, Make<TfrmFunc011002>},
    {11003, 11003, Make<TfrmFunc011003>},
    {11004, 11004, Make<TfrmFunc011004>},
    {11005, 11005, Make<TfrmFunc011005>},

    // Trend and boards
    {11102, 11102, Make<TfrmFunc011102>},
    {11103, 11103, Make<TfrmFunc011103>},
    {11104, 11104, Make<TfrmFunc011104>},
    {11105, 11105, Make<TfrmFunc011105>},
    {11106, 11106, Make<TfrmFunc011106>},
    {11107, 11107, Make<TfrmFunc011107>},
    {11108, 11108, Make<TfrmFunc011108>},
    {11111, 11111, Make<TfrmFunc011111>},
    {11118, 11118, Make<TfrmFunc011118>},
    {11119, 11119, Make<TfrmFunc011119>},
    {11101, 11101, Make<TfrmFunc011101>},

    // Order flow, options and the world
    {11112, 11112, Make<TfrmFunc011112>},
    {11113, 11113, Make<TfrmFunc011113>},
    {11114, 11114, Make<TfrmFunc011114>},
    {11115, 11115, Make<TfrmFunc011115>},
    {11116, 11116, Make<TfrmFunc011116>},
    {11117, 11117, Make<TfrmFunc011117>},
    {11120, 11120, Make<TfrmFunc011120>},
    {11121, 11121, Make<TfrmFunc011121>},
    {11122, 11122, Make<TfrmFunc011122>},
    {11123, 11123, Make<TfrmFunc011123>},
    {11124, 11124, Make<TfrmFunc011124>},
    {11125, 11125, Make<TfrmFunc011125>},

    // Data editing
    {20000, 20000, Make<TfrmFunc020000>},
    {20100, 20109, Make<TfrmFunc0201>},
    {20111, 20113, Make<TfrmFunc0201>},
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
