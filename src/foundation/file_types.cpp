#include "foundation/file_types.h"

#include <algorithm>
#include <iterator>

#include "foundation/Files.h"
#include "foundation/TGxPATH.h"
#include "foundation/ToFundDataFile.h"
#include "foundation/history_records.h"
#include "foundation/list_records.h"
#include "foundation/result_records.h"
#include "foundation/text_lists.h"

namespace {

template <class Record>
constexpr FileType Dated(int type) {
  return {type, "", FileType::Ring, 4, sizeof(Record)};
}
template <class Record>
constexpr FileType List(int type, std::string_view name, int id_length, bool check_size = true) {
  return {type, name, FileType::Plain, 0, sizeof(Record), id_length, check_size};
}
template <class Record>
constexpr FileType TextList(int type, std::string_view name, int id_length,
                            Bytes (*convert)(const std::string&, Bytes)) {
  return {type, name, FileType::Plain, 0, sizeof(Record), id_length, true, convert};
}
constexpr FileType NameOnly(int type, std::string_view name) { return {type, name, FileType::Plain, 0, 0}; }

constexpr FileType kTypes[] = {
    List<TrCAPITALSTK>(1, "CAPITAL.STK", 6),
    {2, "STKNAME.LST", FileType::Plain, 2, sizeof(TrStkNameLstFile), 7, true},
    List<TrStkNameSrtFile>(3, "STKNAME.SRT", 6),
    List<TrBrokerLst>(4, "BROKER.LST", 6),
    List<TrSELFBRKLST>(5, "SELFBRK.LST", 6),
    TextList<TrBrkFnd>(6, "BRKDATA\\BROKER.FND", 5, BrokerFndRecords),
    List<TrDeadBro>(7, "DEAD.BRO", 3, false),  // these two may end in part of a record
    List<TrDeadSelfBro>(8, "DEADBRK.SLF", 6, false),
    List<TrOUTSIDESTK>(9, "OUTSIDE.STK", 6),
    NameOnly(15, "CONFIG.VOR"),
    NameOnly(16, "STKNAME.ALL"),
    TextList<TrFutureAll>(20, "FUTURE.ALL", 7, FutureAllRecords),
    TextList<TrFutureCod>(21, "FUTURE.COD", 4, FutureCodRecords),
    NameOnly(22, "MSCI.TXT"),
    NameOnly(23, "OFFSTOCK.TXT"),
    {24, "REALSTK.E26", FileType::Checked, 4, sizeof(TrRealStkE26File), 7, true},
    {25, "REALC21.E26", FileType::Checked, 4, sizeof(TrRealStkE26File), 6, true},
    NameOnly(26, "EMGSTK.TXT"),
    TextList<TrNdxIdLst>(27, "NDXID.LST", 7, NdxIdRecords),
    {100, "", FileType::Limited, 14, sizeof(TrSTKDATA)},
    Dated<TrFORDATA>(101),
    Dated<TrBRKDATA>(102),
    Dated<TrSELFDATA>(103),
    Dated<TrDSLFDATA>(104),
    Dated<TrALLMARDATA>(105),
    Dated<TrMARDATA>(106),
    Dated<TrBRKSAVDATA>(107),
    Dated<TrOFFDATA>(108),
    Dated<TrTRIDATA>(109),
    Dated<TrSAVDATA>(110),
    Dated<TrPQLDATA>(111),
    {112, "", FileType::Plain, 0, sizeof(TrFUNDDATA), 0, false, FundRecordBytes},
    Dated<TrSHEETDATA>(113),
    Dated<TrUDDATA>(114),
    Dated<TrREALDATA>(115),
    Dated<TrTRUDATA>(116),
    Dated<TrREALDATA_M01>(117),
    {200, "", FileType::Plain, 0, 0},  // values of the calculation side
    {201, "", FileType::Plain, 2140, sizeof(TrKovaFile), 6, true},
};

}  // namespace

const FileType* FindFileType(int type) {
  const auto found = std::ranges::find(kTypes, type, &FileType::type);
  return found == std::end(kTypes) ? nullptr : found;
}

int HeaderSizeOfType(int type) {
  const FileType* found = FindFileType(type);
  return found ? found->header_size : 0;
}

int RecordSizeOfType(int type) {
  const FileType* found = FindFileType(type);
  return found ? found->record_size : 0;
}

bool IsDatedType(int type) {
  const FileType* found = FindFileType(type);
  return found && found->Dated();
}

std::string FileNameOfType(int type) {
  const FileType* found = FindFileType(type);
  if (!found || found->name.empty()) return "";
  std::string name(found->name);
  // These three may also lie where the program was started.
  if ((type == 15 || type == 23 || type == 24) && Files::Exists(name)) return name;
  return Files::Combine(TGxPATH::Root(), name);
}
