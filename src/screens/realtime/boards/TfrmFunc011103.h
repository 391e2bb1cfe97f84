#pragma once
// A board: a real-time screen whose panels come from a layout file. This one shows the sectors over the counter; the
// others, in boards.h, differ in little but their built-in text.
#include "screens/realtime/base/TfrmFunc0110.h"
#include "screens/realtime/boards/panel_types.h"
#include "screens/realtime/boards/sort_types.h"

class TfrmFunc011103 : public TfrmFunc0110 {
 public:
  TfrmFunc011103(TfrmBaseChild& child, int number);
  virtual std::string GetDefaultLayoutText() const;
  virtual std::string GetLayoutVersion() const { return "20240531"; }  // "": a file, once written, is the user's
  std::string GetLayoutFileName() const;

  std::vector<BoardPanel>& Panels() const;  // pane i shows panel i
  PanelView ViewOf(BoardPanel& panel);
  void RefreshPanels(unsigned traits);  // those that have one of them
  void RunHotStockDialog(int slot);

  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void InitDefaultParams() override;
  void RegisterWithChild() override;
  int GetOwnKey() override { return ui::kF4; }
  bool GetRealKind() override { return true; }
  void DoKeyDown(int& key, unsigned shift) override;
  void SetStockId(const std::string& id) override;
  void DoSetup(const std::string& start = {}, const std::string& end = {}) override;
  void DoReload(Reload how = Reload::Keep) override;
  void DoRecalc() override;
  TArrayOfString GetSubscribeList() override;
  void DoEvent(char letter, const TArrayOfString& fields) override;
  void DoTimer() override;
  void DoMinute() override;

 protected:
  SortTypes sort_types_{};

 private:
  const BoardPanel* FindPanel(PanelKind kind) const;  // the first; null: none
  void MarkPanel(BoardPanel& panel);
  void MarkOncePerSecond(BoardPanel& panel);
  void MarkAll();
  void PageLists(int key);
};

class Tlo011103 : public TLo0110 {
 public:
  explicit Tlo011103(TfrmFunc011103& board);  // reads the board's file, or writes it first
  BoardLayout Face;
  std::span<const PaneRow> Panes() const override { return rows_; }
  ui::Size GetGridSize() const override { return Face.grid; }
  void SetTableBorders() override;

 private:
  std::vector<PaneRow> rows_;
};

class Tleh011103 : public Tleh0110 {  // its position counts five minutes
 public:
  explicit Tleh011103(TfrmFunc011103& board) : Tleh0110(board, *board.Layout), board_(board) {}
  void handler_DrawPicture(PaneEvent& event) override;
  void DoMouseDown(PaneEvent& event) override;
  void DoMouseMove(PaneEvent& event) override;
  void DoDblClick(PaneEvent& event) override;
  int LastPosition() override;
  void PositionChanged() override;

 private:
  BoardPanel* PanelOf(const PaneEvent& event) const;  // null: the board has no panels
  TfrmFunc011103& board_;
  std::string pressed_;  // the stock that the first click of a double one met: the lists change in between
};

class Tleh011105 : public Tleh011103 {  // its position counts minutes
 public:
  using Tleh011103::Tleh011103;
  int LastPosition() override;
};
