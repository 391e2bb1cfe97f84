#include "feed/decoders/TGxPKTE26.h"

#include "feed/wire/packets.h"
#include "foundation/values/TGxCRC.h"

std::uint16_t TGxPKTE26::GetListCRC(int leading) const {
  const std::lock_guard lock(mutex_);
  return channels_[leading - kMainFeed].current;
}

void TGxPKTE26::SetListCRC(int leading, std::uint16_t crc) {
  const std::lock_guard lock(mutex_);
  channels_[leading - kMainFeed].current = crc;
}

bool TGxPKTE26::NeedsList(int leading) const {
  const std::lock_guard lock(mutex_);
  const Channel& channel = channels_[leading - kMainFeed];
  return channel.current == 0 || channel.current != channel.announced;
}

std::optional<Bytes> TGxPKTE26::AddPart(int leading, std::size_t index, ByteView data, std::size_t record_size) {
  const std::lock_guard lock(mutex_);
  Channel& channel = channels_[leading - kMainFeed];
  TArraysOfByte& parts = channel.parts;
  parts.resize(std::max(parts.size(), index + 1));
  parts[index].assign(data.begin(), data.end());
  if (parts[0].size() < sizeof(TrListHeader)) return {};

  const TrListHeader header = *RecordIn<TrListHeader>(parts[0]);
  channel.announced = header.CRC;
  if (channel.current != 0 && channel.announced == channel.current) {
    parts.clear();
    return {};
  }
  // Parts beyond the announced size are left over from a longer list whose transfer broke off.
  const std::size_t size = sizeof header + header.Count * record_size;
  std::size_t needed = 0, present = 0;
  while (present < size && needed < parts.size() && !parts[needed].empty()) present += parts[needed++].size();
  if (present != size) return {};
  Bytes file;
  for (std::size_t i = 0; i < needed; ++i) file.insert(file.end(), parts[i].begin(), parts[i].end());
  if (TGxCRC::StreamCRC(file, sizeof header) != header.CRC) return {};
  parts.clear();
  return file;
}

void TGxPKTE26::Reset() {
  const std::lock_guard lock(mutex_);
  for (Channel& channel : channels_) channel = {channel.current, 0, {}};
}
