#pragma once
// What both trials have: a security, a period, a range of its bars, and formulas that are calculated over them.
#include <string>

#include "application/trials/TrialBars.h"
#include "toolkit/Form.h"

class ToCriGrp;

class TrialForm : public ui::Form {
 protected:
  TrialForm(ui::Form* owner, std::string name, const std::string& caption, const ToCriGrp& group);
  ui::Item SecurityGroup();  // for the rows; then call SetSecurity
  ui::Row Buttons(const char* help_topic);
  void SetSecurity(const std::string& id, int period);
  virtual void ClearResults() = 0;
  virtual void Run() = 0;

  // Replaces the formula by one that the user picks, and shows it in that edit.
  void Replace(std::string& formula, const std::string& edit, int page_code);
  int Period() { return (*this)["cbxPeriod"].Value(); }
  TArrayOfSingle ChosenBars();                                                            // newest first
  TArraysOfSingle Calculate(const TArrayOfString& formulas, const TArrayOfSingle& bars);  // empty: it failed

  const ToCriGrp& group_;
  std::string id_;
  TrialBars bars_;

 private:
  void OfferBars(int start, int end);
  int ChosenPlace(const char* list);  // also of a typed date
};
