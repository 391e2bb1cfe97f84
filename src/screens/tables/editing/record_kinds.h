#pragma once
// The families of stored records that can be looked at, and their values for one security.
#include <string>
#include <vector>

#include "foundation/Series.h"
#include "foundation/time/TGxUnionDate.h"
#include "toolkit/Types.h"

struct RecordColumn {
  static constexpr ui::Color kSign = 0x1000000, kPrice = 0x2000000;  // inks by the sign, by the side of the reference
  enum Digits { Whole, Two, Four, TwoForIndex };
  int code;
  const char* caption;
  float width;
  ui::Color ink = ui::kSilver;
  Digits digits = Whole;
};

struct RecordKind {
  enum Source { Prices, Minutes, PriceVolume, Chips, Broker, Dealer };
  int screen;
  Source source;
  int period;
  int blocks;  // side by side
  std::vector<RecordColumn> columns;

  bool NeedsDate() const { return source == Minutes || source == PriceVolume; }  // and is loaded whole
  bool NeedsBroker() const { return source == Broker || source == Dealer; }
};
const RecordKind* FindRecordKind(int screen);  // null: none

struct RecordKey {
  std::string id, broker;
  TrDateW date = 0;
};

struct RecordPage {
  struct Row {
    PackedDateTime date = 0;
    TArrayOfSingle values;  // by column
    float reference = 0;
  };
  std::vector<Row> rows;     // the oldest first
  int first = 0, total = 0;  // the place of its newest row among all, counted from the newest
};
// As stored: never adjusted for ex-rights gaps, no live bar. The last page is a whole one.
RecordPage LoadRecordPage(const RecordKind& kind, const RecordKey& key, int first, int size);

std::string RecordText(const RecordKind& kind, const RecordKey& key, const RecordPage::Row& row, int column);
ui::Color RecordInk(const RecordKind& kind, const RecordPage::Row& row, int column);
