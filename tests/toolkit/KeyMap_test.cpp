#include "toolkit/KeyMap.h"

#include <gtest/gtest.h>

#include <string>

using namespace ui;

namespace {

struct Target {
  std::string log;
  bool Use(int) { return log += "use ", true; }
  bool Pass(int) { return log += "pass ", false; }
};

}  // namespace

TEST(KeyMap, KeysAndShiftsMustMatchAndAnActionMayPass) {
  static constexpr KeyRow<Target> kKeys[] = {
      {kF5, 0, &Target::Use},
      {kDelete, 0, &Target::Pass},
      {kDelete, kAnyShift, &Target::Use},
      {'W', kCtrl, &Target::Use},
  };
  const struct {
    int key;
    unsigned shift;
    const char* log;
  } cases[] = {{kF5, 0, "use "},           {kF5, kCtrl, ""},
               {kF5, kLeftButton, "use "},  // a mouse button is no shift
               {kDelete, 0, "pass use "},  {kDelete, kShift | kAlt, "use "},
               {'W', kCtrl, "use "},       {'W', kCtrl | kShift, ""}};
  for (const auto& c : cases) {
    Target target;
    int key = c.key;
    const bool used = RunKey(kKeys, target, key, c.shift);
    EXPECT_EQ(target.log, c.log) << c.key << ' ' << c.shift;
    EXPECT_EQ(key, used ? int{kNoKey} : c.key);
    EXPECT_EQ(used, target.log.ends_with("use "));
  }
}
