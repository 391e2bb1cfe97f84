#include "screens/tables/editing/price_record_text.h"

#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"

namespace {

std::optional<TrDateW> DateOf(const std::string& text, int period) {
  constexpr int kFirstYear = 20, kLastYear = 127;
  const TArrayOfString parts = Split(text, "-");
  if (parts.size() != 3) return {};
  const int typed = ParseInt(parts[0], 0), year = typed > 1911 ? typed - 1911 : typed;
  const int month = ParseInt(parts[1], 0), day = ParseInt(parts[2], -1);
  if (year < kFirstYear || year > kLastYear || day < (period == Period::kMonth ? 0 : 1) ||
      !TGxUnionDate::IsValidDay(year, month, day))
    return {};
  return TGxUnionDate::Encode(year, month, day);
}

}  // namespace

PriceTexts TextsOfPriceRow(const RecordPage::Row& row) {
  constexpr int kColumnOf[] = {0, 2, 3, 4, 1, 5, 7, 6, 8, 9};
  constexpr std::size_t kFirstCount = 7;
  PriceTexts texts{TGxUnionDate::FormatDate(TGxDTU::DateWordOf(row.date), 0)};
  for (std::size_t i = 1; i < texts.size(); ++i)
    texts[i] = TGxU::FloatToText(2, i < kFirstCount, row.values[kColumnOf[i]]);
  return texts;
}

std::optional<TrSTKDATA> PriceRecordOf(const PriceTexts& texts, int period) {
  const auto date = DateOf(texts[0], period);
  if (!date) return {};
  TrSTKDATA record{};
  record.Date = *date;
  std::size_t i = 1;
  for (F32* const price : {&record.Open, &record.High, &record.Low, &record.Close, &record.Change, &record.Volume})
    *price = TGxU::TextToFloat(Trim(texts[i++]));
  for (I32* const count : {&record.TradeCount, &record.InnerVolume, &record.OuterVolume})
    *count = TGxU::LeadingNumberToInt(Trim(texts[i++]));
  return record;
}
