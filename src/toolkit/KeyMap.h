#pragma once
// Constant tables of keys. A key goes to the form, then to the focused control; once used it gives no character and
// does nothing else. Signs like * and + have no code, only a character. Keys typed in the main window go to the active
// child. While a key is held, it goes on moving, zooming and editing texts; all else it does once.
#include <cstddef>

#include "toolkit/Types.h"

namespace ui {

template <class T>
struct KeyRow {
  int key;
  unsigned shift;
  bool (T::*action)(int key);  // true: used
};
template <class T, std::size_t N>
bool RunKey(const KeyRow<T> (&rows)[N], T& target, int& key, unsigned shift) {
  constexpr unsigned kKeys = kShift | kAlt | kCtrl;
  for (const KeyRow<T>& row : rows)
    if (row.key == key && (row.shift == kAnyShift || row.shift == (shift & kKeys)) && (target.*row.action)(key)) {
      key = kNoKey;
      return true;
    }
  return false;
}

}  // namespace ui
