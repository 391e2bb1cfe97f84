#include "foundation/values/TGxCRC.h"

#include <gtest/gtest.h>

#include "foundation/files/Files.h"
#include "foundation/text/TGxHEX.h"
#include "foundation/text/Text.h"
#include "support/TestFolder.h"

TEST(TGxCRC, PublishedCheckValue) {
  const TestFolder folder;
  const Bytes digits = ToBig5("123456789");
  EXPECT_EQ(TGxCRC::StreamCRC(digits), 0x31C3);
  EXPECT_EQ(TGxCRC::StreamCRC(digits, 9), 0);
  ASSERT_TRUE(Files::Save("f", ToBig5("--123456789")));
  EXPECT_EQ(TGxCRC::FileCRC("f", 2), 0x31C3);
  EXPECT_EQ(TGxCRC::FileCRC("missing"), 0);
}

TEST(TGxCRC, CheckPacket) {
  const struct {
    const char* what;
    const char* hex;
    bool valid;
  } cases[] = {{"data with its sum", "800900313233343536373839C331", true},
               {"a changed byte", "800900313233343536373838C331", false},
               {"no data", "8000000000", true},
               {"longer than it is, with the sum 0 of that", "80FFFF0000", false},
               {"without room for a sum", "8002003132", false},
               {"too short for a length", "8000", false},
               {"nothing", "", false}};
  for (const auto& c : cases) EXPECT_EQ(TGxCRC::CheckPacket(TGxHEX::HexToBytes(c.hex)), c.valid) << c.what;
}

TEST(TGxCRC, HashTextRunsOverBig5) {
  EXPECT_EQ(TGxCRC::HashText(""), 0u);
  EXPECT_EQ(TGxCRC::HashText("2330"), (4u << 15) ^ 0x30333332u);
  EXPECT_EQ(TGxCRC::HashText("中"), (2u << 15) ^ 0xA4A4u);
}

TEST(TGxHEX, BothWays) {
  EXPECT_EQ(TGxHEX::TextToHex("A中"), "41A4A4");
  EXPECT_EQ(TGxHEX::HexToText("41A4A4"), "A中");
  EXPECT_EQ(TGxHEX::HexToText("41a4A4"), "41a4A4");
  EXPECT_EQ(TGxHEX::HexToText("417"), "A\7");
  EXPECT_EQ(TGxHEX::HexToBytes("ffZZ0"), (Bytes{255, 0}));
  EXPECT_EQ(TGxHEX::HexToStream("FF00"), (Bytes{255, 0}));
  EXPECT_FALSE(TGxHEX::HexToStream("F"));
  EXPECT_EQ(TGxHEX::HexToInt("$1F", -1), 31);
  EXPECT_EQ(TGxHEX::HexToInt("1f", -1), 31);
  EXPECT_EQ(TGxHEX::HexToInt("", -1), -1);
}
