#pragma once
// The charts of the trend screen and their axes. A chart leaves its pane with a world whose x is as wide as the
// trading hours and begins at their opening.
#include "screens/realtime/trend/TrendData.h"

void DrawPriceAxis(ToPict& pane, const TrendData& data);
void DrawTrendTimeAxis(ToPict& pane, const TrendData& data);
void DrawPriceChart(ToPict& pane, const TrendData& data, int cursor);  // of a stock, a contract or an index

void DrawVolumeAxis(ToPict& pane, const TrendData& data);  // of a stock, above the strip with its industry
ui::Rect IndustryStrip(const ToPict& pane);
void DrawVolumeChart(ToPict& pane, const TrendData& data);

void DrawPressureChart(ToPict& pane, const TrendData& data);
