// A menu bar: captions in a row, each with a menu that is put together when it opens. The choice goes to the
// parent by WM_COMMAND, what is pointed at by WM_MENUSELECT.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/controls/button_row.h"
#include "ui/windows/menu.h"

namespace ui {

class UI_EXPORT MenuBar : public ButtonRow {
 public:
  struct Item {
    std::u16string text;  // "&File"
    std::function<Menu()> menu;
  };
  static constexpr int kHeight = 24;

  void SetItems(std::vector<Item> items);
  Rect ItemRect(std::size_t index) const;  // client coordinates
  void Open(std::size_t index, bool byKey = true);
  // The menu whose access key this is; false: there is none.
  bool OpenByKey(char16_t key);

 private:
  void Paint(Canvas& canvas, const Rect& part) override;
  int PartAt(Point at) const override;
  bool ActsAtOnce(int) const override { return true; }
  void Pressed(int part) override { Open(static_cast<std::size_t>(part), false); }

  std::vector<Item> items_;
  int open_ = -1;
};

}  // namespace ui
