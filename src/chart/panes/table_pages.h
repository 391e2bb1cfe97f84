#pragma once
// The pages of a table without its window. Items stand in blocks side by side; a page is all blocks of all rows. Every
// operation that moves answers the new state and changes nothing.
#include <optional>

// An index that runs around: behind the last comes the first, before the first the last.
constexpr int Wrapped(int index, int count) { return count > 1 ? (index % count + count) % count : 0; }

struct TablePages {
  int rows = 1;
  int blocks = 1;
  int items = 0;
  int step = 1;         // the top item is a multiple of it; lines scroll by it
  bool cyclic = false;  // places behind the last item are valid
  bool across = false;  // items run across the blocks of a row first, else down the rows of a block
  int top = 0;          // the first item of the page
  int position = 0;     // the current item, counted on the page

  struct Cell {
    int block = -1, row = -1;
  };
  struct Place {
    int top, position;
    bool operator==(const Place&) const = default;
  };

  int Size() const;                 // places of a page, at least 1
  int Count() const;                // pages
  int Index() const;                // of the page
  int LastTop() const;              // of the last page
  int Filled(int top) const;        // places that hold an item, or may be current
  int LastVisible() const;          // item
  int OnPage(int item) const;       // its place, wrapped into the page
  Cell CellAt(int position) const;  // (-1, -1) without rows or blocks

  int TopFor(int wanted) const;             // beyond the last page it starts again, before the first it ends
  int PositionFor(int wanted) const;        // beyond the filled places the last of them; -1 too
  std::optional<Place> Key(int key) const;  // none: no key of a table
  Place ForTop(int wanted) const;           // turned to the page of TopFor
  Place ForItem(int item) const;            // turned to its page

 private:
  int PositionFor(int wanted, int top) const;
  int Jump(int by) const;
  Place ByLine(int by) const;
};
