// Whatever the program has kept of earlier answers, in memory and in files, it shows what a fresh start without them
// would.
#include <gtest/gtest.h>

#include "dialogs/layouts/layout_list.h"
#include "foundation/files/utility_files.h"
#include "foundation/values/TGxVAR.h"
#include "indicators/catalogue/ToCustIdxMgr.h"
#include "indicators/catalogue/ToParamMgr.h"
#include "sample/market/trades.h"
#include "screening/ToCriGrpMgr.h"
#include "screens/base/Screen.h"
#include "screens/chart/TfrmFunc0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/panes/ChartPane.h"
#include "support/Answers.h"
#include "support/Tokens.h"
#include "support/WholeProgram.h"

namespace {

using sample::At;

using Shown = std::map<std::string, std::vector<std::uint32_t>>;  // the bits of the numbers of each pane or row

void Add(Shown& shown, const std::string& name, std::span<const float> values) {
  for (const float value : values) shown[name].push_back(AsDateTime(value));
}

class AlwaysCurrent : public testing::Test {
 protected:
  static constexpr int kScreening = 10515, kRatios = 10417, kBrokersOfStock = 10302;
  static constexpr int kCandles = 0, kVolume = 1, kOneMinute = Period::kOneMinute;

  // The stored days end before yesterday; the hosts play today.
  AlwaysCurrent() {
    sample::Recipe recipe = sample::kSmall;
    recipe.today = sample::AddDays(recipe.today, -1);
    sample::WriteFolder(sample::Market(recipe), Folder());
    sample::WritePictures(sample::SmallMarket(), Folder());
    sample::BeginDay(sample::SmallMarket(), Folder());
    Clock::Set(sample::SmallHost().Moment(At(8, 30)));
    program.Start();
    ToCustIdx& own = *KOVA().CustIdxs().Find(custom_ = KOVA().Params().CreateCustomIndicator(0));
    own.Items().Add()->Formula = "[6,-1,X]";
    own.SetChanged(true);
    LayoutList list = LayoutList::OfChart(kChartScreen);
    list.entries = {{0, 1, "試"}};  // two panes
    list.Save();
    EditCriterion(20);
    OpenWindows();
  }
  std::string Folder() const { return program.market.folder.Path(); }

  // The same digits change at places of which a weak hash makes nothing.
  static void EditCriterion(int days) {
    constexpr std::size_t kDistance = 128;
    const auto formula = [days](int padding) {
      return Tokens(Format("4 > 258(#%d) && 1 > #%s && 1 < 258(#%d)", days, std::string(padding, '0') + "1", days));
    };
    int padding = 0;
    const auto distance = [&](const std::string& text) {
      return text.rfind(Format(",%d]", days)) - text.find(Format(",%d]", days));
    };
    while (distance(formula(padding)) < kDistance) ++padding;
    KOVA().Criteria().GetActiveCri()->Formula = formula(padding);
  }

  void OpenWindows() {
    const auto open = [&](int screen, const std::string& id) {
      TfrmBaseChild* const child = program.main->NewChild(kHomeChild, screen, {id, "", nullptr});
      program.Settle();
      screens_.push_back(child->Screen());
    };
    screens_.clear();
    for (const char* id : {sample::kBlueChip, sample::kListedIndex, sample::kEmerging}) {
      open(kChartScreen, id);
      auto& chart = dynamic_cast<TfrmFunc0108&>(*screens_.back()).Chart();
      chart.Pane(kVolume).LoadIndicator(kOneMinute, custom_);
      chart.ResetAllPanes();
    }
    const Answers answers(Confirmations());
    for (const int screen : {kScreening, kRatios, kBrokersOfStock}) open(screen, sample::kBlueChip);
  }
  static std::deque<Answers::Step> Confirmations() {  // of the dialogs of the tables
    const auto confirm = [](ui::Form& form) { form["bbOK"].Click(); };
    const auto finished_day = [](ui::Form& form) {
      form["cbDate"].SetValue(static_cast<int>(form["cbDate"].Items().size()) - 2), form["bbOK"].Click();
    };
    return {{"TfrmDlg010515", finished_day}, {"TfrmDlg010400", confirm}, {"TfrmDlg010400", confirm}};
  }
  void AskTablesAnew() {
    const Answers answers(Confirmations());
    for (TfrmFunc* const screen : screens_)
      if (!dynamic_cast<TfrmFunc0108*>(screen)) screen->DoSetup();
  }

