#pragma once
// What the application object holds. Only its own topic files include this.
#include <array>

#include "application/HeldService.h"
#include "application/ToKOVA.h"
#include "application/catalogues/HelpLinks.h"
#include "application/live/LiveValues.h"
#include "application/tables/ReferenceTables.h"

struct ToKOVA::State {
  State();
  ~State();

  HeldService service;
  ReferenceTables tables;
  std::shared_ptr<IKOVA_File> product_file;  // made from the stock table when first asked for

  std::unique_ptr<TolStkGrpMgr> groups;
  std::unique_ptr<ToCustBrkMgr> broker_lists;
  std::unique_ptr<ToCriGrpMgr> criteria;
  std::unique_ptr<ToChartTypeMgr> chart_types;
  std::unique_ptr<TolIdxInfo> idx_infos;
  std::unique_ptr<ToParamMgr> params;
  std::unique_ptr<ToCustIdxMgr> cust_idxs;
  std::unique_ptr<TolFuncInfo> screens;
  std::unique_ptr<OptionLists> options;

  std::unordered_map<int, std::string> field_names;
  HelpLinks help_links;
  TArrayOfString screen_pictures;

  std::uint64_t market_stamp = 0;  // of the stored data that the tables and dates come from; 0: not asked for yet
  TrDateW trading_date = 0, last_data_date = 0, last_otc_date = 0, last_broker_date = 0, last_margin_date = 0;
  std::array<TArrayOfSingle, Period::kCount> index_axes;  // by period; empty: not fetched
  LiveValues live_values;
};
