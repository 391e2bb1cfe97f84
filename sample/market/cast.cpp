#include "sample/market/cast.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "sample/market/day_bars.h"

namespace sample {
namespace {

constexpr Industry kIndustries[] = {
    {1, "水泥", "水泥、預拌混凝土", 102, 0, 1101},
    {2, "食品", "飲料、冷凍食品、食用油", 103, 0, 1201},
    {3, "塑膠", "塑膠原料、薄膜", 105, 0, 1301},
    {4, "紡織", "機能布料、成衣", 106, 201, 1401},
    {5, "機械", "工具機、馬達、自動化設備", 108, 202, 1501},
    {6, "電纜", "電線電纜、光纖", 109, 0, 1601},
    {8, "玻璃", "平板玻璃、陶瓷", 111, 0, 1801},
    {9, "紙業", "紙漿、紙箱", 112, 0, 1901},
    {10, "鋼鐵", "鋼板、鋼筋、不鏽鋼", 113, 203, 2001},
    {11, "橡膠", "輪胎、合成橡膠", 114, 0, 2101},
    {12, "汽車", "汽車零件、電動車", 115, 0, 2201},
    {14, "建設", "住宅、營造工程", 117, 205, 2501},
    {15, "航運", "貨櫃運輸、散裝航運", 118, 206, 2601},
    {16, "觀光", "旅館、餐飲", 119, 207, 2701},
    {17, "金控", "銀行、保險、證券", 120, 0, 2801},
    {18, "百貨", "百貨、量販", 121, 0, 2901},
    {20, "實業", "包裝材料、保全服務", 122, 208, 9901},
    {21, "化學", "特用化學品、樹脂", 123, 209, 1701},
    {22, "生技", "學名藥、醫療器材", 124, 210, 4101},
    {23, "能源", "天然氣、發電", 125, 0, 8901},
    {24, "半導體", "晶圓代工、IC設計、封裝測試", 126, 211, 2302},
    {25, "電腦", "伺服器、筆記型電腦、散熱模組", 127, 212, 3201},
    {26, "光電", "面板、光學鏡頭、LED", 128, 213, 3401},
    {27, "通訊", "網通設備、光纖、天線", 129, 214, 4901},
    {28, "電子", "印刷電路板、連接器、被動元件", 130, 215, 3001},
    {29, "國際", "電子零件通路", 131, 216, 3701},
    {30, "資訊", "系統整合、雲端服務", 132, 217, 2451},
    {31, "科技", "電子代工、自動化設備、伺服器", 133, 218, 3501},
    {32, "文創", "遊戲、影音", 0, 219, 0},
    {35, "綠能", "太陽能、風力發電", 136, 220, 6801},
    {36, "數位", "電子商務、雲端服務", 137, 221, 6701},
    {37, "運動", "自行車、健身器材", 138, 0, 9801},
    {38, "生活", "家具、家電", 139, 222, 8401},
};

std::string Character(std::string_view characters, int i) {  // all of three bytes
  return std::string(characters.substr(static_cast<std::size_t>(i) % (characters.size() / 3) * 3, 3));
}

bool Electronic(int industry) { return industry >= 24 && industry <= 31; }

class Casting {
 public:
  explicit Casting(const Recipe& recipe) : recipe_(recipe) {}

  std::vector<Security> Run() {
    Stocks();
    Others();
    std::ranges::sort(all_, {}, [](const Security& s) { return std::tie(s.kind, s.id); });
    Indices();
    Futures();
    return std::move(all_);
  }

 private:
  Security& Add(Kind kind, std::string id, std::string name, std::string long_name, Exchange board = Exchange::Listed) {
    ids_.insert(id);
    Security& s = all_.emplace_back();
    s.kind = kind, s.board = board;
    s.id = std::move(id), s.name = std::move(name), s.long_name = std::move(long_name);
    return s;
  }

  Security& AddCompany(Kind kind, const std::string& id, Exchange board, int industry) {
    const int i = companies_++;
    const std::string trade = IndustryOf(industry).trade, place = PlaceName(i) + (i >= 1200 ? "新" : "");
    Security& s = Add(kind, id, CutColumns(i % 3 == 1 ? place + trade : place, 6), place + trade, board);
    Random random(recipe_.seed, "capital", id);
    s.industry = industry;
    s.capital = std::round(static_cast<float>(std::exp(random.Between(0, board == Exchange::Otc ? 2 : 3.2)) * 80)) / 10;
    return s;
  }

