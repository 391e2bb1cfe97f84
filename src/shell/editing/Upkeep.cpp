#include "shell/editing/Upkeep.h"

#include <chrono>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "foundation/Guard.h"
#include "foundation/text/Text.h"
#include "toolkit/services/TGxSCR.h"
#include "toolkit/services/TfrmDlgNotice.h"

namespace {
ui::Handle running = 0;
}

void ForgetResults() {
  ToKOVA::DeleteTempFiles(".");
  KOVA().ClearCachedSeries();
}

bool Upkeep::Running() { return ui::Find(running) != nullptr; }

// Its notices are windows of their own: while the program's one notice is shown, no other message would be.
void Upkeep::Start(ui::Form& main, ui::Form& editing_window, std::deque<Step> steps) {
  if (steps.empty() || Running()) return;
  auto* const notice = ui::New<TfrmDlgNotice>(&editing_window, ui::kWhite, ui::kNavy, false);
  notice->SetOnTop(false);  // of other programs
  notice->SetMessage(steps.front().notice);
  TGxSCR::PlaceControl(*notice, &editing_window);
  notice->Show();

  auto* const upkeep = ui::New<Upkeep>(main, std::move(steps));
  running = upkeep->Id();
  upkeep->notice_ = notice->Id();
  upkeep->BeginStep();
}

Upkeep::Upkeep(ui::Form& main, std::deque<Step> steps) : Component(&main), main_(main), steps_(std::move(steps)) {}

Upkeep::~Upkeep() {
  if (!worker_.joinable()) return;
  for (; working_; std::this_thread::sleep_for(std::chrono::milliseconds(1)))
    Gateway::StopUpkeep();  // again and again: the thread may not have begun yet
  worker_.join();
  Guard("Upkeep.Destroy", ForgetResults);
}

void Upkeep::BeginStep() {
  working_ = true;
  worker_ = std::thread([this, work = steps_.front().work, id = Id()] {
    std::string failure;
    bool go_on = false;
    if (!Guard("Upkeep.Execute", [&] { go_on = work(failure); })) failure = "存檔失敗";
    ui::Post(id, [this, go_on, failure] { EndStep(go_on, failure); });
    working_ = false;
  });
}

void Upkeep::EndStep(bool go_on, const std::string& failure) {
  worker_.join();
  ForgetResults();  // one that has failed may have changed other files
  if (!failure.empty()) failures_ += failure + "\r\n";
  if (const auto& done = steps_.front().done; go_on && done) Guard("Upkeep.EndStep", done);
  steps_.pop_front();

  auto* const notice = static_cast<TfrmDlgNotice*>(ui::Find(notice_));
  if (go_on && !steps_.empty()) {
    BeginStep();
    if (notice) notice->SetMessage(steps_.front().notice);
    return;
  }
  running = 0;
  if (notice) notice->Release();
  if (!failures_.empty()) {
    TfrmDlgNotice complaint(&main_, ui::kRed, ui::kNavy, true);
    complaint.SetMessage(Trim(failures_));
    TGxSCR::PlaceControl(complaint, &main_);
    complaint.ShowModal();
  }
  Release();
}
