#include "application/TolStkGrpMgr.h"

#include "application/ToKOVA.h"
#include "application/lines.h"
#include "application/tables/ReferenceTables.h"
#include "application/warnings/TolWarnStk.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/damaged_files.h"
#include "foundation/files/new_number.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/TGxSLU.h"
#include "foundation/text/utility_text.h"

namespace {

constexpr std::string_view kDefaultName = "自選";
constexpr int kDepositaryReceipt = 1;  // TrStkInfoRec::Kind
constexpr int kCertificateIndustry = 0, kReceiptIndustry = 91;

using enum SystemGroup;

constexpr std::string_view kSystemGroupNames[] = {
    "全部上市櫃股票", "全部上市股票", "全部上櫃股票", "新上市股", "興櫃股票", "各種指數", "期貨商品",
    "外國指數",       "認購權證",     "認售權證",     "公 司 債", "公司債",   "受益憑證", "存託憑證"};

std::string ListFile() { return TGxDirMgr::GroupFilePath("GROUPLIST.TXT"); }

std::string MemberFile(std::string_view id) {
  return TGxDirMgr::GroupFilePath('U' + (id.empty() ? "DEFAULT" : AsFileName(id)) + ".TXT");
}

TArrayOfString CodesIn(const StringList& lines) {
  TArrayOfString codes;
  for (const auto& line : lines)
    if (std::string code = Trim(line.text); !code.empty()) codes.push_back(std::move(code));
  return codes;
}

TArrayOfString CodesInFile(std::string_view file) {
  StringList lines;
  ReadLinesOrLog(lines, file);
  return CodesIn(lines);
}

bool IsPutCode(std::string_view code) {
  return code.size() >= 6 && std::string_view("BPQY").find(code[5]) != code.npos;
}

TArrayOfString CodesOfKind(const ReferenceTables& tables, int kind) {
  return tables.StockCodes([&](const std::string&, const TrStkInfoRec& stock) { return stock.Kind == kind; });
}

TArrayOfString CodesOf(const ReferenceTables& tables, SystemGroup group) {
  TArrayOfString codes;
  switch (group) {
    case kBothBoards:
    case kListed:
    case kOverTheCounter:
      return tables.StockCodes([&](const std::string& code, const TrStkInfoRec& stock) {
        return code.size() <= 4 &&
               (group == kBothBoards || stock.Market == (group == kListed ? kMarketListed : kMarketOtc));
      });
    case kNewListings:
      return CodesInFile(InFolderOrMainPath(TGxPATH::CurrentFolder(), "STOCK.NEW"));
    case kEmerging:
      for (const EmergingStock& stock : tables.Emerging().Rows()) codes.push_back(stock.code);
      break;
    case kIndices:
    case kForeignIndices:
      for (const TrNdxIdLst& index : tables.Indices().Rows())
        if (group == kIndices ? IsDomesticIndex(index.Market) : index.Market == kForeignIndex)
          codes.push_back(index.TypeID.str());
      if (group == kForeignIndices) SortTexts(codes);
      break;
    case kFutures:
      for (const TrFutInfoRec& contract : tables.Futures().Rows()) codes.push_back(contract.Code);
      break;
    case kCallWarrants:
    case kPutWarrants:
      return tables.StockCodes([&](const std::string& code, const TrStkInfoRec& stock) {
        return stock.Kind == TrStkInfoRec::kWarrant && IsPutCode(code) == (group == kPutWarrants);
      });
    case kSpacedBonds:
    case kBonds:
      return CodesOfKind(tables, TrStkInfoRec::kBond);
    case kCertificates:
      return CodesOfKind(tables, TrStkInfoRec::kBeneficiary);
    case kReceipts:
      return CodesOfKind(tables, kDepositaryReceipt);
  }
  return codes;
}

}  // namespace

TolStkGrpMgr::TolStkGrpMgr(const ReferenceTables& tables) : tables_(tables) {
  unreadable_ = ReadLinesOrLog(groups_, ListFile()) == Files::Loaded::Unreadable;
  if (!unreadable_) damaged_files::CheckList(ListFile(), groups_);
  saved_ = groups_.Text();
  for (int i = groups_.Count() - 1; i >= 0; --i) {
    if (!GetGroupID(i).empty()) continue;
    if (!Trim(groups_[i]).empty()) damaged_files::Report(ListFile());
    groups_.Delete(i);
  }
  // The files that a damaged list has lost sight of stay; without any list the first one's members are the user's.
  if (groups_.Empty()) groups_.SetValue(Files::Exists(ListFile()) ? FreeGroupID() : "00000", kDefaultName);
  groups_.SetValue(kAllStocks, "全部股票(預設)");
}

TolStkGrpMgr::~TolStkGrpMgr() {
  if (groups_.Text() != saved_) SaveGroupList();
}

