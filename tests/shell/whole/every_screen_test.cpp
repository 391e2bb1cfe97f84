// Every screen that the program has, opened through the main window in the middle of a trading day.
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "chart/SamplePage.h"
#include "screens/base/Screen.h"
#include "shell/screen_factory.h"
#include "support/WholeProgram.h"
#include "toolkit/testing/TextWatcher.h"

namespace {

// The pattern screens list the stocks that have their pattern, the searches those that have a word, and three quote
// lists what only the user or the cloud brings.
bool MayBeEmpty(int screen) {
  return (screen >= 10429 && screen <= 10599 && (screen < 10515 || screen > 10517)) ||
         std::set{10421, 10602, 10603, 10604, 10605, 11004, 11005}.contains(screen);
}

using TextsByCanvas = std::map<const ui::Canvas*, std::set<std::string>>;

// A grid, its captions and a clock are no content: that takes different figures, or lines to read.
void ExpectSomethingToRead(TfrmFunc& screen, TextsByCanvas& drawn) {
  std::set<std::string> texts;
  for (int i = 0; i < screen.Layout->GetPaneCount(); ++i)
    if (const ToPict* const pane = screen.Layout->GetPane(i)) texts.merge(drawn[&pane->canvas]);
  const auto figures =
      std::ranges::count_if(texts, [](const std::string& text) { return ParseFloat(text).has_value(); });
  if (std::set{10221, 10222, 10600}.contains(screen.FuncType))
    EXPECT_GE(texts.size(), 12u);
  else
    EXPECT_GE(figures, IsChartScreen(screen.FuncType) || IsRealTimeScreen(screen.FuncType) ? 12 : 8);
}

// While the day is traded, some columns wait for the evening's figures.
void ExpectRowsWithValues(TfrmFunc& screen) {
  ASSERT_GT(screen.RecordCount(), 0);
  if (IsRealTimeScreen(screen.FuncType)) return;  // their cells are fetched as they are drawn
  ToLEH& table = *screen.Handler;
  const int columns = static_cast<int>(table.GetHeaderLineText().size());
  std::set<int> filled;
  for (int item = 0; TrKovaFile* const row = table.GetRecord(item); ++item) {
    table.PrepareRecord(*row);
    for (int column = 0; column < columns; ++column)
      if (!Trim(table.GetCellText(item, column, *row, CellUse::Report)).empty()) filled.insert(column);
  }
  EXPECT_GT(std::ssize(filled), columns / 2);
}

// Also when the table would be computed differently now.
void ExpectACancelToChangeNothing(TfrmFunc& table) {
  const ResultFile shown = table.Result;
  bool asked = false;
  const auto driver =
      std::exchange(ui::ModalDriver, [&](ui::Form& setup) { asked = true, setup.SetResult(ui::kCancel); });
  KOVA().ExRightsAdjustSwitch = true;
  table.DoSetup();
  KOVA().ExRightsAdjustSwitch = false;
  ui::ModalDriver = driver;
  EXPECT_TRUE(!asked || (table.Result == shown && table.ComesBack() && !table.Cancelled));
}

bool IsPicture(const ui::Canvas& canvas) {
  return std::set(canvas.Pixels().begin(), canvas.Pixels().end()).size() > 100;
}

}  // namespace

TEST(WholeProgram, EveryScreenOpensWithContentAndWithoutAnError) {
  WholeProgram program;
  program.Start();
  program.PlayUntil(sample::At(10, 0));
  const auto driver = std::exchange(ui::ModalDriver, [](ui::Form& setup) { setup.SetResult(ui::kOk); });
  TextsByCanvas drawn;
  ui::TextWatcher = [&](const ui::Canvas& canvas, std::string_view text) { drawn[&canvas].insert(Trim(text)); };
  std::string errors;
  int second = sample::At(10, 0);
  for (const int number : ScreenNumbers()) {
    SCOPED_TRACE(number);
    program.Child().SetStkID(sample::kBlueChip);
    constexpr int kDealersByWeek = 20112;
    program.Child().Record.Edit = {sample::kBlueChip,
                                   number == kDealersByWeek ? KOVA().Dealers().at(0).Code : KOVA().Brokers().at(0).Code,
                                   KOVA().LastDataDate()};
    drawn.clear();
    program.Open(number);
    EXPECT_EQ(program.Child().iActiveFuncType(), number);
    TfrmFunc& screen = *program.Child().Screen();
    if (IsRealTimeScreen(number) || IsChartScreen(number)) program.PlayUntil(second += 20);
    const ui::Canvas picture = screen.Layout->Picture();
    if (!MayBeEmpty(number)) {
      SamplePage::SavePicture(picture, "screen" + std::to_string(number));
      if (number == kHomeScreen || number == kEditStartScreen)
        EXPECT_TRUE(IsPicture(picture));
      else
        ExpectSomethingToRead(screen, drawn);
    }
    if (screen.Result && (!MayBeEmpty(number) || screen.RecordCount() > 0)) ExpectRowsWithValues(screen);
    if (screen.Result) ExpectACancelToChangeNothing(screen);
    EXPECT_EQ(std::exchange(errors, program.Errors()), program.Errors());
  }
  ui::TextWatcher = {};
  ui::ModalDriver = driver;
}
