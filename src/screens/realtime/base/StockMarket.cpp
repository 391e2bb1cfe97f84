#include "screens/realtime/base/StockMarket.h"

#include "foundation/text/Text.h"
#include "screens/base/TfrmFunc.h"

TArrayOfString StockMarket::Keys() const {
  return {Format("@Q,%s,", index_id), std::string{'@', trades}, std::string{'@', orders}};
}

bool StockMarket::Concerns(char letter, const TArrayOfString& fields) const {
  return letter == trades || letter == orders || IsEventOf(index_id, letter, fields);
}

TArrayOfString SecurityKeys(const std::string& id) {
  switch (getMktTypeOfSecuID(id)) {
    case SecuKind::Stock:
      return {"@4," + id, "@A," + id, "@I," + id + ","};
    case SecuKind::Futures:
      return {"@!," + id, "@Q," + id + ",", "@U," + id + ","};
    case SecuKind::Option:
      return {"@6," + id, "@R," + id + ","};
    case SecuKind::Index:
      return {"@!," + id, "@Q," + id + ","};
    case SecuKind::Emerging:
      return {"@8," + id, "@S," + id + ","};
    case SecuKind::Unknown:
      break;
  }
  return {};
}

bool IsEventOf(const std::string& id, char letter, const TArrayOfString& fields) {
  const bool names_security = letter == kReferenceEvent || std::string_view("AIQRSU468").find(letter) != id.npos;
  return names_security && !fields.empty() && Trim(fields[0]) == id;
}
