// Dragging content from window to window with the mouse.
#pragma once

#include <vector>

#include "com/result.h"
#include "ui/windows/window.h"

// Content in one or more formats of the clipboard (ui/windows/clipboard.h).
struct IDataObject : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0000010E-0000-0000-C000-000000000046}"_guid;
  virtual HRESULT QueryGetData(ui::UINT format) = 0;  // S_OK: it has this format
  virtual HRESULT GetData(ui::UINT format, std::vector<uint8_t>* data) = 0;
};

inline constexpr HRESULT DRAGDROP_S_DROP = 0x00040100;
inline constexpr HRESULT DRAGDROP_S_CANCEL = 0x00040101;

namespace ui {

enum : uint32_t { DROPEFFECT_NONE = 0, DROPEFFECT_COPY = 1, DROPEFFECT_MOVE = 2, DROPEFFECT_LINK = 4 };

// What a window does with content over it. `keys` are MK_..., points are on the screen; `effect` comes with
// what the source allows and goes back with what would happen.
class DropTarget {
 public:
  virtual void DragEnter(IDataObject* data, uint32_t keys, Point at, uint32_t* effect) = 0;
  virtual void DragOver(uint32_t keys, Point at, uint32_t* effect) = 0;
  virtual void DragLeave() = 0;
  virtual void Drop(IDataObject* data, uint32_t keys, Point at, uint32_t* effect) = 0;

 protected:
  ~DropTarget() = default;
};
UI_EXPORT bool RegisterDragDrop(HWND window, DropTarget* target);  // false: it has one already
UI_EXPORT bool RevokeDragDrop(HWND window);

class DropSource {
 public:
  // S_OK goes on; DRAGDROP_S_DROP or DRAGDROP_S_CANCEL ends it. By itself: until the left button is released.
  virtual HRESULT QueryContinueDrag(bool escape, uint32_t keys) {
    if (escape) return DRAGDROP_S_CANCEL;
    return keys & MK_LBUTTON ? S_OK : DRAGDROP_S_DROP;
  }
  // False: the source has set the pointer itself.
  virtual bool UsesDefaultPointer(uint32_t effect) { return true; }

 protected:
  ~DropSource() = default;
};
// Until it is dropped or cancelled: DRAGDROP_S_..., and what the target did.
UI_EXPORT HRESULT DoDragDrop(IDataObject* data, DropSource* source, uint32_t allowed, uint32_t* effect);

}  // namespace ui
