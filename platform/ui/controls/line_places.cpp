/*
 * Turns columns of a line into x positions and back, also where parts of it run right to left. The
 * constructor lays the runs side by side and measures each by the difference of two edges; Caret,
 * ColumnAt and Pieces then count from a run's left side, or from its right side when it is
 * leftward.
 */
#include "ui/controls/line_places.h"

#include <algorithm>
#include <utility>

#include "os/text.h"

namespace ui {

LinePlaces::LinePlaces(std::u16string_view line, std::vector<int> edges, bool rightToLeft)
    : edges_(std::move(edges)) {
  int left = 0;
  for (const os::TextRun& run : os::VisualRuns(line, rightToLeft)) {
    const std::size_t end = run.start + run.length;
    const int right = left + Reach(end) - Reach(run.start);
    runs_.push_back({run.start, end, left, right, run.leftward});
    left = right;
  }
  // An empty line gets one empty run, since ColumnAt reads the first run unchecked.
  if (runs_.empty()) runs_.push_back({0, 0, 0, 0, rightToLeft});
}

int LinePlaces::Caret(std::size_t column) const {
  for (const Piece& run : runs_) {
    const bool last = column == run.end && column == edges_.size();
    if (column < run.start || (column >= run.end && !last)) continue;
    const int along = Reach(column) - Reach(run.start);
    return run.leftward ? run.right - along : run.left + along;
  }
  return 0;
}

std::size_t LinePlaces::ColumnAt(int x) const {
  auto run = runs_.begin();
  while (run + 1 != runs_.end() && x >= run->right) ++run;
  const int along = Reach(run->start) + (run->leftward ? run->right - x : x - run->left);
  // Reaching a character's middle gives the next column: with edges 10 and 20, x = 4 gives 0 and x
  // = 5 gives 1.
  std::size_t column = run->start;
  while (column < run->end && along >= (Reach(column) + edges_[column] + 1) / 2) ++column;
  return column;
}

std::vector<LinePlaces::Piece> LinePlaces::Pieces(std::size_t start, std::size_t end) const {
  std::vector<Piece> pieces;
  for (const Piece& run : runs_) {
    const std::size_t from = std::max(start, run.start), to = std::min(end, run.end);
    if (from >= to) continue;
    const int before = Reach(from) - Reach(run.start), width = Reach(to) - Reach(from);
    const int left = run.leftward ? run.right - before - width : run.left + before;
    pieces.push_back({from, to, left, left + width, run.leftward});
  }
  return pieces;
}

}  // namespace ui
