#pragma once
// What the real-time quote lists can show, for their menus and set-up dialogs.
#include "application/reference_records.h"

Categories GetSectorGroups();  // six system groups with the id -1, then the sectors with their industry number
// The industry or index group of that shortcut, which the quote lists show when it is typed. Null: there is none.
const TrNdxIdLst* FindCategory(std::string_view shortcut);
inline constexpr int kFirstSortKind = 3000;
Categories GetSortKinds();
inline constexpr int kFirstLegacyGroup = 2000;
Categories GetLegacyGroups();       // the watch lists of an older installation
Categories GetOtherCategories();    // of "STKSORT.IDX", ids from 0; its absence is logged
Categories GetWarnRecordFolders();  // the saved warning records, sorted, ids from 0
