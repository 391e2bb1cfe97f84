#include "foundation/files/TGxDEBUG.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "foundation/files/Files.h"
#include "foundation/text/Text.h"
#include "foundation/time/Clock.h"
#include "support/Lines.h"
#include "support/TestFolder.h"

namespace {

double Seconds(const std::function<void()>& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

TEST(TGxDEBUG, KeepsTheNewestLines) {
  const TestFolder folder;
  Clock::Set(Clock::Join({2024, 5, 31, 9, 8, 7}));
  for (const char* message : {"1", "2", "3", "台積電"}) TGxDEBUG::WriteLog("", message, true, 3);
  Clock::UseSystem();
  EXPECT_EQ(LinesOf("RESULT.TXT").Text(),
            "2024/05/31 09:08:07 2\r\n2024/05/31 09:08:07 3\r\n2024/05/31 09:08:07 台積電\r\n");
  TGxDEBUG::WriteToResult("RESULT.TXT", "a\r\nb", true, 3);
  EXPECT_EQ(LinesOf("RESULT.TXT").Count(), 3);
  EXPECT_EQ(LinesOf("RESULT.TXT")[1], "a");
  TGxDEBUG::WriteToResult("RESULT.TXT", "c", false, 3);
  EXPECT_EQ(LinesOf("RESULT.TXT").Text(), "c\r\n");
}

TEST(TGxDEBUG, FourThreadsLoseNoLine) {
  const TestFolder folder;
  std::vector<std::thread> threads;
  for (int t = 0; t < 4; ++t)
    threads.emplace_back([t] {
      for (int i = 0; i < 250; ++i) TGxDEBUG::LogExcept(Format("%d/%d", t, i));
    });
  for (auto& thread : threads) thread.join();
  StringList messages(true);
  for (const auto& line : LinesOf("EXCEPT.ERR")) messages.Add(line.text.substr(20));
  EXPECT_EQ(messages.Count(), 1000);
}

TEST(TGxDEBUG, ABurstIntoALongLogIsNoPause) {
  const TestFolder folder;
  std::string text;
  for (int i = 0; i < 10'000; ++i)
    text += "2024/05/31 09:08:07 ToKernel.doDecode: a line as long as they usually are\r\n";
  ASSERT_TRUE(Files::Save("EXCEPT.ERR", ToBig5(text)));
  for (int i = 0; i < 999; ++i) TGxDEBUG::LogExcept("burst");
  EXPECT_EQ(LinesOf("EXCEPT.ERR").Count(), 10'999) << "a cut for each line would rewrite the file each time";
  TGxDEBUG::LogExcept("burst");
  EXPECT_EQ(LinesOf("EXCEPT.ERR").Count(), 10'000);
}

TEST(TGxDEBUG, AnUnwritableLogCostsItsRetriesOnce) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("A.LOG", ToBig5("old\r\n")));
  std::filesystem::permissions(folder.Path("A.LOG"), std::filesystem::perms::owner_read);
  EXPECT_GT(Seconds([] { TGxDEBUG::WriteLog("A.LOG", "first"); }), 0.39);
  EXPECT_TRUE(LinesOf("EXCEPTERR.ERR")[0].ends_with(" first try=4"));
  TGxDEBUG::WriteLog("A.LOG", "second");
  EXPECT_TRUE(LinesOf("EXCEPTERR.ERR")[0].ends_with(" first try=4")) << "no further tries";
  TGxDEBUG::WriteToResult("A.LOG", "block");
  EXPECT_EQ(LinesOf("A.LOG.ERR").Text(), "block\r\n");
  std::filesystem::permissions(folder.Path("A.LOG"), std::filesystem::perms::owner_all);
  TGxDEBUG::WriteLog("A.LOG", "third");
  EXPECT_EQ(LinesOf("A.LOG").Count(), 2);
}
