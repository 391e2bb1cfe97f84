#include "sample/program/pictures.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <algorithm>
#include <cmath>

#include "foundation/files/numbered_files.h"
#include "sample/folder/Output.h"
#include "sample/folder/candle_sheets.h"

namespace sample {
namespace {

constexpr QRgb kNight = 0x0A1F3C, kSea = 0x14507A, kSky = 0x3FA7C9, kMist = 0xEAF4FA, kGold = 0xF5C451;
constexpr QRgb kRise = 0xF0524F, kFall = 0x2FBF8F, kWhite = 0xFFFFFF;

QColor Faint(QRgb rgb, double opacity) {
  QColor color(rgb);
  color.setAlphaF(static_cast<float>(opacity));
  return color;
}

QBrush Fade(QPointF from, QPointF to, const QColor& first, const QColor& last) {
  QLinearGradient gradient(from, to);
  gradient.setColorAt(0, first), gradient.setColorAt(1, last);
  return gradient;
}

class Picture {
 public:
  Picture(int width, int height, QRgb fill) : w(width), h(height), image_(width, height, QImage::Format_RGB32) {
    image_.fill(QColor(fill));
    painter.begin(&image_);
    painter.setRenderHint(QPainter::Antialiasing);
  }

  void Text(const QRectF& box, const std::string& text, double size, const QColor& color,
            QFont::Weight weight = QFont::Normal) {
    QFont font("Noto Sans CJK TC");
    font.setPixelSize(static_cast<int>(size)), font.setWeight(weight);
    font.setLetterSpacing(QFont::AbsoluteSpacing, size / 12);
    font.setStyleStrategy(QFont::NoSubpixelAntialias);
    painter.setFont(font), painter.setPen(color);
    painter.drawText(box, Qt::AlignCenter | Qt::TextDontClip, QString::fromStdString(text));
  }
  void Round(const QRectF& box, double radius, const QBrush& brush, const QPen& pen = Qt::NoPen) {
    painter.setPen(pen), painter.setBrush(brush);
    painter.drawRoundedRect(box, radius, radius);
  }

  // Two sails over a hull.
  void Boat(const QRectF& box, QRgb color) {
    QPainterPath main({0.52, 0}), fore({0.45, 0.16}), hull({0.06, 0.86});
    main.cubicTo(0.8, 0.22, 0.92, 0.5, 0.93, 0.79), main.lineTo(0.52, 0.79), main.quadTo(0.62, 0.4, 0.52, 0);
    fore.quadTo(0.34, 0.55, 0.1, 0.79), fore.lineTo(0.46, 0.79), fore.quadTo(0.53, 0.45, 0.45, 0.16);
    hull.lineTo(0.98, 0.86), hull.quadTo(0.9, 1, 0.76, 1), hull.lineTo(0.26, 1), hull.quadTo(0.13, 1, 0.06, 0.86);
    const QTransform place(box.width(), 0, 0, box.height(), box.left(), box.top());
    painter.fillPath(place.map(main + hull), QColor(color));
    painter.fillPath(place.map(fore), QColor(kGold));
  }

  void Candles(const QRectF& box, const std::vector<Candle>& candles, double body, std::pair<float, float> scale = {}) {
    const bool fit = scale.first == scale.second;
    const float low = fit ? std::ranges::min(candles, {}, &Candle::low).low : scale.first,
                high = fit ? std::ranges::max(candles, {}, &Candle::high).high : scale.second;
    const auto y = [&](float price) { return box.bottom() - (price - low) / (high - low) * box.height(); };
    const double step = box.width() / static_cast<double>(candles.size());
    for (double x = box.left() + step / 2; const Candle& c : candles) {
      const QColor color(c.close > c.open ? kRise : c.close < c.open ? kFall : kGold);
      const double top = y(std::max(c.open, c.close)), wick = std::clamp(step / 9, 1.0, 2.0);
      painter.fillRect(QRectF(x - wick / 2, y(c.high), wick, y(c.low) - y(c.high)), color);
      Round({x - step * body / 2, top, step * body, std::max(2.5, y(std::min(c.open, c.close)) - top)}, 1.5, color);
      x += step;
    }
  }

  void Waves(double top, QRgb color) {
    for (int layer = 0; layer < 3; ++layer) {
      QPainterPath wave({0, h});
      for (double x = 0; x < w + 4; x += 4)
        wave.lineTo(x, top + (h - top) * (layer * 0.25 + 0.14 * std::sin(x / w * (7 + layer * 2) + layer * 2.2)));
      wave.lineTo(w, h);
      painter.fillPath(wave, Faint(color, 0.2));
    }
  }

