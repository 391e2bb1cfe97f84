#pragma once
// The records of the system lists. Each starts with the identifier by which the list is searched. Figures whose
// meaning only the producer of a list knows are carried as they are.
#include "foundation/market/TGxSTKPRC.h"
#include "records/Record.h"

struct TrCAPITALSTK {
  FixedText<6> StockID;
  F32 Capital;
};
static_assert(sizeof(TrCAPITALSTK) == 10 && alignof(TrCAPITALSTK) == 1);

struct TrStkNameLstFile {
  FixedText<7> StockID;
  FixedText<11> StockName;
};
static_assert(sizeof(TrStkNameLstFile) == 18 && alignof(TrStkNameLstFile) == 1);

struct TrStkNameSrtFile {
  FixedText<6> StockID, ShortName;
};
static_assert(sizeof(TrStkNameSrtFile) == 12 && alignof(TrStkNameSrtFile) == 1);

struct TrBrokerLst {
  FixedText<6> BrokerID;  // its first three characters are the head code of the dead-broker list
  FixedText<9> BrokerName;
  std::uint8_t BrokerFlag;
};
static_assert(sizeof(TrBrokerLst) == 16 && alignof(TrBrokerLst) == 1);

struct TrSELFBRKLST {
  FixedText<6> DealerID;
  FixedText<10> DealerName;
};
static_assert(sizeof(TrSELFBRKLST) == 16 && alignof(TrSELFBRKLST) == 1);

struct TrBrkFnd {
  FixedText<5> BrokerID;
  std::uint8_t Number;
  FixedText<128> LongText;
  FixedText<40> ShortText;
};
static_assert(sizeof(TrBrkFnd) == 174 && alignof(TrBrkFnd) == 1);

struct TrDeadBro {  // a head code whose branches are closed
  FixedText<3> BrokerID;
  std::uint8_t Unread[17];
};
static_assert(sizeof(TrDeadBro) == 20 && alignof(TrDeadBro) == 1);

struct TrDeadSelfBro {
  FixedText<6> DealerID;
};
static_assert(sizeof(TrDeadSelfBro) == 6 && alignof(TrDeadSelfBro) == 1);

struct TrOUTSIDESTK {
  FixedText<6> StockID;
  F32 Outstanding;  // 0 or less: not known
};
static_assert(sizeof(TrOUTSIDESTK) == 10 && alignof(TrOUTSIDESTK) == 1);

struct TrFutureAll {  // ItemN: column N of the text line that the record comes from
  ShortText<6> FutureID, FutureName;
  std::uint8_t Item3, Item4;
  ShortText<6> Item5Text;
  std::uint8_t Item6, Item7;
  ShortText<6> Item8Text;
  std::uint8_t Item9;
  std::uint8_t ScaleCode;  // 3, 2, 1 for a scale of 1, 10, 100; otherwise 0
};
static_assert(sizeof(TrFutureAll) == 34 && alignof(TrFutureAll) == 1);

struct TrFutureCod {
  ShortText<3> ProductCode;
  ShortText<6> ProductName;
  std::uint8_t ProductNo;  // 255: none
};
static_assert(sizeof(TrFutureCod) == 12 && alignof(TrFutureCod) == 1);

struct ClassText {  // two bytes in which blanks count
  std::uint8_t bytes[2];
  std::string str() const { return FromBig5({bytes, bytes[0] == 0 ? 0u : bytes[1] == 0 ? 1u : 2u}); }
};
struct TrRealStkE26File {  // the securities as the feed lists them
  FixedText<7> StockID;
  FixedText<16> LongName;
  FixedText<6> ShortName;
  ClassText IndustryCode, ClassCode;
  std::uint8_t KindByte;
  U16 AttrWord;
  int Kind() const { return KindByte & 0x0F; }  // 4: a warrant
  int KindClass() const { return KindByte >> 4 & 3; }
  int Market() const { return KindByte >> 6; }  // 0 listed, 1 over the counter
  int AttrA() const { return AttrWord & 3; }
  int AttrB() const { return AttrWord >> 2 & 3; }
  int AttrC() const { return AttrWord >> 4 & 0x3F; }
};
static_assert(sizeof(TrRealStkE26File) == 36 && alignof(TrRealStkE26File) == 1);

struct TrStkInfoRec {  // a listed security as the data service tells of it: the record above, taken apart
  enum Kinds { kStock = 0, kBeneficiary = 2, kWarrant = 4, kBond = 5 };
  enum Markets { kListed = 0, kOverTheCounter = 1 };
  ShortText<6> StockID, ShortName;
  ShortText<2> IndustryCode, ClassCode;
  std::uint8_t Kind, KindClass, Market;
  std::uint8_t AttrA, AttrB, AttrC;
  std::uint8_t Unused1[11];
  ShortText<16> LongName;
  I32 Capital;  // in 億 * 100; 0: not known
  std::uint8_t Unused2[4];
};
static_assert(sizeof(TrStkInfoRec) == 62 && alignof(TrStkInfoRec) == 1);

constexpr TGxSTKPRC::Grid GridOfKind(int kind) {  // on which the prices of these securities lie
  switch (kind) {
    case TrStkInfoRec::kBeneficiary:
      return TGxSTKPRC::Grid::kBeneficiaries;
    case TrStkInfoRec::kWarrant:
      return TGxSTKPRC::Grid::kWarrants;
    case TrStkInfoRec::kBond:
      return TGxSTKPRC::Grid::kBonds;
    default:
      return TGxSTKPRC::Grid::kStocks;
  }
}

struct TrNdxIdLst {  // indices, sectors and special groups
  ShortText<6> TypeID;
  ShortText<10> TypeName;
  std::uint8_t Market;  // 1 listed, 2 over the counter (+100: not among the index quotes), 3 and 5 menu entries,
                        // 4 foreign, 6 quoted like a future, 255 unknown
  ShortText<6> ShortName;
  ShortText<2> Shortcut;
  ShortText<10> ExchangeCode;
  std::uint8_t ProductNo;  // 255: none
  I32 SortValue;           // -1: none
};
static_assert(sizeof(TrNdxIdLst) == 45 && alignof(TrNdxIdLst) == 1);
