#include "dialogs/indicator/TfrmSetupCustomIdx.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "dialogs/help.h"
#include "dialogs/indicator/TfrmChartTypeSelect.h"
#include "dialogs/indicator/TfrmDlgSetupIDX_ALL.h"
#include "dialogs/indicator/TfrmSetupAlertLine.h"
#include "dialogs/indicator/indicator_lines.h"
#include "dialogs/indicator/shared_controls.h"
#include "dialogs/indicator/style_dialogs.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "indicators/catalogue/ToCustIdxMgr.h"
#include "indicators/catalogue/TolIdxInfo.h"
#include "toolkit/ListBox.h"

namespace {

namespace lines = indicator_lines;
constexpr auto kMainTypes = TfrmChartTypeSelect::Mode::MainCharts;
constexpr int kMostAlertLines = 5;

constexpr struct {
  const char* name;
  std::uint8_t TrDispInfo::*flag;
} kFlags[] = {{"cbxMainIdxVisible", &TrDispInfo::MainVisible},  {"cbxMainChartOnTop", &TrDispInfo::MainInFront},
              {"cbxMainIndepend", &TrDispInfo::MainOwnScale},   {"cbxAlertLineVisible", &TrDispInfo::AlertLinesVisible},
              {"cbxShowDateScale", &TrDispInfo::ShowScaleText}, {"cbxHideValueScale", &TrDispInfo::ScaleHidden},
              {"cbxShowBackDotLine", &TrDispInfo::GridVisible}};

// Of a built-in indicator.
class TfrmSetupCustomIdx : public ui::Form {
 public:
  TfrmSetupCustomIdx(ui::Form* owner, const CallingChart& chart, const TrDispInfo& given,
                     const char* name = "TfrmSetupCustomIdx", const char* caption = "設定指標")
      : Form(owner, name, caption),
        record_(given),
        colours_(KOVA().Params().GetColours(given.IdxNumber)),
        chart_(chart) {
    list_.SetNaturalSize({ui::Scaled(340), ui::Scaled(150)});
    Build({{ui::Label("", "指標名稱"), ui::Edit("leIdxName", KOVA().CustIdxs().IndicatorName(Number()))},
           {ui::Group("gbForeChart", "前景線圖", LineRows())},
           {ui::Group("gbMainIdx", "背景主圖", MainChartRows())},
           {ui::Group("gbScales", "座標", ScaleRows())},
           {ui::Button("bbOK", "關閉", ui::kOk),
            ui::Button("BitBtn1", "說明", [this] { ToAsgUtils::ShowHelp(this, "INSERTC"); })}});
    for (const auto& [box, flag] : kFlags) {
      At(box).OnChange = [this, box = box, flag = flag] {
        record_.*flag = static_cast<std::uint8_t>(At(box).Value());
        if (flag == &TrDispInfo::ShowScaleText) record_.ShowDateScale = record_.ShowScaleText;  // the dates' lines
        ShowOptions();
      };
    }
    const bool custom = record_.IsCustom();
    for (const char* only_custom : {"btnUP", "btnDown", "bbSelectChartType"}) At(only_custom).SetVisible(custom);
    for (const char* only_custom : {"leIdxName", "lbForeChart", "cbxMainIdxVisible"})
      At(only_custom).SetEnabled(custom);
    At("leMainIdxType").SetReadOnly(true);
    OnKeyDown = [this](int& key, unsigned) {
      if (key == ui::kEscape) key = ui::kNoKey, SetResult(ui::kOk);
    };
  }

  TrDispInfo Execute() {
    ShowRecord(0);
    ShowModal();
    StoreTyped();
    TellUnlessSaved(dynamic_cast<ui::Form*>(Owner()), Save(), At("leIdxName").Text());
    return record_;
  }

 protected:
  ui::Control& At(const char* name) { return (*this)[name]; }
  int Number() const { return record_.IdxNumber; }
  virtual bool Save() { return KOVA().Params().SaveUserColours(Number(), ToParamMgr::ColoursToText(colours_)); }

  virtual void FillForeChartList(int) {
    TArrayOfString names;
    for (int line = 0; line < lines::ListedCount(record_); ++line)
      names.push_back(Format("%d.%s", line + 1, KOVA().GetIdxLineName(record_, lines::ItemOf(line))));
    list_.SetItems(std::move(names));
    At("btnNew").SetEnabled(lines::CanAdd(record_, Info()));
    At("btnDelete").SetEnabled(lines::CanRemove(record_, Info()));
  }
  virtual void NewLine() {
    if (lines::CanAdd(record_, Info()) && Info()->AllowNew) lines::Add(record_, *Info());
    FillForeChartList(0);
  }
  virtual void DeleteLine() {
    if (lines::CanRemove(record_, Info()) && Info()->AllowNew) record_.ItemCount = record_.Count() - 1;
    FillForeChartList(0);
  }

