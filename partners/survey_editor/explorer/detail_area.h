// The place for a tool's form. Forms have a size of their own: a smaller area scrolls.
#pragma once

#include <functional>

#include "ui/windows/window.h"

namespace survey_editor {

class DetailArea final : public ui::Window {
 public:
  ~DetailArea() override { Destroy(); }

  // `least`: what the form needs. It goes back to where it came from, hidden, before the area ends: else it
  // would end with it.
  void Hold(ui::HWND form, ui::Size least);
  void GiveBack();
  void ShowFocus();
  ui::HWND form() const { return form_; }
  ui::Size least() const { return form_ ? least_ : ui::Size{}; }
  std::function<void()> onForm;  // it holds another one

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void LayOut();
  void Scroll(int bar, ui::UINT code);

  ui::HWND form_ = 0;
  ui::HWND focused_ = 0;  // the control that had the focus last
  ui::HWND formerParent_ = 0;
  uint32_t formerStyle_ = 0;
  ui::Size least_;
  ui::Point offset_;
};

}  // namespace survey_editor
