#include "ui/controls/type_ahead.h"

#include <algorithm>

#include "os/text.h"
#include "ui/windows/queue.h"
#include "ui/windows/window.h"

namespace ui {

int TypeAhead::Type(char16_t letter, int rows, int current,
                    const std::function<std::u16string_view(int row)>& text) {
  constexpr int kPauseMs = 1000;
  if (TickCount() - typedAt_ > kPauseMs || current != row_) BeginWord();
  if (letter < u' ' || (letter == u' ' && typed_.empty())) return -1;  // a space alone picks in many lists
  typed_ += letter;
  auto find = [&](std::u16string_view start, int from) {
    for (int step = 0; step < rows && !lost_; ++step) {
      const int row = (from + step) % rows;
      if (os::EqualNoCase(text(row).substr(0, start.size()), start)) return row;
    }
    return -1;
  };
  const bool repeated = typed_.find_first_not_of(letter) == typed_.npos;
  const int row = typed_.size() > 1 ? find(typed_, std::max(current, 0)) : -1;
  const int found = row < 0 && repeated ? find({&letter, 1}, std::max(current + 1, 0)) : row;
  lost_ = found < 0;
  if (lost_) MessageBeep();  // who doesn't look would take the row that is there for the one he typed
  row_ = lost_ ? current : found;
  typedAt_ = TickCount();  // letters that come during a long search go on with the word
  return found;
}

}  // namespace ui
