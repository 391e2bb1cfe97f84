#pragma once
// What stands between two corners: plain boxes of several kinds, and the segment, which is the diagonal of its box.
#include <initializer_list>
#include <string_view>
#include <utility>

#include "chart/drawings/TGenericAnalDG.h"

class TGenericDrawRect : public TGenericAnalDG {
 public:
  explicit TGenericDrawRect(TolGraph& list, const TGenericGraphEnv& env, std::string_view keyword = {},
                            ui::Color color = ui::kTeal)
      : TGenericAnalDG(list, env, color), keyword_(keyword) {}

  const GraphPoint& First() const { return first_; }
  const GraphPoint& Second() const { return second_; }
  // These take the old image away and paint the new one. Outside the data nothing changes.
  void SetFirstBar(int position) { MoveTo(first_, position); }
  void SetSecondBar(int position) { MoveTo(second_, position); }
  void SetFirstX(int x) { SetFirstBar(Env.XToBar(x)); }
  void SetSecondX(int x) { SetSecondBar(Env.XToBar(x)); }
  void SetFirstPrice(float price) { Set(first_, {first_.Date, first_.Time, price}); }
  void SetSecondPrice(float price) { Set(second_, {second_.Date, second_.Time, price}); }

  std::optional<int> GetBar1() const { return DateToBar(first_.When()); }
  std::optional<int> GetBar2() const { return DateToBar(second_.When()); }
  int GetX1() const { return XOf(GetBar1()); }  // the largest integer: its bar is not known
  int GetX2() const { return XOf(GetBar2()); }
  int GetY1() const { return PriceToY(first_.Price); }
  int GetY2() const { return PriceToY(second_.Price) + 1; }
  ui::Rect GetRect() const override;
  bool HasPlace() const override { return GetBar1() && GetBar2(); }
  std::optional<std::pair<float, float>> GetPriceRange() const;  // high and low
  // Over the bars from the second corner to the first, which is the later one; 0 when there is nothing to count.
  float CalcAverage() const;
  float CalcAverageVolume() const;

  std::string SaveToString() const override;  // "" for the kinds without a keyword: they are not kept
  void LoadFromString(const std::string& line) override;

 protected:
  void Draw() override;
  bool AreCornersShown() const { return IsShown(first_) && IsShown(second_); }
  struct Sum {
    double total = 0;
    int values = 0;
    double Mean() const { return values > 0 ? total / values : 0; }
  };
  Sum SumOfBars(int code) const;
  int CountOfBars() const;  // 0: none

 private:
  void MoveTo(GraphPoint& corner, int position);
  int XOf(std::optional<int> bar) const;
  std::string_view keyword_;
  GraphPoint first_{0, 0, kNoValue}, second_{0, 0, kNoValue};  // not painted before they have their prices
};

class TGenericDrawStockBox2 : public TGenericDrawRect {
 public:
  static constexpr std::string_view kKeyword = "STOCKBOX2";
  TGenericDrawStockBox2(TolGraph& list, const TGenericGraphEnv& env)
      : TGenericDrawRect(list, env, kKeyword, ui::kWhite) {}
};

class TGenericLikenessBox : public TGenericDrawRect {
 public:
  TGenericLikenessBox(TolGraph& list, const TGenericGraphEnv& env) : TGenericDrawRect(list, env, {}, 0xC0DCC0) {}
};

class TGenericLikenessLineBox : public TGenericDrawRect {
 public:
  TGenericLikenessLineBox(TolGraph& list, const TGenericGraphEnv& env) : TGenericDrawRect(list, env, {}, 0xF0CAA6) {}
};

class TGenericCtrlF8Box : public TGenericDrawRect {  // encloses its bars
 public:
  TGenericCtrlF8Box(TolGraph& list, const TGenericGraphEnv& env) : TGenericDrawRect(list, env, {}, ui::kWhite) {}
  TArrayOfSingle Values;  // of the range that is being measured
  void AssignValues(TArrayOfSingle values) { Values = std::move(values); }
  void SetValues(std::initializer_list<int> values) { Values.assign(values.begin(), values.end()); }
  ui::Rect GetRect() const override;
};

class TGenericSegment : public TGenericDrawRect {
 public:
  static constexpr std::string_view kKeyword = "LINESEGMENT";
  TGenericSegment(TolGraph& list, const TGenericGraphEnv& env) : TGenericDrawRect(list, env, kKeyword, ui::kWhite) {}

 protected:
  void Draw() override;
};
