// Every screen that the program has, opened through the main window in the middle of a trading day.
#include <gtest/gtest.h>

#include <set>

#include "chart/SamplePage.h"
#include "screens/base/ToLO.h"
#include "shell/screen_factory.h"
#include "support/WholeProgram.h"

namespace {

// The pattern screens list the stocks that have their pattern, the searches those that have a word, and three quote
// lists what only the user or the cloud brings.
bool MayBeEmpty(int screen) {
  return (screen >= 10429 && screen <= 10599 && (screen < 10515 || screen > 10517)) ||
         std::set{10421, 10602, 10603, 10604, 10605, 11004, 11005}.contains(screen);
}

int ColorsInTheMiddle(const ui::Canvas& picture) {
  std::set<ui::Color> colors;
  const auto pixels = picture.Pixels();
  for (std::size_t i = pixels.size() / 16; i < pixels.size() * 9 / 10; i += 7) colors.insert(pixels[i]);
  return static_cast<int>(colors.size());
}

}  // namespace

TEST(WholeProgram, EveryScreenOpensWithContentAndWithoutAnError) {
  WholeProgram program;
  program.Start();
  program.PlayUntil(sample::At(10, 0));
  const auto driver = std::exchange(ui::ModalDriver, [](ui::Form& setup) { setup.SetResult(ui::kOk); });
  std::string errors;
  int second = sample::At(10, 0);
  for (const int number : ScreenNumbers()) {
    SCOPED_TRACE(number);
    program.Child().SetStkID(sample::kBlueChip);
    constexpr int kDealersByWeek = 20112;
    program.Child().Record.Edit = {sample::kBlueChip,
                                   number == kDealersByWeek ? KOVA().Dealers().at(0).Code : KOVA().Brokers().at(0).Code,
                                   KOVA().LastDataDate()};
    program.Open(number);
    ASSERT_EQ(program.Child().iActiveFuncType(), number);
    TfrmFunc& screen = *program.Child().Screen();
    if (IsRealTimeScreen(number) || IsChartScreen(number)) program.PlayUntil(second += 20);
    const ui::Canvas picture = screen.Layout->Picture();
    if (!MayBeEmpty(number)) {
      SamplePage::SavePicture(picture, "screen" + std::to_string(number));
      EXPECT_GT(ColorsInTheMiddle(picture), 20);
      EXPECT_TRUE(!screen.Result || screen.RecordCount() > 0);
    }
    EXPECT_EQ(std::exchange(errors, program.Errors()), program.Errors());
  }
  ui::ModalDriver = driver;
}
