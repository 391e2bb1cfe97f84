#include "screens/realtime/boards/sort_types.h"

#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/ToParam.h"
#include "foundation/text/Text.h"

namespace {

using enum RankingType::Ink;

// clang-format off
constexpr RankingType kSortTypes[kSortTypeCount] = {
    {"上漲幅度", 2, kSign, true},   {"下跌幅度", 2, kSign, true},   {"開盤價漲幅", 2, kSign, true},
    {"開盤價跌幅", 2, kSign, true}, {"最高價漲幅", 2, kSign, true}, {"最高價跌幅", 2, kSign, true},
    {"最低價漲幅", 2, kSign, true}, {"最低價跌幅", 2, kSign, true}, {"震盪幅度", 2, kYellow, true},
    {"內外比最高", 3, kAroundOne},  {"內外比最低", 3, kAroundOne},  {"成交張數", 0, kWhite},
    {"成交金額", 3, kWhite},        {"週 轉 率", 3, kYellow},       {"今昨量比", 2, kAroundOne},
    {"瞬 間 量", 0, kSide},         {"買超張數", 0},                {"賣超張數", 0},
    {"買超比率", 2},                {"賣超比率", 2},                {"內外盤差高", 0},
    {"內外差率高", 2},              {"內外盤差低", 0},              {"內外差率低", 2}};
// clang-format on

std::string KeyOf(std::size_t slot) { return Format("SORT_TYPE_%d", slot); }

}  // namespace

std::string SortTypesFile() { return TGxDirMgr::UserFilePath("HOTSTKST.TXT"); }

const RankingType* FindSortType(int type) { return type >= 0 && type < kSortTypeCount ? &kSortTypes[type] : nullptr; }

SortTypes LoadSortTypes(const SortTypes& fallback) {
  ToParam file;
  file.LoadFromFile(SortTypesFile());
  SortTypes types;
  for (std::size_t slot = 0; slot < types.size(); ++slot) {
    int type = ParseInt(file.GetValue(KeyOf(slot)), -1);
    if (type == -1) type = fallback[slot];
    types[slot] = FindSortType(type) ? type : static_cast<int>(slot);
  }
  return types;
}

bool SaveSortTypes(const SortTypes& types, const SortTypes& before) {
  ToParam file;
  file.LoadFromFile(SortTypesFile());
  for (std::size_t slot = 0; slot < types.size(); ++slot)
    if (types[slot] != before[slot] || !FindSortType(ParseInt(file.GetValue(KeyOf(slot)), -1)))
      file.SetInt(KeyOf(slot), types[slot]);
  return file.SaveToFile();
}
