#include "screens/tables/editing/TfrmFunc0201.h"

#include <limits>
#include <stdexcept>

#include "application/TolStkGrpMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/pictures.h"
#include "dialogs/simple/questions.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "records/service/ITolvanData.h"
#include "screens/base/Screen.h"
#include "screens/tables/editing/record_dialogs.h"

namespace {

constexpr int kHeaderPane = 3, kTablePane = 4, kTableRows = 22;

const RecordKind& KindOf(int screen) {
  if (const RecordKind* const kind = FindRecordKind(screen)) return *kind;
  throw std::out_of_range(Format("no records for screen %d", screen));
}

struct TLo0201 : ToLO {
  using ToLO::ToLO;
  TarDIMRC GetLayoutTable() const override {
    return {{0, 0, 40, 1, 40, 1},
            {0, 24, 37, 1, 37, 1},
            {37, 24, 3, 1, 3, 1},
            {0, 1, 40, 1, 40, 1},
            {0, 2, 40, kTableRows, 40, kTableRows},
            kProgressPlace};
  }
  void SetTableBorders() override {
    ToLO::SetTableBorders();
    GetPane(0)->SetBackColor(ui::kSilver);
    GetPane(1)->SetBackColor(kBarColor);
    GetPane(kTablePane)->Marker.SetVisible(true);
    GetPane(kTablePane)->Tabular.SetCyclic(false);
  }
};

class Tleh0201 : public ToLEH {
 public:
  Tleh0201(TfrmFunc0201& screen, ToLO& layout) : ToLEH(screen, layout), screen_(screen), kind_(screen.Kind) {}
  TGxCIS::Set GetLinkColumns() override { return {}; }
  TGxCIS::Set GetGridLinePanes() override { return TGxCIS::SetOf({kHeaderPane, kTablePane}); }
  void DoDblClick(PaneEvent&) override {}
  void DrawGridLines(ToPict& pane) override {
    for (int block = 0; block < kind_.blocks && (pane.tag == kHeaderPane || pane.tag == kTablePane); ++block)
      pane.Tabular.DrawBlockColumnLines(block, ui::kGreen, false);
  }

  void DrawPane0(ToPict& pane) override {
    const auto draw = [&](float left, float width, const std::string& text, int h_align) {
      pane.SetCanvasFontHeight(1);
      pane.Coord.DrawTextRect(
          SetTextRectInfo(pane.Grid.GetBoxRect(left, 0, width, 1), text, ui::kNavy, pane.BackColor(), h_align));
    };
    const RecordKey& key = screen_.Key;
    const std::string name = TGxU::StripSpaces(KOVA().Groups().GetStkName(key.id));
    draw(0, 40, Screen.GetTitle(), 2);
    if (kind_.NeedsBroker()) {
      draw(0.1f, 4,
           TGxU::StripSpaces(kind_.source == RecordKind::Dealer ? KOVA().GetDealerName(key.broker).value_or("")
                                                                : KOVA().GetBrokerName(key.broker)),
           0);
      draw(4.5f, 3, name, 0);
    } else {
      draw(0.1f, 3, name, 0);
      draw(3.3f, 3, key.id, 0);
    }
    if (kind_.NeedsDate() && TGxUnionDate::IsDateWord(key.date))
      draw(35.5f, 4.4f, TGxUnionDate::FormatDate(key.date, 0), 1);
  }
  void DrawPane1(ToPict& pane) override { Screen.DrawHelpLine(pane); }

  void DrawPane3(ToPict& pane) override { pane.Tabular.SetColumns(Widths(), kind_.blocks, false, kind_.blocks); }
  void CellTextPane3(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    Fill(cell, kind_.columns[cell.Column].caption, ui::kLime, info);
  }

  void DrawPane4(ToPict& pane) override {
    pane.Tabular.SetColumns(Widths(), kind_.blocks, false, static_cast<int>(screen_.Page.rows.size()));
  }
  void CellTextPane4(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    if (cell.Item >= std::ssize(screen_.Page.rows)) return;
    const RecordPage::Row& row = screen_.Page.rows[cell.Item];
    Fill(cell, RecordText(kind_, screen_.Key, row, cell.Column), RecordInk(kind_, row, cell.Column), info);
  }

