#include "foundation/Guard.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "support/Lines.h"
#include "support/TestFolder.h"

TEST(Guard, AnErrorCostsOneLineAndGivesTheFallback) {
  const TestFolder folder;
  EXPECT_EQ(Guard("never logged", 1, [] { return 2; }), 2);
  EXPECT_TRUE(Guard("never logged", [] {}));
  const auto fail = [](std::string& step) -> int {
    step = ": step 2";
    throw std::runtime_error("x");
  };
  EXPECT_EQ(Guard("ToKernel.Load", 1, fail), 1);
  EXPECT_FALSE(Guard("ToKernel.Save", [] { throw std::logic_error("x"); }));
  const StringList log = LinesOf("EXCEPT.ERR");
  ASSERT_EQ(log.Count(), 2);
  EXPECT_EQ(log[0].substr(20), "ToKernel.Load: step 2 (x)");
  EXPECT_EQ(log[1].substr(20), "ToKernel.Save (x)");
}
