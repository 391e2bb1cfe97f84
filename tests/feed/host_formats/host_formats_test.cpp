#include <gtest/gtest.h>

#include "feed/TOptObj.h"
#include "feed/host_formats/auth_messages.h"
#include "feed/host_formats/one_shot_reply.h"
#include "feed/host_formats/server_lines.h"
#include "foundation/values/TGxCRC.h"

namespace {

Bytes Raw(std::string_view text) { return {text.begin(), text.end()}; }
Bytes Message(const std::string& body) { return Raw("\x01\xFF" + body + "\x03"); }

TEST(AuthMessages, ALoginHasItsLengthWhateverTheUserIsCalled) {
  EXPECT_EQ(auth::LoginRequest("abcd", ""), Message("0abcd" + std::string(8 + 23, ' ')));
  EXPECT_EQ(auth::LoginRequest("a\x03\x01"
                               "45678901234",
                               "2024/07/17 08:00:00.000"),
            Message("0a  4567890122024/07/17 08:00:00.000"));
}

TEST(AuthMessages, AreCutFromAStreamInPiecesOfAnySize) {
  const Bytes first = Message(
                  "\xFF"
                  "0 "),
              second = Message("4abcd        2024/07/17 08:00:00.000");
  Bytes stream = Raw("noise\x03\x01\x03\x01\xFFlost its end");
  for (const Bytes& part : {first, Message(std::string(60, 'x')), Raw("\x01no\x03"), second})
    stream.insert(stream.end(), part.begin(), part.end());
  for (std::size_t size = 1; size <= stream.size(); ++size) {
    auth::Cutter cutter;
    std::vector<Bytes> got;
    for (std::size_t at = 0; at < stream.size(); at += size)
      for (const Bytes& message : cutter.Push(std::span(stream).subspan(at, std::min(size, stream.size() - at))))
        got.push_back(message);
    ASSERT_EQ(got, (std::vector{first, second})) << size;
  }
}

TEST(AuthMessages, AHostNeedsAnAddressAndAPossiblePort) {
  const std::string head = "3  #127.0.0.1      ";
  const struct {
    const char* what;
    std::string body;
    int port;
    char reason;
  } cases[] = {
      {"two digits", head + "   \xFF\x52", 50002, 0},
      {"port 0", head + "     ", 0, '('},
      {"beyond 65535", head + "\xFF\xFF\xFF\xFF\xFF", 0, '('},
      {"cut short", head, 0, '('},
      {"no address", "3  #" + std::string(15, ' ') + "   !0", 240, '('},
      {"refused", "3!&", 0, '&'},
  };
  for (const auto& c : cases) {
    const auth::Reply reply = auth::ParseReply(Message(c.body));
    EXPECT_EQ(reply.kind, c.reason ? auth::Reply::Refused : auth::Reply::Done) << c.what;
    EXPECT_EQ(reply.port, c.port) << c.what;
    EXPECT_EQ(reply.reason, c.reason) << c.what;
  }
  for (const char* body : {"", "3", "4short", "\xFF",
                           "\xFF"
                           "0",
                           "Zwhat"})
    EXPECT_EQ(auth::ParseReply(Message(body)).kind, auth::Reply::Unknown) << body;
}

TEST(AuthMessages, AStampComesBackFromItsFileToTheMillisecond) {
  EXPECT_EQ(auth::StampToFile("2024/07/17 08:00:00.000"), Raw("\xAB\xAA\xAA\xAA\x4A\x36\xE6\x40"));
  for (const char* stamp : {"2024/02/29 23:59:59.999", "2031/12/31 00:00:00.001"})
    EXPECT_EQ(auth::StampOfFile(auth::StampToFile(stamp).value()), stamp);
  for (const char* stamp : {"2023/02/29 08:00:00.000", "2024/13/01 08:00:00.000", "2024/07/17 24:00:00.000",
                            "2024/07/17 -1:00:00.000", "                       ", "2024/07/17"})
    EXPECT_FALSE(auth::StampToFile(stamp)) << stamp;
  for (const Bytes& file : {Bytes(7, 0x40), Bytes(8, 0xFF), Bytes(8, 0x7E)}) EXPECT_FALSE(auth::StampOfFile(file));
}

Bytes Block(std::uint32_t length, std::uint32_t again, int crc, std::string_view payload) {
  Bytes block = {0xFF};
  for (const std::uint32_t n : {length, again})
    for (const int shift : {0, 8, 16, 24}) block.push_back(static_cast<std::uint8_t>(n >> shift));
  for (const int shift : {0, 8}) block.push_back(static_cast<std::uint8_t>(crc >> shift));
  for (const char c : payload) block.push_back(static_cast<std::uint8_t>(c));
  return block;
}

TEST(OneShotReply, OnlyAWholeBlockWithItsCrcIsAFile) {
  using State = OneShotReply::State;
  const int crc = TGxCRC::StreamCRC(Raw("ab\rde"));
  const struct {
    const char* what;
    Bytes bytes;
    State state;
    bool file;
  } cases[] = {
      {"sound", Block(5, 5, crc, "ab\rde"), State::Complete, true},
      {"wrong CRC", Block(5, 5, crc + 1, "ab\rde"), State::Complete, false},
      {"a CR does not end it", Block(5, 5, crc, "ab\r"), State::Waiting, false},
      {"lengths differ", Block(5, 6, crc, ""), State::Malformed, false},
      {"empty", Block(0, 0, 0, ""), State::Malformed, false},
      {"4 GB", Block(~0u, ~0u, 0, ""), State::Malformed, false},
      {"an error line", Raw("ERROR: there is no such file\r"), State::Complete, false},
  };
  for (const auto& c : cases) {
    OneShotReply reply(OneShotReply::Expect::BlockOrText);
    for (const std::uint8_t byte : c.bytes) reply.Push({&byte, 1});
    EXPECT_EQ(reply.Now(), c.state) << c.what;
    EXPECT_EQ(reply.Block(), c.file ? std::optional(Raw("ab\rde")) : std::nullopt) << c.what;
  }
}

TEST(OneShotReply, ATextEndsWithItsCrOrAtItsLimit) {
  OneShotReply reply(OneShotReply::Expect::Text), endless = reply;
  reply.Push(Raw("a"));
  EXPECT_EQ(reply.Text(), "");
  reply.Push(Raw("b\rc"));
  EXPECT_EQ(reply.Text(), "ab\rc");
  for (int megabytes = 0; megabytes < 17; ++megabytes) endless.Push(Bytes(1 << 20, 'x'));
  EXPECT_EQ(endless.Now(), OneShotReply::State::Malformed);
}

TEST(ServerLines, AreWhatTheHostsExpect) {
  using namespace server_lines;
  const Sender sender{"TOLVAN", ""};
  const PackedDateTime day = TGxUnionDate::Encode(2024, 12, 10) << 16;
  const std::tuple<PackedDateTime, int, std::string> dates[] = {{0, 0, "0|0"},
                                                                {1, 0, "-1|0"},
                                                                {day, 0, "20241210|0"},
                                                                {day | 3, 3, "202412100915|3"},
                                                                {day | 3, 11, "202412100903|11"}};
  for (const auto& [date, period, fields] : dates)
    EXPECT_EQ(CriteriaLine(sender, {date, period, {"[6]", "", "[KEEP0]"}, "[5]"}, TArrayOfString{"2330  ", "2317"}),
              "TOLVAN|TOLVAN||" + fields + "|2330,2317|[5]|0,0,0|[6];[KEEP0]");
  EXPECT_EQ(FileLine(sender, {"2330.FUN", "VORFUND"}, 65535), "TOLVAN|TOLVAN||-1|0|65535,2330.FUN,VORFUND|75025");
  EXPECT_EQ(CrcLine(sender, std::vector<RemoteFile>{{"A.CRI", "C"}, {"A.FLD", "C"}}),
            R"(TOLVAN|TOLVAN||-1|0|"""A.CRI,C"",""A.FLD,C"""|75027)");
}

TEST(ServerLines, ValuesAreTheLastItemsOfARow) {
  const float meeting = AsElement(TGxUnionDate::Encode(2024, 12, 10) << 16);
  const struct {
    const char* what;
    TArrayOfString codes;
    const char* rows;
    TArraysOfSingle values;
  } cases[] = {
      {"a name between, a lone id, no number", {"[4]", "[6]"}, "2330,name,580.5,x|2317", {{580.5, 0}}},
      {"too few items: the id is no value", {"[4]", "[5]", "[6]"}, "2330,7", {{0, 0, 7}}},
      {"a date", {"[KEEP0]", "[98304]"}, "2330,20241210", {{meeting}}},
      {"the same code alone", {"[98304]"}, "2330,20241210", {{20241210.f}}},
  };
  for (const auto& c : cases) {
    server_lines::CriteriaValues got;
    server_lines::AddCriteriaRows(got, std::string("id,value|") + c.rows, c.codes);
    EXPECT_EQ(got.ids, TArrayOfString{"2330"}) << c.what;
    EXPECT_EQ(got.values, c.values) << c.what;
  }
}

TEST(TOptObj, ReadsItsSymbol) {
  const std::tuple<const char*, bool, int, int> cases[] = {
      {"TXOC9500", true, 2, 9500}, {"TXOO9500", false, 2, 9500}, {"TXOL1x", true, 11, 0}, {"TXO", false, 0, 0}};
  for (const auto& [symbol, call, month, strike] : cases) {
    const TOptObj option(symbol);
    EXPECT_EQ(std::tie(option.Product, option.IsCall, option.MonthIndex, option.Strike),
              std::tuple("TXO", call, month, strike))
        << symbol;
  }
  for (const char* symbol : {"TXOY9500", "TXO19500"}) EXPECT_THROW(TOptObj{symbol}, std::invalid_argument);
  EXPECT_EQ(TCallPutObj("ZZZ", 9500).StrikeText, "09500");
  EXPECT_EQ(TCallPutObj("ZZZ", 9500).StrikeDivisor, 10);
}

}  // namespace
