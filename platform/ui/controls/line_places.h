// Where the characters of one line of an edit field stand. Hebrew and Arabic run from right to left, so that
// neighbours in the text can be apart on the screen; the caret stands where the next character would go.
#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "ui/types.h"

namespace ui {

class UI_EXPORT LinePlaces {
 public:
  // `edges`: how far each character reaches when the line is written from its first to its last.
  LinePlaces(std::u16string_view line, std::vector<int> edges, bool rightToLeft);

  int Width() const { return Reach(edges_.size()); }
  int Caret(std::size_t column) const;
  std::size_t ColumnAt(int x) const;

  struct Piece {
    std::size_t start;  // columns
    std::size_t end;
    int left;
    int right;
    bool leftward;
  };
  // What stands together on the screen of the columns from `start` to `end`.
  std::vector<Piece> Pieces(std::size_t start, std::size_t end) const;

 private:
  int Reach(std::size_t column) const { return column == 0 ? 0 : edges_[column - 1]; }

  std::vector<int> edges_;
  std::vector<Piece> runs_;  // from left to right; never empty
};

}  // namespace ui
