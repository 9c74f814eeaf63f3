#pragma once

#include <string>

#include "ui/windows/window.h"

namespace common {

// Of a window and all inside it. Whatever the user does in fields and lists shows in them.
inline std::u16string TextsIn(ui::HWND window) {
  std::u16string texts = ui::GetWindowText(window) + u'\n';
  for (const ui::HWND child : ui::ChildWindows(window)) texts += TextsIn(child);
  return texts;
}

}  // namespace common
