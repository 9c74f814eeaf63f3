// The edit of one cell in place: from the key or click that starts it, over the row's consent, to the value
// that the row takes or refuses. At most one runs in a grid.
//
//   Start:  EditInfo  IsAutoEditChar  BeforeModifyCell  StartInPlaceOp
//   Stop:   UpdateValue  StopInPlaceOp  AfterModifyCell  RowStateChanged
//
// In a grid that keeps refused cells, the editor stays open without the focus. The row isn't asked again
// until somebody has gone back into the text.
#pragma once

#include <string>

#include "com/ref.h"
#include "gridworks/editors/combo_editor.h"
#include "gridworks/editors/control_editor.h"
#include "gridworks/editors/dialog_editor.h"
#include "gridworks/editors/text_editor.h"
#include "ui/windows/queue.h"

namespace gridworks {

class CellEditing {
 public:
  explicit CellEditing(UltraGrid& grid) : grid_(grid) {}

  // False: the cell can't be edited, or not now.
  bool Start(int32_t row, int32_t column, TypedKey typed);
  // Whether no edit is left. A value that the row refuses is lost, unless `resumeOnError` keeps the editor
  // open; `success` (may be null) tells whether it was accepted.
  bool Stop(bool store, bool resumeOnError, bool* success = nullptr);

  bool Active() const { return editor_ != nullptr; }
  bool Refused() const { return refused_; }
  bool HoldsTyped() const;              // refused, or being typed
  void GoBack();                        // into the text, all of it marked
  void Reveal();                        // scrolls back to the cell: its user goes on typing
  void Resumed() { refused_ = false; }  // the focus is there again
  bool IsRow(int32_t row) const { return Active() && row == row_; }
  bool IsCell(int32_t row, int32_t column) const { return IsRow(row) && column == column_; }
  void RowMoved(int32_t from, int32_t to);  // a row of the table; those between make room
  // A row's call or a dialog of the editor is under way: a focus that moves now means nothing.
  bool Busy() const { return calling_ || (editor_ && editor_->ShowsDialog()); }

  bool OnNotice(int id, uint32_t code);           // of an editor's field
  bool TranslateAccelerator(const ui::Msg& msg);  // keys that a hosted control sees first
  void PlaceEditor();                             // where its cell is now

 private:
  void Hold();
  bool HasFocus() const;
  CellEditor* EditorFor(InPlaceCtlType type);
  ui::Rect Place() const;

  UltraGrid& grid_;
  CellEditor* editor_ = nullptr;
  com::Ref<IGridRow> edited_;  // the table may drop a row that is scrolled away
  int32_t row_ = -1;
  int32_t column_ = -1;
  bool calling_ = false;  // the row opens the editor or takes its value
  bool refused_ = false;
  std::u16string opened_;  // what the editor showed first
  ui::Hook clicks_;        // presses around the grid end the edit, even where they don't take the focus

  TextEditor text_{grid_};
  ComboEditor combo_{grid_};
  DialogEditor dialog_{grid_};
  ControlEditor control_{grid_};
};

}  // namespace gridworks
