// Finding securities, and their live fields.
#include "feed/kernel/KernelState.h"
#include "feed/queries/arguments.h"
#include "foundation/Guard.h"
#include "foundation/market/calc_codes.h"

std::shared_ptr<ToSecu> ToKernel::CaseOfSecuType(std::string_view id) const { return state_->lists.FindAny(id); }

std::shared_ptr<ToSecu> ToKernel::FindSecurityObject(SecuType type, std::string_view id) const {
  return state_->lists.Find(type, id);
}

std::string ToKernel::MapCoBrandId(std::string_view id) const {
  std::string mapped(id);
  const auto map_by = [&](int leading) {  // true: that list has the id
    const ListOf<ToSecu_ZQ>& list = state_->lists.CoBrand(leading);
    if (list.Find(mapped)) return true;
    if (const auto members = list.All(); !members->empty()) mapped = members->front()->SecurityID();
    return false;
  };
  if (state_->Accepts(kFirstCoBrand))
    map_by(kFirstCoBrand);
  else if (!map_by(kFirstCoBrand + 1))
    map_by(kLastCoBrand);
  return mapped;
}

int ToKernel::StkGroupCount() const { return state_->groups.Count(); }
TArrayOfString ToKernel::GetStkGroup(int group) const { return state_->groups.Ids(group); }

int ToKernel::GetStkStatusByte(std::string_view id) const {
  const auto stock = state_->lists.stocks.Find(id);
  return stock ? stock->Quote().KindByte : 255;
}

float ToKernel::GET_REAL_DATA(std::string_view id, int code, int n, int threshold) {
  if (DuringClearMarket()) return kNoValue;
  if (const auto security = CaseOfSecuType(state_->context.owner.MapSecuId(std::string(id))))
    return security->GET_REAL_DATA(code, n, kWholeSession, threshold);
  WriteToKeep(Format("ToKernel._GET_REAL_DATA:-1,%s", id));
  return kNoValue;
}

TArrayOfSingle ToKernel::GET_REAL_DATA_Batch(std::string_view ids_text, std::string_view requests_text) {
  constexpr int kAbsent = -1;
  struct Request {
    int code, slot;
    std::array<int, 4> parameters;
  };
  const TArrayOfString lines = SplitLines(requests_text);
  if (DuringClearMarket() || lines.empty()) return {};
  std::vector<Request> requests;
  for (const auto& line : lines) {
    const Arguments items(line);
    Request& request = requests.emplace_back(items.Number(0, kAbsent), items.Number(1, kNoParameter));
    for (int i = 0; i < 4; ++i) request.parameters[i] = items.Number(i + 1, kAbsent);
  }

  FeedOwner& owner = state_->context.owner;
  const auto answer = [&](const std::string& id, ToSecu* security, const Request& request) {
    if (IsMarketStatCode(request.code)) return GetMarketStatValue(request.code, request.slot);
    if (request.code < code::kHighAverage || request.code > code::kVolumeAverage)
      return security
                 ? security->GET_REAL_DATA(request.code, request.parameters[0], kWholeSession, request.parameters[1])
                 : kNoValue;
    const TrDateW date = state_->context.record.ClearDate;
    std::array<float, 4> parameters;
    std::ranges::copy(request.parameters, parameters.begin());
    const float value = TGxUnionDate::IsDateWord(date) ? owner.GetKalcValue(request.code, id, date, parameters) : 0;
    return HasValue(value) ? value : 0;
  };

  const Arguments ids(ids_text);
  TArrayOfSingle values(requests.size() * static_cast<std::size_t>(ids.Count()));
  for (int row = 0; row < ids.Count(); ++row)
    Guard("ToKernel.GET_REAL_DATA_Batch", [&] {
      const std::string id = owner.MapSecuId(ids.Text(row));
      const auto security = CaseOfSecuType(id);
      if (!security && !id.empty()) return;
      for (std::size_t i = 0; i < requests.size(); ++i)
        values[row * requests.size() + i] = answer(id, security.get(), requests[i]);
    });
  return values;
}