  void AddStock(Exchange board, const Industry& industry) {
    int number = board == Exchange::Listed ? industry.first_id : 5001 + industry.code * 40;
    while (ids_.contains(Format("%4.4d", number)) || number / 100 == 91 || number / 100 == 95 || number / 100 == 96 ||
           number > 9989)
      number = number > 9989 ? 7801 : number + 1;
    AddCompany(Kind::Stock, Format("%4.4d", number), board, industry.code);
  }

  void Stocks() {
    ids_ = {kEmerging, "7702", "7703"};
    AddCompany(Kind::Stock, kBlueChip, Exchange::Listed, 24).capital = 260;
    AddCompany(Kind::Stock, kListedStock, Exchange::Listed, 31).capital = 310;
    AddCompany(Kind::Stock, kOtcStock, Exchange::Otc, 24);
    AddCompany(Kind::Stock, kFewBars, Exchange::Otc, 24);
    for (int i = 0; const char* id : {kLastDayLimitUp, kLastDayLimitDown, kLastDayFlat, kSuspended, kResumed,
                                      kNewListing, kTodayLimitUp, kTodayLimitDown, kTodayPaused, kTodayWatched})
      AddCompany(Kind::Stock, id, Exchange::Listed, i++ % 2 ? 24 : 31).capital = 18;
    // Every sector has a member; then electronics get most, as on the real exchange.
    for (const Industry& industry : kIndustries) {
      if (industry.listed_number && industry.code != 24 && industry.code != 31) AddStock(Exchange::Listed, industry);
      if (industry.otc_number && industry.code != 24) AddStock(Exchange::Otc, industry);
    }
    Random random(recipe_.seed, "industries");
    while (std::ssize(all_) < recipe_.stocks) {
      const Industry& industry =
          random.Chance(0.35) ? IndustryOf(24 + random.Below(8)) : kIndustries[random.Below(std::size(kIndustries))];
      const bool otc = !industry.listed_number || (industry.otc_number && random.Chance(0.4));
      AddStock(otc ? Exchange::Otc : Exchange::Listed, industry);
    }
  }

  void Others() {
    const std::string blue_chip = all_[0].name, otc_stock = all_[2].name;
    AddCompany(Kind::Receipt, kReceipt, Exchange::Listed, 20).long_name += "-DR";
    Add(Kind::Certificate, kCertificate, "範例50", "範例五十基金").capital = 120;
    Add(Kind::Warrant, kWarrant, blue_chip + "購", blue_chip + "範例購01").capital = 1;
    Add(Kind::Bond, kBond, blue_chip + "一", blue_chip + "可轉債一").capital = 10;
    Add(Kind::Bond, kOtcBond, otc_stock + "一", otc_stock + "可轉債一", Exchange::Otc).capital = 5;
    for (const char* id : {kEmerging, "7702", "7703"}) AddCompany(Kind::Emerging, id, Exchange::Otc, 22).capital = 6;
  }

  template <class Belongs>
  void AddIndex(std::string id, std::string name, Exchange board, int number, Belongs belongs) {
    std::vector<int> members;
    for (int i = 0; const Security& s : all_) {
      if (s.kind == Kind::Stock && s.board == board && belongs(s.industry)) members.push_back(i);
      ++i;
    }
    Security& index = Add(Kind::Index, std::move(id), name, name, board);
    index.number = number, index.members = std::move(members);
  }

