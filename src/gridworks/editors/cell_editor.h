// What the in-place edit knows of an editor.
#pragma once

#include "com/ref.h"
#include "idl/gridworks.h"
#include "ui/windows/window.h"

namespace gridworks {

class UltraGrid;

// The character that started the edit, on its way to the editor.
struct TypedKey {
  ui::WPARAM character = 0;  // 0: none
  ui::LPARAM lParam = 0;
};

struct EditRequest {
  ui::HWND parent = 0;
  ui::Rect place;
  bool bordered = false;  // where no grid lines tell the cell
  int32_t row = 0;
  int32_t column = 0;
  com::Ref<IGridCellEdit> edit;  // null: a plain text
  com::Ref<IGridRowInPlaceEdit> object;
  TypedKey typed;
};

// The objects stay with the grid; each edit has a window of its own.
class CellEditor {
 public:
  virtual bool Open(const EditRequest& request) = 0;  // shows the row's value and takes the focus
  virtual void Enter() = 0;                           // takes the focus again, its text marked
  virtual bool Store() = 0;                           // whether the row took the value
  virtual void Close() = 0;
  virtual ui::HWND Frame() const = 0;
  virtual bool ShowsDialog() const { return false; }

 protected:
  ~CellEditor() = default;
};

}  // namespace gridworks
