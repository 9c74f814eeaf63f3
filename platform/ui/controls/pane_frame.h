// A main window's middle: one window in the centre, others in panes at its left, right and lower edge. Panes
// have a title with a button that closes them; the borders between them can be dragged. Each pane keeps its
// own width, those below the middle their height.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "ui/controls/control.h"

namespace ui {

class UI_EXPORT PaneFrame : public Control {
 public:
  enum class Side { kLeft, kRight, kBottom };
  static constexpr int kTitleHeight = 22;

  // The window becomes a child. Both keep their windows' owners.
  void SetCentre(HWND window);
  void Add(HWND window, std::u16string_view title, Side side, std::function<void()> closed = {});
  void Remove(HWND window);
  void Show(HWND window, bool show = true);
  bool IsShown(HWND window) const;
  bool Has(HWND window) const { return Find(window) != nullptr; }
  void SetSize(Side side, int pixels);  // of panes that are added from now on

 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  struct Pane {
    HWND window;
    std::u16string title;
    Side side;
    int size;  // wanted: a side is as large as the largest pane shown on it
    std::function<void()> closed;
    bool shown = false;
    Rect place = {};  // with its title
  };
  void Paint(Canvas& canvas, const Rect& part) override;
  void Changed() override { Arrange(); }
  const Pane* Find(HWND window) const;
  Pane* Find(HWND window) { return const_cast<Pane*>(std::as_const(*this).Find(window)); }
  void Arrange();
  Rect CloseButton(const Pane& pane) const;
  int BorderAt(Point at) const;  // the side whose border it is, or -1
  int SizeUpTo(Point at) const;  // of the dragged side, were its border there

  HWND centre_ = 0;
  std::vector<Pane> panes_;
  Rect middle_;
  int sizes_[3] = {280, 300, 220};
  int dragged_ = -1;
  int grip_ = 0;  // from where the border was taken to itself
  HWND hotClose_ = 0;
};

}  // namespace ui
