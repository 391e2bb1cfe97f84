#include "application/warnings/ToStkWarnThrd.h"

#include "foundation/threads/Loop.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/values/TGxVAR.h"
#include "records/service/IKovadata.h"

namespace {

constexpr TrTimeW kAfterLastBar = 9999;

bool Holds(const ToStkWarnThrd::Task& task, const std::string& id) {
  const PackedDateTime newest = TGxDTU::PackDateTime(task.date, kAfterLastBar);
  Bytes series;
  bool ok = false;
  task.data->GetFormulaValues(task.formula, task.period, id, newest, newest, task.requester, series, ok);
  const TArrayOfSingle values = TGxVAR::VariantToSingles(series);
  return ok && !values.empty() && HasValue(values[0]) && values[0] != 0;
}

}  // namespace

ToStkWarnThrd::ToStkWarnThrd(Task task, Deliver deliver)
    : number_(task.number), thread_([task = std::move(task), deliver, state = state_](ToMyThread::Signals&) {
        TArrayOfString hits;
        for (const std::string& id : task.stocks) {
          if (state->stopped) return;
          if (Holds(task, id)) hits.push_back(id);
        }
        state->posted = true;
        Loop::Post([state, deliver, hits] {
          if (!state->stopped.exchange(true)) deliver(hits);
        });
      }) {
  thread_.Start();
}
