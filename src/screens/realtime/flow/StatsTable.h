#pragma once
// A market's five-second statistics as a table: a page of records and the latest one, each on two lines.
#include <array>
#include <vector>

#include "screens/realtime/base/Pager.h"
#include "screens/realtime/base/StockMarket.h"
#include "screens/realtime/base/cells.h"

struct PaneRow;

class StatsTable {
 public:
  StatsTable(const StockMarket& market, int page_rows) : market_(market), pager_(page_rows) {}
  // Captions, page and latest record, from the top of a layout that is 40 cells wide.
  static std::vector<PaneRow> Panes(float caption_height, int page_rows);

  void Reload();
  void ReloadLatest();
  bool KeyDown(int key);                 // true: a paging key; the page is loaded
  void ToLatestPage() { pager_.End(); }  // from the next reload on

  Cells CaptionCells() const;
  Cells PageCells() const;
  Cells LatestCells() const;
  void DrawPage(ToPict& pane) const;  // with a line between the records

  // The report has a row for each record of the day.
  static const TArrayOfString& ReportCaptions();
  int RecordCount() const;
  TArrayOfString ReportRow(int record) const;

 private:
  struct Record {  // what is missing is 0
    static constexpr std::size_t kItems = 11;
    int number = 0, time = 0;  // hhmmss
    std::array<std::array<float, kItems>, 2> lines{};
  };
  Record Fetch(int number) const;
  static void Lay(const Record& record, int top, Cells& cells);

  const StockMarket& market_;
  Pager pager_;
  Record latest_;
  std::vector<Record> page_;
};
