// Changes a size while the mouse drags a border: at once, or by a line that shows where the border will be.
#pragma once

#include "ui/windows/window.h"

namespace gridworks {

class UltraGrid;

enum class Grip { kNone, kColumnWidth, kRowHeight, kHeaderHeight, kLeftColumnWidth };

class Sizer {
 public:
  explicit Sizer(UltraGrid& grid) : grid_(grid) {}
  ~Sizer();

  // `index`: the column, or how many rows lie above the border.
  void Start(Grip grip, int32_t index, ui::Point screen);
  void Move(ui::Point screen);
  void End(ui::Point screen);
  void Cancel();
  bool Active() const { return grip_ != Grip::kNone; }

  // The pointer over such a border.
  static void ShowPointer(Grip grip);

 private:
  bool Vertical() const { return grip_ == Grip::kColumnWidth || grip_ == Grip::kLeftColumnWidth; }
  int32_t SizeAt(ui::Point screen) const;
  void Apply(int32_t size);
  void DrawLine();
  void MoveLine(int32_t position);

  UltraGrid& grid_;
  Grip grip_ = Grip::kNone;
  int32_t index_ = 0;
  int32_t size_ = 0;  // when the drag began
  ui::Point start_;
  int32_t line_ = -1;  // on the screen; -1: none
};

}  // namespace gridworks
