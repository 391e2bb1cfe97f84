#include "dialogs/layouts/layout_package.h"

#include <algorithm>
#include <cstring>
#include <ranges>
#include <set>

#include "application/ToKOVA.h"
#include "application/catalogues/screens.h"
#include "chart/ChartStyle.h"
#include "chart/pane_arrangements.h"
#include "chart/renderers/draw_primitives.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/TGxHEX.h"
#include "foundation/text/Text.h"
#include "foundation/text/first_free.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/TGxVAR.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/ToCustIdxMgr.h"
#include "indicators/catalogue/ToParamMgr.h"
#include "screening/ToCriGrpMgr.h"

namespace {

constexpr std::string_view kVersion = "20091016_01", kBetween = "?";
constexpr std::size_t kPanes = 15, kBlockSize = kPanes * sizeof(TrDispInfo);

enum Field {
  kName,
  kArrangement,
  kScreen,
  kBlock,
  kIndicatorKeys,
  kColourLines,
  kChartTypes,
  kStyleLines,
  kStyleGroups,
  kIndicatorNumbers,
  kCatalogueLines,
  kGroups
};
std::string KeyOf(Field field) { return Format("XXX%d", field); }

std::string ColourFile() { return TGxDirMgr::ParamsFilePath("IXCO_U.003"); }
std::string StyleFile() { return TGxDirMgr::ParamsFilePath("CHART_U.003"); }
std::string IndicatorFile(const std::string& key) { return TGxDirMgr::CriteriaFilePath(key + ".IDX"); }

TArrayOfString ItemsOf(std::string_view text) {
  TArrayOfString items = Split(Replace(Replace(text, "\r", kBetween), "\n", kBetween), kBetween);
  std::erase(items, "");
  return items;
}

std::string Encoded(const TArrayOfString& items) { return TGxHEX::TextToHex(Join(items, kBetween)); }

TAOfDisplayParamRec PanesOf(const Bytes& block) {
  TAOfDisplayParamRec panes(kPanes);
  if (block.size() == kBlockSize) std::memcpy(panes.data(), block.data(), kBlockSize);
  return panes;
}

TArrayOfString ValueLines(const std::string& file, const TArrayOfString& names) {
  TArrayOfString lines;
  for (const std::string& name : names)
    if (const std::string value = ToParamMgr::GetValueFromFile(file, name); !value.empty())
      lines.push_back(name + '=' + value);
  return lines;
}

// "34=..." taken apart; the number is -1 when there is none.
std::pair<int, std::string> NumberAndValue(const std::string& line) {
  const std::size_t equals = line.find('=');
  if (equals == std::string::npos) return {-1, {}};
  return {ParseInt(line.substr(0, equals), -1), line.substr(equals + 1)};
}

// A group's criteria and display fields are single lines that hold "?" themselves.
StringList GroupLines(const TArrayOfString& items) {
  StringList lines;
  bool folding = false, last = false;
  for (const std::string& item : items) {
    const bool fields = !last && item.starts_with("DISPLAYFIELD=");
    if (folding && !fields)
      lines.Set(lines.Count() - 1, lines[lines.Count() - 1] + std::string(kBetween) + item);
    else
      lines.Add(item);
    last |= fields;
    folding |= fields || item.starts_with("CRITERIA=");
  }
  return lines;
}

ToCustIdx* IndicatorNamed(const std::string& name) {
  const StringList named = KOVA().CustIdxs().ListByName();
  const int i = named.IndexOf(name);
  return i < 0 ? nullptr : named.Object<ToCustIdx>(i);
}

}  // namespace

std::string PackageExtension(int screen) { return screen == kChartScreen ? ".SIN" : ".MUL"; }

// ---- Export

