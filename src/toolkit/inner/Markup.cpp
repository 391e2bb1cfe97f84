#include "toolkit/inner/Markup.h"

#include <algorithm>
#include <utility>

#include "foundation/text/Text.h"

namespace ui {
namespace {

constexpr std::pair<const char*, Color> kNames[] = {
    {"CLBLACK", kBlack},   {"CLMAROON", kMaroon}, {"CLGREEN", kGreen},     {"CLOLIVE", kOlive},
    {"CLNAVY", kNavy},     {"CLPURPLE", kPurple}, {"CLTEAL", kTeal},       {"CLGRAY", kGray},
    {"CLSILVER", kSilver}, {"CLRED", kRed},       {"CLLIME", kLime},       {"CLYELLOW", kYellow},
    {"CLBLUE", kBlue},     {"CLAQUA", kAqua},     {"CLFUCHSIA", kFuchsia}, {"CLWHITE", kWhite}};

// Words stay whole, a Chinese character is a word of its own, and a blank belongs to the word before it.
std::vector<std::string> Words(const std::string& text) {
  std::vector<std::string> words;
  bool joins = false;
  for (std::size_t i = 0; i < text.size();) {
    const std::size_t from = i;
    const char32_t c = NextCharacter(text, i);
    const std::string one = text.substr(from, i - from);
    if (!words.empty() && ((joins && c < 0x80) || c == ' '))
      words.back() += one;
    else
      words.push_back(one);
    joins = c > ' ' && c < 0x80;
  }
  return words;
}

}  // namespace

Markup::Markup(std::string_view text) : lines_(1) {
  std::vector<std::optional<Color>> colors(1);
  std::string part;
  const auto close = [&] {
    if (!part.empty()) lines_.back().push_back({std::exchange(part, {}), colors.back()});
  };
  for (std::size_t i = 0; i < text.size();) {
    if (text[i] == '\n' || text[i] == '\r') {
      i += text.substr(i).starts_with("\r\n") ? 2 : 1;
      close();
      lines_.emplace_back();
      continue;
    }
    const std::size_t end = text[i] == '<' ? text.find('>', i) : std::string_view::npos;
    const std::string tag = end == std::string_view::npos ? "" : UpperCase(text.substr(i, end + 1 - i));
    if (tag == "<BR>") {
      close();
      lines_.emplace_back();
    } else if (tag.starts_with("<FONT COLOR=\"") && tag.ends_with("\">")) {
      close();
      const std::string_view name = std::string_view(tag).substr(13, tag.size() - 15);
      const auto found = std::ranges::find(kNames, name, &std::pair<const char*, Color>::first);
      colors.push_back(found == std::end(kNames) ? colors.back() : found->second);
    } else if (tag == "</FONT>") {
      close();
      if (colors.size() > 1) colors.pop_back();
    } else if (tag != "<E>" && tag != "</E>") {
      part += text[i++];
      continue;
    }
    i = end + 1;
  }
  close();
}

void Markup::Wrap(const Canvas& canvas, int width) {
  std::vector<Line> wrapped;
  for (const Line& line : lines_) {
    wrapped.emplace_back();
    int used = 0;
    const auto add = [&](const std::string& word, const Part& part) {
      // The blank behind the last word of a line needs no room.
      const std::string_view seen = std::string_view(word).substr(0, word.find_last_not_of(' ') + 1);
      if (used > 0 && used + canvas.TextSize(seen).width > width) {
        wrapped.emplace_back();
        used = 0;
      }
      Line& last = wrapped.back();
      if (!last.empty() && last.back().color == part.color)
        last.back().text += word;
      else
        last.push_back({word, part.color});
      used += canvas.TextSize(word).width;
    };
    for (const Part& part : line)
      for (const std::string& word : Words(part.text)) {
        if (canvas.TextSize(Trim(word)).width <= width) {
          add(word, part);
          continue;
        }
        for (std::size_t i = 0; i < word.size();) {  // a word wider than the cell
          const std::size_t from = i;
          NextCharacter(word, i);
          add(word.substr(from, i - from), part);
        }
      }
  }
  lines_ = std::move(wrapped);
}

Size Markup::SizeOn(const Canvas& canvas) const {
  Size size{0, static_cast<int>(lines_.size()) * canvas.TextSize("").height};
  for (const Line& line : lines_) {
    int width = 0;
    for (const Part& part : line) width += canvas.TextSize(part.text).width;
    size.width = std::max(size.width, width);
  }
  return size;
}

void Markup::Draw(Canvas& canvas, const Rect& r, int h_align, int v_align) const {
  const Color color = canvas.font.color;
  const int height = canvas.TextSize("").height;
  const int spare = std::max(0, r.Height() - height * static_cast<int>(lines_.size()));  // too much shows its top
  int y = r.top + (v_align == 0 ? 0 : v_align == 1 ? spare / 2 : spare);
  for (const Line& line : lines_) {
    int width = 0;
    for (const Part& part : line) width += canvas.TextSize(part.text).width;
    int x = h_align == 0 ? r.left : h_align == 1 ? r.right - width : r.left + (r.Width() - width) / 2;
    for (const Part& part : line) {
      canvas.font.color = part.color.value_or(color);
      const int end = x + canvas.TextSize(part.text).width;
      const int align = x >= r.left ? 0 : end <= r.right ? 1 : h_align;
      if (end > r.left)
        canvas.Text({std::max(x, r.left), y, std::min(end, r.right), std::min(y + height, r.bottom)}, part.text, align,
                    0);
      x = end;
    }
    y += height;
  }
  canvas.font.color = color;
}

std::string Markup::Plain() const {
  std::string text;
  for (const Line& line : lines_) {
    if (&line != &lines_.front()) text += '\n';
    for (const Part& part : line) text += part.text;
  }
  return text;
}

std::string Markup::Html() const {
  std::string html;
  for (const Line& line : lines_) {
    if (&line != &lines_.front()) html += "<br>";
    for (const Part& part : line) {
      const std::string text = Replace(Replace(Replace(part.text, "&", "&amp;"), "<", "&lt;"), ">", "&gt;");
      if (part.color)
        html += Format("<font color=\"#%6.6X\">", PixelOf(*part.color) & 0xFFFFFF) + text + "</font>";
      else
        html += text;
    }
  }
  return html;
}

}  // namespace ui
