// Loading the reference tables, and the questions about them that need no watch list.
#include "application/State.h"
#include "application/ToCustBrkMgr.h"
#include "application/TolStkGrpMgr.h"
#include "application/lines.h"
#include "application/live/OptionLists.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"
#include "foundation/values/TGxSortTypeOP.h"
#include "indicators/formulas/TGxSOC.h"
#include "records/files/IKOVA_File.h"
#include "records/files/file_types.h"
#include "records/service/operations.h"

using namespace file_type;

std::unique_ptr<ToIDedFile> ToKOVA::GetSysFile(int type) const {
  const bool served =
      (type >= kCapitals && type <= kOutstanding) || type == kFutures || type == kSecurities || type == kIndices;
  Bytes file;
  if (!served || !state_->service.Ask(&IFiles::SysFileOperation, type, file) || file.empty()) return nullptr;
  return std::make_unique<ToIDedFile>(type, std::move(file));
}

void ToKOVA::ReloadStkTable() {
  StringList emerging;
  ReadLinesOrLog(emerging, InFolderOrMainPath(TGxPATH::CurrentFolder(), "EMGSTK.TXT"));
  state_->tables.LoadStocks(Service() ? razo::StockInfo(*Service()) : std::vector<TrStkInfoRec>(), emerging);
  state_->product_file.reset();
}

void ToKOVA::ReloadTables() {
  TarBrokerInfo user_lists;
  for (const auto& [id, name] : BrokerLists().GetListTexts())
    if (!id.empty() && !name.empty()) user_lists.push_back({.Code = id, .Name = name, .UserList = true});
  ReferenceTables& tables = state_->tables;
  tables.LoadFutures(GetSysFile(kFutures).get());
  tables.LoadBrokers(GetSysFile(kBrokers).get(), GetSysFile(kClosedBrokers).get(), user_lists);
  tables.LoadDealers(GetSysFile(kDealers).get(), GetSysFile(kClosedDealers).get());
  Options().ReloadProducts();
}

const std::vector<TrStkInfoRec>& ToKOVA::Stocks() const { return state_->tables.Stocks().Rows(); }
const TarFutInfoRec& ToKOVA::Futures() const { return state_->tables.Futures().Rows(); }
const TarBrokerInfo& ToKOVA::Brokers() const { return state_->tables.Brokers().Rows(); }
const TarBrokerInfo& ToKOVA::Dealers() const { return state_->tables.Dealers().Rows(); }
const std::vector<TrNdxIdLst>& ToKOVA::Indices() const { return state_->tables.Indices().Rows(); }
const TArrayOfString& ToKOVA::KindLines() const { return state_->tables.KindLines(); }
const TrStkInfoRec* ToKOVA::GetStkRec(int index) const { return state_->tables.Stocks().At(index); }
TrSecuInfo ToKOVA::GetSecuInfo(std::string_view code) const { return state_->tables.SecuInfo(code); }

bool ToKOVA::IsFutSession(std::string_view code) const {
  const TrFutInfoRec* contract = state_->tables.Futures().Find(code);
  if (!contract) return state_->tables.IsOption(code);
  return contract->Session != 0 || (contract->Category >= 1 && contract->Category <= 14);
}

int ToKOVA::OpeningMinute(std::string_view code) const {
  return IsFutSession(code) ? kFuturesOpeningMinute : kOpeningMinute;
}

std::optional<std::string> ToKOVA::GetDealerName(std::string_view code) const {
  const TrDealerInfo* dealer = state_->tables.Dealers().Find(code);
  return dealer ? std::optional(dealer->Name) : std::nullopt;
}

// The user's lists are asked themselves: the table has them as they were when it was loaded.
std::optional<std::string> ToKOVA::FindBrokerName(std::string_view code, NameSpacing spacing) const {
  const TrBrokerInfo* broker = state_->tables.Brokers().Find(code);
  const bool is_broker = broker && !broker->UserList;
  if (!is_broker && !BrokerLists().IsList(code)) return {};
  const std::string name = is_broker ? broker->Name : BrokerLists().GetListName(code);
  return spacing == NameSpacing::Spaced ? TGxU::SpaceOutCode(name) : name;
}

std::string ToKOVA::GetBrokerName(std::string_view code, NameSpacing spacing) const {
  return FindBrokerName(code, spacing).value_or("");
}

std::string ToKOVA::FormatCodeName(std::string_view code, std::string_view separator, std::string_view name) {
  return Trim(code) + std::string(separator) + Trim(name);
}

