#pragma once
// The calculation codes that the formula editor offers, from a table that the application supplies. One thread loads
// it, also anew; any thread may read it meanwhile, and entries stay valid until Clear.
#include <functional>
#include <string>
#include <string_view>

#include "foundation/text/StringList.h"

struct ToFCCode {
  char Key = 0;   // its hot key; 0: none
  int Kind = -1;  // what it is in a formula, 0 to 7
  int Code = -1;
  int Group = -1, Index = -1;  // its page of the editor and its place there
  int ParamCount = 0;
  int Number = -1;  // both in one: group * 1000 + index
  std::string Name;
  std::string Extra;     // the help topic
  std::string Params;    // a comma text with one row for each parameter: label, default, choices
  std::string Template;  // how criteria and formulas show the code, with places for its arguments

  bool IsForPeriod(int kind) const;  // may it follow a code of that kind? -1: at the start of a formula
  void SetParams(std::string_view rows);
};

namespace TGxFCCodeMgr {

// Fills the lines "number=name,kind,code,key,template,parameters,extra"; false: there is no table.
using LoadHandler = std::function<bool(StringList& lines)>;
void SetLoadHandler(LoadHandler handler);
void Load();   // does nothing without a handler
void Clear();  // also forgets the handler; when no other thread reads any more

int Count();
const ToFCCode& Entry(int i);  // by number, so that the entries of a group stand together

const ToFCCode* FindCode(int code);  // none: nullptr
const ToFCCode* FindByKey(char key);
int StoredKindOf(int code);  // the number of its parameters; 0 for an unknown code
int KindOfCode(int code);    // the same, but K, D and J always have three
inline bool IsDefined(int code) { return KindOfCode(code) > 0; }
inline bool IsUndefined(int code) { return !IsDefined(code); }

}  // namespace TGxFCCodeMgr
