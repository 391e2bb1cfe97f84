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
    {10000, 10000, Make<TfrmFunc010000>},                     // 首頁

    // Closing tables and brokers
    {10100, 10102, Make<TfrmFunc010100>},                     // 上市行情表、上櫃行情表、期貨行情表
    {10103, 10104, Make<TfrmFunc010103>},                     // 類股比較圖、類股成交值
    {10105, 10105, Make<TfrmFunc010105>},                     // 券商營業額
    {10106, 10106, Make<TfrmFunc010106>},                     // 成交熱門股
    {10107, 10107, Make<TfrmFunc010107>},                     // 資券餘額表
    {10110, 10110, Make<TfrmFunc010100>},                     // 公司債
    {10302, 10302, Make<TfrmFunc010302>},                     // 個股-券商買賣明細

    // Companies
    {10210, 10211, Make<TfrmFunc010210>},                     // 主要股東、轉投資
    {10213, 10220, Make<TfrmFunc010213>},                     // 簡易損益表(季) ... 股東會
    {10221, 10222, Make<TfrmFunc010222>},                     // 名詞註解、大事紀

    // Chips, reports and rankings
    {10300, 10300, Make<TfrmFunc010300>},                     // 券商-買賣股票明細
    {10400, 10407, Make<TableScreen<tables::ChipTable>>},     // 籌碼分析總表 ... 自營商進出
    {10408, 10411, Make<TableScreen<tables::MarginTable>>},   // 融資融券分析、融資融券異動、當日沖銷分析、人氣強弱分析
    {10412, 10418, Make<TableScreen<tables::ReportTable>>},   // 月報-盈餘分析 ... 綜合財報分析
    {10419, 10420, Make<TableScreen<tables::PayoutTable>>},   // 除權息股票、股東會
    {10421, 10421, Make<TfrmFunc010421>},                     // 主要產品搜尋
    {10422, 10427, Make<TableScreen<tables::RankingTable>>},  // 漲跌幅度統計 ... 黃金分割率
    {10604, 10605, Make<TfrmFunc010421>},                     // 主要股東搜尋、轉投資事業搜尋

    // Screening and news
    {10429, 10514, Make<TfrmFunc010429>},                     // 晴川BS交叉向上 ... 創５日低量
    {10515, 10515, Make<TfrmFunc010515>},                     // 單組搜尋
    {10516, 10516, Make<TfrmFunc010516>},                     // 自選追蹤
    {10517, 10517, Make<TfrmFunc010517>},                     // 個股資料統計
    {10518, 10599, Make<TfrmFunc010429>},
    {10600, 10600, Make<TfrmFunc010600>},                     // 即時新聞
    {10601, 10601, Make<TfrmFunc010601>},                     // 多組搜尋
    {10602, 10603, Make<TfrmFunc010602>},                     // 自訂K線型態、自訂股價型態

    // Charts
    {10800, 10803, Make<TfrmFunc0108>},                       // 個股技術分析、多股技術分析、券商技術分析、自營商技術分析

    // Quote lists
    {11000, 11000, Make<TfrmFunc011000>},                     // 自選股票報價
    {11001, 11001, Make<TfrmFunc011001>},                     // 分類股票報價
    {11002, 11002, Make<TfrmFunc011002>},                     // 排列順序報價
    {11003, 11003, Make<TfrmFunc011003>},                     // 產業分類報價
    {11004, 11004, Make<TfrmFunc011004>},                     // 其他分類報價
    {11005, 11005, Make<TfrmFunc011005>},                     // 查閱警示記錄

    // Trend and boards
    {11102, 11102, Make<TfrmFunc011102>},                     // 上市類股指數
    {11103, 11103, Make<TfrmFunc011103>},                     // 上櫃類股指數
    {11104, 11104, Make<TfrmFunc011104>},                     // 類股漲跌資訊
    {11105, 11105, Make<TfrmFunc011105>},                     // 上市霞谷指標
    {11106, 11106, Make<TfrmFunc011106>},                     // 上櫃霞谷指標
    {11107, 11107, Make<TfrmFunc011107>},                     // 上市霞谷指標(值)
    {11108, 11108, Make<TfrmFunc011108>},                     // 上櫃霞谷指標(值)
    {11111, 11111, Make<TfrmFunc011111>},                     // 八圖
    {11118, 11118, Make<TfrmFunc011118>},                     // 四圖(上)
    {11119, 11119, Make<TfrmFunc011119>},                     // 四圖(下)
    {11101, 11101, Make<TfrmFunc011101>},                     // 即時個股走勢

    // Order flow, options and the world
    {11112, 11112, Make<TfrmFunc011112>},                     // 上市買賣統計表
    {11113, 11113, Make<TfrmFunc011113>},                     // 上櫃買賣統計表
    {11114, 11114, Make<TfrmFunc011114>},                     // 上市江波分析圖
    {11115, 11115, Make<TfrmFunc011115>},                     // 上櫃江波分析圖
    {11116, 11116, Make<TfrmFunc011116>},                     // 上市委買霞谷
    {11117, 11117, Make<TfrmFunc011117>},                     // 上櫃委買霞谷
    {11120, 11120, Make<TfrmFunc011120>},                     // 選擇權
    {11121, 11121, Make<TfrmFunc011121>},                     // 交叉匯率表
    {11122, 11122, Make<TfrmFunc011122>},                     // 國際金融資訊
    {11123, 11123, Make<TfrmFunc011123>},                     // 國際股市走勢
    {11124, 11124, Make<TfrmFunc011124>},                     // 上市江波分析圖(二)
    {11125, 11125, Make<TfrmFunc011125>},                     // 上櫃江波分析圖(二)

    // Data editing
    {20000, 20000, Make<TfrmFunc020000>},                     // 首頁
    {20100, 20109, Make<TfrmFunc0201>},                       // 股價資料(日線) ... 當沖資料
    {20111, 20113, Make<TfrmFunc0201>},                       // 自營商資料(日)、自營商資料(週)、投信資料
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
