#include "screens/realtime/boards/panel_types.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "screens/base/TfrmFunc.h"
#include "screens/realtime/boards/panels.h"

namespace {

using enum PanelType::Trait;
using K = PanelKind;

// clang-format off
constexpr PanelType kTypes[] = {
    {K::IndexHeader,     "REAL_INDICES_INDEXHEADER",     {8, 1},   kFirstIndex | kPosition, IndexHeaderCells},
    {K::IndexChart,      "REAL_INDICES_INDEXCHART",      {1, 1},   kAllIndices | kPosition | kCursorLine, nullptr, DrawIndexChart},
    {K::MainIndexHeader, "REAL_INDICES_MAININDEXHEADER", {1, 1},   kFirstIndex | kMarketTrades | kPosition, MainIndexHeaderCells},
    {K::SectorBars,      "REAL_INDICES_BARCHART",        {1, 1},   kAllIndices | kPosition, nullptr, DrawSectorBars},
    {K::BarNames,        "REAL_INDICES_BARCHARTNAME",    {1, 2},   0, BarNameCells},

    {K::MainIndex,       "REAL_INDICESINFO_MAININDEX",   {17, 3},  kFirstIndex | kMarketTrades, MainIndexCells},
    {K::ClassicGroups,   "REAL_INDICESINFO_OLDCLASS",    {17, 12}, kPairedIndices, ClassicGroupCells},
    {K::Breadth,         "REAL_INDICESINFO_UDENUMBER",   {17, 3},  kMarketTrades, BreadthCells},
    {K::SectorList,      "REAL_INDICESINFO_NEWCLASS",    {15, 1},  kPairedIndices | kMarketTrades, SectorListCells},
    {K::OrderStatistics, "REAL_INDICESINFO_ORDER",       {15, 14}, kMarketTrades | kMarketOrders, OrderStatisticsCells},

    {K::LeadingIndex,    "REAL_LEADING_INDEXCHART",      {1, 1},   kFirstIndex | kPosition | kCursorLine, nullptr, DrawLeadingIndex},
    {K::LeadingFlow,     "REAL_LEADING_LEADINGCHART",    {1, 1},   kAnyTrade | kMarketTrades | kPosition | kCursorLine, nullptr, DrawLeadingFlow},
    {K::TimeLabels,      "REAL_TIMELABLE",               {1, 1},   kFrameless, nullptr, DrawGivenTimes},
    {K::InstantVolumes,  "REAL_LEADING_HOT",             {4, 24},  kRanked | kFrameless, InstantVolumeCells},
    {K::AccumulatedFlow, "REAL_LEADING_ACCUMULATE",      {4, 6},   kAnyTrade | kMarketTrades | kFrameless, AccumulatedFlowCells, DrawFlowShare},
    {K::IndexValues,     "REAL_LEADING_INDEXVALUE",      {4, 13},  kFirstIndex | kPosition | kFrameless, IndexValueCells},
    {K::FlowValues,      "REAL_LEADING_LEADINGVALUE",    {4, 11},  kAnyTrade | kMarketTrades | kPosition | kFrameless, FlowValueCells},

    {K::Ranking,         "REAL_HOT_STOCK",               {5, 13},  kRanked, RankingCells, DrawRankingTitle},

    {K::Description,     "REAL_STOCK_PRODUCT",           {1, 1},   kSecurity, DescriptionCells},
    {K::Overview,        "REAL_STOCK_OVERVIEW",          {12, 7},  kSecurity, OverviewCells},
    {K::QuotedTicks,     "REAL_STOCK_TICKLIST_BS",       {13, 8},  kSecurity, TickListCells, DrawTickBlocks},
    {K::PagedTicks,      "REAL_STOCK_TICKLIST",          {13, 8},  kSecurity, TickListCells, DrawTickBlocks},
    {K::TickHeader,      "REAL_STOCK_TICKLIST_HEADER",   {1, 1},   kSecurity, TickTitleCells},
    {K::Book,            "REAL_STOCK_BIDASK",            {13, 5},  kSecurity, BookPanelCells},
    {K::MinuteInfo,      "REAL_STOCK_1MININFO",          {11, 2},  kSecurity | kPosition, MinuteInfoCells, HintLongName},
    {K::MinuteChart,     "REAL_STOCK_1MINCHART",         {1, 20},  kSecurity | kPosition | kCursorLine, nullptr, DrawMinuteChart},
    {K::MinuteVolume,    "REAL_STOCK_1MINVOLUME",        {1, 7},   kSecurity | kPosition | kCursorLine, nullptr, DrawMinuteVolume},

    // These are the screen base's.
    {K::MarketSummary,   "REAL_MAININDEX_BIDASK",        {42, 4}},
    {K::Connection,      "REAL_CONNECTION",              {1, 1}},
    {K::Clock,           "REAL_TIME",                    {1, 1}},
    {K::Prompt,          "REAL_PROMPT",                  {1, 1}},
    {K::StockCode,       "REAL_STOCKCODE",               {1, 1}},
    {K::Logo,            "REAL_LOGO",                    {1, 1}},
    {K::Progress,        "REAL_PROGRESS",                {1, 1}},
};
// clang-format on

// Calls `visit` for each argument that names an index on display, until it answers true.
template <class Visit>
bool AnyIndex(const BoardPanel& panel, unsigned traits, Visit visit) {
  if (!(traits & (kFirstIndex | kAllIndices | kPairedIndices))) return false;
  const std::size_t step = traits & kFirstIndex ? panel.arguments.size() : traits & kPairedIndices ? 2 : 1;
  for (std::size_t i = 0; i < panel.arguments.size(); i += step)
    if (visit(panel.arguments[i])) return true;
  return false;
}

}  // namespace

