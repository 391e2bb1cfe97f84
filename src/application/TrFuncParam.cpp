#include "application/TrFuncParam.h"

#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/ToParam.h"
#include "foundation/text/Text.h"
#include "foundation/time/TGxDTU.h"

namespace {

constexpr struct {
  std::string_view key;
  int TrFuncParam::*field;
  unsigned change;
} kNumbers[] = {
    {"MAC_HP", &TrFuncParam::MAC_HP, TrFuncParam::kMacHpChanged},
    {"MAC_LP", &TrFuncParam::MAC_LP, TrFuncParam::kMacLpChanged},
    {"CalcMode", &TrFuncParam::CalcMode, TrFuncParam::kCalcModeChanged},
    {"MAC1", &TrFuncParam::MAC1, TrFuncParam::kMac1Changed},
    {"MAC2", &TrFuncParam::MAC2, TrFuncParam::kMac2Changed},
    {"UDPER1", &TrFuncParam::UDPER1, TrFuncParam::kUdPer1Changed},
    {"UDPER2", &TrFuncParam::UDPER2, TrFuncParam::kUdPer2Changed},
};

// Dates are stored as signed numbers.
PackedDateTime ReadDate(ToParam& file, std::string_view key) {
  return static_cast<PackedDateTime>(file.GetInt(key, static_cast<int>(TrFuncParam::kUnsetDate)));
}

}  // namespace

std::string TrFuncParam::FileName(int screen) { return TGxDirMgr::ParamsFilePath(Format("%6.6d.PAR", screen)); }

void TrFuncParam::Load(ToParam& file) {
  const TrFuncParam defaults;
  laBroker = file.GetString("laBroker");
  laSelfBrk = file.GetString("laSelfBrk");
  DateStart = ReadDate(file, "DateStart");
  DateEnd = ReadDate(file, "DateEnd");
  DatesOffered = file.GetBool("DatesOffered");
  for (const auto& number : kNumbers) this->*number.field = file.GetInt(number.key, defaults.*number.field);
  DisplayMode = file.GetInt("DisplayMode") == 1 ? 1 : 0;
  Period = file.GetInt("Period");
}

void TrFuncParam::Save(ToParam& file) const {
  file.SetInt("DisplayMode", DisplayMode == 1 ? 1 : 0);
  file.SetBool("dr0", Descending[0]);
  file.SetBool("dr1", Descending[1]);
  file.SetInt("DateStart", static_cast<int>(DateStart));
  file.SetInt("DateEnd", static_cast<int>(DateEnd));
  file.SetBool("DatesOffered", DatesOffered);
  for (const auto& number : kNumbers) file.SetInt(number.key, this->*number.field);
  file.SetString("laStock", laStock);
  file.SetString("laBroker", laBroker);
  file.SetString("laSelfBrk", laSelfBrk);
  file.SetInt("Period", Period);
  file.SetInt("F1_GROUP_INDEX", F1_GROUP_INDEX);
}

unsigned TrFuncParam::CompareParams(const TrFuncParam& other) const {
  unsigned changes = 0;
  if (TGxDTU::DateWordOf(DateStart) != TGxDTU::DateWordOf(other.DateStart)) changes |= kStartChanged;
  if (TGxDTU::DateWordOf(DateEnd) != TGxDTU::DateWordOf(other.DateEnd)) changes |= kEndChanged;
  for (const auto& number : kNumbers)
    if (this->*number.field != other.*number.field) changes |= number.change;
  return changes;
}
