#include "feed/securities/TolSecu.h"

namespace {
int JoinKeys(int key1, int key2, int key3) { return key1 << 16 | key2 << 8 | key3; }
}  // namespace

std::shared_ptr<Security> TolSecu::FindSecurityObject(std::string_view id) const {
  const std::string key = UpperCase(id);
  const std::lock_guard lock(mutex_);
  const auto found = by_id_.find(key);
  return found == by_id_.end() ? nullptr : found->second;
}

std::shared_ptr<const TolSecu::Members> TolSecu::All() const {
  const std::lock_guard lock(mutex_);
  if (!sorted_) {
    Members members;
    for (const auto& entry : by_id_) members.push_back(entry.second);
    std::ranges::sort(members,
                      [](const auto& a, const auto& b) { return CompareText(a->SecurityID(), b->SecurityID()) < 0; });
    sorted_ = std::make_shared<const Members>(std::move(members));
  }
  return sorted_;
}

int TolSecu::GetCount() const {
  const std::lock_guard lock(mutex_);
  return static_cast<int>(by_id_.size());
}

void TolSecu::doAddNewSecu(std::shared_ptr<Security> security) {
  const std::string key = UpperCase(security->SecurityID());
  const std::lock_guard lock(mutex_);
  if (by_id_.try_emplace(key, std::move(security)).second) sorted_.reset();
}

void TolSecu::Assign(const Members& members) {
  decltype(by_id_) others;
  for (const auto& member : members) others.try_emplace(UpperCase(member->SecurityID()), member);
  {
    const std::lock_guard lock(mutex_);
    others.swap(by_id_);
    sorted_.reset();
  }
  for (const auto& [key, before] : others)
    if (FindSecurityObject(key) != before) {
      before->SaveTicks();
      before->ReleaseTicks();
    }
}

void TolSecu::SaveSecurityList() {
  const auto writing = files_.Writing();
  const auto members = All();
  U32 count;
  count = static_cast<std::uint32_t>(members->size());
  Bytes file(BytesOf(count).begin(), BytesOf(count).end());
  for (const auto& member : *members) unsaved_ |= member->TakeListRecord(file);
  if (unsaved_) unsaved_ = !files_.Save(file_, members->empty() ? ByteView() : file);
}

void TolSecu::SaveAllTicks() {
  const auto members = All();
  for (const auto& member : *members) member->SaveTicks();
}

void TolSecu::ClearListRec() {
  const auto members = All();
  for (const auto& member : *members) member->ResetListRecord();
}

void TolSecu::doClearList() {
  ClearListRec();
  Assign({});
}

Bytes TolSecu::ReadListFile(std::size_t record_size, std::size_t older_record_size) {
  const Bytes file = files_.Load(file_);
  ByteView stored = file;
  std::size_t stored_size = older_record_size;
  const std::size_t count = file.size() > sizeof(U32) ? *RecordIn<U32>(file) : 0u;
  const std::size_t rest = file.size() - sizeof(U32);
  if (count > 0 && rest % count == 0 && rest / count >= 2) {
    stored = stored.last(rest);
    stored_size = rest / count;
  } else if (file.size() % older_record_size != 0) {
    files_.LogDamage(file_);
    return {};
  }
  constexpr std::size_t kMostRecords = 200'000;
  const std::size_t records = std::min(stored.size() / stored_size, kMostRecords);
  Bytes bytes(records * record_size);
  for (std::size_t i = 0; i < records; ++i)
    std::ranges::copy(stored.subspan(i * stored_size, std::min(stored_size, record_size)), &bytes[i * record_size]);
  return bytes;
}

void ContractList::AssignContracts(const Members& members) {
  Assign(members);
  decltype(by_keys_) by_keys;
  ForEach([&](ToSecu_FUT& contract) {
    const TrSecu_FUT q = contract.Quote();
    by_keys.try_emplace(JoinKeys(q.Key1, q.Key2, q.Key3), Find(contract.SecurityID()));
  });
  const std::lock_guard lock(keys_mutex_);
  by_keys_.swap(by_keys);
}

std::shared_ptr<ToSecu_FUT> ContractList::FindObject(int key1, int key2, int key3) const {
  if ((key1 | key2 | key3) & ~0xFF) return nullptr;
  const std::lock_guard lock(keys_mutex_);
  const auto found = by_keys_.find(JoinKeys(key1, key2, key3));
  return found == by_keys_.end() ? nullptr : found->second;
}
