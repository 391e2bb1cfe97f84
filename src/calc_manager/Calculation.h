#pragma once
// The formula text of a request, made ready to run: one token, a run of them, or that followed by lines with the
// criteria that it names. It never changes, so that many securities and threads may share it.
#include <memory>
#include <string_view>

#include "indicators/formulas/TGxSOC.h"
#include "security_calc/Evaluation.h"

class Formula;
class SelfReference;

class Calculation {
 public:
  // Tokens that name this period or security count as those of the request.
  Calculation(std::string_view text, int period, std::string_view id = {});
  ~Calculation();
  static int PeriodOfFirstToken(std::string_view text);  // days when it names none

  // When the text is just one field of the bars or of some records; else -1.
  int FieldCode() const { return field_; }

  // The values of the window, oldest first; empty: no answer. `own` are those of the evaluation.
  TArrayOfSingle Run(Evaluation& evaluation, BarSpan window, const Evaluation::OwnCodes& own) const;

 private:
  int field_ = -1;
  TArrayOfSingle parameters_;
  std::shared_ptr<const Formula> formula_;
  std::unique_ptr<const SelfReference> self_reference_;
};

// A run of tokens without references, for evaluations in that period. Null: it cannot be calculated.
std::shared_ptr<const Formula> CompiledFormula(int period, const TarSocCode& tokens);
