#pragma once
// The stocks of the watch list that show a pattern on one day.
#include "screens/tables/base/TfrmFunc010400.h"

// A pattern of the provider's: the criterion of "KTYPES.CRI" that is named like the screen.
class TfrmFunc010429 : public TfrmFunc010400 {
 public:
  using TfrmFunc010400::TfrmFunc010400;
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  bool IsCriteriaScreen() override { return true; }
  void SelectCalcRecords(TarKovaFile& batch, const TrCalcFilePar& par) override { RunScreening(batch, par); }
};

// One of the user's, of candles (010602) or of prices (010603), with what followed it in each stock's history. Whoever
// opens the screen stores the pattern in the user's settings: "NAME" and "SOC", each with the screen's number.
class TfrmFunc010602 : public TfrmFunc010429 {
 public:
  using TfrmFunc010429::TfrmFunc010429;
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  void AfterCreate() override;  // takes the stored pattern; again for another one
  std::optional<Criterion> GetCriteriaText() override;
  std::string GetFuncDataFileName(const TrFuncParam& par) override;

 private:
  std::string formula_;
  int cell_ = 0;  // of the user's sheet of patterns
};
