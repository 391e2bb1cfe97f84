#include <algorithm>
#include <array>

#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/TrialForm.h"
#include "dialogs/criteria/trial_dialogs.h"
#include "dialogs/file_questions.h"
#include "dialogs/simple/TfrmDlgShowList.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"
#include "indicators/formulas/TGxSOC.h"
#include "screening/ToCriGrp.h"

namespace {

constexpr std::array kFormulaCaptions = {"買進條件(做多進場，做空出場)：", "賣出條件(做多出場，做空進場)：",
                                         "買進價格(做多進場價，做空出場價)：", "賣出價格(做多出場價，做空進場價)："};
constexpr std::size_t kConditionCount = 2;

constexpr double kNoLimit = 1e9;
constexpr struct Percentage {
  const char *name, *caption;  // "ed" or "TestCalc2_" before the name: its edit, its setting
  double TrialRules::*rule;
  const char* at_first;
  int decimals;
  double limit;  // from which on it counts as 0
} kPercentages[] = {{"StopLoss", "停損(%)：", &TrialRules::stop_loss, "0", 2, 100},
                    {"TakeProfit", "停利(%)：", &TrialRules::take_profit, "0", 2, kNoLimit},
                    {"BuyCost", "買進成本(%)：", &TrialRules::buy_cost, "0.1425", 4, 100},
                    {"SellCost", "賣出成本(%)：", &TrialRules::sell_cost, "0.4425", 4, 100}};

constexpr struct Choice {
  const char *name, *caption;  // "cb" before the name
} kChoices[] = {{"TradeMode", "買賣模式："}, {"CalcType", "獲利計算方式："}};

std::string Key(std::string_view name) { return Format("TestCalc2_%s", name); }
std::string FormulaEdit(std::size_t i) { return Format("edFormula%d", i); }
std::string FigureEdit(std::size_t i) { return Format("ed%2.2d", i); }

class ReturnTrialForm : public TrialForm {
 public:
  ReturnTrialForm(ui::Form* owner, const ToCri& condition, TradeLines style)
      : TrialForm(owner, "TfrmDlgReturnTrial", "報酬率試算", *condition.Group),
        formulas_{condition.GetReference(), condition.GetReference(), "[4,-1,X]", "[4,-1,X]"},
        style_(style) {
    ui::Row buttons = Buttons("TEST_REWARD");
    buttons.insert(buttons.begin() + 1, ui::Button("bbResult", "轉出報表", [this] { ShowReport(); }));
    Build({{RulesGroup(condition.Name())}, {SecurityGroup()}, {FiguresGroup()}, buttons});
    for (std::size_t i = 0; i < formulas_.size(); ++i) (*this)[FormulaEdit(i)].SetReadOnly(true);
    for (std::size_t i = 0; i < kFigureCaptions.size(); ++i) (*this)[FigureEdit(i)].SetReadOnly(true);
    LoadSettings();
    OnClose = [this] { StoreSettings(); };
  }

 private:
  ui::Control& EditOf(const Percentage& percentage) { return (*this)[Format("ed%s", percentage.name)]; }
  ui::Control& ListOf(const Choice& choice) { return (*this)[Format("cb%s", choice.name)]; }

  ui::Item RulesGroup(const std::string& condition_name) {
    ui::Rows rows;
    for (std::size_t i = 0; i < formulas_.size(); ++i) {
      const bool condition = i < kConditionCount;
      rows.push_back(
          {ui::Label("", kFormulaCaptions[i]), ui::Edit(FormulaEdit(i), condition ? condition_name : "收盤價"),
           ui::Button(Format("btn%d", i), "更換",
                      [=, this] { Replace(formulas_[i], FormulaEdit(i), condition ? TGxSOC::kCondition : -1); })});
    }
    ui::Rows inputs(2);
    for (std::size_t i = 0; const Percentage& percentage : kPercentages) {
      ui::Row& row = inputs[i++ % 2];
      row.insert(row.end(), {ui::Label("", percentage.caption), ui::Number(Format("ed%s", percentage.name)).Width(80)});
    }
    inputs[0].insert(inputs[0].end(), {ui::Label("", kChoices[0].caption),
                                       ui::ComboBox("cbTradeMode", {"多空都做", "只做多", "只做空"})});
    inputs[1].insert(inputs[1].end(),
                     {ui::Label("", kChoices[1].caption), ui::ComboBox("cbCalcType", {"單利", "複利"})});
    rows.push_back({ui::Panel("pnlInputs", std::move(inputs))});
    return ui::Group("gbRules", "買賣規則", std::move(rows));
  }

  ui::Item FiguresGroup() {
    // The whole, the wins and the losses side by side; -1: nothing.
    constexpr int kPlaces[][3] = {{0, 1, 2}, {3, 4, 5}, {6, 7, 8}, {-1, 9, 11}, {-1, 10, 12}};
    ui::Rows rows;
    for (const auto& places : kPlaces) {
      ui::Row& row = rows.emplace_back();
      for (const int place : places) {
        const auto i = static_cast<std::size_t>(place);
        row.push_back(ui::Label("", place < 0 ? "" : kFigureCaptions[i]).Width(120).Align(1));
        row.push_back((place < 0 ? ui::Label("") : ui::Edit(FigureEdit(i)).Align(1)).Width(90));
      }
    }
    return ui::Group("gbFigures", "試算結果", std::move(rows));
  }

