// Between the warning list and the screens that show its hits.
#include "application/ToKOVA.h"
#include "application/warnings/TolWarnStk.h"
#include "foundation/Guard.h"
#include "screens/base/TfrmBaseChild.h"
#include "shell/TfrmMain.h"

void TfrmMain::StartWarnings() {
  kova_->Warnings = std::make_shared<TolWarnStk>();
  kova_->Warnings->OnHits = [this](const WarnHits& hits) {
    ForEachChild([&](TfrmBaseChild& child) {
      if (hits.number == ToWarnStkItem::kTicker) child.Record.TickerHits = hits.now;
      Guard("TfrmMain.PassWarnHitsToChildren: ", [&] { ui::Send(child.Id(), {kWarningHits, hits.number}); });
    });
  };
}

void TfrmMain::RunWarningCycle() {
  if (kova_->Warnings && !kova_->clearing) kova_->Warnings->Cycle();
}

void TfrmMain::ReloadWarnList() {
  if (kova_->Warnings) kova_->Warnings->LoadFromFile();
}

void TfrmMain::FollowWatchLists() {
  if (kova_->Warnings) kova_->Warnings->FollowWatchLists();
}

void TfrmMain::ClearWarningHits() {
  if (kova_->Warnings) kova_->Warnings->ClearAllHits();
  PassOn({kWarningHits, kEveryWarning});
}

void TfrmMain::StopWarnings() {
  if (!kova_ || !kova_->Warnings) return;
  kova_->Warnings->OnHits = nullptr;
  kova_->Warnings->UnregisterAll();
}
