#include "foundation/files/ToParam.h"

#include <charconv>
#include <cmath>

#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/file_rights.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"

namespace {
std::string FloatText(float value) {  // all digits of the single, so that it comes back the same
  char text[32];
  return {text,
          std::to_chars(text, text + sizeof text, static_cast<double>(value), std::chars_format::general, 15).ptr};
}
}  // namespace

bool ToParam::LoadFromFile(std::string_view file) {
  FileName = file;
  if (Private) Files::MakePrivate(file);
  const bool readable = TGxU::ReadLines(Values, file) != Files::Loaded::Unreadable;
  unreadable_ = readable ? "" : Files::Native(file);
  if (!readable) TGxDEBUG::LogExcept("ToParam.LoadFromFile: _sFN=" + FileName);
  return readable;
}

bool ToParam::SaveToFile(std::string_view file) {
  if (!Dirty) return true;
  const std::string name(file.empty() ? FileName : file);
  if (name.empty() || Files::Native(name) == unreadable_) return false;
  Dirty = !TGxU::SaveToFile(Values, name, Private);
  return !Dirty;
}

std::string ToParam::GetString(std::string_view name, std::string_view otherwise) {
  if (name.empty()) return "";
  std::string value = Values.Value(name);
  if (!value.empty()) return value;
  value = otherwise.empty() ? Defaults.Value(name) : otherwise;
  if (!value.empty()) SetString(name, value);
  return value;
}

int ToParam::GetInt(std::string_view name, int otherwise) {
  return ParseInt(GetString(name, std::to_string(otherwise)), otherwise);
}
std::uint8_t ToParam::GetByte(std::string_view name, std::uint8_t otherwise) {
  return static_cast<std::uint8_t>(GetInt(name, otherwise));
}
bool ToParam::GetBool(std::string_view name, bool otherwise) { return GetByte(name, otherwise) == 1; }
float ToParam::GetFloat(std::string_view name, float otherwise) {
  const float value = static_cast<float>(ParseFloat(GetString(name, FloatText(otherwise))).value_or(otherwise));
  return std::isinf(value) ? otherwise : value;
}

void ToParam::SetString(std::string_view name, std::string_view given) {
  std::string value(given);
  std::erase_if(value, [](char c) { return c >= 0 && c < ' ' && c != '\t'; });  // texts from outside may hold anything
  if (name.empty() || Values.Value(name) == value) return;
  Values.SetValue(name, value);
  Dirty = true;
}
void ToParam::SetInt(std::string_view name, int value) { SetString(name, std::to_string(value)); }
void ToParam::SetFloat(std::string_view name, float value) { SetString(name, FloatText(value)); }

std::string ToParam::NameAt(int i) const { return i >= 0 && i < Count() ? Values.Name(i) : ""; }
std::string ToParam::LineAt(int i) const { return i >= 0 && i < Count() ? Values[i] : ""; }

void ToParam::DeleteAt(int i) {
  if (i < 0 || i >= Count()) return;
  Values.Delete(i);
  Dirty = true;
}

void ToParam::SetLineAt(int i, std::string_view line) {
  if (i < 0) return;
  i < Count() ? Values.Set(i, std::string(line)) : static_cast<void>(Values.Add(std::string(line)));
  Dirty = true;
}

void ToParam::Sort() {
  const std::string before = Values.Text();
  Values.Sort();
  Dirty = Dirty || Values.Text() != before;
}

void ToParam::SetCommaText(std::string_view text) {
  StringList items;
  items.SetCommaText(text);
  for (int i = 0; i < items.Count(); ++i) SetString(items.Name(i), items.Value(i));
}

std::string TGxPARIO::GetString(StringList* list, std::string_view name, std::string_view otherwise) {
  const std::string value = list ? Trim(list->Value(name)) : "";
  if (!value.empty()) return value;
  if (list) list->SetValue(name, otherwise);
  return std::string(otherwise);
}

int TGxPARIO::GetInt(StringList* list, std::string_view name, int otherwise) {
  return ParseInt(GetString(list, name, std::to_string(otherwise)), otherwise);
}
