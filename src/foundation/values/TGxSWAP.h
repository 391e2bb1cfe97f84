#pragma once
// Exchange of two variables or record fields of one width. Floats keep their bits, so also a missing value.
#include <utility>

namespace TGxSWAP {

template <class T>
requires(sizeof(T) == 2) void Swap16(T& a, T& b) { std::swap(a, b); }
template <class T>
requires(sizeof(T) == 4) void Swap32(T& a, T& b) { std::swap(a, b); }
template <class T>
void SwapLongWord(T& a, T& b) {
  Swap32(a, b);
}
template <class T>
void SwapSingle(T& a, T& b) {
  Swap32(a, b);
}

}  // namespace TGxSWAP