  TrDispInfo record_;
  ToParamMgr::Colours colours_;
  ui::ListBox list_{this, "lbForeChart"};
  const CallingChart& chart_;

 private:
  const ToIdxInfo* Info() const { return KOVA().IdxInfos().Find(Number()); }

  void ShowRecord(int line) {
    for (const auto& [box, flag] : kFlags) At(box).SetValue(record_.*flag);
    ShowColor(At("lblBackDotLineColor"), record_.GridColor);
    At("leAlertLineCount").SetText(std::to_string(std::clamp<int>(record_.AlertLineCount, 1, kMostAlertLines)));
    ShowOptions();
    FillForeChartList(line);
  }
  void StoreTyped() {  // the boxes are stored as they are clicked
    record_.GridColor = At("lblBackDotLineColor").BackColor();
    record_.AlertLineCount = std::clamp(TGxU::LeadingNumberToInt(At("leAlertLineCount").Text(), 1), 1, kMostAlertLines);
  }

  ui::Rows LineRows() {
    return {{list_, ui::Panel("pnlLines", {{ui::Button("btnNew", "新增", [this] { NewLine(); })},
                                           {ui::Button("btnEdit", "編輯", [this] { EditLines(); })},
                                           {ui::Button("btnDelete", "刪除", [this] { DeleteLine(); })},
                                           {ui::Button("btnUP", "上移")},
                                           {ui::Button("btnDown", "下移")}})}};
  }
  ui::Rows MainChartRows() {
    return {{ui::CheckBox("cbxMainIdxVisible", "有背景主圖"), ui::CheckBox("cbxMainChartOnTop", "置前"),
             ui::CheckBox("cbxMainIndepend", "獨立座標")},
            {ui::Label("", "型態"), ui::Edit("leMainIdxType"),
             ShortButton("bbSelectChartType", "選", [this] { SelectMainChart(); }),
             ShortButton("bbSetupChartType", "設", [this] { EditMainChart(); })}};
  }
  ui::Rows ScaleRows() {
    const auto colour = [this] { ChooseColor(At("lblBackDotLineColor")); };
    return {{ui::CheckBox("cbxAlertLineVisible", "有警戒線"), ui::Label("", "數量"),
             ui::Number("leAlertLineCount").Width(40),
             ui::UpDown("udAlertLineCount", "leAlertLineCount", 1, kMostAlertLines),
             ShortButton("bbSetupAlertLine", "設", [this] { EditAlertLines(); }), ui::Space()},
            {ui::CheckBox("cbxShowBackDotLine", "顯示背景虛線"), ColorLabel("lblBackDotLineColor", {}),
             ShortButton("btnShowBackDotLine", "設", colour)},
            {ui::CheckBox("cbxShowDateScale", "顯示日期座標"), ui::CheckBox("cbxHideValueScale", "隱藏數值座標")}};
  }

  void ShowOptions() {
    const auto enable = [this](std::initializer_list<const char*> names, bool enabled) {
      for (const char* name : names) At(name).SetEnabled(enabled);
    };
    enable({"leMainIdxType", "bbSelectChartType", "bbSetupChartType"}, record_.MainVisible);
    enable({"cbxMainChartOnTop", "cbxMainIndepend"}, record_.MainVisible && record_.IsCustom());
    enable({"leAlertLineCount", "udAlertLineCount", "bbSetupAlertLine"}, record_.AlertLinesVisible);
    enable({"btnShowBackDotLine"}, record_.GridVisible);
    At("leMainIdxType").SetText(TfrmChartTypeSelect::NameOf(kMainTypes, record_.MainChartType));
  }

  void EditLines() {
    StoreTyped();
    ExecuteSetupIndicator(this, chart_.bar_width, record_);
    colours_ = KOVA().Params().GetColours(Number());
    ShowRecord(list_.Value());  // its defaults may have been restored
  }

  void SelectMainChart() {
    if (int type = record_.MainChartType; TfrmChartTypeSelect::Execute(this, kMainTypes, type))
      record_.MainChartType = type;
    ShowOptions();
  }

  void EditMainChart() {
    const std::string id = record_.Id().empty() ? std::string(kWeightIndexId) : record_.Id();
    if (EditMainChartStyle(this, record_.MainChartType, id) && chart_.OnStyleChanged) chart_.OnStyleChanged();
  }

