#pragma once
// What the feed carries beside securities: news, announcements, exchange rates and foreign indices. Any thread may
// call; answers are copies.
#include <map>
#include <mutex>

#include "feed/ToKernel.h"
#include "feed/wire/packets.h"

class DayFiles;

// The records of their files.
struct TrNews {
  F64 Received;  // as a day number; 0 until the headline is replaced
  I16 Line;
  U16 Number;
  ShortText<78> Text;
};
struct TrNewsLine {
  I16 Number;
  ShortText<78> Text;  // with its blanks
};
struct TrAnnou {
  U16 Number;
  ShortText<60> Text;
};
struct TrForex {
  std::uint8_t Number;
  U16 Flag;
  F32 First, Second;
};
struct TrIntlTick {
  U16 Number;  // its time, hhmm
  F32 Open, High, Low, Latest;
};
struct TrIntl {
  I32 Number;
  TrIntlTick Newest;
  F32 Reference;
};
static_assert(sizeof(TrNews) == 91 && sizeof(TrNewsLine) == 81 && sizeof(TrAnnou) == 63);
static_assert(sizeof(TrForex) == 11 && sizeof(TrIntlTick) == 18 && sizeof(TrIntl) == 26);

class SideStores {
 public:
  explicit SideStores(DayFiles& files) : files_(files) {}

  void DecodeNewsHeadline(const TrNewsPacket& packet);
  void DecodeNewsLine(const TrNewsPacket& packet);                     // of a headline that has come
  bool DecodeAnnouncement(Board board, const TrAnnouncement& packet);  // true: it is new
  void DecodeForexItem(const TrForexPacket& packet);
  void DecodeIntlItem(const TrIntlPacket& packet);

  std::vector<Headline> NewsList() const;
  std::optional<std::string> NewsText(int number);
  std::vector<Headline> Announcements(Board board) const;
  std::optional<TrForex> Forex(int item) const;
  std::optional<TrIntl> Intl(int item) const;
  std::vector<TrIntlTick> IntlTicks(int item) const;

  void Load();
  void Save(TrDateW trading_date);  // what has changed
  void Clear();

 private:
  template <class Record>
  struct Store {                    // one file
    std::map<int, Record> records;  // by Number
    bool changed = false;
    bool Put(const Record& record);  // true: it is new
    void Fill(const std::vector<Record>& loaded);
    std::optional<Record> Find(int number) const;
    std::vector<Record> All() const;
  };
  Store<TrNewsLine>& BodyOf(int number);
  template <class Record>
  bool SaveStore(Store<Record>& store, const std::string& file);

  DayFiles& files_;
  mutable std::mutex mutex_;  // guards all below
  Store<TrNews> news_;
  std::map<int, Store<TrNewsLine>> bodies_;  // each read at its first use
  Store<TrAnnou> announcements_[2];
  Store<TrForex> forex_;
  Store<TrIntl> intl_;
  std::map<int, Store<TrIntlTick>> intl_ticks_;
};
