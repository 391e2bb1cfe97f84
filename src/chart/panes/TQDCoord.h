#pragma once
// The world of a pane: which values its area shows, and drawing in them.
#include "chart/panes/ToGraphic.h"
#include "chart/panes/world_map.h"
#include "chart/renderers/TrTextRectInfo.h"

struct WorldRect {
  float XMin = 0, YMin = 0, XMax = 1, YMax = 1;
};

class TQDCoord : public ToGraphic {
 public:
  using ToGraphic::ToGraphic;
  float XMin() const { return world_.XMin; }
  float YMin() const { return world_.YMin; }
  float XMax() const { return world_.XMax; }
  float YMax() const { return world_.YMax; }
  bool SetWorldRect(float x1, float y1, float x2, float y2);  // any two corners; false: a missing value, or no change
  void SaveWorldRect() { saved_ = world_; }
  void RestoreWorldRect() { world_ = saved_; }  // tells nobody

  ui::Rect GetRect() const override;  // the pane's grid
  WorldMap Map() const;               // for many values at once
  float GetXRange() const;
  float GetYRange() const;
  double GetXScale() const { return Map().XScale(); }
  double GetYScale() const { return Map().YScale(); }
  double XPixelsToUnits(double pixels) const;
  double YPixelsToUnits(double pixels) const;
  int XToPixel(double x) const { return Map().XToPixel(x); }
  double PixelToX(int x) const { return Map().PixelToX(x); }
  int YToPixel(double y, bool log = false, bool reversed = false) const { return Map().YToPixel(y, log, reversed); }
  double PixelToY(int y, bool log = false, bool reversed = false) const { return Map().PixelToY(y, log, reversed); }

  void SetPen(ui::Color color, int width, ui::PenStyle style, ui::Mode mode);
  void SetBrush(ui::Color color, ui::BrushStyle style);
  void SetPenBrush(ui::Color pen_color, int width, ui::PenStyle pen_style, ui::Mode mode, ui::Color brush_color,
                   ui::BrushStyle brush_style);
  void MoveToValue(double x, double y);
  void LineToValue(double x, double y);
  void DrawLine(double x1, double y1, double x2, double y2);
  void DrawLineColor(ui::Color color, double x1, double y1, double x2, double y2);
  void FrameRectValues(double x1, double y1, double x2, double y2);  // a line when it has no width or height
  void FillRectWorld(ui::Color color, int pen_width, double x1, double y1, double x2, double y2);  // the same
  void DrawDot(int radius, double x, double y);  // 0: one pixel in the pen's colour

  void DrawTextRect(const TrTextRectInfo& info);     // the font shrinks until the text fits
  void DrawTextRectRec(const TrTextRectInfo& info);  // it does not
  void DrawTextInRect(const TrTextRectInfo& info) { DrawTextRect(info); }

 private:
  ui::Point At(double x, double y) const;
  WorldRect world_, saved_;
};
