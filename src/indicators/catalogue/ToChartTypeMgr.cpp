#include "indicators/catalogue/ToChartTypeMgr.h"

#include <algorithm>

#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"

namespace {

std::string Names(std::string_view built_in, std::string_view file) {
  std::vector<std::string> names = Split(built_in, ",");
  StringList own;
  if (const std::string path = TGxDirMgr::ParamsFilePath(file); TGxlFileMgr::FileExists(path))
    TGxlFileMgr::LoadStringList(own, path);
  for (int i = 0; i < std::min<int>(own.Count(), static_cast<int>(names.size())); ++i)
    if (own[i].find(',') == std::string::npos) names[i] = own[i];
  return Join(names, ",");
}

constexpr std::string_view kRising = "$0000FF,$FFFF00,$00FF00";  // then falling and unchanged

// One colour for all three states; the variants 1 to 6 of lines, bars and dots.
std::string OneColour(int variant) {
  constexpr const char* colours[] = {"$0000FF", "$00FFFF", "$FFFF00", "$00FF00", "$FFFFFF", "$FF00FF"};
  const std::string colour = colours[variant - 1];
  return colour + ',' + colour + ',' + colour;
}

std::string Field(int code) { return Format(",999999,\"[%d,-1,X]\"", code); }

}  // namespace

std::string BuiltInChartStyle(int type) {
  const int variant = type >= GT_ARROW ? type - GT_ARROW : type % 11;
  const std::string colours = variant >= 1 && variant <= 6 ? OneColour(variant) : std::string(kRising);
  if (type < 0) return "";
  if (IsInFamily(type, GT_LINE)) return variant == 0 ? "1" : colours + (variant <= 6 || variant == 8 ? ",2" : ",1");
  if (IsInFamily(type, GT_BAR)) {
    constexpr const char* shapes[] = {",0,40,0,1", ",0,40,1,1", ",0,40,0,0", ",0,40,1,0"};
    return variant == 0 ? "40,0" : colours + (variant <= 6 ? ",0,40,0,0" : shapes[variant - 7]);
  }
  if (IsInFamily(type, GT_DOT)) return variant == 0 ? "1,0" : colours + ",2,0";
  if (IsInFamily(type, GT_KLINE)) {
    const std::string candle = Format("%s,$FFFFFF,0,0", kRising);
    return variant == 0 ? candle : candle + Field(1) + Field(2) + Field(3) + Field(4);
  }
  if (IsInFamily(type, GT_OHLC)) return "$C0C0C0,$00FF00" + Field(2) + Field(3) + Field(4);
  if (IsInFamily(type, GT_DUAL_BAR)) return "$FFFF00,$0000FF,0,0" + Field(8) + Field(9);
  if (IsInFamily(type, GT_DUAL_BAND)) {
    const std::string band = "$00FFFF,$00FF00,$0000FF,$FFFF00";
    if (variant == 0) return band + Field(0x11019) + Field(0x1101A);
    return band + ",999999,\"[258,-1,X,[978961,-1,X,3]]\",999999,\"[258,-1,X,[978961,-1,X,6]]\"";
  }
  return IsInFamily(type, GT_ARROW) ? "$FF00FF,$00FFFF" + Field(3) + Field(2) : "";
}

std::string ToChartTypeMgr::LoadChartTypeNames() const { return Names(kChartTypeNames, "CHTTYPE.NAM"); }
std::string ToChartTypeMgr::LoadMainChartNames() const { return Names(kMainChartNames, "MAINCHT.NAM"); }

bool ToChartTypeMgr::SaveChartTypeNames(const StringList& names) const {
  return TGxlFileMgr::SaveToFile(names, TGxDirMgr::ParamsFilePath("CHTTYPE.NAM"));
}

bool ToChartTypeMgr::SaveMainChartNames(const StringList& names) const {
  return !names.Empty() && TGxlFileMgr::SaveToFile(names, TGxDirMgr::ParamsFilePath("MAINCHT.NAM"));
}
