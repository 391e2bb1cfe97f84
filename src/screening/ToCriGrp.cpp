#include "screening/ToCriGrp.h"

#include <algorithm>
#include <limits>

#include "foundation/files/TGxDirMgr.h"
#include "foundation/text/Text.h"
#include "screening/ToCriGrpMgr.h"

ToCriGrp::ToCriGrp(const ToCriGrpMgr& manager, std::string id, std::string_view file_base)
    : manager_(manager), id_(std::move(id)) {
  if (id_ == kBlankId) return;
  const std::string base = file_base.empty() ? id_ : std::string(file_base);
  const bool of_user = !base.empty() && base[0] >= '0' && base[0] <= '9';
  file_ = VersionedFile(of_user ? TGxDirMgr::CriteriaFilePath(base + ".CRI")
                                : TGxDirMgr::MainFilePath("KOVADOC\\" + base + ".CRI"));
  if (const auto records = file_.Read({}); records && !SetRecords(*records)) file_.NotUnderstood();
  file_.SetStored(Records());
  DispFields.LoadFromFile(base);
}

void ToCriGrp::SetName(std::string_view name) {
  if (!Trim(name).empty()) name_ = Trim(RecordName(name));
}

const ToCri* ToCriGrp::FindCri(std::string_view id) const {
  const auto found = criteria_.find(id);
  return found == criteria_.end() ? nullptr : &found->second;
}

const ToCri* ToCriGrp::FindCriByName(std::string_view name) const {
  for (const auto& [id, cri] : criteria_)
    if (cri.Name() == name) return &cri;
  return nullptr;
}

std::vector<ToCri*> ToCriGrp::GetOrderedCriList(char kind) {
  std::vector<ToCri*> list;
  for (auto& [id, cri] : criteria_)
    if (cri.Kind == kind) list.push_back(&cri);
  std::ranges::stable_sort(list, {}, &ToCri::OrderNo);
  return list;
}

ToCri* ToCriGrp::GetActiveCri() {
  for (auto& [id, cri] : criteria_)
    if (cri.Active && cri.Kind == ToCri::kCondition) return &cri;
  return nullptr;
}

void ToCriGrp::SetActiveCri(std::string_view id) {
  const ToCri* chosen = FindCri(id);
  if (!chosen || chosen->Kind != ToCri::kCondition) return;
  for (auto& [key, cri] : criteria_) cri.Active = &cri == chosen;
}

ToCri* ToCriGrp::NewCri(char kind, int position) {
  ToCri cri;
  cri.Id = GetFreeCriID();
  if (cri.Id.empty() || ToCri::KindName(kind).empty()) return nullptr;
  cri.Kind = kind;
  cri.SetName(GetFreeCriName(kind));
  cri.Group = this;
  cri.OrderNo = static_cast<int>(criteria_.size());
  if (position >= 0 && position <= cri.OrderNo) {
    for (auto& [id, other] : criteria_)
      if (other.OrderNo >= position && other.OrderNo < std::numeric_limits<int>::max()) ++other.OrderNo;
    cri.OrderNo = position;
  } else {
    for (const auto& [id, other] : criteria_)  // deleting leaves gaps, so the count may lie before the last one
      if (other.Kind == kind && other.OrderNo < std::numeric_limits<int>::max())
        cri.OrderNo = std::max(cri.OrderNo, other.OrderNo + 1);
  }
  return &criteria_.emplace(cri.Id, cri).first->second;
}

ToCri* ToCriGrp::AddCriFromText(std::string_view record) {
  auto cri = ToCri::FromSerialText(Replace(Trim(record), " ", "_"));
  if (!cri) return nullptr;
  cri->Group = this;
  const auto [place, added] = criteria_.emplace(cri->Id, *cri);
  if (!added) return nullptr;
  if (cri->Active) SetActiveCri(cri->Id);
  return &place->second;
}

bool ToCriGrp::DeleteCri(std::string_view id) { return criteria_.erase(std::string(id)) > 0; }

std::string ToCriGrp::GetFreeCriID() const {
  for (int n = 0; n < 1000000; ++n)
    if (std::string id = Format("%6.6d", n); !criteria_.contains(id) && !manager_.IsNamed(id_, id)) return id;
  return "";
}

std::string ToCriGrp::GetFreeCriName(char kind) const {
  for (int n = 0;; ++n) {
    const std::string name = ToCri::KindName(kind) + std::to_string(n);
    const auto bears_it = [&](const auto& entry) { return entry.second.Kind == kind && entry.second.Name() == name; };
    if (std::ranges::none_of(criteria_, bears_it)) return name;
  }
}

Expansion ToCriGrp::ExpandFormula(std::string_view formula) const {
  return Expand(formula, manager_.TypeMap(), [this](std::string_view id) {
    const ToCri* cri = FindCri(id);
    return cri ? cri->GetSerialText() : "";
  });
}

bool ToCriGrp::SaveToFile() {
  if (id_ == kBlankId) return true;
  const bool criteria_saved = file_.Store(Records());
  return DispFields.SaveToFile() && criteria_saved;
}

TArrayOfString ToCriGrp::Records() const {
  TArrayOfString records;
  for (const auto& [id, cri] : criteria_) records.push_back(cri.GetSerialText());
  return records;
}

bool ToCriGrp::SetRecords(const TArrayOfString& records) {
  criteria_.clear();
  bool understood = true;
  for (const std::string& record : records) understood &= AddCriFromText(record) != nullptr;
  return understood;
}
