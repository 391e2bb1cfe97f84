#include "dialogs/TfrmDlgKova.h"

#include "application/ToKOVA.h"
#include "foundation/time/TGxDTU.h"

TfrmDlgKova::TfrmDlgKova(ui::Form* owner, std::string name)
    : Form(owner, std::move(name), "設定"), IndexId(kWeightIndexId), IndexName(kWeightIndexName) {
  OnOpen = [this] { ShowValues(); };
  OnClose = [this] {
    if (Result() == ui::kOk) StoreValues();
  };
}

void TfrmDlgKova::Accept() {
  ShowValues();
  StoreValues();
}

TArrayOfString TfrmDlgKova::FillValues(int field, int period, int date_style) {
  DateChoices choices = KOVA().GetDateAxisTexts(field, period, IndexId, date_style);
  values_ = std::move(choices.dates);
  return std::move(choices.texts);
}

PackedDateTime TfrmDlgKova::GetValueAt(int index) const {
  return index >= 0 && index < std::ssize(values_) ? AsDateTime(values_[index]) : 0;
}

int TfrmDlgKova::IndexOfDate(PackedDateTime date) const {
  int i = static_cast<int>(values_.size()) - 1;
  while (i >= 0 && TGxDTU::DateWordOf(GetValueAt(i)) != TGxDTU::DateWordOf(date)) --i;
  return i;
}
