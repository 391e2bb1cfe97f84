#pragma once
// The chart types: how a line of an indicator, or the chart behind the lines, is drawn. Types are numbers that records
// store; their names are labels that the user may change.
#include <string>
#include <string_view>

#include "foundation/text/StringList.h"

// The basic types. Those up to GT_DUAL_BAND and GT_ARROW are followed by ten variants each.
inline constexpr int GT_LINE = 0;
inline constexpr int GT_BAR = 11;
inline constexpr int GT_DOT = 22;
inline constexpr int GT_KLINE = 33;
inline constexpr int GT_OHLC = 44;
inline constexpr int GT_DUAL_BAR = 55;
inline constexpr int GT_DUAL_BAND = 66;
inline constexpr int GT_VOLUME = 77;
inline constexpr int GT_TOWER = 78;
inline constexpr int GT_CLOCK = 79;
inline constexpr int GT_OX = 80;
inline constexpr int GT_PACK_KLINE = 81;
inline constexpr int GT_PRICE_VOLUME = 82;
inline constexpr int GT_PRESSURE = 83;
inline constexpr int GT_TWIN_STAR = 84;
inline constexpr int GT_ARROW = 85;
inline constexpr int GT_DUAL_BAR_SIGNED = 100;
inline constexpr int GT_THREE_PRICE = 0;  // has no type of its own; stored records hold 0 for it

constexpr bool IsInFamily(int type, int basic) { return type >= basic && type <= basic + 10; }

// The built-in names, separated by commas, in the order in which types are offered: 44 for lines, 44 for the chart
// behind them, and 9 that cannot be renamed.
inline constexpr std::string_view kChartTypeNames =
    "基本折線,紅色折線加粗,黃色折線加粗,藍色折線加粗,綠色折線加粗,白色折線加粗,紫色折線加粗,漲紅跌藍線,漲紅跌藍加粗,"
    "自訂1,自訂2,"
    "基本柱狀,紅色-柱狀圖,黃色-柱狀圖,藍色-柱狀圖,綠色-柱狀圖,白色-柱狀圖,紫色-柱狀圖,"
    "0值置中-實心圖,0值置中-空心圖,0值不置中-實心圖,0值不置中-空心圖,"
    "基本點狀,紅色-點狀圖加粗,黃色-點狀圖加粗,藍色-點狀圖加粗,綠色-點狀圖加粗,白色-點狀圖加粗,紫色-點狀圖加粗,"
    "漲紅跌藍-點狀圖,漲紅跌藍加粗,自訂1,自訂2,"
    "基本箭頭,自訂箭頭A,自訂箭頭B,自訂箭頭C,自訂箭頭D,自訂箭頭E,自訂箭頭F,自訂箭頭G,自訂箭頭H,自訂箭頭I,自訂箭頭J";
inline constexpr std::string_view kMainChartNames =
    "基本Ｋ線,Ｋ線圖A,Ｋ線圖B,Ｋ線圖C,Ｋ線圖D,Ｋ線圖E,Ｋ線圖F,Ｋ線圖G,Ｋ線圖H,Ｋ線圖I,Ｋ線圖J,"
    "基本美國線,美國線A,美國線B,美國線C,美國線D,美國線E,美國線F,美國線G,美國線H,美國線I,美國線J,"
    "雙色柱狀圖,雙色柱狀圖A,雙色柱狀圖B,雙色柱狀圖C,雙色柱狀圖D,雙色柱狀圖E,雙色柱狀圖F,雙色柱狀圖G,雙色柱狀圖H,"
    "雙色柱狀圖I,雙色柱狀圖J,"
    "雙線彩帶圖,雙線彩帶圖A,雙線彩帶圖B,雙線彩帶圖C,雙線彩帶圖D,雙線彩帶圖E,雙線彩帶圖F,雙線彩帶圖G,雙線彩帶圖H,"
    "雙線彩帶圖I,雙線彩帶圖J";
inline constexpr std::string_view kFixedChartNames =
    "基本成交量,基本寶塔線,基本CLOCK,基本OX圖,晴川K線,分價累計量,壓力支撐區,雙星線,雙色柱狀圖SIGNED";

// The type at a place of the three lists put together, -1 outside them; TGxU::StyleOrderIndex goes the other way.
constexpr int ChartTypeAt(int place) {
  if (place < 0 || place > 96) return -1;
  return place < 33   ? place
         : place < 44 ? place - 33 + GT_ARROW
         : place < 96 ? place - 44 + GT_KLINE
                      : GT_DUAL_BAR_SIGNED;
}

// The built-in colours, sizes and series of a type, as comma text; "" for the types without (77-84, 100).
std::string BuiltInChartStyle(int type);

class ToChartTypeMgr {
 public:
  // 44 names, separated by commas: the user's where there are some. A name with a comma would shift the others and
  // does not count.
  std::string LoadChartTypeNames() const;
  std::string LoadMainChartNames() const;
  bool SaveChartTypeNames(const StringList& names) const;
  bool SaveMainChartNames(const StringList& names) const;  // no names: the file stays as it is
};
