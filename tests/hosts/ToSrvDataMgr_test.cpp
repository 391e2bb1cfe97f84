#include "hosts/ToSrvDataMgr.h"

#include "foundation/values/TGxCRC.h"
#include "hosts/HostTest.h"
#include "hosts/ToMyClientSocketShort.h"
#include "toolkit/Form.h"

namespace {

// Answers each line as it is told; without an answer it hangs up.
struct CloudHost : sample::Listener {
  CloudHost() {
    OnBytes = [this](int line, const Bytes& bytes) {
      begun += FromBig5(bytes);
      if (!begun.ends_with('\r')) return;
      asked.push_back(std::exchange(begun, ""));
      if (answer) Send(line, answer(asked.back()));
      if (!stays) Close(line);
    };
  }
  void Says(const Bytes& reply) {
    answer = [reply](const std::string&) { return reply; };
  }
  std::function<Bytes(const std::string& line)> answer;
  bool stays = false;
  TArrayOfString asked;
  std::string begun;
};

Bytes Framed(const Bytes& file, int crc_error = 0) {
  const auto size = static_cast<std::uint8_t>(file.size());
  const int crc = TGxCRC::StreamCRC(file) + crc_error;
  Bytes block = {
      0xFF, size, 0, 0, 0, size, 0, 0, 0, static_cast<std::uint8_t>(crc), static_cast<std::uint8_t>(crc >> 8)};
  for (const std::uint8_t byte : file) block.push_back(byte);
  return block;
}

Bytes Content(const std::string& file) {
  Bytes bytes;
  Files::Load(file, bytes);
  return bytes;
}

struct Cloud : HostTest {
  Cloud() : driver(std::exchange(ui::ModalDriver, [this](ui::Form& form) { ++boxes, form["btnOK"].Click(); })) {
    CloudMgr = std::make_unique<ToCloudMgr>();
    SrvDataMgr = std::make_shared<ToSrvDataMgr>(folder.Path(), addresses);
  }
  ~Cloud() override {
    SrvDataMgr.reset(), CloudMgr.reset();
    ui::ModalDriver = driver;
  }
  bool Ask(const TArrayOfString& ids = {"2330", "2317"}) {
    return SrvDataMgr->GetDataFromSrvData_Criteria({0, 0, {"[6]"}, "[5]"}, ids, answer);
  }

