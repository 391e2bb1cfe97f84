#include "foundation/threads/OnlyCopy.h"

#include <gtest/gtest.h>

#include <optional>

TEST(OnlyCopy, IsHeldByOneAtATime) {
  std::optional<OnlyCopy> first("測試");
  EXPECT_TRUE(*first);
  const OnlyCopy refused("測試");  // lasts while a message tells the user
  EXPECT_FALSE(refused);
  EXPECT_TRUE(OnlyCopy("測試2"));
  first.reset();
  EXPECT_TRUE(OnlyCopy("測試"));
}
