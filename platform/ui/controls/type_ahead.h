// Typing the first letters of a row's text to get there.
#pragma once

#include <functional>
#include <string>

#include "ui/types.h"

namespace ui {

class TypeAhead {
 public:
  // The row to go to after one more letter; -1: stay. More letters of a word stay at a row that fits already;
  // the same letter again goes on to the next row that begins with it. After a pause a new word begins, and
  // so it does in a row that something else has led to.
  int Type(char16_t letter, int rows, int current, const std::function<std::u16string_view(int row)>& text);
  void BeginWord() {  // as when the focus comes
    typed_.clear();
    lost_ = false;
  }

 private:
  std::u16string typed_;
  int64_t typedAt_ = 0;
  int row_ = -1;       // where the last letter has led
  bool lost_ = false;  // nothing fits the word, however it goes on: a long list isn't searched again
};

}  // namespace ui
