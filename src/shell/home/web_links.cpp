#include <algorithm>
#include <cctype>

#include "application/ToKOVA.h"
#include "dialogs/help.h"
#include "foundation/text/Text.h"
#include "shell/home/TfrmChild01.h"
#include "shell/home/commands.h"

namespace home {
namespace {

struct Link {
  int number;
  const char* topic;    // under which the help links may have another address
  const char* address;  // the stock follows kStockKey
};
constexpr std::string_view kStockKey = "stk_code=";
constexpr Link kLinks[] = {
    {9000, "LINK_9000", "https://www.tpex.org.tw/zh-tw/esb/trading/info/pricing.html"},
    {9001, "LINK_9001", "https://www.taifex.com.tw/cht/3/optDailyMarketReport"},
    {9002, "LINK_9002", "https://bsr.twse.com.tw/bshtm/"},
    {9003, "LINK_9003", "https://www.tpex.org.tw/zh-tw/mainboard/trading/info/brokerBS.html"},
    {9004, "LINK_9004", "https://www.tdcc.com.tw/portal/zh/smWeb/qryStock"},
    {9005, "LINK_9005", "https://warrants.twse.com.tw/"},
    {9010, "LINK_CC", "https://ic.tpex.org.tw/company_chain.php?stk_code="},
};

std::string InAddress(const std::string& text) {
  std::string escaped;
  for (const unsigned char c : text)
    escaped += c < 128 && std::isalnum(c) ? std::string(1, static_cast<char>(c)) : '%' + Format("%2.2X", int{c});
  return escaped;
}

}  // namespace

bool IsWebLink(int link) { return std::ranges::count(kLinks, link, &Link::number) > 0; }

std::string GetLinkAddress(int link, const std::string& stock) {
  const auto found = std::ranges::find(kLinks, link, &Link::number);
  if (found == std::end(kLinks)) return {};
  std::string address = KOVA().GetHelpFileName(found->topic);
  if (address.empty()) address = found->address;
  const std::size_t key = address.find(kStockKey);
  if (key == address.npos || !std::string_view(found->address).ends_with(kStockKey)) return address;
  return address.substr(0, key + kStockKey.size()) + InAddress(stock);
}

void OpenWebLink(const Click& click) {
  ToAsgUtils::OpenHelpFile(&click.child, GetLinkAddress(click.item.tag, click.child.StkID()), "無法連結!!!");
}

}  // namespace home