 private:
  TArrayOfSingle Widths() const {
    TArrayOfSingle widths;
    for (const RecordColumn& column : kind_.columns) widths.push_back(column.width);
    return widths;
  }
  void Fill(const TrCellTextEvent& cell, std::string text, ui::Color color, TrTextRectInfo& info) const {
    info.F_sText = std::move(text);
    info.F_iFontColor = color;
    info.F_bHAlign = cell.Column == 0 && kind_.source != RecordKind::PriceVolume ? align::kCentre : align::kRight;
    cell.Pane.FitTextRect(2, info);
  }

  TfrmFunc0201& screen_;
  const RecordKind& kind_;
};

struct Tleh020000 : ToLEH {
  using ToLEH::ToLEH;
  void DrawPane0(ToPict& pane) override {
    constexpr int kPicture = 1281, kCoBrandPicture = 768;

    DrawImage(pane.canvas, pane.ClientRect(), KOVA().settings.IsTelexAccount() ? kCoBrandPicture : kPicture);
  }
};

// None: cancelled, or the date was wrong and the user has been told.
std::optional<TrSTKDATA> AskPriceRecord(ui::Form& owner, PriceTexts texts, int period) {
  if (!EditPriceTexts(&owner, texts)) return {};
  const auto record = PriceRecordOf(texts, period);
  if (!record) ToDlgUtil::ShowNotice(&owner, "日期格式錯誤!!!", ui::kRed);
  return record;
}

Bytes Packed(const TrSTKDATA& record) {
  const auto bytes = BytesOf(record);
  return {bytes.begin(), bytes.end()};
}

template <class Change>
bool Store(const std::string& id, Change change) {
  const auto service = Gateway::GetModifyData();
  bool stored = false;
  return service && change(*service, id + "|" + KOVA().settings.USER_GLOBAL_ID, stored) == kDone && stored;
}

}  // namespace

std::unique_ptr<ToLEH> TfrmFunc020000::CreateLEH() { return std::make_unique<Tleh020000>(*this, *Layout); }

TfrmFunc0201::TfrmFunc0201(TfrmBaseChild& child, int number) : TfrmFunc(child, number), Kind(KindOf(number)) {}
ToLO* TfrmFunc0201::CreateLO() { return ui::New<TLo0201>(*this); }
std::unique_ptr<ToLEH> TfrmFunc0201::CreateLEH() { return std::make_unique<Tleh0201>(*this, *Layout); }
TGxCIS::Set TfrmFunc0201::GetTablePanes() { return TGxCIS::SetOf({kTablePane}); }

// ---- Pages

void TfrmFunc0201::DoReload(Reload how) {
  const TrChildForm::EditState& chosen = Child.Record.Edit;
  Key = {chosen.SecuID.empty() ? Param.laStock : chosen.SecuID, chosen.BrokerID, static_cast<TrDateW>(chosen.Date)};
  SetStockId(Key.id);
  Page = LoadRecordPage(Kind, Key, how == Reload::Reset ? 0 : Page.first, kTableRows * Kind.blocks);
  if (how == Reload::Reset) Handler->SetTableItem(kTablePane, 0);
  Layout->RefreshPanes();
}

bool TfrmFunc0201::ShowFrom(int first) {
  const int before = std::exchange(Page.first, first);
  DoReload();
  return Page.first != before;
}

bool TfrmFunc0201::TurnPages(int key) {
  const int size = kTableRows * Kind.blocks, last = static_cast<int>(Page.rows.size()) - 1;
  TQDTabular& table = Layout->GetPane(kTablePane)->Tabular;
  const bool older = key == ui::kPageUp || (key == ui::kUp && table.GetItemIndex() == 0);
  const bool newer = key == ui::kPageDown || (key == ui::kDown && table.GetItemIndex() == last);
  if (!older && !newer && key != ui::kHome && key != ui::kEnd) return false;
  const bool turned = ShowFrom(older              ? Page.first + size
                               : newer            ? Page.first - size
                               : key == ui::kHome ? 0
                                                  : Page.total);
  if (turned && (key == ui::kUp || key == ui::kDown)) table.SetItemIndex(older ? last : 0);
  return true;
}

