#include "application/warnings/ToStkWarnThrd.h"

#include "foundation/threads/Loop.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/values/TGxVAR.h"
#include "records/service/IKovadata.h"

namespace {

constexpr TrTimeW kAfterLastBar = 9999;

bool Holds(const ToStkWarnThrd::Task& task, const ToStkWarnThrd::Stock& stock) {
  const PackedDateTime bar = TGxDTU::PackDateTime(task.date, static_cast<TrTimeW>(stock.bar.value_or(kAfterLastBar)));
  Bytes series;
  bool ok = false;
  task.data->GetFormulaValues(task.formula, task.period, stock.id, bar, bar, task.requester, series, ok);
  const TArrayOfSingle values = TGxVAR::VariantToSingles(series);
  return ok && !values.empty() && HasValue(values[0]) && values[0] != 0;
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
