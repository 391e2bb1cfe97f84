#include "hosts/socket_helpers.h"

#include <algorithm>

#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"

namespace {

constexpr struct ErrorText {
  int code;
  const char* text;
} kErrorTexts[] = {
#include "hosts/socket_texts.inc"
};

}  // namespace

HostPort SplitHostPort(std::string_view text, char delimiter) {
  TArrayOfString items = SplitDelimited(Trim(text), delimiter);
  items.resize(2);
  const int port = ParseInt(items[1], 0);
  return {Trim(items[0]), port > 0 && port <= 65535 ? port : 0};
}

std::string SocketErrorText(int code) {
  const auto found = std::ranges::find(kErrorTexts, code, &ErrorText::code);
  return Format("[%d] %s", code, found == std::end(kErrorTexts) ? "Unknown socket error" : found->text);
}
