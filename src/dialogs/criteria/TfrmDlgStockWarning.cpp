#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "application/warnings/price_alert.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/warning_dialogs.h"
#include "dialogs/pickers/TfrmStkSelect.h"
#include "foundation/text/Text.h"
#include "toolkit/Form.h"

std::optional<TfrmDlgStockWarning::Alert> TfrmDlgStockWarning::Execute(ui::Form* owner) {
  const StringList comparisons = LoadAlertComparisons();
  TArrayOfString captions, templates;
  for (int i = 0; i < comparisons.Count(); ++i)
    if (!comparisons.Name(i).empty())
      captions.push_back(comparisons.Name(i)), templates.push_back(comparisons.Value(i));

  Alert alert;
  ui::Form form(owner, "TfrmDlgStockWarning", "個股價量警示");
  const auto choose = [&] {
    std::string id = alert.stock;
    if (!TfrmStkSelect::Execute(&form, "選擇股票", id)) return;
    alert.stock = id;
    form["Button1"].SetText(id + KOVA().Groups().GetStkName(id));
    form["Edit1"].SetFocus();
  };
  form.Build({{ui::Label("", "股票名稱").Width(150), ui::Label("", "選擇條件").Width(250),
               ui::Label("", "輸入參數").Width(120)},
              {ui::Button("Button1", "選擇股票", choose).Width(150), ui::ComboBox("cbxCompare", captions).Width(250),
               ui::Number("Edit1").Width(120)},
              {ui::Button("btnOK", "確  定", ui::kOk), ui::Button("btnCancel", "取 消", ui::kCancel)}});
  form["cbxCompare"].SetValue(0);
  const auto number = [&] { return ParseFloat(Replace(form["Edit1"].Text(), ",", "")).value_or(-1); };
  form.OnCloseQuery = [&] {
    const char* const missing = alert.stock.empty()              ? "請選擇股票"
                                : form["cbxCompare"].Value() < 0 ? "請選擇條件"
                                : number() < 0                   ? "請輸入數值"
                                                                 : nullptr;
    if (form.Result() != ui::kOk || !missing) return true;
    ToDlgUtil::ShowNotice(&form, missing, ui::kRed);
    return false;
  };
  if (form.ShowModal() != ui::kOk) return {};

  const auto chosen = static_cast<std::size_t>(form["cbxCompare"].Value());
  alert.record_tail = FillAlertTemplate(templates[chosen], alert.stock, number());
  if (alert.record_tail.empty()) return {};
  return alert;
}
