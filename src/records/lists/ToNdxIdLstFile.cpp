#include "records/lists/ToNdxIdLstFile.h"

std::string ToNdxIdLstFile::DisplayNameAt(int i) const {
  const auto* record = Record<TrNdxIdLst>(i);
  if (!record) return "";
  const std::string shortcut = record->Shortcut.str(), name = record->TypeName.str();
  return shortcut.empty() ? name : "(" + shortcut + ")" + name;
}

std::string ToNdxIdLstFile::DisplayNameOf(std::string_view shortcut) const {
  for (int i = 0; const auto* record = Record<TrNdxIdLst>(i); ++i)
    if (record->Shortcut.str() == shortcut) return DisplayNameAt(i);
  return "";
}

bool ToNdxIdLstFile::GetRecordIfMarket(int i, const std::bitset<256>& markets, TrNdxIdLst*& record) const {
  record = Record<TrNdxIdLst>(i);
  return record && (markets.none() || markets[record->Market]);
}