  Shown WhatIsShown() {
    program.Settle();
    Shown shown;
    for (TfrmFunc* const screen : screens_) {
      const std::string name = Format("%d %s ", screen->FuncType, screen->Param.laStock);
      if (auto* const chart = dynamic_cast<TfrmFunc0108*>(screen)) {
        for (const int pane : {kCandles, kVolume})
          for (int slot = 0; const TArrayOfSingle& values : chart->Chart().Pane(pane).Slots())
            Add(shown, name + Format("pane %d slot %d", pane, slot++), values);
        const PaneSlots& minutes = chart->Chart().Pane(kVolume).Slots();
        EXPECT_EQ(minutes[kFirstLine], minutes[kVolumeSlot]) << name << "a line that copies its bars";
      } else {
        for (int i = 0; i < screen->RecordCount(); ++i) {
          const TrKovaFile& row = *screen->RecordAt(i);
          Add(shown, name + row.Info.Code.str(), std::vector<float>(std::begin(row.Values), std::end(row.Values)));
        }
      }
    }
    return shown;
  }

  // The charts have to notice it by themselves, the tables when they are asked again.
  void Expect(const char* after) {
    SCOPED_TRACE(after);
    for (int second = 0; second < 3; ++second) Clock::Advance(1000), program.Settle();
    AskTablesAnew();
    const Shown kept = WhatIsShown();
    std::vector<TrFuncParam> asked;
    for (const TfrmFunc* const screen : screens_) asked.push_back(screen->Param);

    program.main->CloseAllChildren();
    program.End();
    TGxU::DeleteTree("KOVATEMP", true);
    program.Start();
    OpenWindows();
    for (std::size_t i = 0; i < asked.size(); ++i)
      if (!dynamic_cast<TfrmFunc0108*>(screens_[i])) screens_[i]->Param = asked[i];
    AskTablesAnew();
    const Shown fresh = WhatIsShown();
    TArrayOfString wrong;
    for (const auto& [name, values] : fresh)
      if (const auto found = kept.find(name); found == kept.end() || found->second != values) wrong.push_back(name);
    for (const auto& [name, values] : kept)
      if (!fresh.contains(name)) wrong.push_back("not " + name);
    EXPECT_EQ(Join(wrong, "\n"), "");
    EXPECT_NE(fresh, std::exchange(before_, fresh)) << "the change shows";
  }

  WholeProgram program{SampleMarket::kEmptyFolder};
  int custom_ = 0;
  std::vector<TfrmFunc*> screens_;
  Shown before_;
};

// As the downloader does, behind the program's back.
template <class Record>
void Edit(const std::string& file, const std::function<void(std::vector<Record>&)>& edit) {
  Bytes bytes;
  ASSERT_EQ(Files::Load(file, bytes), Files::Loaded::Yes) << file;
  const auto first = bytes.begin() + static_cast<std::ptrdiff_t>(bytes.size() % sizeof(Record));  // behind the header
  auto records = TGxVAR::FromVariant<Record>({first, bytes.end()});
  edit(records);
  const Bytes edited = TGxVAR::ToVariant(records);
  bytes.erase(first, bytes.end());
  bytes.insert(bytes.end(), edited.begin(), edited.end());
  Files::Save(file, bytes);
}

void CorrectBars(float factor) {
  for (const char* id : {sample::kBlueChip, sample::kListedIndex})
    Edit<TrSTKDATA>(Format("STKDATA/%.2s/%s.A", id, id), [&](auto& days) {
      for (TrSTKDATA& day : std::span(days).last(9)) day.Close = day.Close * factor;
    });
}

}  // namespace

TEST_F(AlwaysCurrent, AfterEachKindOfChange) {
  for (const int second : {0, 30, 90, 150, 400, 410}) {
    Clock::Advance(9000);  // after which a trade brings the lines up to date too
    program.PlayUntil(At(9, 0) + second);
  }
  Expect("trades");
  program.PlayUntil(At(9, 40));

  sample::WriteFolder(sample::SmallMarket(), Folder());
  Expect("the download of yesterday");
  CorrectBars(1.5f);
  Expect("corrected bars");
  program.main->CloseAllChildren();
  program.End();
  CorrectBars(0.5f);
  program.Start();
  OpenWindows();
  Expect("bars corrected while the program was closed");

  Edit<TrCAPITALSTK>("CAPITAL.STK", [](auto& stocks) {
    for (TrCAPITALSTK& stock : stocks) stock.Capital = stock.Capital * 2;
  });
  Edit<TrBrokerLst>("BROKER.LST", [](auto& brokers) { brokers.resize(brokers.size() / 2); });
  Files::Save("OFFSTOCK.TXT", ToBig5(std::string(sample::kOtcStock) + "\r\n"));
  Expect("shorter lists and other capitals");
  Files::Delete("OFFSTOCK.TXT");
  Expect("a new stock");

  EditCriterion(60);
  Expect("an edited criterion");
  Gateway::CLEAR_REAL_DATA();
  program.main->DO_PROCESS_EVENT_LIST("@J,999");
  Expect("the market clear");
}
