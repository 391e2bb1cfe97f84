#pragma once
// The texts and drawings of the panels, for the table of their kinds.
#include "screens/realtime/boards/panel_types.h"

// Sector boards: panels_index.cpp. The position counts five minutes.
Cells IndexHeaderCells(const PanelView& view);
Cells MainIndexHeaderCells(const PanelView& view);
Cells BarNameCells(const PanelView& view);
void DrawIndexChart(ToPict& pane, const PanelView& view);
void DrawSectorBars(ToPict& pane, const PanelView& view);

// The state of a market: panels_market.cpp.
Cells MainIndexCells(const PanelView& view);
Cells ClassicGroupCells(const PanelView& view);
Cells BreadthCells(const PanelView& view);
Cells SectorListCells(const PanelView& view);
Cells OrderStatisticsCells(const PanelView& view);

// An index beside its buying and selling: panels_leading.cpp. The position counts minutes.
void DrawLeadingIndex(ToPict& pane, const PanelView& view);
void DrawLeadingFlow(ToPict& pane, const PanelView& view);
void DrawGivenTimes(ToPict& pane, const PanelView& view);
void DrawFlowShare(ToPict& pane, const PanelView& view);
Cells AccumulatedFlowCells(const PanelView& view);
Cells IndexValueCells(const PanelView& view);
Cells FlowValueCells(const PanelView& view);
// The top of the flow chart. One or two minutes that tower above the others are cut off.
float FlowBarScale(const TArrayOfSingle& selling, const TArrayOfSingle& buying);

// Ranked stocks: panels_ranking.cpp.
Cells InstantVolumeCells(const PanelView& view);
Cells RankingCells(const PanelView& view);
void DrawRankingTitle(ToPict& pane, const PanelView& view);

// The screen's security: panels_security.cpp.
Cells DescriptionCells(const PanelView& view);
Cells OverviewCells(const PanelView& view);
Cells TickListCells(const PanelView& view);
void DrawTickBlocks(ToPict& pane, const PanelView& view);
Cells TickTitleCells(const PanelView& view);
Cells BookPanelCells(const PanelView& view);
Cells MinuteInfoCells(const PanelView& view);
void HintLongName(ToPict& pane, const PanelView& view);
void DrawMinuteChart(ToPict& pane, const PanelView& view);
void DrawMinuteVolume(ToPict& pane, const PanelView& view);
