#pragma once
// The set-up dialogs of the screens that show display fields. Criteria, display fields and the multi-group list are
// changed in place and stay so after a cancel; all else is taken only on OK.
#include <memory>

#include "screens/tables/screening/ScreeningChoices.h"

class TfrmDlgKova;
class TfrmFunc;

// `choices` holds what is in use, and outlives the dialog.
std::unique_ptr<TfrmDlgKova> MakeScreeningDialog(TfrmFunc& screen, ScreeningChoices& choices);
std::unique_ptr<TfrmDlgKova> MakeMultiScreeningDialog(TfrmFunc& screen, ScreeningChoices& choices);
std::unique_ptr<TfrmDlgKova> MakeTrackingDialog(TfrmFunc& screen, ScreeningChoices& choices);
std::unique_ptr<TfrmDlgKova> MakeStatisticsDialog(TfrmFunc& screen, ScreeningChoices& choices);

ToCriGrp& OwnCriteriaGroup(int screen);  // of the tracking and the statistics screen, for their display fields
