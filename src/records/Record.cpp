#include "records/Record.h"

namespace record_text {

std::string Read(const std::uint8_t* bytes, std::size_t length) {
  std::string text = Trim(FromBig5({bytes, std::find(bytes, bytes + length, std::uint8_t{0})}));
  // Four bytes of text in one column are half a character: whoever wrote the field cut a name at a byte.
  if (text.size() >= 4 && Columns(std::string_view(text).substr(text.size() - 4)) == 1)
    text = Trim(text.substr(0, text.size() - 4));
  return text;
}

std::size_t Write(std::uint8_t* bytes, std::size_t capacity, std::string_view text) {
  const Bytes big5 = ToBig5(CutColumns(text, static_cast<int>(capacity)));
  std::fill_n(bytes, capacity, std::uint8_t{0});
  std::copy(big5.begin(), big5.end(), bytes);
  return big5.size();
}

}  // namespace record_text
