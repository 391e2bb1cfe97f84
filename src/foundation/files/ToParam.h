#pragma once
// A settings file of Name=Value lines in memory. Reading a name that is missing adds it with its default, so that a
// saved file lists every setting there is. Names are found without regard to letter case.
#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/text/StringList.h"

class ToParam {
 public:
  ToParam() = default;
  ~ToParam() { SaveToFile(); }  // what has changed
  ToParam(const ToParam&) = delete;
  ToParam& operator=(const ToParam&) = delete;

  bool LoadFromFile(std::string_view file);  // remembers the name; a missing file is empty; false: it cannot be read
  // Only when something has changed, under the remembered name if none is given. False: it was not written and stays
  // changed. A file that could not be read is not written over.
  bool SaveToFile(std::string_view file = {});

  std::string GetString(std::string_view name, std::string_view otherwise = {});
  int GetInt(std::string_view name, int otherwise = 0);
  std::uint8_t GetByte(std::string_view name, std::uint8_t otherwise = 0);  // the low byte of the number
  bool GetBool(std::string_view name, bool otherwise = false);
  std::uint8_t GetByteBool(std::string_view name, std::uint8_t otherwise = 0) { return GetByte(name, otherwise); }
  float GetFloat(std::string_view name, float otherwise = 0);

  void SetString(std::string_view name, std::string_view value);  // "" removes the line
  void SetInt(std::string_view name, int value);
  void SetByte(std::string_view name, std::uint8_t value) { SetInt(name, value); }
  void SetBool(std::string_view name, bool value) { SetInt(name, value); }
  void SetByteBool(std::string_view name, std::uint8_t value) { SetInt(name, value); }
  void SetFloat(std::string_view name, float value);

  void SetValue(std::string_view name, std::string_view value) { SetString(name, value); }
  std::string GetValue(std::string_view name) const { return Values.Value(name); }  // adds nothing

  int Count() const { return Values.Count(); }
  std::string NameAt(int i) const;  // "" outside the list, as below
  std::string LineAt(int i) const;
  void DeleteAt(int i);
  void SetLineAt(int i, std::string_view line);  // behind the end: added
  void Sort();
  void SetCommaText(std::string_view text);  // name=value items, each set in turn

  bool Dirty = false;    // owners set it to force a save
  bool Private = false;  // for files with secrets: only their owner can read them
  std::string FileName;  // owners set it to name a file without loading it
  StringList Defaults;   // by name, for callers that give none
  StringList Values;     // the lines of the file

 private:
  std::string unreadable_;  // the file that must not be written over
};

// The same reading on a bare list: a missing or blank value is replaced by the default, in the list too.
namespace TGxPARIO {
std::string GetString(StringList* list, std::string_view name, std::string_view otherwise);
int GetInt(StringList* list, std::string_view name, int otherwise);
}  // namespace TGxPARIO
