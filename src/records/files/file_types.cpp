#include "records/files/file_types.h"

#include <algorithm>
#include <iterator>

#include "foundation/files/Files.h"
#include "foundation/files/TGxPATH.h"
#include "records/files/ToFundDataFile.h"
#include "records/layouts/record_interfaces.h"
#include "records/layouts/result_records.h"
#include "records/lists/text_lists.h"

namespace {

template <class Interface>
std::shared_ptr<IGenericFileRec> Make(std::shared_ptr<const std::uint8_t> record) {
  return std::make_shared<Interface>(std::move(record));
}
template <class Interface>
constexpr FileType Of(int type, std::string_view name, FileType::HeaderKind header, int header_size, int id_length = 0,
                      bool check_size = false, Bytes (*convert)(const std::string&, Bytes) = nullptr) {
  FileType row{type, name, header, header_size, sizeof(typename Interface::Record)};
  row.id_length = id_length, row.check_size = check_size;
  row.convert = convert, row.make_record = Make<Interface>;
  return row;
}
template <class Interface>
constexpr FileType Dated(int type) {
  return Of<Interface>(type, "", FileType::Ring, 4);
}
template <class Interface>
constexpr FileType List(int type, std::string_view name, int id_length, bool check_size = true,
                        Bytes (*convert)(const std::string&, Bytes) = nullptr) {
  return Of<Interface>(type, name, FileType::Plain, 0, id_length, check_size, convert);
}
constexpr FileType NameOnly(int type, std::string_view name) { return {type, name, FileType::Plain, 0, 0}; }

constexpr FileType kTypes[] = {
    List<ICapitalStkFileRec>(1, "CAPITAL.STK", 6),
    Of<IStkNameLstFileRec>(2, "STKNAME.LST", FileType::Plain, 2, 7, true),
    List<IStkNameSrtFileRec>(3, "STKNAME.SRT", 6),
    List<IBrokerLstFileRec>(4, "BROKER.LST", 6),
    List<ISelfBrkLstFileRec>(5, "SELFBRK.LST", 6),
    List<IBrokerFndFileRec>(6, "BRKDATA\\BROKER.FND", 5, true, BrokerFndRecords),
    List<IDeadBroFileRec>(7, "DEAD.BRO", 3, false),  // these two may end in part of a record
    List<IDeadSelfBroFileRec>(8, "DEADBRK.SLF", 6, false),
    List<IOutsideStkFileRec>(9, "OUTSIDE.STK", 6),
    NameOnly(15, "CONFIG.VOR"),
    NameOnly(16, "STKNAME.ALL"),
    List<IFutureAllFileRec>(20, "FUTURE.ALL", 7, true, FutureAllRecords),
    List<IFutureCodFileRec>(21, "FUTURE.COD", 4, true, FutureCodRecords),
    NameOnly(22, "MSCI.TXT"),
    NameOnly(23, "OFFSTOCK.TXT"),
    Of<IRealStkLstFileRec_E26>(24, "REALSTK.E26", FileType::Checked, 4, 7, true),
    Of<IRealStkC21FileRec_E26>(25, "REALC21.E26", FileType::Checked, 4, 6, true),
    NameOnly(26, "EMGSTK.TXT"),
    List<ITypeNameC21FileRec>(27, "NDXID.LST", 7, true, NdxIdRecords),
    Of<IStkDataFileRec>(100, "", FileType::Limited, 14),
    Dated<IForDataFileRec>(101),
    Dated<IBrkDataFileRec>(102),
    Dated<ISelfDataFileRec>(103),
    Dated<IDslfDataFileRec>(104),
    Dated<IAllMarDataFileRec>(105),
    Dated<IMarDataFileRec>(106),
    Dated<IBrkSavDataFileRec>(107),
    Dated<IOffDataFileRec>(108),
    Dated<ITriDataFileRec>(109),
    Dated<ISavDataFileRec>(110),
    Dated<IPqlDataFileRec>(111),
    Of<IFundDataFileRec>(112, "", FileType::Plain, 0, 0, false, FundRecordBytes),
    Dated<ISheetDataFileRec>(113),
    Dated<IUDDataFileRec>(114),
    Dated<IRealDataFileRec_M05>(115),
    Dated<ITruDataFileRec>(116),
    Dated<IRealDataFileRec_M01>(117),
    {200, "", FileType::Plain, 0, 0},  // values of the calculation side
    {201, "", FileType::Plain, 2140, sizeof(TrKovaFile), 6, true},
};

}  // namespace

const FileType& FindFileType(int type) {
  static constexpr FileType kNone = NameOnly(0, "");
  const auto found = std::ranges::find(kTypes, type, &FileType::type);
  return found == std::end(kTypes) ? kNone : *found;
}

int HeaderSizeOfType(int type) { return FindFileType(type).header_size; }
int RecordSizeOfType(int type) { return FindFileType(type).record_size; }
bool IsDatedType(int type) { return FindFileType(type).Dated(); }

std::string FileNameOfType(int type) {
  const std::string name(FindFileType(type).name);
  // These three may also lie where the program was started.
  if (name.empty() || ((type == 15 || type == 23 || type == 24) && Files::Exists(name))) return name;
  return Files::Combine(TGxPATH::Root(), name);
}
