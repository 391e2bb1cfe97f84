#include "records/files/IKOVA_File.h"

#include "foundation/time/TGxDTU.h"

namespace {

// One line for each record that `next` gives.
template <class Next, class Text>
std::string Lines(Next next, Text text) {
  std::string lines;
  for (int i = 0; const TrKovaFile* record = next(i); ++i) lines += text(*record) + "\r\n";
  return lines;
}
std::string IdOf(const TrKovaFile& record) { return record.Info.Code.str(); }
// Statement screens keep a date-time where others have their first value.
TrDateW DateOf(const TrKovaFile& record) { return TGxDTU::DateWordOf(AsDateTime(record.Values[0])); }

}  // namespace

bool IKOVA_File::GetIdsText(std::string& ids) const {
  ids = Lines([&](int i) { return RecordAt(i); }, IdOf);
  return !ids.empty();
}

void IKOVA_File::GetNamesText(std::string& names) const {
  names = Lines([&](int i) { return RecordBySortIndex(i); },
                [](const TrKovaFile& record) { return record.BrokerText().Code.str(); });
}

void IKOVA_File::GetSortedIdsText(std::string& ids) const {
  ids = Lines([&](int i) { return RecordBySortIndex(i); }, IdOf);
}

int IKOVA_File::IndexOfYearsBack(int years) const {
  const TrKovaFile* newest = RecordAt(0);
  if (!newest) return 0;
  const Ymd date = TGxUnionDate::Decode(DateOf(*newest));
  const TrDateW limit = TGxUnionDate::Encode(date.year - years, date.month, date.day);
  int i = 0;
  for (const TrKovaFile* next = RecordAt(1); next && DateOf(*next) > limit; next = RecordAt(i + 1)) ++i;
  return i;
}

std::shared_ptr<IKOVA_File> TGxPATH::OpenStreamAsKovaFile(Bytes content) {
  if (content.empty()) return nullptr;
  return std::make_shared<IKOVA_File>(std::make_shared<ToKOVA_File>(std::move(content)));
}
