#pragma once
// The layout of a screen: its panes placed from a table of cells, in one or more display modes, and the handler that
// answers for all of them.
#include <memory>
#include <vector>

#include "chart/panes/ToCharts.h"
#include "chart/panes/TrDIMRC.h"
#include "foundation/values/TGxCIS.h"

class ToBaseLEH;

class ToBaseLO : public ToCharts {
 public:
  explicit ToBaseLO(ui::Component* owner, std::string name = {});
  ~ToBaseLO() override;

  ToBaseLEH* Handler() const { return handler_.get(); }
  void BindLEH(std::unique_ptr<ToBaseLEH> handler);  // the one before it goes, once its hooks have returned

  virtual int GetLayoutIndex() const { return layout_index_; }
  virtual void SetLayoutIndex(int index);  // past the last it starts again
  virtual int GetLayoutCount() const { return 1; }
  // Sizes its own grid and sets its frame, without a repaint.
  void SetGridAndBorder(int cols, int rows, ui::Color border_color, TQDBorder::Style style, bool visible);
  void ApplyPaneRects(const TarDIMRC& table, int count, bool cross_hair, bool border, ui::Color border_color);

  TQDTabular* GetPaneTabular(int index);                  // null outside the pane count
  void RefreshPanes(const std::vector<int>& panes = {});  // none: all
  void NextPagePanes(const TGxCIS::Set& panes);
  void PrevPagePanes(const TGxCIS::Set& panes);
  void InvalidatePanesExcept(const TGxCIS::Set& panes);

 private:
  template <class Act>
  void ForPanes(const TGxCIS::Set& panes, bool inside, Act act);
  int layout_index_ = 0;
  std::shared_ptr<ToBaseLEH> handler_;  // shared with the event that is running
};
