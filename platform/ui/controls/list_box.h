// List box: rows of text to pick from, in one or more columns. Combo boxes show one when they drop down.
#pragma once

#include <string>
#include <vector>

#include "ui/controls/control.h"
#include "ui/controls/type_ahead.h"

namespace ui {

class UI_EXPORT ListBox : public Control {
 public:
  struct Item {
    std::u16string text;
    LPARAM data = 0;
    bool selected = false;  // where several can be
  };
  const std::vector<Item>& Items() const { return items_; }
  int Count() const { return static_cast<int>(items_.size()); }
  int Current() const { return current_; }
  int ItemHeight() const { return itemHeight_ ? itemHeight_ : GetTextMetrics(Font()).height + 2; }

  int Add(std::u16string_view text, LPARAM data = 0);  // sorted in with LBS_SORT
  void SetCurrent(int index);                          // -1: none
  // From the row after `start` and round again; case doesn't matter. -1: none.
  int Find(std::u16string_view text, int start, bool whole) const;
  int ItemAt(Point point) const;  // -1: beside the rows
  Rect ItemRect(int index) const;
  void ScrollToCurrent();
  LRESULT ListMessage(UINT message, WPARAM wParam, LPARAM lParam);  // LB_...

 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
  void Changed() override { UpdateBar(); }
  // What the user did: LBN_...
  virtual void Report(uint32_t code);
  // A list that Tab never stops at is used from another window, as those that drop down.
  virtual bool ShowsFocus() const { return Focused() || !(Style() & WS_TABSTOP); }

  bool PressKey(UINT key);
  void FindTyped(char16_t letter);
  void BeginWord() { typeAhead_.BeginWord(); }

 private:
  bool Multiple() const { return Style() & LBS_MULTIPLESEL || Style() & LBS_EXTENDEDSEL; }
  int Rows() const { return std::max(1, Client().Height() / ItemHeight()); }
  int ColumnWidth() const;
  void SetTop(int index);
  void UpdateBar();
  void Pick(int index, bool extend, bool add);  // as the user does
  void Press(Point at);
  void Paint(Canvas& canvas, const Rect& part) override;
  void PaintItem(Canvas& canvas, int index, const Rect& row);

  std::vector<Item> items_;
  int current_ = -1;
  int anchor_ = -1;
  int top_ = 0;
  int itemHeight_ = 0;
  int columnWidth_ = 0;
  bool dragging_ = false;
  int pressed_ = -1;  // the current row when the button went down
  TypeAhead typeAhead_;
};

}  // namespace ui
