// Tool tips: a short text beside the mouse when it rests on a window or a part of one.
//
//   ui::ToolTip tip;
//   tip.Add(button, u"Next record");                          // a whole window
//   tip.Add(view, 7, markRect, [this] { return MarkText(); }); // a part of it, worded when it is shown
//
// The object watches the mouse messages of its windows by itself; it may outlive them.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ui/windows/window.h"

namespace ui {

class UI_EXPORT ToolTip {
 public:
  using Text = std::function<std::u16string()>;

  ToolTip();
  ~ToolTip();
  ToolTip(const ToolTip&) = delete;
  ToolTip& operator=(const ToolTip&) = delete;

  void Add(HWND window, std::u16string_view text);
  void Add(HWND window, int id, const Rect& part, Text text);  // replaces one with the same window and id
  void Remove(HWND window, int id = 0);
  void SetText(HWND window, int id, std::u16string_view text);  // also while it is shown
  void SetRect(HWND window, int id, const Rect& part);

  // For a part whose text depends on the place: the mouse went on within it, and the tip comes anew.
  void Moved(HWND window, Point at);

  void Activate(bool active);  // off: nothing is shown until it is on again
  void Hide();
  bool Visible() const;
  HWND hwnd() const;  // 0 before the first tip has been shown

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};

}  // namespace ui
