// The small field in which the label of a list's or tree's row is changed.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "ui/windows/window.h"

namespace ui {

class LabelEdit final : public Window {
 public:
  // Nothing when the user gave up with Escape.
  using Done = std::function<void(std::optional<std::u16string>)>;

  ~LabelEdit() override { Destroy(); }
  // At the label's place, with room for a longer one as far as the parent reaches.
  HWND Begin(HWND parent, HFONT font, Rect place, std::u16string_view text, Done done);
  void End(bool take);
  // After a click on the label: only when the click doesn't become a double click.
  void BeginSoon(std::function<void()> begin);
  void ForgetSoon() { soon_.Stop(); }
  bool Active() const { return hwnd() != 0; }

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
  Done done_;
  Timer soon_;
};

}  // namespace ui
