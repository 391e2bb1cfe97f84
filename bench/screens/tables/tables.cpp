// From the key to the painted table, on a market of the real size.
#include <benchmark/benchmark.h>

#include "application/TolStkGrpMgr.h"
#include "data_engine/CreateFiles.h"
#include "foundation/Services.h"
#include "sample/folder/Output.h"
#include "sample/folder/folder.h"
#include "screening/ToCriGrpMgr.h"
#include "screens/base/Screen.h"
#include "screens/tables/analyses/analyses.h"
#include "screens/tables/brokers/TfrmFunc010106.h"
#include "screens/tables/closing/TfrmFunc010107.h"
#include "screens/tables/screening/TfrmFunc010429.h"
#include "screens/tables/screening/TfrmFunc010515.h"
#include "screens/tables/screening/TfrmFunc010516.h"
#include "support/OneScreen.h"
#include "support/TestFolder.h"
#include "support/Tokens.h"

namespace {

constexpr int kDays = 20;

// The application is started anew for each measurement, so that it has read nothing yet.
class Started {
 public:
  Started() {
    static const TestFolder folder;
    static const TrDateW last_day = [] {
      sample::Recipe recipe = sample::kLarge;
      recipe.broker_days = kDays;
      const sample::Market market(recipe);
      sample::WriteFolder(market, folder.Path());
      return market.LastDay();
    }();
    Clock::Set(TGxUnionDate::WordToDateTime(last_day) + std::chrono::hours(22));
    settings_.Load();
    CreateServices();
    kova_.emplace(settings_).Init(CreateFiles());
    ui::ModalDriver = [](ui::Form& form) { form["bbCancel"].Click(); };
  }
  ~Started() {
    ui::ModalDriver = {};
    kova_.reset();
    FreeServices();
  }

 private:
  Settings settings_;
  std::optional<ToKOVA> kova_;
};

template <tables::Description describe>
struct Opened : Started, OneScreen<TableScreen<describe>> {
  explicit Opened(int number)
      : OneScreen<TableScreen<describe>>(
            number, [](TfrmBaseChild& child) { child.Record.GroupID = TolStkGrpMgr::kAllStocks; }) {
    const TArrayOfSingle& days = KOVA().GetCachedSeries(0);
    this->Screen().Param.DateStart = AsDateTime(days[kDays - 1]);
    this->Screen().Param.DateEnd = AsDateTime(days[0]);
  }
  void Press(int key) {
    ui::Press(this->child, key);
    this->Settle();
  }
};

template <tables::Description describe>
void TwentyDays(benchmark::State& state) {
  Opened<describe> s(static_cast<int>(state.range(0)));
  for (auto _ : state) s.Press(ui::kF5);
  state.counters["rows"] = s.Screen().RecordCount();
}
void Once(benchmark::internal::Benchmark* run) {
  run->Unit(benchmark::kMillisecond)->Iterations(1)->MeasureProcessCPUTime();
}
BENCHMARK(TwentyDays<tables::ChipTable>)->DenseRange(10400, 10403)->Apply(Once);
BENCHMARK(TwentyDays<tables::MarginTable>)->Arg(10409)->Arg(10411)->Apply(Once);
BENCHMARK(TwentyDays<tables::ReportTable>)->Arg(10412)->Arg(10417)->Apply(Once);
BENCHMARK(TwentyDays<tables::RankingTable>)->Arg(10427)->Apply(Once);

template <class Screen>
void OneDay(benchmark::State& state) {
  const Started started;
  KOVA().Criteria().GetActiveCri()->Formula =
      Tokens("4 > [258,-1,X,20] && 6 > [259,-1,X,5]");  // it has five display fields
  OneScreen<Screen> s(static_cast<int>(state.range(0)),
                      [](TfrmBaseChild& child) { child.Record.GroupID = TolStkGrpMgr::kAllStocks; });
  s.Screen().Param.DateStart = s.Screen().Param.DateEnd = TGxDTU::PackDateTime(KOVA().LastDataDate(), 0);
  for (auto _ : state) ui::Press(s.child, ui::kF5), s.Settle();
  state.counters["rows"] = s.Screen().RecordCount();
}
// The minutes of a few stocks serve as those of all.
void GiveAllStocksMinutes(int days) {
  sample::Recipe recipe = sample::kSmall;
  recipe.minute_days = days;
  const sample::Market market(recipe);
  const TArrayOfString ids = KOVA().Groups().GetAllStockCodes();
  const std::string folder = Files::StartFolder();
  const TestFolder made;
  sample::WriteFolder(market, made.Path());
  const auto stocks = market.OfKind(sample::Kind::Stock);
  for (std::size_t i = 0; const std::string& id : ids) {
    const std::string file = Format("%s/REALDATA/%.2s/%s.1M", folder, id, id);
    std::filesystem::remove(file);
    std::filesystem::create_hard_link(
        made.Path(sample::Output::NameOf("REALDATA", *stocks[i++ % stocks.size()], ".1M")), file);
  }
}

void SearchOfMinutes(benchmark::State& state) {
  const Started started;
  GiveAllStocksMinutes(150);
  ToCri& condition = *KOVA().Criteria().GetActiveCri();
  condition.Formula = Tokens("4 > [258,-1,X,20] && 6 > [259,-1,X,5]");
  condition.Period = Period::kOneMinute;
  OneScreen<TfrmFunc010515> s(10515, [](TfrmBaseChild& child) { child.Record.GroupID = TolStkGrpMgr::kAllStocks; });
  s.Screen().Param.DateEnd = AsDateTime(KOVA().GetSeriesRange(0, Period::kOneMinute, sample::kBlueChip).dates.at(0));
  for (auto _ : state) ui::Press(s.child, ui::kF5), s.Settle();
  state.counters["rows"] = s.Screen().RecordCount();
  condition.Period = Period::kDay;  // it is saved at the end
}
BENCHMARK(SearchOfMinutes)->Apply(Once);

BENCHMARK(OneDay<TfrmFunc010100>)->Arg(10100)->Apply(Once);
BENCHMARK(OneDay<TfrmFunc010106>)->Arg(10106)->Apply(Once);
BENCHMARK(OneDay<TfrmFunc010107>)->Arg(10107)->Apply(Once);
BENCHMARK(OneDay<TfrmFunc010429>)->Arg(10431)->Arg(10457)->Apply(Once);
BENCHMARK(OneDay<TfrmFunc010515>)->Arg(10515)->Apply(Once);
BENCHMARK(OneDay<TfrmFunc010516>)->Arg(10516)->Apply(Once);

void SortTable(benchmark::State& state) {
  Opened<tables::ChipTable> s(10400);
  s.Press(ui::kF5);
  int turn = 0;
  for (auto _ : state) {
    s.Screen().SetSortColumn(1 + turn++ % 13, true);
    s.Settle();
  }
}
BENCHMARK(SortTable)->Unit(benchmark::kMillisecond)->Iterations(52);

void TurnPage(benchmark::State& state) {
  Opened<tables::ChipTable> s(10400);
  s.Press(ui::kF5);
  for (auto _ : state) s.Press(ui::kPageDown);
}
BENCHMARK(TurnPage)->Unit(benchmark::kMillisecond)->Iterations(50);

}  // namespace