int TolStkGrpMgr::GetCount() const { return groups_.Count(); }

std::string TolStkGrpMgr::GetGroupID(int index) const {
  return index >= 0 && index < groups_.Count() ? Trim(groups_.Name(index)) : "";
}

std::string TolStkGrpMgr::GetGroupName(int index) const {
  const std::string name = index >= 0 && index < groups_.Count() ? groups_.Value(index) : "";
  return Trim(name).empty() ? std::string(kDefaultName) : name;
}

std::string TolStkGrpMgr::GetGroupNameByID(std::string_view id) const {
  const int index = FindGroupIndex(id);
  return index < 0 ? "" : GetGroupName(index);
}

std::string TolStkGrpMgr::GetGroupFileName(int index) const { return MemberFile(GetGroupID(index)); }

std::string TolStkGrpMgr::FreeGroupID() const {
  const auto id = [](int number) { return Format("%5.5d", number); };
  const auto warned = [&](int number) {
    return KOVA().Warnings && std::ranges::any_of(KOVA().Warnings->Lines(),
                                                  [&](const WarnLine& line) { return line.WatchList() == id(number); });
  };
  return id(NewNumber(ListFile(), 100'000, [&](int number) {  // a damaged list may have lost sight of its members' file
    return FindGroupIndex(id(number)) >= 0 || TGxlFileMgr::FileExists(MemberFile(id(number))) || warned(number);
  }));
}

int TolStkGrpMgr::FindGroupIndex(std::string_view id) const {
  const std::string wanted = Trim(id);
  for (int i = 0; i < groups_.Count(); ++i)
    if (SameText(GetGroupID(i), wanted)) return i;
  return -1;
}

void TolStkGrpMgr::MoveGroupIndexToTop(int index) {
  if (index < 1 || index >= groups_.Count()) return;
  std::string line = groups_[index];
  groups_.Delete(index);
  groups_.Insert(0, std::move(line));
}

void TolStkGrpMgr::MoveGroupToTop(std::string_view id) { MoveGroupIndexToTop(FindGroupIndex(id)); }

bool TolStkGrpMgr::SaveGroupList() {
  if (unreadable_) return false;
  const std::string file = ListFile();
  if (groups_.Empty() ? Files::Exists(file) && !Files::Delete(file) : !TGxU::SaveToFile(groups_, file)) return false;
  saved_ = groups_.Text();
  return true;
}

bool TolStkGrpMgr::DeleteGroup(int index) {
  const StringList before = groups_;
  const std::string id = GetGroupID(index);
  groups_.Delete(index);
  if (!SaveGroupList()) {  // it is still listed, so it keeps its members
    groups_ = before;
    return false;
  }
  TGxlFileMgr::MarkTemp(MemberFile(id));
  RetireNumber(ListFile(), ParseInt(id, -1));
  return true;
}

TArrayOfString TolStkGrpMgr::LoadGroup(int index) const {
  const std::string id = GetGroupID(index);
  if (id.empty()) return {};
  if (id == kAllStocks) return GetAllStockCodes();
  const std::string file = GetGroupFileName(index);
  StringList lines;
  if (ReadLinesOrLog(lines, file) == Files::Loaded::Unreadable)
    unread_members_.Add(file);
  else
    TGxSLU::DeleteItem(unread_members_, file);
  return CodesIn(lines);
}

TArrayOfString TolStkGrpMgr::LoadGroupByID(std::string_view id) const {
  return Trim(id).empty() ? LoadCurrentGroup() : LoadGroup(FindGroupIndex(id));
}

TArrayOfString TolStkGrpMgr::LoadGroupKnownOnly(std::string_view id) const {
  TArrayOfString codes = LoadGroupByID(id);
  std::erase_if(codes, [&](const std::string& code) { return GetStkName(code).empty() && !CheckIsOptionObj(code); });
  return codes;
}

bool TolStkGrpMgr::SaveGroup(int index, const TArrayOfString& codes) {
  const std::string file = GetGroupFileName(index);
  StringList present;
  return unread_members_.IndexOf(file) < 0 && ReadLinesOrLog(present, file) != Files::Loaded::Unreadable &&
         TGxU::SaveToFile(ToList(codes), file);
}

std::string_view TolStkGrpMgr::SystemGroupName(SystemGroup group) { return kSystemGroupNames[static_cast<int>(group)]; }

TArrayOfString TolStkGrpMgr::GetSystemGroupCodes(std::string_view name, const Categories& industries) const {
  for (int group = 0; group < std::ssize(kSystemGroupNames); ++group)
    if (name.find(kSystemGroupNames[group]) != name.npos) return CodesOf(tables_, static_cast<SystemGroup>(group));
  for (const Category& industry : industries)
    if (industry.name == name) return GetIndustryCodes(industry.id);
  return {};
}

