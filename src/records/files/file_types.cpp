#include "records/files/file_types.h"

#include <algorithm>
#include <iterator>

#include "foundation/files/Files.h"
#include "foundation/files/TGxPATH.h"
#include "records/files/ToFundDataFile.h"
#include "records/layouts/record_interfaces.h"
#include "records/layouts/result_records.h"
#include "records/lists/text_lists.h"

using namespace file_type;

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
    List<ICapitalStkFileRec>(kCapitals, "CAPITAL.STK", 6),
    Of<IStkNameLstFileRec>(kNames, "STKNAME.LST", FileType::Plain, 2, 7, true),
    List<IStkNameSrtFileRec>(kShortNames, "STKNAME.SRT", 6),
    List<IBrokerLstFileRec>(kBrokers, "BROKER.LST", 6),
    List<ISelfBrkLstFileRec>(kDealers, "SELFBRK.LST", 6),
    List<IBrokerFndFileRec>(kBrokerProfiles, "BRKDATA\\BROKER.FND", 5, true, BrokerFndRecords),
    List<IDeadBroFileRec>(kClosedBrokers, "DEAD.BRO", 3, false),  // these two may end in part of a record
    List<IDeadSelfBroFileRec>(kClosedDealers, "DEADBRK.SLF", 6, false),
    List<IOutsideStkFileRec>(kOutstanding, "OUTSIDE.STK", 6),
    NameOnly(kSettings, "CONFIG.VOR"),
    NameOnly(kDefaultNames, "STKNAME.ALL"),
    List<IFutureAllFileRec>(kFutures, "FUTURE.ALL", 7, true, FutureAllRecords),
    List<IFutureCodFileRec>(kFutureProducts, "FUTURE.COD", 4, true, FutureCodRecords),
    NameOnly(kIndexMembers, "MSCI.TXT"),
    NameOnly(kDelisted, "OFFSTOCK.TXT"),
    Of<IRealStkLstFileRec_E26>(kFeedSecurities, "REALSTK.E26", FileType::Checked, 4, 7, true),
    Of<IRealStkC21FileRec_E26>(kSecurities, "REALC21.E26", FileType::Checked, 4, 6, true),
    NameOnly(kEmergingStocks, "EMGSTK.TXT"),
    List<ITypeNameC21FileRec>(kIndices, "NDXID.LST", 7, true, NdxIdRecords),
    Of<IStkDataFileRec>(kBars, "", FileType::Limited, 14),
    Dated<IForDataFileRec>(kForeignTrades),
    Dated<IBrkDataFileRec>(kEachBroker),
    Dated<ISelfDataFileRec>(kEachDealer),
    Dated<IDslfDataFileRec>(kDealerTrades),
    Dated<IAllMarDataFileRec>(kMarketMargin),
    Dated<IMarDataFileRec>(kMargin),
    Dated<IBrkSavDataFileRec>(kMainForce),
    Dated<IOffDataFileRec>(kDayTrades),
    Dated<ITriDataFileRec>(kBrokerCounts),
    Dated<ISavDataFileRec>(kCustody),
    Dated<IPqlDataFileRec>(kPriceVolume),
    Of<IFundDataFileRec>(kCompany, "", FileType::Plain, 0, 0, false, FundRecordBytes),
    Dated<ISheetDataFileRec>(kSheets),
    Dated<IUDDataFileRec>(kUpDown),
    Dated<IRealDataFileRec_M05>(kFiveMinuteBars),
    Dated<ITruDataFileRec>(kTrustTrades),
    Dated<IRealDataFileRec_M01>(kOneMinuteBars),
    {kValues, "", FileType::Plain, 0, 0},
    {kScreenResult, "", FileType::Plain, 2140, sizeof(TrKovaFile), sizeof(TrSecuInfo::Code), true},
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
  if (name.empty() || ((type == kSettings || type == kDelisted || type == kFeedSecurities) && Files::Exists(name)))
    return name;
  return Files::Combine(TGxPATH::Root(), name);
}
