#include "toolkit/services/utility_windows.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>

#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "toolkit/Desktop.h"
#include "toolkit/StringGrid.h"

namespace {

std::string AfterDot(std::string_view caption) {
  const std::size_t dot = caption.find('.');
  return std::string(dot == std::string_view::npos ? caption : caption.substr(dot + 1));
}

void Exchange(ui::ListBox& list, int a, int b) {
  std::vector<std::string> items = list.Items();
  const int count = static_cast<int>(items.size());
  if (a < 0 || b < 0 || a >= count || b >= count) return;
  std::vector<bool> checked;
  for (int i = 0; i < count; ++i) checked.push_back(list.Checked(i));
  std::iter_swap(items.begin() + a, items.begin() + b);
  std::iter_swap(checked.begin() + a, checked.begin() + b);
  list.SetItems(std::move(items), b);
  for (int i = 0; i < count; ++i) list.SetChecked(i, checked[static_cast<std::size_t>(i)]);
}

void EnableIn(const ui::Control& group, const ui::Component& owner, bool enabled) {
  for (ui::Component* const part : owner.Owned()) {
    auto* const control = dynamic_cast<ui::Control*>(part);
    if (control && control->Parent() == &group) control->SetEnabled(enabled);
    EnableIn(group, *part, enabled);
  }
}

bool HasChinese(std::string_view text) {
  return std::ranges::any_of(text, [](char c) { return static_cast<unsigned char>(c) >= 0x80; });
}

class Mapping {
 public:
  Mapping(std::string file, bool add_missing) : file_(std::move(file)), add_missing_(add_missing) {
    const Files::Loaded loaded = TGxU::ReadLines(lines_, file_);
    exists_ = loaded == Files::Loaded::Yes;
    if (loaded == Files::Loaded::Unreadable) add_missing_ = false;
  }
  bool Exists() const { return exists_; }
  bool Added() const { return added_; }
  void Save() const {
    if (added_) TGxU::SaveToFile(lines_, file_);
  }

  std::string operator()(const std::string& text) {
    if (!HasChinese(text)) return text;
    auto lines = Split(text, "\r\n");
    for (std::string& line : lines) {
      static constexpr std::string_view kSpace = "　";
      std::size_t start = 0, end = line.size();
      while (std::string_view(line).substr(start).starts_with(kSpace)) start += kSpace.size();
      while (end > start && std::string_view(line).substr(0, end).ends_with(kSpace)) end -= kSpace.size();
      const std::string core = line.substr(start, end - start);
      if (HasChinese(core)) line = line.substr(0, start) + Target(core) + line.substr(end);
    }
    return Trim(Join(lines, "\r\n"));
  }

 private:
  std::string Target(const std::string& source) {
    const std::string key = source + "=";
    for (const auto& line : lines_)
      if (line.text.starts_with(key)) return line.text.size() > key.size() ? line.text.substr(key.size()) : source;
    if (add_missing_) {
      lines_.Add(key);
      added_ = true;
    }
    return source;
  }

  std::string file_;
  StringList lines_;
  bool add_missing_, exists_ = false, added_ = false;
};

}  // namespace

bool TGxU::CaptionMatches(std::string_view wanted, std::string_view caption) {
  caption = caption.substr(0, caption.find('\t'));  // behind it stands the key
  return wanted == Trim(caption.starts_with('.') ? std::string(caption) : AfterDot(caption));
}

std::string TGxU::CaptionAfterDot(const ui::MenuItem& item) { return AfterDot(item.caption); }

bool TGxU::FindMenuItem(const ui::MenuItem& menu, std::string_view caption) {
  return std::ranges::any_of(menu.items, [&](const auto& item) { return FindMenuItemIn(item.get(), caption); });
}

ui::MenuItem* TGxU::FindMenuItemIn(ui::MenuItem* item, std::string_view caption) {
  if (!item || !item->visible) return nullptr;
  if (CaptionMatches(caption, item->caption)) return item;
  for (const auto& below : item->items)
    if (ui::MenuItem* const found = FindMenuItemIn(below.get(), caption)) return found;
  return nullptr;
}

void TGxU::EnableMenuItems(ui::MenuItem& menu, bool enabled) {
  for (const auto& item : menu.items) item->enabled = enabled;
}

void TGxU::MoveListBoxItem(ui::ListBox& list, int n) {
  const int count = static_cast<int>(list.Items().size());
  for (const int step = n < 0 ? -1 : 1; n != 0; n -= step) {
    const int from = list.Value(), to = from + step;
    if (from < 0 || to < 0 || to >= count) return;
    Exchange(list, from, to);
  }
}

void TGxU::SelectItemAtMouse(ui::ListBox& list, int x, int y, unsigned buttons) {
  if (buttons & (ui::kLeftButton | ui::kRightButton)) list.SetValue(list.ItemAt({x, y}));
}

void TGxU::MoveItemToMouse(ui::ListBox& list) { Exchange(list, list.Value(), list.ItemAt(list.MousePoint())); }

void TGxU::EnablePanel(ui::Control& panel, bool enabled) {
  panel.SetEnabled(enabled);
  EnableGroupBox(panel, enabled);
}

void TGxU::EnableGroupBox(ui::Control& group, bool enabled) {
  const ui::Component* all = &group;  // the form owns what stands in its groups
  while (all->Owner()) all = all->Owner();
  EnableIn(group, *all, enabled);
}

