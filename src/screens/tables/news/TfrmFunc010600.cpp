#include "screens/tables/news/TfrmFunc010600.h"

#include <algorithm>

#include "chart/renderers/draw_primitives.h"
#include "screens/base/Screen.h"
#include "screens/tables/news/text_wrap.h"
#include "toolkit/StringGrid.h"
#include "toolkit/services/TGxSCR.h"

namespace {

constexpr int kTextPane = 8, kWrapColumns = 80, kLeastColumns = 60;
constexpr std::string_view kNews = "即時新聞";

struct Announcements {
  std::string_view title, document;
  char letter;
  std::string_view field;
};
constexpr Announcements kAnnouncements[] = {{"交易所公告", "#1", 'E', "0"},
                                            {"櫃檯中心公告", "#2", 'F', "0"},
                                            {"交易所緊急公告", "#3", 'E', "1"},
                                            {"櫃檯中心緊急公告", "#4", 'F', "1"}};

const Announcements* AnnouncementsOf(std::string_view title) {
  const auto found = std::ranges::find(kAnnouncements, title, &Announcements::title);
  return found == std::end(kAnnouncements) ? nullptr : found;
}

struct TLo010600 : ToLO {
  using ToLO::ToLO;
  TarDIMRC GetLayoutTable() const override {
    return {{0, 0, 40, 1, 40, 1},   {0, 24, 37, 1, 37, 1}, {37, 24, 3, 1, 3, 1}, {}, {}, {}, {}, {},
            {0, 1, 40, 23, 40, 24}, kProgressPlace};
  }
  void SetTableBorders() override { FrameAsTable(); }
};

struct Tleh010600 : ToLEH {
  using ToLEH::ToLEH;
  std::string GetTitleText(int cell) override {
    return cell == 0 ? Screen.SubTitle : cell == 2 ? Screen.GetTitle() : "";
  }
  std::string GetHelpLine(int cell) override {
    return GetCommaItem(cell, "<ESC>離開　,　　　　　　　　　　　　　　　　　　　");
  }
  TArrayOfString GetHeaderLineText() override { return {}; }

  void DrawPane0(ToPict& pane) override { pane.Tabular.SetColumns({14, 0, 15, 0, 14}, 1, true, 0); }
  void DrawPane1(ToPict& pane) override { TGxDRAW::SetColumnWidths(pane, GetHelpLine(-1)); }
  void DrawPane8(ToPict& pane) override {
    int columns = kLeastColumns;
    for (const std::string& line : Screen.TextLines) columns = std::max(columns, Columns(line));
    const float margin = static_cast<float>(std::max(1, kWrapColumns + 2 - columns)) / 2;
    pane.Tabular.SetColumns({margin, static_cast<float>(columns) / 2, margin}, 1, false,
                            static_cast<int>(Screen.TextLines.size()));
  }
  void CellTextPane0(const TrCellTextEvent& cell, TrTextRectInfo& info) override { GetTitleCell(cell, info); }
  void CellTextPane1(const TrCellTextEvent& cell, TrTextRectInfo& info) override { FillHelpCell(cell, info); }
  void CellTextPane8(const TrCellTextEvent& cell, TrTextRectInfo& info) override { DrawTextLineCell(cell, info); }
  void DoDblClick(PaneEvent& event) override {  // also Enter
    if (event.PaneIndex == kTextPane) static_cast<TfrmFunc010600&>(Screen).ShowNewsContent();
  }
};

void ShowNews(ui::Form& owner, const std::string& headline, const std::string& text) {
  ui::Form form(
      &owner, "TfrmDlgShowNewsContent", std::string(kNews),
      {{ui::Label("pnlTitle", headline)}, {ui::Memo("lbx", text)}, {ui::Button("bbClose", "關閉", ui::kCancel)}});
  const int width = TGxSCR::ScreenWidth() * 8 / 10;
  for (const char* name : {"pnlTitle", "lbx"}) form[name].SetFont({"細明體", width / 42, ui::kBlack});
  form["lbx"].SetReadOnly(true);
  form.SetClientSize(width, TGxSCR::ScreenHeight() * 6 / 10);
  form.OnActivate = [&] { form["lbx"].SetTop(0); };
  form.ShowModal();
}

}  // namespace

