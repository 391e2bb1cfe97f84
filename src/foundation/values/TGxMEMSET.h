#pragma once
// One value for several variables: SetInts({&first, &last}, -1).
#include <cstdint>
#include <initializer_list>

namespace TGxMEMSET {

template <class T>
void Set(std::initializer_list<T*> variables, T value) {
  for (T* variable : variables) *variable = value;
}
inline void SetWords(std::initializer_list<std::uint16_t*> variables, std::uint16_t value) { Set(variables, value); }
inline void SetInts(std::initializer_list<std::int32_t*> variables, std::int32_t value) { Set(variables, value); }
inline void SetSingles(std::initializer_list<float*> variables, float value) { Set(variables, value); }

}  // namespace TGxMEMSET
