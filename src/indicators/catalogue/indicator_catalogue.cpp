#include "indicators/catalogue/indicator_catalogue.h"

#include <map>

#include "foundation/text/StringList.h"
#include "foundation/text/Text.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/TolIdxInfo.h"

namespace {

constexpr const char* kCatalogue =
#include "indicators/catalogue/indicator_catalogue.inc"
    ;

struct Entry {
  std::string info;     // number, name and where it is offered, as the file has them
  std::string columns;  // what the file has behind them
  std::string settings;
  std::string colours;
};

int ChartType(const std::string& name) {
  static const std::map<std::string, int> types = {{"KLINE", GT_KLINE},
                                                   {"DUAL_BAR", GT_DUAL_BAR},
                                                   {"DUAL_BAND", GT_DUAL_BAND},
                                                   {"VOLUME", GT_VOLUME},
                                                   {"TOWER", GT_TOWER},
                                                   {"CLOCK", GT_CLOCK},
                                                   {"OX", GT_OX},
                                                   {"THREE_PRICE", GT_THREE_PRICE},
                                                   {"PACK_KLINE", GT_PACK_KLINE},
                                                   {"PRESSURE", GT_PRESSURE},
                                                   {"PRICE_VOLUME", GT_PRICE_VOLUME},
                                                   {"DUAL_BAR_SIGNED", GT_DUAL_BAR_SIGNED},
                                                   {"TWIN_STAR", GT_TWIN_STAR}};
  const auto found = types.find(name);
  return found == types.end() ? ParseInt(name, -1) : found->second;
}

// The entries of one setting as records know them, the two short forms written out.
void AddSetting(StringList& settings, const std::string& setting) {
  const std::size_t equals = setting.find('=');
  const std::string name = setting.substr(0, equals), value = setting.substr(equals + 1);
  if (name == "CHART" || name == "MAIN_GT") {
    settings.Add(Format("MAIN_GT=%d", ChartType(value)));
    if (name == "CHART")
      for (const char* shown : {"MAIN_GT_VISIBLE=1", "SHOWDATESCALE=1", "SHOWSCALETEXT=1"}) settings.Add(shown);
  } else if (name == "ZONES") {
    constexpr int kLow = 0xFFFF00, kMiddle = 0x00FF00, kHigh = 0x0000FF;
    const std::vector<std::string> levels = Split(value, ",");
    for (int i = 0, n = static_cast<int>(levels.size()); i < n; ++i) {
      const int colour = 2 * i + 1 == n ? kMiddle : 2 * i < n ? kLow : kHigh;
      settings.Add(Format("ALERTLINE%d=%s,1,%d,2", i, levels[i], colour));
    }
    settings.Add("ALERTLINEVISIBLE=1");
  } else {
    settings.Add(setting);
  }
}

std::map<int, Entry> ReadCatalogue() {
  std::map<int, Entry> entries;
  StringList lines;
  lines.SetText(kCatalogue);
  for (const auto& [line, object] : lines) {
    std::vector<std::string> fields = Split(line, ";");
    if (fields.size() < 3) continue;
    fields.resize(6);
    for (std::string& field : fields) field = Trim(field);
    Entry& entry = entries[ParseInt(fields[0], 0)];
    entry.info = TolIdxInfo::IdxKey(ParseInt(fields[0], 0)) + ',' + fields[1] + ',' + fields[2];
    entry.columns = fields[3];
    StringList settings;
    if (!fields[4].empty())
      for (const std::string& setting : Split(fields[4], " ")) AddSetting(settings, setting);
    entry.settings = settings.Text();
    entry.colours = fields[5];
  }
  return entries;
}

const std::map<int, Entry>& Catalogue() {
  static const std::map<int, Entry> entries = ReadCatalogue();
  return entries;
}

std::string FullLine(const Entry& entry) {
  std::string columns = entry.columns;
  if (columns.ends_with('*')) columns.pop_back();
  if (columns.ends_with(',')) columns.pop_back();
  ToIdxInfo info(nullptr, entry.info + (columns.empty() ? "" : ',' + columns));
  StringList settings;
  settings.SetText(entry.settings);
  info.ContentDefault = settings.CommaText();
  return info.ToLine();
}

const Entry& Find(int indicator) {
  static const Entry none;
  const auto found = Catalogue().find(indicator);
  return found == Catalogue().end() ? none : found->second;
}

}  // namespace

const std::string& indicator_catalogue::IdxInfoText() {
  static const std::string text = [] {
    StringList lines;
    lines.Add(std::string(kVersion));
    lines.Add("****技術指標資訊****");
    lines.Add("IDX,NAME,CHECKTYPE,AllowNew,NewFAT,NewPar,ParamConutLimitMin,ParamConutLimitMax,ContentDefault");
    lines.Add("");
    for (const auto& [number, entry] : Catalogue())
      lines.Add(entry.columns.ends_with('*') ? FullLine(entry)
                                             : entry.info + (entry.columns.empty() ? "" : ',' + entry.columns));
    return lines.Text();
  }();
  return text;
}

std::string indicator_catalogue::IdxInfoLine(int indicator) {
  const Entry& entry = Find(indicator);
  return entry.info.empty() ? "" : FullLine(entry);
}

const std::string& indicator_catalogue::Settings(int indicator) { return Find(indicator).settings; }

const std::string& indicator_catalogue::Colours(int indicator) {
  static const std::string usual = "$00FFFF|$00FF00|$FFFF00|$0000FF|$FF00FF|$FFFFFF";
  const std::string& own = Find(indicator).colours;
  return own.empty() ? usual : own;
}