  CloudHost first, second;
  TArrayOfString addresses = {first.Address(), second.Address()};
  ToSrvDataMgr::CriteriaValues answer;
  int boxes = 0;
  std::function<void(ui::Form&)> driver;
};

TEST_F(Cloud, TheHostThatAnswersComesFirstAndIsSparedTheSameQuestion) {
  second.Says(ToBig5("代碼,量|2330,1500\r"));
  ASSERT_TRUE(Ask());
  EXPECT_EQ(answer.ids, TArrayOfString{"2330"});
  EXPECT_EQ(answer.values, TArraysOfSingle{{1500}});
  EXPECT_EQ(addresses[0], second.Address());
  EXPECT_EQ(boxes, 1);
  EXPECT_TRUE(Ask() && SrvDataMgr->SrvRequestSent());
  EXPECT_EQ(second.asked.size(), 1u);
  Clock::Advance(5001);
  EXPECT_TRUE(Ask());
  EXPECT_EQ(second.asked.size(), 2u);
  EXPECT_EQ(first.asked.size(), 1u);
}

TEST_F(Cloud, RestsTenSecondsAfterAFailureAndADayWhenTheUserSaysSo) {
  EXPECT_FALSE(Ask());
  EXPECT_EQ(boxes, 3);
  Clock::Advance(9000);
  EXPECT_FALSE(Ask() || IsCloudActive() || SrvDataMgr->SrvRequestSent());
  EXPECT_EQ(boxes, 3);
  Clock::Advance(1001);
  EXPECT_TRUE(IsCloudActive());

  CloudMgr->StampOffTime(false);
  CloudMgr->SetActive(false);
  Clock::Advance(24 * 3'600'000);
  EXPECT_FALSE(IsCloudActive());
  Clock::Advance(10'001);
  EXPECT_TRUE(IsCloudActive());
}

TEST_F(Cloud, ALostBatchIsNoSuccessButWhatCameStays) {
  addresses.pop_back();
  first.answer = [&](const std::string&) { return first.asked.size() == 2 ? Bytes() : ToBig5("h|1,1\r"); };
  TArrayOfString ids;
  for (int i = 0; i < 25'000; ++i) ids.push_back(Format("%d", i));
  EXPECT_FALSE(Ask(ids));
  EXPECT_EQ(answer.ids.size(), 1u);
  EXPECT_NE(first.asked.at(1).find("|10000,10001,"), std::string::npos);
}

TEST_F(Cloud, MayBeSwitchedOffWhileItWaits) {
  first.answer = [&](const std::string&) {
    SrvDataMgr.reset();
    addresses = {};
    return ToBig5("h|2330,1\r");
  };
  EXPECT_TRUE(Ask());
}

TEST_F(Cloud, OnlyASoundBlockReplacesAFile) {
  const Bytes old(20, 'o'), fresh(20, 'n');
  const ToSrvDataMgr::File file{"FUND", "2330.FUN", "VORFUND", ToSrvDataMgr::Again::NotOnceFetched};
  Files::Save("FUND/2330.FUN", old);
  for (const Bytes& reply : {ToBig5("ERROR: the host is being serviced\r"), Framed(fresh, 1), Framed(Bytes(15, 'n'))}) {
    first.Says(reply);
    EXPECT_FALSE(SrvDataMgr->SrvData_BinFile(file));
    EXPECT_EQ(Content("FUND/2330.FUN"), old);
  }
  first.Says(Framed(fresh));
  for (int twice = 0; twice < 2; ++twice) EXPECT_EQ(Content(SrvDataMgr->FetchBinFile(file)), fresh);
  EXPECT_EQ(first.asked,
            TArrayOfString(4, Format("TOLVAN|TOLVAN||-1|0|%d,2330.FUN,VORFUND|75025\r", TGxCRC::StreamCRC(old))));
  for (const char* name : {"..\\CONFIG.VOR", "/etc/passwd", "a|b"})
    EXPECT_EQ(SrvDataMgr->FetchBinFile({"FUND", name, "VORFUND"}), "");
  EXPECT_EQ(first.asked.size(), 4u);
  EXPECT_EQ(boxes, 0);
}

TEST_F(Cloud, ABatchFetchesWhatDiffers) {
  const Bytes same(20, 's'), fresh(20, 'n');
  Files::Save("C/A.CRI", same);
  first.answer = [&](const std::string& line) {
    return line.ends_with("75027\r") ? ToBig5(Format("%d,what\r", TGxCRC::StreamCRC(same))) : Framed(fresh);
  };
  const TArrayOfString paths = SrvDataMgr->GetBinaryFileBatch({{"C", "A.CRI", "K"}, {"C", "A.FLD", "K"}});
  EXPECT_EQ(Content(paths.at(0)), same);
  EXPECT_EQ(Content(paths.at(1)), fresh);
}

TEST_F(Cloud, ASilentHostTimesOutButASlowOneDoesNot) {
  first.stays = true;
  const HostPort address = SplitHostPort(first.Address());
  const std::int64_t start = Clock::Ticks();
  const TGxDATAREQ::TextReply silence = TGxDATAREQ::DO_ReqS_string(address, 1, "?");
  EXPECT_TRUE(silence.timed_out && silence.text == "\r");
  EXPECT_NEAR(Clock::Ticks() - start, 5000, 500);

  int pieces = 0;
  const Loop::Timer trickle(4000, [&] { first.Send(2, ToBig5(++pieces < 3 ? "a" : "\r")); });
  EXPECT_EQ(TGxDATAREQ::DO_ReqS_string(address, 1, "?").text, "aa\r");
}

}  // namespace
