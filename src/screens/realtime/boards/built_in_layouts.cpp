#include "screens/realtime/boards/built_in_layouts.h"

#include "foundation/text/Text.h"
#include "screens/realtime/boards/panel_types.h"

namespace {

using enum PanelKind;

struct Box {
  double left, top, width, height;
};
constexpr Box kProgressBox{12.5, 15, 15, 6};

std::string Line(const Box& box, PanelKind kind, const std::string& arguments = {}) {
  const PanelType& type = TypeOf(kind);
  return Format("LO=%.2f,%.2f,%.2f,%.2f,%d,%d,%s%s%s\r\n", box.left, box.top, box.width, box.height, type.grid.width,
                type.grid.height, type.name, arguments.empty() ? "" : ",", arguments);
}

std::string StatusRow(double columns) {
  constexpr double kRow = 36;
  return "\r\n" + Line({0, kRow, 3, 1}, Connection) + Line({3, kRow, 4, 1}, Clock) +
         Line({7, kRow, columns - 13, 1}, Prompt) + Line({columns - 6, kRow, 3, 1}, StockCode) +
         Line({columns - 3, kRow, 3, 1}, Logo);
}

struct SectorBoard {
  const StockMarket& market;
  const char* short_name;  // of its index
  const char* sectors;     // pairs of id and caption
  std::size_t per_row;
  double block_height;
  Box bars;
};

std::string SectorLayout(const SectorBoard& board) {
  constexpr double kColumns = 56;
  const TArrayOfString pairs = Split(board.sectors, ",");
  const double width = kColumns / static_cast<double>(board.per_row);
  std::string text, ids, captions;
  for (std::size_t i = 0; 2 * i < pairs.size(); ++i) {
    const std::string id = pairs[2 * i] + ",", &caption = pairs[2 * i + 1];
    const double left = width * static_cast<double>(i % board.per_row);
    const double top = board.block_height * static_cast<double>(i / board.per_row);
    text += Line({left, top, width, 1}, IndexHeader, id + caption) +
            Line({left, top + 1, width, board.block_height - 1}, IndexChart, id + board.market.index_id) + "\r\n";
    ids += id;
    captions += caption + ",";
  }
  const Box& bars = board.bars;
  return text +
         Line({bars.left, bars.top - 1, bars.width, 1}, MainIndexHeader,
              Format("%s,%s", board.market.index_id, board.market.index_name)) +
         Line(bars, SectorBars, ids + board.market.index_id) +
         Line({bars.left, 34, bars.width, 2}, BarNames, captions + board.short_name) + StatusRow(kColumns);
}

}  // namespace

std::string ListedSectorsLayout() {
  constexpr char kSectors[] =
      "011000,水泥,021000,食品,031000,塑膠,041000,紡織,051000,電機,061000,電器,081000,玻璃,"
      "091000,造紙,101000,鋼鐵,111000,橡膠,121000,汽車,141000,營建,151000,運輸,161000,觀光,"
      "171000,金融,181000,百貨,201000,其他,211000,化工,221000,生技,231000,油電,241000,半導,"
      "251000,電腦,261000,光電,271000,通信,281000,零組,291000,通路,301000,資訊,311000,他電,"
      "351000,綠能,361000,數位,371000,休閒,381000,生活,17100X,非金,13100X,非電,13171X,傳產";
  return SectorLayout({kListedMarket, "加權", kSectors, 7, 6, {0, 31, 56, 3}});
}

std::string OtcSectorsLayout() {
  constexpr char kSectors[] =
      "132000,電子,042000,紡織,052000,電機,102000,鋼鐵,142000,營建,"
      "152000,運輸,162000,觀光,202000,其他,212000,化工,222000,生技,"
      "242000,半導,252000,電腦,262000,光電,272000,通信,282000,零組,"
      "292000,通路,302000,資訊,312000,他電,322000,文創,352000,綠能,"
      "362000,數位,382000,生活";
  return SectorLayout({kOtcMarket, "櫃檯", kSectors, 5, 7.2, {22.4, 29.8, 33.6, 4.2}}) + Line(kProgressBox, Progress);
}

std::string MarketStateLayout() {
  return Line({0, 0, 16, 6.6}, MainIndex, "0000,加權指數") +
         Line({0, 6.6, 16, 24.6}, ClassicGroups,
              "13100X,不含電子,17100X,不含金融,13171X,傳統產業,131000,\"電    子\",171000,金融保險,010000,水泥窯製,"
              "021000,食品工業,030000,塑膠化工,041000,紡織纖維,050000,電機機械,091000,造紙工業,141000,營造建材") +
         Line({0, 31.2, 16, 4.8}, Breadth, "0000") +
         Line({16, 0, 16, 36}, SectorList,
              "011000,水泥類,021000,食品類,031000,塑膠類,041000,紡織類,051000,電機類,061000,電器類,071000,化生醫,"
              "081000,玻璃類,091000,造紙類,101000,鋼鐵類,111000,橡膠類,121000,汽車類,131000,電子類,141000,營建類,"
              "151000,航運類,161000,觀光類,171000,金融類,181000,百貨類,201000,其他類,211000,化工類,221000,生技類,"
              "231000,油電類,351000,綠能類,371000,休閒類,381000,生活類") +
         Line({32, 0, 16, 13.1}, SectorList,
              "241000,半導體,251000,電腦類,261000,光電類,271000,通信類,281000,零組件,291000,通路類,301000,資訊類,"
              "311000,其他電,361000,數位類") +
         Line({32, 13.1, 16, 22.9}, OrderStatistics, "0000") + StatusRow(48) + Line({10.5, 8, 15, 4}, Progress);
}

std::string LeadingLayout(const StockMarket& market, FlowUnit unit) {
  const std::string id = market.index_id, flow = Format("%s,%d", id, unit);
  return Line({3.84, 0, -7.68, 20.67}, LeadingIndex, id) + Line({3.84, 20.67, -7.68, 14.53}, LeadingFlow, flow) +
         Line({3.84, 35.2, -7.68, 0.8}, TimeLabels, "0900,1333,0930,1000,1030,1100,1130,1200,1230,1300,1330") +
         Line({0, 0, 3.84, 27.9}, InstantVolumes) + Line({0, 28, 3.84, 7.4}, AccumulatedFlow, flow) +
         Line({44.16, 0, 3.84, 20.67}, IndexValues, id) + Line({44.16, 20.67, 3.84, 14.53}, FlowValues, flow) +
         StatusRow(48) + Line(kProgressBox, Progress);
}

std::string RankingsLayout(int first_slot, std::initializer_list<int> rows) {
  constexpr int kPerRow = 4;
  const double height = rows.size() > kPerRow ? 18 : 36;
  std::string text;
  int place = 0;
  for (const int count : rows) {
    text += Line({12.0 * (place % kPerRow), height * (place / kPerRow), 12, height}, Ranking,
                 Format("%d,%d", first_slot + place, count));
    ++place;
  }
  return text + StatusRow(48) + Line(kProgressBox, Progress);
}