  void Indices() {
    const auto any = [](int) { return true; };
    const auto first = std::ssize(all_);
    AddIndex(kListedIndex, "加權", Exchange::Listed, 100, any);
    AddIndex(kOtcIndex, "櫃檯", Exchange::Otc, 200, any);
    for (const Industry& industry : kIndustries)
      for (const Exchange board : {Exchange::Listed, Exchange::Otc})
        if (const int number = board == Exchange::Listed ? industry.listed_number : industry.otc_number) {
          AddIndex(Format("%2.2d%d000", industry.code, board == Exchange::Listed ? 1 : 2), industry.trade, board,
                   number, [&](int code) { return code == industry.code; });
          all_.back().industry = industry.code;
        }
    // Those that span several sectors have no industry of their own.
    AddIndex("010000", "水泥窯製", Exchange::Listed, 101, [](int c) { return c == 1 || c == 8; });
    AddIndex("030000", "塑膠化工", Exchange::Listed, 104, [](int c) { return c == 3 || c == 11 || c == 21; });
    AddIndex("050000", "機電", Exchange::Listed, 107, [](int c) { return c == 5 || c == 6 || Electronic(c); });
    AddIndex("071000", "化學生技", Exchange::Listed, 110, [](int c) { return c == 21 || c == 22; });
    AddIndex("131000", "電子", Exchange::Listed, 116, Electronic);
    AddIndex("13100X", "不含電子", Exchange::Listed, 140, [](int c) { return !Electronic(c); });
    AddIndex("17100X", "不含金融", Exchange::Listed, 141, [](int c) { return c != 17; });
    AddIndex("13171X", "非電非金", Exchange::Listed, 142, [](int c) { return c != 17 && !Electronic(c); });
    AddIndex("132000", "櫃電子", Exchange::Otc, 204, Electronic);
    std::sort(all_.begin() + first, all_.end(), [](const Security& a, const Security& b) { return a.id < b.id; });
    AddIndex(kQuotedIndex, "臺灣50", Exchange::Listed, 15, [](int c) { return c == 17 || Electronic(c); });
    all_.back().kind = Kind::QuotedIndex;
  }

  void Futures() {
    const Ymd front = FrontMonth(recipe_.today);
    for (const int later : {0, 1}) {
      const int month = (front.month + later - 1) % 12 + 1;
      Security& s =
          Add(Kind::Future, Format("95%2.2d", month), Format("台指%2.2d", month), Format("台指期%2.2d", month));
      s.month = month, s.year = front.year + 1911 + (month < front.month);
    }
    if (front.month == 12) std::swap(all_.back(), all_[all_.size() - 2]);
  }

  const Recipe& recipe_;
  std::vector<Security> all_;
  std::set<std::string> ids_;
  int companies_ = 0;
};

}  // namespace

std::span<const Industry> Industries() { return kIndustries; }
const Industry& IndustryOf(int code) { return *std::ranges::find(kIndustries, code, &Industry::code); }

std::vector<Security> Cast(const Recipe& recipe) { return Casting(recipe).Run(); }

std::string PlaceName(int i) {
  constexpr std::string_view kFirst =  // 40
      "霽曦澄沐岫汀芷葦蒲棠梨櫻薇苓荻槿楠杉榆柳鷺鶴鷗燕雁霜露霧靄霓朔望晨暮碧翠黛緋琥珀";
  constexpr std::string_view kSecond = "嶼岑澗灣浦溪崖坪岡丘潭渚洲谷峽嶺塘堤磯灘壑巒坡湄畔澤岬津坳隴";  // 30
  return Character(kFirst, i) + Character(kSecond, i / 40 + i % 40 * 7);
}

std::string PersonName(Random& random) {
  std::string name = Character("甄賈艾莫費符藍晏岑葛聞柏", random.Below(12));
  name += Character("思念望聽映知沐若", random.Below(8));
  return name + Character("嵐舟川禾汐岳棠澄", random.Below(8));
}

std::vector<Firm> BrokerCast() {
  std::vector<Firm> brokers;
  for (int head = 0; head < 15; ++head) {
    const std::string code = Format("%d", 710 + head * 19), name = PlaceName(1100 + head);
    brokers.push_back({code + "0", name + "證券"});
    brokers.push_back({code + "1", name + (head % 2 ? "台中" : "新竹")});
    brokers.push_back({code + "A", name + (head % 2 ? "台南" : "高雄")});
  }
  brokers.push_back({"9980", PlaceName(1115) + "證券", true});
  return brokers;
}

std::vector<Firm> DealerCast() {
  std::vector<Firm> dealers;
  for (int head = 0; head < 5; ++head)
    dealers.push_back({Format("%dT", 710 + head * 19), PlaceName(1100 + head) + "自營"});
  dealers.push_back({"998T", PlaceName(1115) + "自營", true});
  return dealers;
}

}  // namespace sample