LayoutExport::LayoutExport(const LayoutList& list, const SavedLayout& layout) {
  Bytes block;
  if (TGxlFileMgr::FileExists(list.FilePath(layout)))
    complete_ = Files::Load(list.FilePath(layout), block) == Files::Loaded::Yes && block.size() == kBlockSize;
  const TAOfDisplayParamRec panes = PanesOf(block);
  const TArrayOfString numbers = ItemsOf(TGxDRAW::ListUsedItemNumbers(layout.arrangement, panes, kBetween));
  const TArrayOfString types = ItemsOf(TGxDRAW::ListUsedItems(layout.arrangement, panes, kBetween));
  const TArrayOfString styles = ValueLines(StyleFile(), types);

  std::set<std::string> sorted_keys;
  for (const std::string& number : numbers) sorted_keys.insert(CustIdxKey(ParseInt(number, 0)));
  const TArrayOfString keys(sorted_keys.begin(), sorted_keys.end());
  TArrayOfString catalogue;
  for (const std::string& key : keys)
    if (ToCustIdx* const indicator = KOVA().CustIdxs().Find(TGxHEX::HexToInt(key, -1))) {
      complete_ &= indicator->Items().SaveToFile();
      catalogue.push_back(Format("%s;%s;%d", key, Replace(indicator->Name(), kBetween, "_"), indicator->Order()));
    }

  const TArrayOfString style_groups = ItemsOf(TGxU::CollectParamValues(Join(styles, kBetween), kBetween[0]));
  group_ids_ = style_groups;
  const auto need = [&](const std::string& id) {
    if (!id.empty() && std::ranges::count(group_ids_, id) == 0) group_ids_.push_back(id);
  };
  for (const std::string& id : ToKOVA::GetUsedIndicators(keys)) need(id);
  for (const std::string& line : styles)
    if (const auto [type, text] = NumberAndValue(line); IsInFamily(type, GT_ARROW) && type != GT_ARROW)
      for (const int place : ChartStyle::FormulaPlaces(type)) need(ChartStyle(text).Field(place));

  const std::string screen = Format("%6.6d", list.Screen());
  lines_.SetValue("FUNCTYPE", screen);
  for (const char* key : {"VERSION", "CRITERIAVER", "DSPFIELDVER", "CUSTIDXVER"}) lines_.SetValue(key, kVersion);
  const std::pair<Field, std::string> fields[] = {
      {kName, Encoded({layout.name})},       {kArrangement, Encoded({std::to_string(layout.arrangement)})},
      {kScreen, Encoded({screen})},          {kBlock, TGxHEX::BytesToHex(block)},
      {kIndicatorKeys, Encoded(keys)},       {kColourLines, Encoded(ValueLines(ColourFile(), numbers))},
      {kChartTypes, Encoded(types)},         {kStyleLines, Encoded(styles)},
      {kStyleGroups, Encoded(style_groups)}, {kIndicatorNumbers, Encoded(numbers)},
      {kCatalogueLines, Encoded(catalogue)}, {kGroups, Encoded(group_ids_)},
  };
  for (const auto& [field, value] : fields) lines_.SetValue(KeyOf(field), value);
  for (const std::string& key : keys)
    if (StringList file; TGxlFileMgr::FileExists(IndicatorFile(key))) {
      complete_ &= TGxlFileMgr::LoadStringList(file, IndicatorFile(key));
      lines_.SetValue("IDX" + key, Encoded(ToArray(file)));
    }
}

TArrayOfString LayoutExport::GroupNames() const {
  TArrayOfString names;
  for (const std::string& id : group_ids_)
    if (const ToCriGrp* const group = KOVA().Criteria().FindCriGrp(id); group && id != ToCriGrp::kBlankId)
      names.push_back(group->Name());
  return names;
}

StringList LayoutExport::Lines(PackageGroups groups) const {
  const ToCriGrpMgr& criteria = KOVA().Criteria();
  StringList lines = lines_;
  for (const std::string& id : group_ids_)
    if (const ToCriGrp* const group = criteria.FindCriGrp(groups == PackageGroups::With ? id : ToCriGrp::kBlankId))
      lines.SetValue("GRP" + group->Id(), Encoded(ToArray(criteria.ExportGroupText(*group, group->Name()))));
  return lines;
}

// ---- Import

LayoutImport::LayoutImport(StringList lines)
    : lines_(std::move(lines)),
      arrangement_(TGxU::LeadingNumberToInt(TGxHEX::HexToText(lines_.Value(KeyOf(kArrangement))), -1)),
      panes_(TGxHEX::HexToStream(lines_.Value(KeyOf(kBlock))).value_or(Bytes())) {}

bool LayoutImport::Valid() const {
  return arrangement_ >= 0 && arrangement_ < kArrangementCount && (panes_.empty() || panes_.size() == kBlockSize);
}

int LayoutImport::Screen() const { return ParseInt(lines_.Value("FUNCTYPE"), 0); }

std::optional<SavedLayout> LayoutImport::Store(const LayoutList& list, const AskOverwrite& ask) {
  const std::string name = CleanChangedName(Trim(TGxHEX::HexToText(lines_.Value(KeyOf(kName)))));
  const SavedLayout entry{list.NewNumber(), arrangement_, list.FreeName(name), true};
  StoreGroups(ask);
  const bool stored = std::ranges::all_of(Items(KeyOf(kIndicatorKeys)),
                                          [&](const std::string& key) { return StoreIndicator(key, ask); }) &&
                      Saved(KOVA().CustIdxs().SaveToFile(ToCustIdxMgr::ListFile()), ToCustIdxMgr::ListFile()) &&
                      StoreStylesAndColours() && StorePanes(list.FilePath(entry));
  return stored ? std::optional(entry) : std::nullopt;
}

std::vector<int> LayoutImport::StoredIndicators() const {
  const auto numbers = std::views::values(indicators_);
  return {numbers.begin(), numbers.end()};
}

TArrayOfString LayoutImport::Items(const std::string& key) const {
  return ItemsOf(TGxHEX::HexToText(lines_.Value(key)));
}

// An id of the other installation would mean any group here.
ChartStyle::Formula LayoutImport::Translated(const ChartStyle::Formula& formula) const {
  const auto found = group_ids_.find(formula.group_id);
  if (found == group_ids_.end()) return {.text = formula.text};
  return {found->second, WithNewIds(formula.text, criterion_ids_.at(formula.group_id))};
}