const PanelType* FindPanelType(std::string_view name) {
  const auto* const found = std::ranges::find(kTypes, name, &PanelType::name);
  return found == std::end(kTypes) ? nullptr : found;
}

const PanelType& TypeOf(PanelKind kind) { return *std::ranges::find(kTypes, kind, &PanelType::kind); }

const StockMarket* MarketOfCode(const std::string& id) {
  constexpr int kOverTheCounter = 2;
  const std::optional<CodeKind> code = KOVA().GetCodeKind(id);
  return !code ? nullptr : code->kind == kOverTheCounter ? &kOtcMarket : &kListedMarket;
}

TArrayOfString BuildPanelSubscriptions(const PanelView& view) {
  const unsigned traits = TypeOf(view.panel.kind).traits;
  if (traits & kSecurity) return SecurityKeys(view.screen.GetFuncStockId());
  if (traits & kRanked) return {Format("@+,%d", view.sort_type)};

  TArrayOfString keys;
  const auto add_market = [&](const StockMarket* market) {
    if (market && traits & kMarketTrades) keys.push_back({'@', market->trades});
    if (market && traits & kMarketOrders) keys.push_back({'@', market->orders});
  };
  if (traits & (kMarketTrades | kMarketOrders)) add_market(MarketOfCode(view.panel.Argument(0)));
  AnyIndex(view.panel, traits, [&](const std::string& id) {
    const StockMarket* const market = MarketOfCode(id);
    if (market) keys.push_back("@Q," + id + ",1");
    add_market(market);
    return false;
  });
  if (traits & kAnyTrade) keys.push_back("@I,****,1");
  return keys;
}

bool AcceptsEvent(const PanelView& view, char letter, const TArrayOfString& fields) {
  const unsigned traits = TypeOf(view.panel.kind).traits;
  if (traits & kSecurity) return IsEventOf(view.screen.GetFuncStockId(), letter, fields);
  switch (letter) {
    case kListedMarket.trades:
    case kOtcMarket.trades:
      return traits & kMarketTrades;
    case kListedMarket.orders:
    case kOtcMarket.orders:
      return traits & kMarketOrders;
    case 'I':
      return traits & kAnyTrade && fields.size() > 1 && fields[1] == "1";
    case 'Q':
      return !fields.empty() && AnyIndex(view.panel, traits, [&](const std::string& id) { return id == fields[0]; });
    case '+':
      return traits & kRanked && !fields.empty() && ParseInt(fields[0]) == view.sort_type;
    default:
      return false;
  }
}
