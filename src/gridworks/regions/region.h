// What the four windows of a grid have in common.
#pragma once

#include "com/ref.h"
#include "com/text.h"
#include "idl/gridworks.h"
#include "ui/drawing/canvas.h"
#include "ui/windows/drag_drop.h"
#include "ui/windows/window.h"

namespace gridworks {

class UltraGrid;

class Region : public ui::Window, private ui::DropTarget {
 public:
  Region(UltraGrid& grid, CtlRegionFlags which) : grid_(grid), which_(which) {}

  bool CreateIn(ui::HWND parent);
  void Place(const ui::Rect& rect, bool shown);
  void Repaint() { ui::InvalidateRect(hwnd()); }
  bool ContainsScreen(ui::Point screen) const;

 protected:
  virtual void Draw(ui::Canvas& canvas, const ui::Rect& part) = 0;
  // Messages that a region has a use for itself; the grid outlives the call. `Region::Handle` is the rest.
  virtual ui::LRESULT Handle(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam);

  // Offers a gesture at a point of this window to the client's accelerators.
  bool Offer(ButtonCodeType button, PointerOperationType operation, ui::Point at);
  // A move, once for each button that is held.
  void OfferMove(ui::WPARAM keys, ui::Point at);
  // Presses and releases of the other buttons than the left one are for accelerators only.
  void OfferOtherButton(ui::UINT message, ui::Point at);
  bool LeftDragArea(ui::Point at) const;
  bool Captured() const { return ui::GetCapture() == hwnd(); }

  UltraGrid& grid_;
  ButtonCodeType pressed_ = bcNone;  // while the button holds the capture
  ui::Point press_;

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) final;

  void DragEnter(IDataObject* data, uint32_t keys, ui::Point at, uint32_t* effect) override;
  void DragOver(uint32_t keys, ui::Point at, uint32_t* effect) override;
  void DragLeave() override;
  void Drop(IDataObject* data, uint32_t keys, ui::Point at, uint32_t* effect) override;

  CtlRegionFlags which_;
  com::Ref<IDataObject> dragged_;
  struct {
    uint32_t keys = 0;
    uint32_t effects = 0;
    ui::Point at;
  } lastDrag_;
};

inline constexpr int32_t kCellMargin = 4;  // beside a text

// A header cell, of a column or a row.
void DrawHeaderCell(ui::Canvas& canvas, const ui::Rect& cell, AppearanceType appearance, bool pressed);

// A text of a client, released here; empty when the call failed or gave none.
template <class Call>
com::String TextOf(Call call) {
  com::String text;
  call(text.Out());
  return text;
}

}  // namespace gridworks