  void EditAlertLines() {
    StoreTyped();
    ExecuteSetupAlertLine(this, record_);
  }
};

// The lines are formulas. The record's items follow the list of them at every change.
class TfrmSetupCustomIdx_UserDef : public TfrmSetupCustomIdx {
 public:
  TfrmSetupCustomIdx_UserDef(ui::Form* owner, const CallingChart& chart, const TrDispInfo& given)
      : TfrmSetupCustomIdx(owner, chart, given, "TfrmSetupCustomIdx_UserDef", "編輯自訂指標") {
    At("leIdxName").OnExit = [this] { At("leIdxName").SetText(TypedName()); };
    At("btnUP").OnClick = [this] { Step(-1); };
    At("btnDown").OnClick = [this] { Step(1); };
    list_.OnClick = [this] { EnableButtons(); };
    list_.OnAccept = [this](ui::ListBox& from) { return &from == &list_ && Count() > 1; };
    list_.OnDrop = [this](ui::ListBox&, ui::Point at) {
      Move(list_.Value(), list_.ItemAt(at) < 0 ? Count() - 1 : list_.ItemAt(at));
    };
  }

 private:
  ToCustIdx* Indicator() const { return KOVA().CustIdxs().Find(Number()); }
  int Count() const { return static_cast<int>(items_.size()); }
  std::string TypedName() { return Replace(Replace(At("leIdxName").Text(), ",", "_"), ";", "_"); }

  bool Save() override {
    ToCustIdxMgr& all = KOVA().CustIdxs();
    all.Rename(Number(), TypedName());
    bool saved = TfrmSetupCustomIdx::Save();
    saved &= KOVA().Params().SaveUserParam(0, Number(), record_);
    // Now, not at the program's end: the record that names these lines is on the disk already.
    if (Indicator()) saved &= Indicator()->Items().SaveToFile();
    saved &= all.SaveToFile(ToCustIdxMgr::ListFile());
    if (chart_.OnOwnIndicatorChanged) chart_.OnOwnIndicatorChanged(Number());
    return saved;
  }

  void FillForeChartList(int selected) override {
    items_.clear();
    TArrayOfString captions;
    const StringList sorted = Indicator() ? Indicator()->Items().SortedKeys() : StringList();
    for (int line = 0; line < std::min(sorted.Count(), lines::kMostLines); ++line) {
      ToCustIdxItem* const item = items_.emplace_back(sorted.Object<ToCustIdxItem>(line));
      captions.push_back(item->GetCaption());
      record_.IdxItemIds[lines::ItemOf(line)] = TrDispInfo::kCustomCode;
      record_.IdxParams[0][lines::ItemOf(line)] = Number();
      record_.IdxParams[1][lines::ItemOf(line)] = item->ItemNumber;
    }
    record_.ItemCount = lines::ItemOf(Count());
    list_.SetItems(std::move(captions), std::min(selected, Count() - 1));
    EnableButtons();
  }

  void EnableButtons() {
    At("btnNew").SetEnabled(Count() < lines::kMostLines);
    At("btnEdit").SetEnabled(Count() > 0);
    At("btnDelete").SetEnabled(list_.Value() >= 0);
  }

  void NewLine() override {
    if (Count() >= lines::kMostLines || !Indicator()) return;
    const auto formula = PickFormula(this, PickedFor::Line);
    if (!formula || !Indicator()) return;
    ToCustIdxItem& item = *Indicator()->Items().Add();
    item.Formula = formula->text;
    item.GroupId = formula->group_id;
    Indicator()->SetChanged(true);
    lines::AddPlain(record_);
    FillForeChartList(Count());
  }

  void DeleteLine() override {
    const int line = list_.Value();
    if (line < 0) return;
    const int item = items_[line]->ItemNumber;
    if (int place = -1; Indicator()->Items().Find(Number(), item, &place)) Indicator()->Items().Delete(place);
    KOVA().DeleteValueBuffers(Number(), item);
    lines::Remove(record_, colours_, line);
    Changed(line);
  }

  void Step(int by) {
    const int from = std::max(0, list_.Value());
    if (Count() > 0) Move(from, std::clamp(from + by, 0, Count() - 1));
  }

  void Move(int from, int to) {
    if (from < 0 || from == to) return list_.SetValue(to), EnableButtons();
    std::swap(items_[from], items_[to]);
    for (int line = 0; line < Count(); ++line) items_[line]->Order = line;
    lines::Exchange(record_, colours_, from, to);
    Changed(to);
  }

  void Changed(int selected) {
    Indicator()->SetChanged(true);
    TfrmSetupCustomIdx::Save();  // the parameter dialog reads the colours from their file
    FillForeChartList(selected);
  }

  std::vector<ToCustIdxItem*> items_;  // in the list's order; the indicator's
};

}  // namespace

void EditIndicatorComposition(ui::Form* owner, const CallingChart& chart, TrDispInfo& record) {
  record = record.IsCustom() ? TfrmSetupCustomIdx_UserDef(owner, chart, record).Execute()
                             : TfrmSetupCustomIdx(owner, chart, record).Execute();
}
