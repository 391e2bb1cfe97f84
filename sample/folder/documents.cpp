// The provider's documents, and the lists of a user.
#include <map>

#include "sample/folder/Output.h"
#include "sample/market/cast.h"

namespace sample {
namespace {

constexpr std::string_view kDocuments =
#include "sample/folder/documents.inc"
    ;

void WriteTexts(Output& out) {
  std::string topics;
  for (const std::string& document : Split(kDocuments.substr(3), "\n== ")) {
    const std::size_t end = document.find('\n');
    const TArrayOfString head = Split(document.substr(0, end), " ");
    const std::string text = Trim(document.substr(end));
    if (head.size() == 1) {
      out.Text(head[0], text + "\n");
      continue;
    }
    const std::string page =
        Format("<!DOCTYPE html>\n<meta charset=\"utf-8\">\n<title>%s</title>\n<h1>%s</h1>\n<p>%s\n", head[2], head[2],
               Replace(text, "\n", "\n<p>"));
    out.File("KOVAHELP/" + head[1] + ".html", Bytes(page.begin(), page.end()));
    topics += Format("%s=%s.html\n", head[1], head[1]);
  }
  out.Text("KOVADOC/HELPURL.TXT", topics);
}

// Companies by what they make, and the provider's own lists of the same.
void WriteProducts(Output& out, const Market& market) {
  std::map<std::string, TArrayOfString> makers;
  for (const Security* s : market.OfKind(Kind::Stock))
    for (const std::string& product : Split(IndustryOf(s->industry).products, "、")) makers[product].push_back(s->id);
  std::string products, lists;
  for (const auto& [product, ids] : makers) products += product + " " + Join(ids, ",") + "\n";
  for (int number = 1; const char* product : {"IC設計", "伺服器", "自動化設備", "雲端服務", "貨櫃運輸"}) {
    out.Text(Format("USER_M/M%5.5d.TXT", number), Join(makers.at(product), "\n") + "\n");
    lists += Format("%d=%s\n", number++, product);
  }
  out.Text("PRODUCT.INX", products);
  out.Text("USER_M/VORSTK.TXT", lists);
}

}  // namespace

void WriteDocuments(Output& out, const Market& market) {
  WriteTexts(out);
  WriteProducts(out, market);
}

void WriteUserLists(Output& out, const Market& market) {
  const TArrayOfString watched = {kListedIndex,  kBlueChip,    kListedStock, kOtcStock, kTodayLimitUp, kTodayLimitDown,
                                  kTodayWatched, kTodayPaused, "2801",       "2601",    "1101",        kCertificate};
  TArrayOfString chips;
  for (const int member : market["241000"].members) chips.push_back(market.Securities()[member].id);
  out.Text("KOVAFILE/USER/GROUP/GROUPLIST.TXT", "00000=自選\n00001=半導體\n");
  out.Text("KOVAFILE/USER/GROUP/U00000.TXT", Join(watched, "\n") + "\n");
  out.Text("KOVAFILE/USER/GROUP/U00001.TXT", Join(chips, "\n") + "\n");
  const std::vector<Firm>& brokers = market.Brokers();
  out.Text("KOVAFILE/USER/BROKER/UDBLIST.TXT", Format("000=%s全體,%s,%s,%s\n", CutColumns(brokers[0].name, 4),
                                                      brokers[0].id, brokers[1].id, brokers[2].id));
  out.Text("KOVAFILE/USER/FUNCUSER.TXT",
           "201=010800\n704=011000\n205=011101\n803=011102\n711=011111\n101=010100\n401=010400\n501=010515\n");
}

}  // namespace sample
