// Which family a condition belongs to, and the function codes that ask for conditions: one, or a list of them.
#include "security_calc/conditions/condition_list.h"

#include <utility>

#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"
#include "security_calc/ToSecuRawData.h"
#include "security_calc/conditions/cursor.h"

namespace secu_calc {
namespace {

struct Members {
  int first, last = first;
};
struct Family {
  int base;
  Rule* in_lists;  // null: in a list its members never hold
  std::vector<Members> members;
};

const Family* FamilyOf(int code) {
  static const Family kFamilies[] = {
      {1093, Family1093, {{1001, 1002}, {1024, 1027}, {1032, 1034}, {1093}, {1253, 1255}, {1277, 1280}}},
      {1003,
       nullptr,
       {{1003, 1004},
        {1006, 1010},
        {1030, 1031},
        {1035},
        {1052},
        {1078, 1082},
        {1159},
        {1166},
        {1182},
        {1242},
        {1252},
        {1258},
        {1273, 1276}}},
      {1011,
       Family1011,
       {{1011, 1016},
        {1023},
        {1028, 1029},
        {1075},
        {1083},
        {1121, 1123},
        {1125, 1130},
        {1132},
        {1134, 1135},
        {1137, 1139},
        {1141, 1142},
        {1145},
        {1167},
        {1172},
        {1256, 1257},
        {1271}}},
      {1019, Family1019, {{1019, 1022}, {1090}, {1165}, {1246, 1247}}},
      {1036, Family1036, {{1036, 1047}}},
      {2052, Family2052, {{1051}, {1164}, {1241}, {1244}, {2052}}},
      {1067, Family1067, {{1053}, {1061, 1064}, {1067, 1068}, {1250}}},
      {1146, nullptr, {{1055}, {1065, 1066}, {1146, 1153}, {1243}, {1248, 1249}, {1263, 1266}}},
      {1057, nullptr, {{1057, 1060}, {1089}}},
      {1175, Family1175, {{1069, 1074}, {1156}, {1170}, {1175}, {1251}}},
      {1085, Family1085, {{1085, 1088}}},
      {1091, Family1091, {{1091, 1092}}},
      {1094, Family1094, {{1094, 1096}}},
      {1098, Family1098, {{1098, 1099}, {1110, 1111}, {1140}, {1144}, {1261, 1262}}},
      {1100, Family1100, {{1100, 1103}, {1112, 1115}}},
      {1178, Family1178, {{1104, 1107}, {1116, 1119}, {1178}, {1267, 1269}, {2268}}},
      {1108, Family1108, {{1108, 1109}, {1120}, {1245}, {1270}}},
      {1124, Family1124, {{1124}}},
      {1154, Family1154, {{1154, 1155}}},
      {1157, Family1157, {{1157, 1158}, {1160, 1162}}},
      {1168, Family1168, {{1168}}},
      {1169, Family1169, {{1169}}},
      {1171, Family1171, {{1171}}},
      {1174, Family1174, {{1174}}},
      {1179, nullptr, {{1179}, {1181}}},
      {1180, nullptr, {{1180}}},
      {1231, Family1231, {{1231}}},
      {1259, nullptr, {{1259, 1260}}},
  };
  for (const Family& family : kFamilies)
    for (const Members members : family.members)
      if (code >= members.first && code <= members.last) return &family;
  return nullptr;
}

bool HoldsInList(Evaluation& evaluation, int bar, const Par& par) {
  const Family* family = FamilyOf(par.code());
  RuleLines lines(evaluation);
  return family && family->in_lists && bar >= 1 && family->in_lists({lines, bar}, par);
}

Par ParametersOf(std::string_view text, int code) {
  Series values;
  for (const std::string& item : SplitDelimited(text, ','))
    values.push_back(item == "進行到支撐線當中" || item == "拉回接近" ? 1 : Tidy(ParseFloat(item).value_or(0)));
  Par par(values);
  par.values[6] = static_cast<float>(code);
  return par;
}

// The place of the last of six patterns that holds, above the date and time of the newest five-minute bar.
Series SixPatterns(const Call& call) {
  const Par patterns[] = {{{}, 1164}, {{}, 1032}, {{10, 5}, 1014}, {{}, 1024}, {{}, 1094}, {{}, 1001}};
  std::uint32_t place = std::size(patterns), mark = 0;
  while (place > 0 && !HoldsInList(call.evaluation, call.size() - 1, patterns[place - 1])) --place;
  if (place > 0)
    if (const Bars& bars = call.evaluation.InPeriod(Period::kFiveMinutes).bars(); !bars.empty())
      mark = (place << 24) + (bars.date(bars.size() - 1) << 8) + bars[bars.size() - 1].wTime;
  call.evaluation.security().SetRazo6000Mark(mark);
  return {AsElement(mark)};
}

ToSecuRawData::Screening LastScreening(const Call& call) { return call.evaluation.security().GetConditionLabels(); }

Series LabelValues(const Call& call) {
  Series values;
  for (const std::string& label : LastScreening(call).labels) values.push_back(Tidy(ParseFloat(label).value_or(0)));
  return values;
}

// The foreign holdings in percent of the newest record, whatever bar is asked, if they pass; else 0. 0x20005 and
// 0x20007: at least p0, bought (sold) on balance in each of the last p1 records. 0x20006: risen by p1 over p0 records.
Series ForeignHoldings(const Call& call) {
  constexpr int kBuying = 0x20005, kRisen = 0x20006;
  const auto records = call.evaluation.security().GetForDataArray(call.evaluation.period());
  const double capital = call.evaluation.security().identity().capital;
  const Par p(call.par);
  const int count = static_cast<int>(records.size()), back = call.code == kRisen ? p.n(0) + 1 : p.n(1);
  const auto record = [&](int k) -> const TrFORDATA& { return records[count - 1 - k]; };
  const auto percent = [&](int k) { return record(k).Holding / capital / 100; };
  const auto in_streak = [&](int k) {
    return call.code == kBuying ? record(k).BuyVolume > record(k).SellVolume
                                : record(k).BuyVolume < record(k).SellVolume;
  };
  const bool passes = capital != 0 && count >= std::max(back, 1) &&
                      (call.code == kRisen ? back > 0 && percent(0) >= p[1] && percent(0) - percent(back - 1) >= p[1]
                                           : percent(0) >= p[0] && All(0, back - 1, in_streak));
  return Series(call.window.size(), passes ? Tidy(percent(0)) : 0);
}

enum Earliest { kSecondBar, kBarP0, kAfterBarP0 };  // at which a function code tests its family

template <Rule* rule, Earliest earliest = kSecondBar, int first_bar = 1>
constexpr Row Single(int code, Defaults par = {kRequired, 0, 0, 0, 0, 0, 0}) {
  const auto run = [](const Call& call) {
    Rule* guarded = [](Cursor b, const Par& p) {
      return b.i >= first_bar && (earliest == kSecondBar || b.i >= p.n(0) + (earliest == kAfterBarP0)) && rule(b, p);
    };
    return RunRule(call, guarded, Par(call.par));
  };
  return {code, code, run, par, Needs::kNothing, Reach::kWindow};
}

bool InLongRange(Cursor b, const Par& p) { return p.is({1085, 1086, 1087, 1088}) && Family1085(b, p); }

constexpr Row Stored(int first, int last, Series (*run)(const Call&)) {
  return {first, last, run, {}, Needs::kNothing, Reach::kOwnLength};
}

constexpr Row kRows[] = {
    Single<Family1179>(0x20002),
    Single<Family1178, kBarP0>(0x20004),
    {0x20005, 0x20007, ForeignHoldings, {kRequired, 0, 0, 0, 0, 0, 0}, Needs::kNothing, Reach::kWindow},
    Single<Family1067>(0x20008),
    Single<Family1175>(0x20009),
    Single<Family1146>(0x2000A),
    Single<Family1180>(0x2000B),
    Single<Family1231, kBarP0>(0x2000C),
    Single<Family1168, kSecondBar, 4>(0x2000D, {}),
    Single<Family1169, kSecondBar, 20>(0x2000E, {}),
    Single<Family1171>(0x2000F, {}),
    Single<Family1154, kAfterBarP0>(0x20010),
    Single<Family1174, kSecondBar, 3>(0x20011),
    Single<Family1057, kSecondBar, 0>(0x20012),
    Single<Family1019>(0x20013),
    Single<Family1036>(0x20014),
    Single<Family1098>(0x20016),
    Single<Family1108>(0x20017),
    Single<Family1003, kBarP0, 0>(0x20018),
    Single<Family1011, kBarP0>(0x20019),
    Single<Family2052, kAfterBarP0>(0x2001A),
    Single<Family1259>(0x2001B),
    Single<InLongRange>(0x2001C),
    Single<Family1100>(0x20020),
    Single<Family1124>(0x20022),
    Single<Family1091>(0x20023),
    Single<Family1093>(0x20024),
    Single<Family1094>(0x20025),
    Stored(0x20003, 0x20003, [](const Call& c) { return Series{AsElement(LastScreening(c).mark)}; }),
    Stored(0x2001D, 0x2001E, [](const Call&) { return Series{0}; }),  // scores, which nothing gives
    Stored(0x2001F, 0x2001F, LabelValues),
    Stored(0x20258, 0x20258, SixPatterns),
};

}  // namespace

RowGroup ConditionRows() { return {CodeInfo::kCondition, kRows}; }

}  // namespace secu_calc

using namespace secu_calc;

ConditionBase GetCDBaseCode(int code) {
  const Family* family = FamilyOf(code);
  const Par condition({}, code);
  return {family ? family->base : -1,
          condition.is({1007, 1038, 1039, 1043, 1046, 1075, 1079, 1080, 1085, 1086})         ? Period::kWeek
          : condition.is({1008, 1040, 1041, 1044, 1047, 1081, 1082, 1087, 1088, 1091, 1092}) ? Period::kMonth
                                                                                             : Period::kDay};
}

TArrayOfString MatchConditionList(Evaluation& evaluation, std::string_view list) {
  if (evaluation.bars().size() < 2) return {};
  TArrayOfString labels;
  for (const std::string& line : SplitLines(list)) {
    const TArrayOfString fields = SplitDelimited(line, '=');
    if (fields.size() < 3 || fields[2].size() < 3) continue;
    const int code = ParseInt(fields[2].substr(2), -1);
    Evaluation& own = evaluation.InPeriod(GetCDBaseCode(code).period);
    const auto bar = own.bars().Find(evaluation.bars().when.back());
    if (bar && HoldsInList(own, *bar, ParametersOf(fields[1], code))) labels.push_back(fields[0]);
  }
  return labels;
}