TArrayOfString TolStkGrpMgr::GetIndustryCodes(int industry) const {
  if (industry < 0) return {};
  if (industry == kCertificateIndustry) return CodesOf(tables_, kCertificates);
  if (industry == kReceiptIndustry) return CodesOf(tables_, kReceipts);
  return tables_.StockCodes([&](const std::string&, const TrStkInfoRec& stock) {
    return TGxU::LeadingNumberToInt(stock.IndustryCode.str(), -1) == industry;
  });
}

TArrayOfString TolStkGrpMgr::GetAllStockCodes() const {
  return tables_.StockCodes([](const std::string& code, const TrStkInfoRec& stock) {
    return code.size() <= 4 && stock.Kind != kDepositaryReceipt && stock.Kind != TrStkInfoRec::kBeneficiary &&
           stock.KindClass <= 1;
  });
}

TArrayOfString TolStkGrpMgr::GetLegacyGroupCodes(int number) {
  return CodesInFile(TGxDirMgr::AppFilePath(Format("USER_M\\M%5.5d.TXT", number)));
}

std::string TolStkGrpMgr::GetStkName(std::string_view code, StkName kind, Blanks blanks) const {
  const std::string name = kind == StkName::Long ? tables_.LongName(code) : tables_.ShortName(code);
  return blanks == Blanks::Strip ? TGxU::StripSpaces(name) : name;
}

TArrayOfString TolStkGrpMgr::GetCodeNameLines(const TArrayOfString& codes) const {
  TArrayOfString lines;
  for (const std::string& code : codes) {
    const std::string name = tables_.ShortName(code);
    lines.push_back(name.empty() ? code : Format("%-6s%s", code, name));
  }
  return lines;
}

std::optional<std::string> TolStkGrpMgr::FindEmgStkName(std::string_view code) const {
  const EmergingStock* stock = tables_.Emerging().Find(code);
  return stock ? std::optional(stock->name) : std::nullopt;
}

std::optional<TolStkGrpMgr::Industry> TolStkGrpMgr::GetStkIndustry(std::string_view code) const {
  const TrStkInfoRec* stock = FindStkRec(code);
  if (!stock) return {};
  const std::string industry = stock->IndustryCode.str();
  for (const TrNdxIdLst& index : tables_.Indices().Rows())
    if (index.Shortcut.length && index.Shortcut.str() == industry) return Industry{industry, index.ShortName.str()};
  return Industry{industry, ""};
}

int TolStkGrpMgr::GetCodeMarket(std::string_view code) const {
  constexpr int kFuturesMarket = 3;  // not the number that result records have for them
  if (const TrStkInfoRec* stock = FindStkRec(code)) return stock->Market;
  if (IsFutures(code)) return kFuturesMarket;
  if (CheckIsOptionObj(code)) return kMarketOption;
  return tables_.Emerging().Find(code) || FindIndexNameRec(code) ? kMarketEmerging : kMarketUnknown;
}

bool TolStkGrpMgr::IsStock(std::string_view code) const { return FindStkRec(code); }

bool TolStkGrpMgr::IsBenefitCert(std::string_view code) const {
  const TrStkInfoRec* stock = FindStkRec(code);
  return stock && stock->Kind == TrStkInfoRec::kBeneficiary;
}

bool TolStkGrpMgr::IsWarrant(std::string_view code) const {
  const TrStkInfoRec* stock = FindStkRec(code);
  return stock && stock->Kind == TrStkInfoRec::kWarrant;
}

bool TolStkGrpMgr::IsCallWarrant(std::string_view code) const { return IsWarrant(code) && !IsPutCode(Trim(code)); }
bool TolStkGrpMgr::IsPutWarrant(std::string_view code) const { return IsWarrant(code) && IsPutCode(Trim(code)); }
bool TolStkGrpMgr::IsFutures(std::string_view code) const { return FindFutRec(code); }
bool TolStkGrpMgr::IsStockFutures(std::string_view code) const {
  return IsFutures(code) && ParseInt(code, 0) / 100 == 96;
}
bool TolStkGrpMgr::CheckIsOptionObj(std::string_view code) const { return tables_.IsOption(code); }

int TolStkGrpMgr::FindStkIndex(std::string_view code) const { return tables_.Stocks().IndexOf(code); }
int TolStkGrpMgr::FindFutIndex(std::string_view code) const { return tables_.Futures().IndexOf(code); }
const TrStkInfoRec* TolStkGrpMgr::FindStkRec(std::string_view code) const { return tables_.Stocks().Find(code); }
const TrFutInfoRec* TolStkGrpMgr::FindFutRec(std::string_view code) const { return tables_.Futures().Find(code); }
const TrNdxIdLst* TolStkGrpMgr::FindIndexNameRec(std::string_view code) const {
  return tables_.FindDomesticIndex(code);
}