bool TGxU::PrintBitmap(const ui::Canvas& bitmap) { return ui::desktop.Print("Printer.Title", {bitmap}); }

namespace {

// A colour of the dark screen as an ink on white paper. What is light there becomes dark here and the other way round,
// by the contrast: so any text is as readable on its ground as it was.
class PaperInk {
 public:
  PaperInk(int kind, ui::Color brightness) : kind_(kind) {
    constexpr int kUsual[] = {12, 4, 12};  // of a nibble each for red, green and blue
    for (int i = 0; i < 3; ++i)
      lightness_[i] = kind == kFullColours ? 1 : ((brightness >> (8 * i + 4) & 15) + 1) / (kUsual[i] + 1.0);
    for (int i = 0; i < 256; ++i) light_[i] = i <= 10 ? i / 255.0 / 12.92 : std::pow((i / 255.0 + 0.055) / 1.055, 2.4);
  }

  std::uint32_t operator()(std::uint32_t pixel) {
    const auto [found, is_new] = known_.try_emplace(pixel & 0xFFFFFF);
    if (is_new) found->second = Find({int(pixel >> 16 & 255), int(pixel >> 8 & 255), int(pixel & 255)});
    return found->second;
  }

 private:
  enum { kOneColour = 2, kFullColours = 3 };
  using Light = std::array<double, 3>;  // red, green, blue

  static double Luminance(const Light& c) { return 0.2126 * c[0] + 0.7152 * c[1] + 0.0722 * c[2]; }

  std::uint32_t Pixel(const Light& c) const {
    std::uint32_t pixel = 0xFF;
    for (const double part : c) {
      const auto level = std::ranges::lower_bound(light_, std::min(part, 1.0) - 1e-9) - light_.begin();
      pixel = pixel << 8 | static_cast<std::uint32_t>(level);
    }
    return pixel;
  }

  std::uint32_t Find(const std::array<int, 3>& c) const {
    constexpr double kGlare = 0.05;  // as contrasts are reckoned
    const auto [low, high] = std::ranges::minmax(c);
    const double screen = Luminance({light_[c[0]], light_[c[1]], light_[c[2]]});
    double ink = (1 + kGlare) * kGlare / (screen + kGlare) - kGlare;
    if (kind_ == kOneColour || low == high) return Pixel({ink, ink, ink});

    // Bright colours would all be nearly black: as much light as still lets them be told apart.
    const double purity = 1.0 * (high - low) / high;
    ink = std::max(ink, purity * (kind_ == kFullColours ? 0.12 : 0.055));
    Light hue;
    double lightness = 0, sum = 0;
    for (int i = 0; i < 3; ++i) {
      const double part = 1.0 * (c[i] - low) / (high - low);
      hue[i] = part * part;
      lightness += part * lightness_[i], sum += part;
    }
    ink = std::min(1.0, ink * (1 + purity * (lightness / sum - 1)));
    const double full = Luminance(hue), white = std::max(0.0, (ink - full) / (1 - full));
    for (double& part : hue) {
      part = ink <= full ? part * ink / full : part + (1 - part) * white;
      part = purity * part + (1 - purity) * ink;
    }
    return Pixel(hue);
  }

  int kind_;
  Light lightness_;
  std::array<double, 256> light_;  // of each level of a channel
  std::unordered_map<std::uint32_t, std::uint32_t> known_;
};

}  // namespace

void TGxU::RecolorBitmap(ui::Canvas& bitmap, int kind, ui::Color brightness) {
  PaperInk ink(kind, brightness);
  for (std::uint32_t& pixel : bitmap.Pixels()) pixel = ink(pixel);
}

std::string TGxU::TranslateText(const std::string& text, const std::string& mapping_file, bool add_missing,
                                bool& added) {
  Mapping map(mapping_file, add_missing);
  const std::string result = map(text);
  added = map.Added();
  map.Save();
  return result;
}

void TGxU::RemapFormCaptions(ui::Form& form, const std::string& mapping_file, const StringList& skipped_classes) {
  if (mapping_file.empty()) return;
  Mapping map(mapping_file, true);
  if (!map.Exists()) TGxDEBUG::WriteLog("MAP.TXT", Format("%s not exist", mapping_file));
  const auto all = [&](std::vector<std::string> texts) {
    for (std::string& text : texts) text = map(text);
    return texts;
  };
  form.SetText(map(form.Text()));
  for (ui::Component* const part : form.Owned()) {
    auto* const control = dynamic_cast<ui::Control*>(part);
    const std::string kind = part->ClassName();
    if (!control || skipped_classes.IndexOf(kind) >= 0) continue;
    if (auto* const grid = dynamic_cast<ui::StringGrid*>(control)) {
      for (int row = 0; row < grid->RowCount(); ++row)
        for (int column = 0; column < grid->Columns(); ++column) grid->Set(column, row, map(grid->At(column, row)));
    } else if (kind == "ComboBoxControl" || kind == "ListBox" || kind == "TreeControl" || kind == "RadioGroupControl") {
      const int value = control->Value();
      if (kind == "RadioGroupControl") control->SetText(map(control->Text()));
      control->SetItems(all(control->Items()), value);
    } else if (kind == "LabelControl" || kind == "PanelControl" || kind == "GroupControl" || kind == "ButtonControl" ||
               kind == "ToggleControl" || kind == "CheckBoxControl") {
      control->SetText(map(control->Text()));
    }
  }
  map.Save();
}