  void Badge(QPointF centre, double size) {
    const QRectF box(centre.x() - size * 7.6, centre.y() - size * 0.95, size * 15.2, size * 1.9);
    Round(box, box.height() / 2, QColor(kGold));
    Text(box, "範例資料．行情全屬虛構", size, kNight, QFont::Bold);
  }

  void Save(Output& out, const std::string& name) {
    painter.end();
    QBuffer buffer;
    if (!image_.save(&buffer, name.ends_with(".JPG") ? "JPG" : "BMP", 93))
      throw std::runtime_error("cannot encode " + name);
    out.File("IMAGE/" + name,
             {reinterpret_cast<const std::uint8_t*>(buffer.data().data()), static_cast<std::size_t>(buffer.size())});
  }

  const double w, h;

 private:
  QImage image_;

 public:
  QPainter painter;  // ends before the image
};

constexpr char kTitle[] = "青雲帆股票期貨分析系統";

// The stretch of the index in which it rose most.
std::vector<Candle> Rally(const Market& market, int count) {
  const TarStkData& days = market[kListedIndex].days;
  auto best = days.begin();
  for (auto first = days.begin(); first + count <= days.end(); ++first)
    if (first[count - 1].Close / first->Close > best[count - 1].Close / best->Close) best = first;
  std::vector<Candle> candles;
  for (const TrSTKDATA& bar : std::span(best, count)) candles.push_back({bar.Open, bar.High, bar.Low, bar.Close});
  return candles;
}

// The lowest tenth is left to the status line.
void WriteSplash(Output& out, const Market& market, const std::string& name, int width, const std::string& line) {
  Picture p(width, 542, kNight);
  p.painter.fillRect(QRectF(0, 0, p.w, p.h), Fade({0, 0}, {p.w * 0.4, p.h}, kNight, kSea));
  p.painter.setOpacity(0.8);
  p.Candles({30, 290, p.w - 60, 170}, Rally(market, 56), 0.62);
  p.painter.setOpacity(1);
  p.Waves(450, kNight);
  p.Boat({p.w / 2 - 42, 36, 84, 92}, kWhite);
  p.Text({0, 142, p.w, 56}, kTitle, 40, kWhite, QFont::Bold);
  p.Text({0, 200, p.w, 30}, line, 18, Faint(kWhite, 0.75));
  p.Badge({p.w / 2, 260}, 17);
  p.Save(out, name);
}

// The home page has its list in the left fifth, its buttons in the right sixth, and black text at the bottom left.
void WriteStartPage(Output& out, const Market& market, int number, const std::string& line) {
  Picture p(1920, 1080, kWhite);
  p.painter.fillRect(QRectF(0, 0, p.w, p.h), Fade({p.w * 0.15, 0}, {p.w, p.h * 0.6}, kWhite, 0xCFE6F4));
  p.Waves(900, kSky);
  p.painter.setOpacity(0.9);
  p.Candles({440, 500, 1130, 370}, Rally(market, 72), 0.62);
  p.painter.setOpacity(1);
  p.Boat({940, 70, 130, 142}, kSea);
  p.Text({400, 226, 1210, 100}, kTitle, 72, kNight, QFont::Bold);
  p.Text({400, 330, 1210, 50}, line, 30, kSea);
  p.Badge({1005, 432}, 28);
  p.Save(out, TGxU::PictureFileName(number));
}

void WriteButtons(Output& out) {
  constexpr int kFirstButton = 7, kLogo = 5;
  // In the order of "FUNCIMG.TXT".
  for (int number = kFirstButton;
       const char* caption : {"範例資料", "即時連線", "快速鍵", "公式與條件", "顯示欄位", "報酬率試算"})
    for (const bool under_mouse : {true, false}) {
      Picture p(288, 54, kSea);
      p.painter.fillRect(QRectF(0, 0, p.w, p.h),
                         Fade({0, 0}, {p.w, 0}, under_mouse ? kSky : kSea, under_mouse ? kSea : kNight));
      p.painter.fillRect(QRectF(0, 0, 8, p.h), QColor(kGold));
      p.Text({8, 0, p.w - 8, p.h}, caption, 26, kWhite, QFont::Bold);
      p.Save(out, TGxU::PictureFileName(number++));
    }
  Picture p(216, 120, kNight);  // between the shapes of its two places, which stretch it
  p.Boat({14, 24, 60, 72}, kWhite);
  p.Text({76, 0, 136, 120}, "範例", 60, kGold, QFont::Bold);
  p.Save(out, TGxU::PictureFileName(kLogo));
}

void WriteArrangements(Output& out) {
  // Each window as left, top, right and bottom, in twelfths of the main window, by hexadecimal digits.
  constexpr const char* kArrangements[] = {"00CC",
                                           "006C 60CC",
                                           "00C6 06CC",
                                           "004C 408C 80CC",
                                           "00C4 04C8 08CC",
                                           "00C8 086C 68CC",
                                           "008C 80C6 86CC",
                                           "0066 60C6 066C 66CC",
                                           "003C 306C 609C 90CC",
                                           "00C3 03C6 06C9 09CC",
                                           "0068 60C8 086C 68CC",
                                           "008C 80C4 84C8 88CC",
                                           "00C8 084C 488C 88CC",
                                           "0089 80C6 098C 86CC",
                                           "0089 80C4 84C8 098C 88CC",
                                           "00C9 093C 396C 699C 99CC",
                                           "009C 90C3 93C6 96C9 99CC",
                                           "0046 4086 80C6 064C 468C 86CC",
                                           "0064 60C4 0468 64C8 086C 68CC",
                                           "0069 60C9 093C 396C 699C 99CC",
                                           "0099 90C3 93C6 96C9 099C 99CC"};
  constexpr int kWidth = 168, kHeight = 200, kSheet = 1312;
  Picture p(7 * kWidth, 3 * kHeight, kWhite);
  for (int i = 0; const char* arrangement : kArrangements) {
    const QRectF cell(i % 7 * kWidth + 16, i / 7 * kHeight + 40, kWidth - 32, kHeight - 80);
    for (const std::string& window : Split(arrangement, " ")) {
      const auto part = [&](int k) { return ParseInt("$" + window.substr(k, 1), 0) / 12.0; };
      const QRectF box = QRectF(cell.topLeft() + QPointF(part(0) * cell.width(), part(1) * cell.height()),
                                cell.topLeft() + QPointF(part(2) * cell.width(), part(3) * cell.height()))
                             .adjusted(2, 2, -2, -2);
      p.Round(box, 2, QColor(kMist), QPen(QColor(kSea), 1.5));
      p.painter.fillRect(QRectF(box.topLeft(), QSizeF(box.width(), 7)), QColor(kSea));
    }
    ++i;
  }
  p.Save(out, TGxU::PictureFileName(kSheet));
}

void WriteCandleSheet(Output& out) {
  constexpr int kWidth = 200, kHeight = 210, kSheet = 1536;
  Picture p(6 * kWidth, 3 * kHeight, kWhite);
  auto pattern = CandlePatterns().begin();
  for (int row = 0; const int cells : {4, 5, 4}) {
    for (int column = 0; column < cells; ++column, ++pattern) {
      const QPointF corner(column * kWidth, row * kHeight);
      p.Candles({corner + QPointF(40, 24), QSizeF(kWidth - 80, 128)}, pattern->candles, 0.6);
      p.Text({corner + QPointF(0, 160), QSizeF(kWidth, 36)}, pattern->name, 23, kNight, QFont::Bold);
    }
    ++row;
  }
  p.Save(out, TGxU::PictureFileName(kSheet));
}

void WriteCandleSheet(Output& out, const CandleSheet& sheet) {
  constexpr int kWidth = 160, kHeight = 168, kColumns = 6;
  Picture p(kColumns * kWidth, 3 * kHeight, kWhite);
  if (sheet.any_screen) p.Text({0, 0, kWidth, kHeight}, "全部", 34, kNight, QFont::Bold);
  for (int cell = sheet.any_screen ? kColumns : 0; const auto& [screen, pattern] : sheet.cells) {
    const QPointF corner(cell % kColumns * kWidth, cell / kColumns * kHeight);
    const double width = 25.0 * static_cast<double>(pattern.candles.size());
    p.Candles({corner + QPointF((kWidth - width) / 2, 20), QSizeF(width, 102)}, pattern.candles, 0.6, {0, 9});
    p.Text({corner + QPointF(0, 128), QSizeF(kWidth, 30)}, pattern.name, 19, kNight, QFont::Bold);
    ++cell;
  }
  p.Save(out, TGxU::PictureFileName(sheet.picture));
}

}  // namespace

void WritePictures(const Market& market, const std::string& folder) {
  constexpr int kHomePage = 1280, kEditPage = 1281;
  Output out(folder);
  out.RequireOwn();
  WriteSplash(out, market, "KOVA_IN.JPG", 705, "股票．期貨．選擇權");
  WriteSplash(out, market, "KOVA_OUT.JPG", 736, "謝謝使用，再會");
  WriteSplash(out, market, "KOVA_CLEAR.JPG", 705, "清盤中，請稍候");
  WriteStartPage(out, market, kHomePage, "股票．期貨．選擇權");
  WriteStartPage(out, market, kEditPage, "資料編輯");
  WriteButtons(out);
  WriteArrangements(out);
  WriteCandleSheet(out);
  for (const CandleSheet& sheet : CandleSheets()) WriteCandleSheet(out, sheet);
}

}  // namespace sample
