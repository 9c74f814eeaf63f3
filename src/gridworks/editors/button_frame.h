#pragma once

#include "gridworks/editors/cell_editor.h"
#include "ui/drawing/canvas.h"

namespace gridworks {

// A cell editor of a text field with a button at its right side.
class ButtonFrame : public ui::Window, public CellEditor {
 public:
  explicit ButtonFrame(UltraGrid& grid) : grid_(grid) {}
  ~ButtonFrame() override { Destroy(); }
  ui::HWND Frame() const override { return hwnd(); }

 protected:
  bool CreateFrame(const EditRequest& request);
  ui::Rect FieldPlace() const;
  ui::Rect ButtonPlace() const;
  virtual ui::HWND FieldWindow() const = 0;
  virtual void PressButton() = 0;
  virtual void DrawFace(ui::Canvas& canvas, const ui::Rect& button) = 0;
  virtual bool ButtonDown() const { return false; }
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  UltraGrid& grid_;
};

}  // namespace gridworks
