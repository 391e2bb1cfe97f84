#pragma once
// The one form behind the dialogs that edit the style of a chart type: a preview, and a row for each field.
#include <functional>
#include <string>
#include <vector>

#include "chart/ChartStyle.h"
#include "chart/panes/ToPict.h"
#include "toolkit/Form.h"

struct StyleField {
  enum Kind { Color, Pixels, Number, Flag, Formula };
  static constexpr int kOfLine = -1;  // the place of a colour that is the line's own, not the style's
  Kind kind;
  int place;
  std::string name, label;
};

struct StyleDescription {
  std::string name, caption;
  std::vector<StyleField> fields;
  std::function<void(ToPict&, const ChartStyle&, ui::Color of_line)> preview;
  enum Extra { None, Defaults, Help } extra = None;  // a third button
  std::string help_topic = {};
  enum Formulas { Editable, Fixed, Hidden } formulas = Editable;
};

class StyleDialog : public ui::Form {
 public:
  StyleDialog(ui::Form* owner, StyleDescription description, ChartStyle style, ui::Color of_line);
  ChartStyle Style();  // fields that it came without stay away
  ui::Color LineColor() const { return of_line_; }

 private:
  ui::Row RowOf(const StyleField& field);
  void ShowField(const StyleField& field);
  void AskColor(const StyleField& field);
  void AskFormula(const StyleField& field);
  bool IsValid(const StyleField& field);

  const StyleDescription description_;
  ChartStyle style_;
  ui::Color of_line_;
  ToPict preview_{this, "preview"};
};
