#pragma once

#include <functional>

#include "idl/control_styles.h"
#include "ui/windows/window.h"

namespace inputkit {

// A magnifying glass at the end of a line. It is down while what it opens is there.
class BrowseButton final : public ui::Window {
 public:
  struct Look {
    bool enabled = true, pressed = false;
    AppearanceSettings appearance = ap3D;
    BorderStyleSettings border = bsNone;
  };
  BrowseButton(std::function<Look()> look, std::function<void()> press)
      : look_(std::move(look)), press_(std::move(press)) {}
  ~BrowseButton() override;
  static int Width();

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void Paint();

  std::function<Look()> look_;
  std::function<void()> press_;
  ui::HBITMAP picture_ = 0;
};

}  // namespace inputkit
