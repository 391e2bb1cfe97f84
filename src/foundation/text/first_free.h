#pragma once
// Proposals for numbers and names: the first that is not in use.
#include <string>

int FirstFreeNumber(int from, const auto& taken) {
  constexpr int kMostTries = 100000;  // then the last one stands
  int number = from;
  while (number < from + kMostTries - 1 && taken(number)) ++number;
  return number;
}

std::string FirstFreeName(const std::string& stem, int from, const auto& taken, const std::string& ending = {}) {
  const auto name = [&](int number) { return stem + std::to_string(number) + ending; };
  return name(FirstFreeNumber(from, [&](int number) { return taken(name(number)); }));
}

// What is wanted, or with a number behind it if that is in use.
std::string FreeName(const std::string& wanted, int from, const auto& taken, const std::string& ending = {}) {
  return taken(wanted + ending) ? FirstFreeName(wanted + '_', from, taken, ending) : wanted + ending;
}
