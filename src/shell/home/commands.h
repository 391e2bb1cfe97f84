#pragma once
// What the items of the home window's menus do. All of them rely on the child having a screen.
#include <string>

#include "application/reference_records.h"
#include "screens/base/TfrmBaseChild.h"
#include "shell/home/menus.h"

namespace home {

std::string TitleOf(const ui::MenuItem& item);  // its caption without the number

// ---- Opening the screen that the item's tag names (screen_commands.cpp)
void OpenFuncByMenu(const Click& click);  // the one that is shown opens its settings
void OpenScreen(const Click& click);      // the one that is shown stays as it is
void OpenStockChart(const Click& click);
void CheckActiveScreen(const Click& menu);
void UpdateCompanyMenu(const Click& menu);
void OpenNews(const Click& click);
void ShowAnnouncements(const Click& click);
void ToolClick(const Click& click);  // the tag is the screen's own command
void OpenCriteriaSetup(TfrmChild01& child, TfrmBaseChild::CriteriaPage page);
void ShowScreenHelp(TfrmChild01& child);

// ---- Pages of the exchanges; the tag is the link's number (web_links.cpp)
bool IsWebLink(int link);
std::string GetLinkAddress(int link, const std::string& stock);  // "": there is none
void OpenWebLink(const Click& click);

// ---- Brokers (broker_commands.cpp)
void OpenBrokerStocks(const Click& click);
void DefineSelfBrokers(const Click& click);

// ---- Pattern sheets (pattern_commands.cpp)
void ShowPatternPicker(const Click& click);

// ---- Handing a table on (table_commands.cpp)
void AddToWatchList(const Click& click);
void ExportStocks(const Click& click);
void ExportReport(const Click& click);

// ---- Quote lists, warnings and the other live screens (realtime_commands.cpp)
void FillQuoteMenu(TfrmChild01& child, ui::MenuItem& menu, int screen, const Categories& categories);
void ChooseCategory(const Click& click);  // of the quote list that the tag names
void AskRankingInterval(const Click& click);
void OpenWarnedStocks(const Click& click);
void UpdateWarningMenu(const Click& menu);
void ToggleWarnings(const Click& click);
void SetUpWarnings(const Click& click);
void SaveWarnRecord(TfrmChild01& child);
void UpdateTickerMenu(const Click& menu);
void ToggleTicker(const Click& click);
void AskTickerVolume(const Click& click);
void AskTrendAverage(const Click& click);
void UpdateTrendMenu(const Click& menu);
void ShowPlainTrend(const Click& click);
void SetTrendMode(const Click& click);  // the tag is the mode's number
void ChooseOptionProduct(const Click& click);
void UpdateRealTimeMenus(const Click& menu);

}  // namespace home
