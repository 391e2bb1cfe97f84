#pragma once
// The layout of a screen: its panes, placed from a table of cells. Most screens give only that table and the frames.
// With two panes or more, the last one is the progress pane, which is seen only while the screen computes.
#include <optional>
#include <string>

#include "chart/panes/ToBaseLO.h"

class TfrmBaseChild;
class TfrmFunc;
class ProgressPanel;

inline constexpr TrDIMRC kProgressPlace{12.5, 10, 15, 4, 15, 3};

class ToLO : public ToBaseLO {
 public:
  explicit ToLO(TfrmFunc& screen);
  TfrmFunc& Screen;
  TfrmBaseChild& Child;

  virtual ui::Size GetGridSize() const { return {40, 25}; }
  virtual TarDIMRC GetLayoutTable() const;  // a row for each pane; it may differ with Screen.GetDisplayModeIndex()
  virtual void SetTableBorders();           // frames, colours, cursors; after each placing, so also each resize
  int GetPaneCount() const override;        // the rows of the table
  void ArrangePanes() override;

  virtual ToPict* GetProgressPane();  // null: none
  virtual void ShowProgressPane();    // gives it its look; it stays as visible as it was
  virtual void BeginProgress();
  void HideProgressPane();
  bool ProgressShown() const { return progress_shown_; }
  void SetProgressText(int label, const std::string& text);  // 0 or 1; a long text widens the pane
  void SetProgress(const std::optional<std::string>& first, const std::string& second, int percent,
                   ui::Color color = ui::kWhite);

 protected:
  // Double frames, the colour of title and help line, and the marks of the current row.
  void FrameAsTable();

 private:
  void ShareFrames();
  ProgressPanel* Panel();  // in the progress pane, made when it is needed there
  ui::Handle panel_ = 0;
  bool progress_shown_ = false;
};
