#include "feed/kernel/DayFiles.h"

#include "foundation/Guard.h"
#include "foundation/files/Files.h"
#include "foundation/files/utility_files.h"

namespace {
constexpr std::string_view kFolder = "KVREAL";
constexpr int kMostMovedAside = 10000;

std::string BackupName(DateTime day) { return Format("%s.%s", kFolder, Clock::Format(day, "YYYYMMDD")); }
}  // namespace

DayFiles::~DayFiles() {
  {
    const std::lock_guard lock(mutex_);
    ending_ = true;
  }
  changed_.notify_all();
  if (thread_.joinable()) thread_.join();
}

std::string DayFiles::InRoot(std::string_view name) const { return Files::Combine(root_, name); }
std::string DayFiles::Path(std::string_view name) const { return Files::Combine(InRoot(kFolder), name); }

Bytes DayFiles::Load(std::string_view name) {
  Bytes bytes;
  if (Files::Load(Path(name), bytes) != Files::Loaded::Unreadable) return bytes;
  TGxDEBUG::LogExcept("Cannot read: " + Path(name));
  const std::lock_guard lock(mutex_);
  unreadable_.emplace(name);
  return {};
}

void DayFiles::LogDamage(std::string_view name) const { TGxDEBUG::LogExcept("檔案損毀: " + Path(name)); }

bool DayFiles::Save(std::string_view name, ByteView bytes, Flush flush) {
  {
    const std::lock_guard lock(mutex_);
    if (unreadable_.contains(name)) return false;
  }
  const std::string path = Path(name);
  if (bytes.empty()) return !Files::Exists(path) || Files::Delete(path);
  if (flush == Flush::No && Files::Rewrite(path, bytes)) return true;
  return TGxU::SaveToFile(bytes, path);
}

void DayFiles::DO_RENAME_KVREAL_FOR_DELETE() {
  const auto writing = Writing();
  {
    const std::lock_guard lock(mutex_);
    unreadable_.clear();
    ++days_begun_;
  }
  const std::string live = InRoot(kFolder);
  if (!Files::FolderExists(live)) return;
  for (int n = 0; n < kMostMovedAside; ++n) {
    const std::string aside = Format("%s$$$%d", live, n);
    if (Files::FolderExists(aside)) continue;
    if (!Files::Rename(live, aside)) break;
    InBackground([aside] { TGxU::DeleteTree(aside, true); });
    return;
  }
  TGxU::DeleteTree(live, true);  // at once, for new files will be written there
}

void DayFiles::DeleteRealFolders() {
  for (const Files::Entry& entry : Files::List(root_, std::string(kFolder) + "$$$*"))
    if (entry.folder) TGxU::DeleteTree(InRoot(entry.name), true);
}

bool DayFiles::CopyTree(const std::string& from, const std::string& to) {
  if (!Files::MakeFolder(to)) return false;
  for (const Files::Entry& entry : Files::List(from)) {
    const std::string source = Files::Combine(from, entry.name), target = Files::Combine(to, entry.name);
    if (entry.folder ? !entry.link && !CopyTree(source, target)
                     : !entry.name.ends_with(".new") && !Files::Copy(source, target, false))
      return false;
  }
  return true;
}

void DayFiles::Backup(DateTime day) {
  const auto days_begun = [this] {
    const std::lock_guard lock(mutex_);
    return days_begun_;
  };
  InBackground([this, days_begun, before = days_begun(), target = InRoot(BackupName(day))] {
    if (Files::FolderExists(target) || !Files::FolderExists(InRoot(kFolder))) return;
    const std::string unfinished = Format("%s$$$copy", InRoot(kFolder));
    TGxU::DeleteTree(unfinished, true);
    if (CopyTree(InRoot(kFolder), unfinished) && days_begun() == before && Files::Rename(unfinished, target)) return;
    TGxDEBUG::LogExcept("ToKernel.BackupKVREAL: " + target);
    TGxU::DeleteTree(unfinished, true);
  });
}

void DayFiles::DeleteOldBackups(int days_kept) {
  constexpr int kDaysSearched = 30, kLongestKept = 100'000;
  InBackground([this, newest = Clock::Now() - std::chrono::days(std::clamp(days_kept, 0, kLongestKept))] {
    for (int i = 0; i <= kDaysSearched; ++i)
      if (const std::string folder = InRoot(BackupName(newest - std::chrono::days(i))); Files::FolderExists(folder))
        TGxU::DeleteTree(folder, true);
  });
}

void DayFiles::InBackground(std::function<void()> work) {
  const std::lock_guard lock(mutex_);
  work_.push_back(std::move(work));
  if (!thread_.joinable()) thread_ = std::thread([this] { Work(); });
  changed_.notify_all();
}

void DayFiles::WaitForBackground() {
  std::unique_lock lock(mutex_);
  changed_.wait(lock, [this] { return work_.empty(); });
}

void DayFiles::Work() {
  std::unique_lock lock(mutex_);
  for (;;) {
    changed_.wait(lock, [this] { return ending_ || !work_.empty(); });
    if (work_.empty()) return;
    std::function<void()> work = std::move(work_.front());
    lock.unlock();
    Guard("ToSaveAllTicksThrd.Execute", work);
    work = nullptr;
    lock.lock();
    work_.pop_front();
    changed_.notify_all();
  }
}
