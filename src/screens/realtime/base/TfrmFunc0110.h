#pragma once
// What all real-time screens are built on: the function keys, the panes at their foot, a cursor, and the way from an
// event to the picture. Events only mark; a timer does the work.
#include <functional>
#include <span>

#include "screens/base/TfrmFunc.h"
#include "screens/base/ToLEH.h"
#include "screens/base/ToLO.h"
#include "screens/realtime/base/IndexHeader.h"
#include "screens/realtime/base/Marks.h"

// The screen draws its own panes, also the charts through which a cursor runs and the read-outs of the values under it
// (TlehWithCursor). The others are drawn and kept up to date by the base.
enum class PaneRole { Own, Chart, ReadOut, IndexHeader, Connection, Clock, Information, Title, Picture, Progress };
struct PaneRow {
  TrDIMRC place;
  PaneRole role = PaneRole::Own;
  TQDBorder::Style frame = TQDBorder::Single;
  ui::Color color = ui::kBlack;
  bool hand = false;  // the cursor over it; the connection has it anyway
};

class TLo0110 : public ToLO {
 public:
  using ToLO::ToLO;
  virtual std::span<const PaneRow> Panes() const = 0;
  PaneRole RoleOf(int pane) const;
  ToPict* PaneOf(PaneRole role);  // the first that has it; null: none

  TarDIMRC GetLayoutTable() const final;
  int GetPaneCount() const final { return static_cast<int>(Panes().size()); }
  void SetTableBorders() override;
  ToPict* GetProgressPane() final { return PaneOf(PaneRole::Progress); }
};

// A screen's own panes, which keep their numbers, and the status line in the room that they leave below them.
class TloWithStatusLine : public TLo0110 {
 public:
  // `label` is the role of the small pane before the picture; none: the information reaches up to the picture.
  TloWithStatusLine(TfrmFunc& screen, ui::Size grid, std::vector<PaneRow> own,
                    std::optional<PaneRole> label = PaneRole::Title);
  ui::Size GetGridSize() const override { return grid_; }
  std::span<const PaneRow> Panes() const override { return panes_; }

 protected:
  std::vector<PaneRow> panes_;

 private:
  const ui::Size grid_;
};

class Tleh0110 : public ToLEH {
 public:
  using ToLEH::ToLEH;
  void handler_DrawPicture(PaneEvent& event) override;  // by its role, else through DrawPaneN
  void DrawPane2(ToPict&) override {}
  void CellTextPane4(const TrCellTextEvent&, TrTextRectInfo&) override {}

  const StockMarket& Market() { return IsSortEnabled() ? kListedMarket : kOtcMarket; }
  void ClearIndexHeaderValues() { header_.Clear(); }

  // The cursor of a chart. A negative request is for the newest position, one beyond the last for the first.
  static constexpr int kNewest = -1, kNoPosition = -2;
  int Position() const { return position_; }
  void SetDisplayOption(int request);
  virtual int LastPosition() { return 0; }
  virtual int NewestPosition() { return LastPosition(); }
  virtual void PositionChanged() {}

 private:
  IndexHeader header_;
  int position_ = kNoPosition;
};

class TfrmFunc0110 : public TfrmFunc {
 public:
  TfrmFunc0110(TfrmBaseChild& child, int number);
  TLo0110& Lo() const { return static_cast<TLo0110&>(*Layout); }
  Tleh0110& Leh() const { return static_cast<Tleh0110&>(*Handler); }

  virtual bool GetRealKind() { return false; }  // true: Home, End, Left and Right move the handler's position
  virtual int GetOwnKey() { return 0; }         // goes through ScreenCycle; 0: none
  void DoKeyDown(int& key, unsigned shift) override;
  TGxCIS::Set GetExtraPopupTags() override;
  ToPict* GetInfoPane() override { return Lo().PaneOf(PaneRole::Information); }
  int GetSortKey() override;
  void DoRecalc() override;
  void RefreshAllButInformation();  // a paint would wipe the ticker's line

  void DoTimer() override;
  virtual void DoMinute() {}  // a minute has begun, the program is connected and no set-up dialog is open

  // A screen gets the events of all windows. It asks whether one is its own and marks: it neither fetches nor draws.
  // The market clear and the index header are dealt with before.
  void DO_PKT(char letter, const TArrayOfString& fields) final;
  virtual void DoEvent(char /*letter*/, const TArrayOfString& /*fields*/) {}
  void MarkReload();  // DoReload, which stands for all else that is marked
  void MarkPane(int pane);
  void Mark(const std::string& key, std::function<void()> work);  // once for each key

 private:
  void RunRound();
  void StartRounds();
  Marks marks_;
  enum class Due { Nothing, Reload, Recalc } due_ = Due::Nothing;
  ui::Timer rounds_{this};
  int minute_;
};