  void LoadSettings() {
    ToParam& settings = KOVA().settings.user;
    SetSecurity(settings.GetString(Key("StockID"), kWeightIndexId), settings.GetInt(Key("Period")));
    for (const Choice& choice : kChoices) {
      const int index = settings.GetInt(Key(choice.name));
      ListOf(choice).SetValue(index >= 0 && index < std::ssize(ListOf(choice).Items()) ? index : 0);
    }
    for (const Percentage& p : kPercentages) {
      const double value = ParseFloat(settings.GetString(Key(p.name), p.at_first)).value_or(*ParseFloat(p.at_first));
      EditOf(p).SetText(FixedDecimals(value >= 0 && value < p.limit ? value : 0, p.decimals));
    }
  }

  void StoreSettings() {
    ToParam& settings = KOVA().settings.user;
    settings.SetString(Key("StockID"), id_);
    settings.SetInt(Key("Period"), Period());
    for (const Choice& choice : kChoices) settings.SetInt(Key(choice.name), ListOf(choice).Value());
    for (const Percentage& p : kPercentages) settings.SetString(Key(p.name), EditOf(p).Text());
  }

  // What counts as 0 is shown so.
  TrialRules ReadRules() {
    TrialRules rules{static_cast<TrialRules::Mode>(ListOf(kChoices[0]).Value()), ListOf(kChoices[1]).Value() == 1};
    for (const Percentage& p : kPercentages) {
      const auto value = ParseFloat(EditOf(p).Text());
      if (value && *value >= 0 && *value < p.limit)
        rules.*p.rule = *value / 100;
      else
        EditOf(p).SetText("0");
    }
    return rules;
  }

  void ShowFigures(const TrialFigures& figures) {
    for (std::size_t i = 0; i < figures.size(); ++i) (*this)[FigureEdit(i)].SetText(figures[i]);
    (*this)["bbResult"].SetEnabled(!report_.empty());
  }

  void ClearResults() override {
    report_.clear();
    ShowFigures({});
  }

  void Run() override {
    if (formulas_[0] == formulas_[1]) return void(ToDlgUtil::ShowNotice(this, "買賣條件不能相同"));
    if (std::ranges::any_of(formulas_, [this](const auto& f) { return group_.ExpandFormula(f).text.empty(); }))
      return ToDlgUtil::ShowProgressMessage("條件或價格有誤", 1000, this);
    const TArrayOfSingle dates = ChosenBars();
    TArrayOfString formulas = formulas_;
    formulas.insert(formulas.end(), {"[1,-1,X]", "[2,-1,X]", "[3,-1,X]", "[4,-1,X]"});
    const TArraysOfSingle s = Calculate(formulas, dates);
    if (s.empty() || dates.empty()) return;
    const TrialRules rules = ReadRules();
    const std::vector<Trade> trades = WalkTrades({s[0], s[1], s[2], s[3], s[4], s[5], s[6], s[7]}, rules);
    const TrialFigures figures = FiguresOf(trades, rules.compound);
    WriteReport(dates, ReportLines(trades, figures, bars_, dates, style_));
    ShowFigures(figures);
  }

  void WriteReport(const TArrayOfSingle& dates, const TArrayOfString& body) {
    report_ = {Format("%s%s %s~%s %s:%s %s", id_, (*this)["lblStkName"].Text(),
                      bars_.ReportText(AsDateTime(dates.back())), bars_.ReportText(AsDateTime(dates.front())),
                      "資料週期", (*this)["cbxPeriod"].Text(), (*this)["lblAdjusted"].Text()),
               ""};
    report_.insert(report_.end(), body.begin(), body.end());
    report_.emplace_back();
    const auto tell = [this](const char* caption, const ui::Control& input) {
      report_.push_back(Format("%s %s", caption, input.Text()));
    };
    for (std::size_t i = 0; i < formulas_.size(); ++i) tell(kFormulaCaptions[i], (*this)[FormulaEdit(i)]);
    for (const Percentage& percentage : kPercentages) tell(percentage.caption, EditOf(percentage));
    for (const Choice& choice : kChoices) tell(choice.caption, ListOf(choice));
    if (style_ == TradeLines::WithNextBar)
      report_.insert(report_.end(), {"", "價位是訊號那根K線的價格，不是次交易的價格"});
  }

  void ShowReport() {
    TfrmDlgShowList list(this, "轉出報表");
    list.SetContent(Join(report_, "\r\n"));
    if (list.ShowModal() != ui::kOk) return;
    const std::string folder = Files::Native("KOVAFILE\\GRAPH");
    if (const auto file = AskFile(this, {true, folder, id_ + ".TXT", "TXT|*.TXT"}))
      ToDlgUtil::ReportSaved(this, TGxlFileMgr::SaveLines(report_, *file), "資料轉入 ", *file);
  }

  TArrayOfString formulas_, report_;
  const TradeLines style_;
};

}  // namespace

void TfrmDlgReturnTrial::Execute(ui::Form* owner, const ToCri& condition, TradeLines style) {
  ReturnTrialForm(owner, condition, style).ShowModal();
}
