#include "foundation/threads/OnlyCopy.h"

#include <gtest/gtest.h>

#include <optional>

TEST(OnlyCopy, IsHeldByOneAtATime) {
  std::optional<OnlyCopy> first("測試");
  EXPECT_TRUE(*first);
  EXPECT_FALSE(OnlyCopy("測試"));
  EXPECT_TRUE(OnlyCopy("測試2"));
  first.reset();
  EXPECT_TRUE(OnlyCopy("測試"));
}
