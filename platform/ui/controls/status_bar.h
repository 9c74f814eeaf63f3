// The lowest line of a main window: a message, the progress of long work, and a short text at the right.
#pragma once

#include <string>
#include <string_view>

#include "ui/controls/control.h"

namespace ui {

class UI_EXPORT StatusBar : public Control {
 public:
  static constexpr int kHeight = 24;

  void SetText(std::u16string_view text);
  void SetRightText(std::u16string_view text);
  void SetProgress(int percent);  // below 0: no work is under way
  const std::u16string& text() const { return text_; }
  const std::u16string& rightText() const { return right_; }

 private:
  void Paint(Canvas& canvas, const Rect& part) override;

  std::u16string text_, right_;
  int percent_ = -1;
};

}  // namespace ui