ToLO* TfrmFunc010600::CreateLO() { return ui::New<TLo010600>(*this); }
std::unique_ptr<ToLEH> TfrmFunc010600::CreateLEH() { return std::make_unique<Tleh010600>(*this, *Layout); }
TGxCIS::Set TfrmFunc010600::GetTablePanes() { return TGxCIS::SetOf({kTextPane}); }

void TfrmFunc010600::InitDefaultParams() {
  SetTitle(ParamFile.GetString("ScreenTitle", GetTitle()));
  SetSubTitle(ParamFile.GetString("TextTitle"));
  if (GetTitle() == kNews) return;  // its lines come from the feed
  const auto items = [this](const char* key) {
    StringList list;
    list.SetCommaText(ParamFile.GetString(key));
    return list;
  };
  for (const auto& number : items("FileNo010600")) ItemNumbers.push_back(ParseInt(number.text, -1));
  SetTextLines(ToArray(items("TextContent")));
}

void TfrmFunc010600::SaveExtraParams() {
  StringList numbers;
  for (const int number : ItemNumbers) numbers.Add(std::to_string(number));
  ParamFile.SetString("ScreenTitle", GetTitle());
  ParamFile.SetString("TextTitle", SubTitle);
  ParamFile.SetString("TextContent", ToList(source_).CommaText());
  ParamFile.SetString("FileNo010600", numbers.CommaText());
}

// What comes from the feed is asked for again: the numbers of yesterday's headlines name other news today.
void TfrmFunc010600::DoRefresh() {
  if (Child.Screen() == this && GetTitle() == kNews) Child.LoadNewsList();
  if (const Announcements* const kind = AnnouncementsOf(GetTitle()))
    SetTextLines(KOVA().GetDocText(kind->document).value_or(Document{}).lines);
  DoReload();
}

void TfrmFunc010600::SetTextLines(const TArrayOfString& lines) {
  source_ = lines;
  WrappedText wrapped = WrapLines(lines, kWrapColumns);
  source_of_line_ = std::move(wrapped.source);
  TfrmFunc::SetTextLines(wrapped.lines);
}

TArrayOfString TfrmFunc010600::GetSubscribeList() {
  if (const Announcements* const kind = AnnouncementsOf(GetTitle()))
    return {Format("@%s,%s", std::string(1, kind->letter), kind->field)};
  return GetTitle() == kNews ? TArrayOfString{"@O,"} : TArrayOfString();
}

void TfrmFunc010600::DO_PKT(char letter, const TArrayOfString& fields) {
  if (fields.empty()) return;
  const Announcements* const kind = AnnouncementsOf(GetTitle());
  const bool concerns_announcements = kind && letter == kind->letter && fields[0] == kind->field;
  if (concerns_announcements || EndsMarketClear(letter, fields)) return DoRefresh();
  const int number = ParseInt(fields[0], -1);
  const bool fresh = letter == 'O' && GetTitle() == kNews && number >= 0 &&
                     std::ranges::find(ItemNumbers, number) == ItemNumbers.end();
  if (fresh) Child.LoadNewsList();
}

void TfrmFunc010600::ShowNewsContent() {
  const int line = Layout->GetPane(kTextPane)->Tabular.GetItemIndex();
  if (line < 0 || line >= std::ssize(source_of_line_) || source_of_line_[line] >= std::ssize(ItemNumbers)) return;
  const int item = source_of_line_[line];
  if (const auto text = Gateway::zGET_NEWS_CONTENT(ItemNumbers[item])) ShowNews(Child, source_[item], *text);
}

void TfrmFunc010600::FillGrid(ui::StringGrid& grid, int first, int last) {
  if (first > last) std::swap(first, last);
  first = std::max(first, 0), last = std::min(last, static_cast<int>(TextLines.size()) - 1);
  grid.SetSize(1, std::max(0, last - first + 1) + 1);
  for (int line = first; line <= last; ++line) grid.Set(0, line - first + 1, TextLines[line]);
}

std::vector<RankItem> TfrmFunc010600::CollectRecords() {
  std::vector<RankItem> items;
  for (const std::string& line : TextLines)
    items.push_back({{}, Format("第%d列. %-7s", std::ssize(items) + 1, Trim(line))});
  return items;
}
