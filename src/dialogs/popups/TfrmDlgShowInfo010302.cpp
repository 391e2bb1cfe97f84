// The brokers of a stock in two halves, each the other upside down: buyers and sellers stand side by side.
#include <algorithm>

#include "dialogs/popups/stock_popups.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/utility_compare.h"
#include "toolkit/Form.h"
#include "toolkit/StringGrid.h"

using TfrmDlgShowInfo010302::Broker;

namespace {

enum Column { kRank, kName, kCode, kBought, kSold, kBalance, kHalf };
constexpr int kFullWidth = 975;

float NumberOf(const Broker& broker, int column) {
  return column == kBought ? broker.bought : column == kSold ? broker.sold : broker.balance;
}

bool Before(const Broker& a, const Broker& b, int column) {
  if (column == kName) return CompareText(a.name, b.name) < 0;
  if (column == kCode) return CompareText(a.code, b.code) < 0;
  const float x = NumberOf(a, column), y = NumberOf(b, column);
  return (HasValue(x) ? x : 0) < (HasValue(y) ? y : 0);
}

class BrokerDetailForm : public ui::Form {
 public:
  BrokerDetailForm(ui::Form* owner, const std::string& stock_text, const std::string& date_text,
                   std::vector<Broker> brokers);

 private:
  const Broker& At(ui::Cell cell) const { return brokers_[Rank(cell) - 1]; }
  int Rank(ui::Cell cell) const { return cell.column < kHalf ? cell.row : grid_.RowCount() - cell.row; }
  // Columns and texts shrink together in a window that is narrower than they ask for.
  int Fitted(int pixels) const { return std::min(ui::Scaled(pixels), pixels * grid_.Bounds().Width() / kFullWidth); }
  void FitColumns();
  void SortBy(int column);
  void Look(ui::Cell cell, ui::CellLook& look) const;

  std::vector<Broker> brokers_;  // as the left half shows them
  int sorted_by_ = -1;
  bool descending_ = false;
  ui::StringGrid grid_{this, "g0"};
};

BrokerDetailForm::BrokerDetailForm(ui::Form* owner, const std::string& stock_text, const std::string& date_text,
                                   std::vector<Broker> brokers)
    : Form(owner, "TfrmDlgShowInfo010302", "個股-券商買賣明細"), brokers_(std::move(brokers)) {
  SetBorder(ui::Border::Sizeable);
  SetBackColor(ui::kBlack);
  SetFont({"標楷體", ui::Scaled(20), ui::kWhite});
  grid_.SetSize(2 * kHalf, static_cast<int>(brokers_.size()) + 1);
  grid_.SetFixed(0, 1);
  grid_.SetRowTexts(0, Split(",券商名稱,代碼,買進,賣出,差額,,券商名稱,代碼,買進,賣出,差額", ","));
  grid_.SetRowHeight(ui::Scaled(30));
  grid_.OnResize = [this] { FitColumns(); };
  grid_.SetBackColor(ui::kBlack);
  grid_.SetNaturalSize({ui::Scaled(kFullWidth), ui::Scaled(580)});
  grid_.OnLook = [this](ui::Cell cell, ui::CellLook& look) { Look(cell, look); };
  grid_.OnCellClick = [this](ui::Cell cell) {
    if (cell.row == 0) SortBy(cell.column);
  };
  OnKeyDown = [this](int& key, unsigned) {
    if (key == ui::kEscape) Close();
    if (key == ui::kSpace) SortBy(grid_.Current().column);
  };
  Build({{ui::Label("lblStkID", stock_text).Color(ui::kYellow), ui::Label("lblHeader", "券商買賣明細"), ui::Space(),
          ui::Label("lblDate", date_text).Color(ui::kAqua)},
         {grid_}});
  FitColumns();
  SortBy(kBalance);
}

void BrokerDetailForm::FitColumns() {
  std::vector<int> widths;
  for (int half = 0; half < 2; ++half)
    for (const int width : {50, 0, 60, 85, 85, 85}) widths.push_back(Fitted(width));
  grid_.SetWidths(widths);
}

// Numbers begin with the largest, texts with the first; the same column again turns the order round.
void BrokerDetailForm::SortBy(int column) {
  const int field = column % kHalf;
  if (field <= kRank) return;
  descending_ = std::exchange(sorted_by_, column) == column ? !descending_ : field >= kBought;
  const bool left_descends = descending_ == (column < kHalf);
  std::ranges::stable_sort(brokers_, [&](const Broker& a, const Broker& b) {
    return left_descends ? Before(b, a, field) : Before(a, b, field);
  });
  for (int row = 1; row < grid_.RowCount(); ++row)
    for (const int first : {0, int{kHalf}}) {
      const Broker& broker = At({first, row});
      grid_.Set(first + kRank, row, std::to_string(Rank({first, row})));
      grid_.Set(first + kName, row, broker.name);
      grid_.Set(first + kCode, row, broker.code);
      for (const int number : {kBought, kSold, kBalance})
        grid_.Set(first + number, row, TGxU::FloatToText(0, true, NumberOf(broker, number)));
    }
}

void BrokerDetailForm::Look(ui::Cell cell, ui::CellLook& look) const {
  constexpr ui::Color kColours[] = {ui::kWhite, ui::kYellow, ui::kSilver, ui::kRed, ui::kAqua};
  constexpr ui::Color kCurrent = 0x402020;
  const int field = cell.column % kHalf;
  const bool header = cell.row == 0;
  look.back = header ? ui::kNavy : cell == grid_.Current() ? kCurrent : ui::kBlack;
  look.font = {(header && field != kRank) || field == kName ? "標楷體" : "ARIAL", std::max(Fitted(20), 10),
               header              ? ui::kWhite
               : field == kBalance ? TGxU::ColorOfChange(At(cell).balance)
                                   : kColours[field]};
  look.h_align = field == kName ? 0 : field >= kBought ? 1 : 2;
}

}  // namespace

void TfrmDlgShowInfo010302::Execute(ui::Form* owner, const std::string& stock_text, const std::string& date_text,
                                    std::vector<Broker> brokers) {
  BrokerDetailForm(owner, stock_text, date_text, std::move(brokers)).ShowModal();
}
