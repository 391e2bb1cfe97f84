#pragma once
// Texts and colours of table cells, by what a column shows. Nothing here needs a window.
#include <optional>
#include <string>
#include <string_view>

#include "chart/renderers/TrTextRectInfo.h"
#include "foundation/market/calc_codes.h"
#include "foundation/time/Clock.h"
#include "foundation/values/utility_compare.h"
#include "records/layouts/result_records.h"
#include "toolkit/Types.h"

// A column's kind is the value slot that it shows, or one of these.
inline constexpr int kRowNumberColumn = -3, kNameColumn = -2, kCodeColumn = -1;
inline constexpr int kPriceTriple[] = {code::kReference, code::kLimitUp, code::kLimitDown};

// For TGxU::FormatByCode. The first show a zero, the others leave it blank; signed ones write a "+" too.
constexpr int WithDecimals(int decimals) { return decimals << 12 | 0x100; }
inline constexpr int kNoDecimals = WithDecimals(0), kOneDecimal = WithDecimals(1), kTwoDecimals = WithDecimals(2),
                     kThreeDecimals = WithDecimals(3), kFourDecimals = WithDecimals(4);
inline constexpr int kWholeOrBlank = 0, kOneOrBlank = 0x1000, kTwoOrBlank = 0x2000, kThreeOrBlank = 0x3000;
constexpr int Signed(int format) { return format | 0x10; }
inline constexpr int kSignedWhole = Signed(kWholeOrBlank), kSignedTwoOrBlank = Signed(kTwoOrBlank);

inline constexpr char kOwnerDraw[] = "OwnerDraw";  // as a cell's text: it has been drawn
inline constexpr ui::Color kBarColor = 0x7F0F0F;   // of title, help and status lines
inline constexpr ui::Color kAzure = 0xFF8000, kLightBlue = 0xFFC000, kSkyBlue = 0xF0CAA6;

struct CellColors {
  ui::Color font;
  std::optional<ui::Color> back = {};  // none: as it is
};

std::string FormatFieldValue(int field, std::string text, float value);  // changes get a "+", a time its own text
// An order at the market stands in the book with a price beyond the limit. `side` is live::kBid or live::kAsk.
inline constexpr char kAtTheMarket[] = "市價";
bool IsAtTheMarket(int side, float price, float limit_up, float limit_down);
std::string RoundedToFit(int columns, int decimals, float value);  // with fewer decimals where they have no room
std::string GetMarginMarks(const TrKovaFile& record);
std::optional<float> GetRecordValue(const TrKovaFile& record, int slot);  // none: missing, or no slot
bool HasQuoteFlags(float status);                                         // of a quote's status word

CellColors GetUpDownColors(int table, TGxU::PriceState state);  // table 0 on black, 1 and 2 on white
// Of a value column. Prices are compared with reference, limit-up and limit-down in the three slots from `triple` on.
CellColors ValueColors(int field, int slot, const TrKovaFile& record, int triple);
ui::Color GetMarkColor(int kind);

// Item `index` of a comma text: all of it for -1, "" outside.
std::string GetCommaItem(int index, std::string_view text);

struct StatusText {
  std::string text;
  ui::Color font, back;
};
// It warns of the exit time, "hhnn", in the last five minutes. The date of old quotes stands in place of the clock.
StatusText ClockText(const Civil& now, std::string_view exit_time, const std::string& old_quotes = {});
StatusText ConnectionText(bool receiver, bool resender, int spinner);
