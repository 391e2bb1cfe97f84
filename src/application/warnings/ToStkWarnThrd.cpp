#include "application/warnings/ToStkWarnThrd.h"

#include "foundation/market/calc_codes.h"
#include "foundation/threads/Loop.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"
#include "foundation/values/TGxVAR.h"
#include "records/layouts/history_records.h"
#include "records/service/IKovadata.h"

namespace {

constexpr TrTimeW kAfterLastBar = 9999;

// An index has the turnover of the market before its first value of the day.
bool HasTraded(const ToStkWarnThrd::Task& task, const ToStkWarnThrd::Stock& stock) {
  constexpr std::string_view kTrades = "107107";
  Bytes records;
  int first = 0, count = 0;
  bool ok = false;
  task.data->GET_TICKLIST(stock.id, kTrades, -1, 1, records, first, count, ok);
  if (ok) return true;
  task.data->GetDataWhole(stock.is_index ? code::kStoredBars : code::kBarRecords, Period::kDay, stock.id, 0, 0, records,
                          count, ok);
  const auto day = TGxVAR::FromVariant<TrSTKDATA>(records);
  return !day.empty() && day[0].Date == task.date && day[0].Volume > 0;
}

bool Holds(const ToStkWarnThrd::Task& task, const ToStkWarnThrd::Stock& stock) {
  const PackedDateTime bar = TGxDTU::PackDateTime(task.date, static_cast<TrTimeW>(stock.bar.value_or(kAfterLastBar)));
  Bytes series;
  bool ok = false;
  task.data->GetFormulaValues(task.formula, task.period, stock.id, bar, bar, task.requester, series, ok);
  const TArrayOfSingle values = TGxVAR::VariantToSingles(series);
  return ok && !values.empty() && HasValue(values[0]) && values[0] != 0 && HasTraded(task, stock);
}

}  // namespace

ToStkWarnThrd::ToStkWarnThrd(Task task, Deliver deliver)
    : number_(task.number), thread_([task = std::move(task), deliver, state = state_](ToMyThread::Signals&) {
        TArrayOfString hits;
        for (const Stock& stock : task.stocks) {
          if (state->stopped) return;
          if (Holds(task, stock)) hits.push_back(stock.id);
        }
        state->posted = true;
        Loop::Post([state, deliver, hits] {
          if (!state->stopped.exchange(true)) deliver(hits);
        });
      }) {
  thread_.Start();
}