void TfrmFunc0201::DoKeyDown(int& key, unsigned shift) {
  if (CanEdit() && (key == ui::kEnter || key == ui::kF2)) {
    ModifyRecord();
  } else if (CanEdit() && key == ui::kInsert) {
    AddRecord();
  } else if (CanEdit() && key == ui::kDelete) {
    DeleteRecord();
  } else if (Kind.NeedsDate() && key == ui::kInsert) {
    if (const auto date = AskRecordDate(&Child, Key.id)) Child.Record.Edit.Date = *date, DoReload(Reload::Reset);
  } else if (CanEdit() || Kind.NeedsDate() || !TurnPages(key)) {
    return TfrmFunc::DoKeyDown(key, shift);
  }
  key = ui::kNoKey;
}

void TfrmFunc0201::DoKeyPress(char32_t& character) {
  if (character <= ' ') return;
  std::string typed;
  AppendCharacter(typed, std::exchange(character, 0));
  SelectRecords(Child, FuncType, typed);
}

void TfrmFunc0201::DoMouseWheelDown(unsigned) {
  Kind.NeedsDate() ? Layout->NextPagePanes(GetTablePanes()) : void(TurnPages(ui::kPageDown));
}
void TfrmFunc0201::DoMouseWheelUp(unsigned) {
  Kind.NeedsDate() ? Layout->PrevPagePanes(GetTablePanes()) : void(TurnPages(ui::kPageUp));
}

// ---- Editing

const RecordPage::Row* TfrmFunc0201::CurrentRow() {
  const int item = Layout->GetPane(kTablePane)->Tabular.GetItemIndex();
  return CanEdit() && item >= 0 && item < std::ssize(Page.rows) ? &Page.rows[item] : nullptr;
}

bool TfrmFunc0201::MayReplace(TrDateW date) {
  const RecordPage all = LoadRecordPage(Kind, Key, 0, std::numeric_limits<int>::max());
  const auto has_date = [&](const RecordPage::Row& row) { return TGxDTU::DateWordOf(row.date) == date; };
  return std::ranges::none_of(all.rows, has_date) ||
         TfrmDlgYesNo::Execute(&Child, Format("%s 資料已存在,是否覆蓋?", TGxUnionDate::FormatDate(date, 0)),
                               TfrmDlgYesNo::Focus::No);
}

void TfrmFunc0201::AddRecord() {
  if (!CanEdit()) return;
  const auto record = AskPriceRecord(Child, {TGxUnionDate::FormatDate(TGxUnionDate::Today(), 0)}, Kind.period);
  if (!record || !MayReplace(record->Date)) return;
  Edited(Store(Key.id, [&](IModifyData& data, const std::string& key,
                           bool& ok) { return data.ModifyRecords(Kind.period, key, Packed(*record), ok); }),
         "新增資料失敗");
}

void TfrmFunc0201::ModifyRecord() {
  if (!CurrentRow()) return;
  const TrDateW date = TGxDTU::DateWordOf(CurrentRow()->date);
  const auto record = AskPriceRecord(Child, TextsOfPriceRow(*CurrentRow()), Kind.period);
  if (!record || (record->Date != date && !MayReplace(record->Date))) return;
  Edited(Store(Key.id, [&](IModifyData& data, const std::string& key,
                           bool& ok) { return data.ModifyRecordsV(Kind.period, key, Packed(*record), ok); }),
         "修改資料失敗");
}

void TfrmFunc0201::DeleteRecord() {
  if (!CurrentRow()) return;
  const TrDateW date = TGxDTU::DateWordOf(CurrentRow()->date);
  if (!TfrmDlgYesNo::Execute(&Child, Format("刪除 %s 資料?", TGxUnionDate::FormatDate(date, 0)),
                             TfrmDlgYesNo::Focus::No))
    return;
  Edited(Store(Key.id, [&](IModifyData& data, const std::string& key,
                           bool& ok) { return data.GetRecords(Kind.period, key, date, ok); }),
         "刪除資料失敗");
}

void TfrmFunc0201::Edited(bool stored, const char* failure) {
  if (!stored) return void(ToDlgUtil::ShowNotice(&Child, failure, ui::kRed));
  ToKOVA::DeleteTempFiles(".");  // its values, and every table in which it has a row
  if (Key.id == kWeightIndexId) KOVA().ClearCachedSeries(Kind.period, Kind.period);
  DoReload(Reload::Reset);
}
