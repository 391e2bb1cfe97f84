#pragma once
// What the program was started with: its switches, its two settings files and whose account it runs for. The files
// save themselves at the end.
#include "foundation/Series.h"
#include "foundation/files/ToParam.h"

struct Settings {
  static constexpr std::string_view kVersion = "E.2848";
  static constexpr std::string_view kUnknownAccount = "??????";

  // The parameters without the program's name; those that are no switch are dropped. Before Load.
  void ReadCommandLine(const TArrayOfString& parameters);
  // Opens both files in the current folder, merges "CONFIG_U.KVA" in, gives TGxPATH the main path, and reads the
  // account and the global id.
  void Load();
  static void WriteSwitchList();  // "KOVA.PRA", for people to read

  bool HasSwitch(std::string_view name) const;           // "NOEDIT", "NORESEND", "NORECEIVE"
  std::string SwitchValue(std::string_view name) const;  // what follows "RECEIVER" or "RESENDER"; "": not given
  // May the data files be edited? Not with NOEDIT, nor in a main path that is another folder or cannot be written.
  bool MayEditData() const;
  bool IsTelexAccount() const { return account_kind == 10 || account_kind == 11; }

  ToParam program;                 // "CONFIG.VOR"; private, since it holds the account
  ToParam user;                    // "CONFIG.KVA"
  std::string switches;            // in upper case, each followed by a blank
  std::string exit_time = "9999";  // hhmm
  bool full_screen = false;
  std::string account_id{kUnknownAccount}, account_no{kUnknownAccount};
  std::string USER_GLOBAL_ID;  // stands in front of requests and warning keys
  int account_kind = 0;
};
