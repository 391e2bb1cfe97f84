#include "data_engine/service_settings.h"

#include "calc_manager/stored/SystemLists.h"
#include "foundation/files/ToParam.h"
#include "foundation/files/utility_files.h"
#include "records/files/file_types.h"

StartOptions ParseStartOptions(std::string_view comma_text) {
  StringList entries;
  entries.SetCommaText(comma_text);
  StartOptions options;
  options.leading_set = ParseLeadingSet("");
  if (entries.Count() > 0) options.data_root = entries[0];
  if (entries.Count() > 1) options.program_folder = entries[1];
  for (int i = 2; i < entries.Count(); ++i) {
    const std::size_t comma = entries[i].find(',');
    const std::string name = UpperCase(entries[i].substr(0, comma));
    const std::string value = comma == std::string::npos ? "" : Trim(entries[i].substr(comma + 1));
    if (name == "WEIGHTID" && !value.empty()) options.weight_id = value;
    if (name == "LEADINGSET") options.leading_set = ParseLeadingSet(value);
    if (name == "REALDATA") options.five_minute_size = ParseInt(value, 0);
    if (name == "REALDATA_M01") options.one_minute_size = ParseInt(value, 0);
    if (name == "STKGRPCOUNT") options.stock_groups = ParseInt(value, options.stock_groups);
    if (name == "REMOVE_PKT3") options.without_index_series = true;
    if (name == "MERGETICK") options.merge_ticks = true;
    if (name == "DISABLE_011111") options.without_rankings = true;
  }
  return options;
}

std::bitset<256> ParseLeadingSet(std::string_view comma_text) {
  constexpr int kUsual = 0x80;
  std::bitset<256> set;
  for (const std::string& item : Split(comma_text, ",")) {
    const int byte = ParseInt(item, kUsual);
    set.set(static_cast<std::size_t>(byte >= 0 && byte < 256 ? byte : kUsual));
  }
  return set;
}

std::string ReadSetting(std::string_view key) {
  StringList lines;
  TGxU::LoadLines(lines, FileNameOfType(file_type::kSettings));
  return Trim(lines.Value(key));
}

bool WriteSetting(std::string_view key, std::string_view value) {
  ToParam settings;
  if (!settings.LoadFromFile(FileNameOfType(file_type::kSettings))) return false;
  settings.SetString(key, value);
  return settings.SaveToFile();
}

bool ReadNoWarrant() { return SameText(ReadSetting(kNoWarrantKey), "YES"); }
