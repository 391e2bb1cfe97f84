#pragma once
// Formulas for tests, written as people would: "4 > 917510(#5;4) && #2.5". A bare number is a field's code, "#" begins
// a number, "@000001" is a reference, and whatever begins with "[" is a token as it stands.
#include "foundation/text/Text.h"
#include "indicators/formulas/TGxSOC.h"

inline std::string Tokens(std::string_view words) {
  std::string formula;
  for (const std::string& word : Split(words, " ")) {
    int code = -1;
    for (int op = TGxSOC::kIf; op < TGxSOC::kNumber; ++op)
      if (TGxSOC::OperatorText(op) == (word == "<" || word == ">" ? word + word : word)) code = op;
    const std::size_t open = word.find('(');
    if (code >= 0)
      formula += Format("[%d,-1,X,%s]", code, TGxSOC::OperatorText(code));
    else if (word[0] == '[')
      formula += word;
    else if (word[0] == '#' || word[0] == '@')
      formula += Format("[%d,-1,X,%s]", word[0] == '#' ? TGxSOC::kNumber : TGxSOC::kCondition, word.substr(1));
    else if (open == word.npos)
      formula += Format("[%s,-1,X]", word);
    else {
      formula += Format("[%s,-1,X", word.substr(0, open));
      for (std::size_t i = open + 1, start = i, depth = 0; i < word.size();
           depth += (word[i] == '(') - (word[i] == ')'), ++i)
        if (depth == 0 && (word[i] == ';' || word[i] == ')'))
          formula += ',' + Tokens(word.substr(start, i - start)), start = i + 1;
      formula += ']';
    }
  }
  return formula;
}
