#pragma once
// Up to 100 panes in one control, made when they are first asked for. One of them may be active: its frame shows it.
#include <array>

#include "chart/panes/ToPict.h"
#include "chart/panes/color_scheme.h"

class ToCharts : public ToPict {
 public:
  static constexpr int kMaxPanes = 100;
  explicit ToCharts(ui::Component* owner, std::string name = {});
  ~ToCharts() override;

  std::function<void(PaneEvent&)> OnPaneEvent;  // what happens on its panes
  std::function<void()> OnActivePaneChanged;

  ToPict* GetPane(int index);             // made on first use; null outside the pane count
  ToPict* ExistingPane(int index) const;  // null when there is none yet
  virtual ToPict* CreatePane(int index);
  virtual void CreatePanes();  // those of the pane count; the others go
  virtual void FreePanes();
  virtual int GetPaneCount() const { return 1; }
  virtual void ArrangePanes() {}  // places them

  int ActivePane() const { return active_; }  // -1: none
  ToPict* GetActivePane();
  virtual void SetActivePane(int index);
  ui::Color ActiveBorderColor() const { return active_color_; }
  virtual void SetActiveBorderColor(ui::Color color);      // nothing while no pane is active
  ui::Color BorderColor() const { return border_color_; }  // of the others
  virtual void SetBorderColor(ui::Color color);
  int ArrangeParam() const { return arrange_param_; }  // what it means, ArrangePanes knows
  virtual void SetArrangeParam(int value);

 protected:
  void Paint() override;
  void Resize() override;
  void FreePanesFrom(int index);
  ui::Color active_color_ = ui::kYellow;

 private:
  std::array<ToPict*, kMaxPanes> panes_{};
  int active_ = -1;
  ui::Color border_color_ = SchemePaneBorderColor();
  int arrange_param_ = 0;
};
