#include "foundation/time/period_names.h"

#include <array>
#include <iterator>

#include "foundation/time/TGxPRD.h"

namespace {

constexpr std::array<std::array<const char*, 15>, 3> kPeriods = {{
    {"任意", "日", "週", "月", "５", "10", "15", "20", "30", "45", "60", "90", "１", "２", "３"},
    {"任意", "日線", "週線", "月線", "5分線", "10分線", "15分線", "20分線", "30分線", "45分線", "60分線", "90分線",
     "1分線", "2分線", "3分線"},
    {"任意", "日線", "週線", "月線", "5分", "10分", "15分", "20分", "30分", "45分", "60分", "90分", "1分", "2分",
     "3分"},
}};

}  // namespace

std::string TGxU::PeriodName(int style, int period) {
  if (style < 0 || style >= std::ssize(kPeriods) || period < -1 || period >= PeriodNameCount() - 1) return {};
  return kPeriods[static_cast<std::size_t>(style)][static_cast<std::size_t>(period + 1)];
}
int TGxU::PeriodNameCount() { return static_cast<int>(kPeriods[0].size()); }

float TGxU::MinutesOfPeriod(int period, std::uint32_t n) {
  return static_cast<float>(TGxPRD::MinutesPerStep(period) * (n & 0xFFFF));
}