std::optional<CodeKind> ToKOVA::GetCodeKind(std::string_view code) const {
  constexpr int kFirstIndexKind = 100;
  CodeKind found;
  if (!Service() || !Service()->GetSecuKindInfo(code, found.kind, found.second)) return {};
  if (found.kind == kFirstIndexKind) found.kind = kListedIndex;
  if (found.kind == kFirstIndexKind + 1) found.kind = kOtcIndex;
  return found;
}

float ToKOVA::GetClosePrice(std::string_view code, TrDateW date) {
  constexpr int kMonthsBack = 100;
  const TrStkInfoRec* stock = state_->tables.Stocks().Find(code);
  if (!stock) return 0;
  const float capital = static_cast<float>(stock->Capital / 100.0);
  if (date == kNoDate) return capital;

  // Month by month: the report in force, and its figure.
  const std::string id = Trim(code);
  const TArrayOfSingle months = GetSeriesRange(0, Period::kMonth, id, 0, kMonthsBack).dates;
  if (months.empty()) return capital;
  const TArrayOfSingle reports = GetSeriesRange(family::kBalanceSheets, Period::kMonth, id, 0, kMonthsBack).dates;
  const TArrayOfSingle figures =
      GetFormulaSeries(TGxSOC::BuildCode(code::kShareCapital, Period::kMonth, id), Period::kMonth, id,
                       AsDateTime(months.front()), AsDateTime(months.back()));
  float found = kNoValue;  // that of the report of this date, else of the first one after it
  for (std::size_t i = 0; i < std::min(reports.size(), figures.size()) && HasValue(reports[i]); ++i) {
    const int order = TGxDTU::CompareDateTime(AsDateTime(reports[i]), TGxDTU::PackDateTime(date, 0));
    if (order >= 0) found = figures[i];
    if (order <= 0) return HasValue(found) ? found : capital;
  }
  return capital;
}

TArrayOfString ToKOVA::GetStockCodesOfBoards(const TArrayOfInteger& boards, int length_limit) const {
  return state_->tables.StockCodes([&](const std::string& code, const TrStkInfoRec& stock) {
    return std::ssize(code) < length_limit && std::ranges::count(boards, stock.Market) > 0;
  });
}

TArrayOfString ToKOVA::GetBondCodes() const {
  return state_->tables.StockCodes([](const std::string&, const TrStkInfoRec& stock) {
    return stock.Kind == TrStkInfoRec::kBond && stock.KindClass <= 1;
  });
}

TArrayOfString ToKOVA::GetIndexCodes() const {
  constexpr std::string_view kElectronics = "131000";  // the sum of eight other sectors
  TArrayOfString codes;
  for (const TrNdxIdLst& index : Indices())
    if (index.Market == kListedIndex && index.Shortcut.length && index.TypeID.str() != kElectronics)
      codes.push_back(index.TypeID.str());
  return codes;
}

Categories ToKOVA::GetSectorNameList(const std::vector<SystemGroup>& groups, SectorStyle style) const {
  Categories names;
  for (const SystemGroup group : groups) names.push_back({std::string(TolStkGrpMgr::SystemGroupName(group)), -1});
  for (const TrNdxIdLst& index : Indices()) {
    const std::string shortcut = index.Shortcut.str(), name = index.TypeName.str();
    if (shortcut.empty()) continue;
    names.push_back({style == SectorStyle::WithShortcut ? Format("(%s)%s", shortcut, name) : name,
                     TGxU::LeadingNumberToInt(shortcut, -1)});
  }
  return names;
}

std::shared_ptr<IKOVA_File> ToKOVA::GetProductFile() {
  if (state_->product_file) return state_->product_file;
  const TArrayOfString codes = Groups().GetAllStockCodes();
  if (codes.empty()) return nullptr;
  Bytes content(HeaderSizeOfType(kScreenResult));
  for (const std::string& code : codes) {
    TrKovaFile record{};
    record.Info = GetSecuInfo(code);
    const auto bytes = BytesOf(record);
    content.insert(content.end(), bytes.begin(), bytes.end());
  }
  return state_->product_file = TGxPATH::OpenStreamAsKovaFile(std::move(content));
}

// The orders by sector and by code need no quotes.
TArrayOfString ToKOVA::GetListByKind(int kind, int count) {
  constexpr int kFirstRankingColumn = 3000;
  std::string ids;
  if (kind > 1) {
    if (const auto& data = state_->service.data) data->GetStkListByKind(kind, count, ids);
  } else if (const auto file = kind >= 0 ? GetProductFile() : nullptr) {
    file->KeysText(kFirstRankingColumn + kind, count, ids);
  }
  return SplitItems(ids);
}