bool LayoutImport::Saved(bool saved, const std::string& file) {
  if (!saved) failed_file_ = file;
  return saved;
}

void LayoutImport::StoreGroups(const AskOverwrite& ask) {
  std::set<std::string> stored;  // by this import: not the user's
  const auto overwrite = [&](const std::string& name) { return !stored.contains(name) && ask("條件公式:" + name); };
  for (const std::string& id : Items(KeyOf(kGroups))) {
    if (id == ToCriGrp::kBlankId || group_ids_.contains(id)) continue;
    if (const ToCriGrp* const group =
            KOVA().Criteria().ImportGroupText(GroupLines(Items("GRP" + id)), overwrite, &criterion_ids_[id]))
      group_ids_[id] = group->Id(), stored.insert(group->Name());
  }
}

bool LayoutImport::StoreIndicator(const std::string& key, const AskOverwrite& ask) {
  constexpr std::size_t kKeyField = 0, kGroupField = 3, kFormulaField = 4;
  const int old_number = TGxHEX::HexToInt(key, -1);
  if (old_number < TrDispInfo::kFirstCustom || indicators_.contains(old_number)) return true;

  const std::shared_ptr<ToCustIdx> made = KOVA().CustIdxs().NewCustomIndicator(false);
  const auto stored = [&](const ToCustIdx& indicator) {  // by this import: not the user's
    return std::ranges::any_of(indicators_, [&](const auto& entry) { return entry.second == indicator.Number(); });
  };
  for (const std::string& line : Items(KeyOf(kCatalogueLines)))
    if (const TArrayOfString fields = Split(line, ";"); fields.size() >= 2 && fields[0] == key) {
      made->SetName(fields[1]);
      break;
    }
  ToCustIdx* indicator = IndicatorNamed(made->Name());
  if (indicator && (stored(*indicator) || !ask("指標名稱:" + made->Name()))) {
    made->SetName(FirstFreeName(made->Name() + '_', 1, IndicatorNamed));
    indicator = nullptr;
  }
  if (!indicator) indicator = made.get();

  TArrayOfString lines{"VERSION=" + std::string(kVersion)};
  for (const std::string& line : Items("IDX" + key))
    if (TArrayOfString fields = Split(line, ";"); fields.size() > kFormulaField) {
      const ChartStyle::Formula formula = Translated({fields[kGroupField], fields[kFormulaField]});
      fields[kKeyField] = indicator->Key();
      fields[kGroupField] = formula.group_id;
      fields[kFormulaField] = formula.text;
      lines.push_back(Join(fields, ";"));
    }
  if (const std::string file = IndicatorFile(indicator->Key()); lines.size() > 1) {
    if (!Saved(TGxlFileMgr::SaveLines(lines, file), file)) return false;
    indicator->Items().LoadFromFile();
    KOVA().DeleteValueBuffers(indicator->Number());  // they were computed by other formulas
  }
  if (indicator == made.get()) KOVA().CustIdxs().Add(made);
  indicators_[old_number] = indicator->Number();
  return true;
}

bool LayoutImport::StoreStylesAndColours() {
  for (const std::string& line : Items(KeyOf(kStyleLines))) {
    const auto [type, text] = NumberAndValue(line);
    ChartStyle style(text);
    if (type < 0 || type > 255 || style.Count() == 0) continue;
    for (const int place : ChartStyle::FormulaPlaces(type))
      if (place < style.Count()) style.SetFormula(place, Translated(style.FormulaAt(place)));
    if (!Saved(KOVA().Params().SaveChartColours(type, style.Text()), StyleFile())) return false;
  }
  for (const std::string& line : Items(KeyOf(kColourLines)))
    if (const auto [number, colours] = NumberAndValue(line); indicators_.contains(number))
      if (!Saved(KOVA().Params().SaveUserColours(indicators_[number], colours), ColourFile())) return false;
  return true;
}

bool LayoutImport::StorePanes(const std::string& file) {
  if (panes_.empty()) return true;  // the chart makes them
  ToParamMgr& params = KOVA().Params();
  TAOfDisplayParamRec panes = PanesOf(panes_);
  for (TrDispInfo& pane : panes) ToParamMgr::Limit(pane);
  for (TrDispInfo& pane : std::span(panes).first(TGxDRAW::GetModePaneCount(arrangement_))) {
    if (!pane.IsCustom()) continue;
    const auto mapped = indicators_.find(pane.IdxNumber);
    if (mapped == indicators_.end()) {
      pane = params.GetParam(pane.PeriodIndex, 0);
      continue;
    }
    pane.IdxNumber = mapped->second;
    for (int item = TrDispInfo::kBaseItems; item < pane.Count(); ++item) pane.IdxParams[0][item] = mapped->second;
    params.SaveUserParam(pane.PeriodIndex, mapped->second, pane);
  }
  return Saved(TGxlFileMgr::SaveToFile(TGxVAR::ToVariant(panes), file), file);
}
