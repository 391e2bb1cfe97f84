#pragma once
// What the data service is told: its options at the start, and the keys of "CONFIG.VOR".
#include <bitset>
#include <string>
#include <string_view>

struct StartOptions {
  std::string data_root, program_folder;
  std::string weight_id = "0000";
  std::bitset<256> leading_set;                   // the first bytes of the packets that are accepted
  int five_minute_size = 0, one_minute_size = 0;  // of the records of minute bars; 0: not told
  int stock_groups = 8;
  bool without_index_series = false, merge_ticks = false, without_rankings = false;
};
StartOptions ParseStartOptions(std::string_view comma_text);
std::bitset<256> ParseLeadingSet(std::string_view comma_text);  // what is no byte counts as 0x80, and so does nothing

// The main window keeps that file open and writes it back, so nothing of it is kept here.
std::string ReadSetting(std::string_view key);
bool WriteSetting(std::string_view key, std::string_view value);
inline constexpr std::string_view kNoWarrantKey = "NOWARRANT";
bool ReadNoWarrant();
