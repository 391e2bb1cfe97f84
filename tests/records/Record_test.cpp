#include "records/Record.h"

#include <gtest/gtest.h>

TEST(FixedText, ReadsWhatOtherWritersLeave) {
  const struct {
    const char* what;
    const char* bytes;  // Big5
    std::string text;
  } cases[] = {
      {"filled to its end", "\xA5\x78\xBF\x6E\xB9\x71-12", "台積電-12"},
      {"ended by a zero, old bytes behind it", "\xA5\x78\0xyz   ", "台"},
      {"padded with blanks", " 2330    ", "2330"},
      {"cut inside its last character", "\xA5\x78\xBF\x6E\xB9\x71\xA5\x78\xBF", "台積電台"},
      {"cut and padded", "\xA5\x78 \xBF     ", "台"},
  };
  for (const auto& c : cases) {
    FixedText<9> field;
    std::memcpy(field.bytes, c.bytes, sizeof field);
    EXPECT_EQ(field.str(), c.text) << c.what;
  }
}
