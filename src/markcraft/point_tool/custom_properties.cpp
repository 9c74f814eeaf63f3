/*
 * Shows the custom fields of the point's class as rows of a grid and stores each value when its
 * cell is closed. Show fills the cells and the grid in the same order, so a row index from the
 * grid is also an index into the cells. Editing runs through StartInPlaceOp, UpdateValue and
 * StopInPlaceOp, which share the open index and its control. The values stay in the session's
 * point and are read from there whenever the grid asks.
 */
#include "markcraft/point_tool/custom_properties.h"

#include "com/module.h"
#include "common/controls/grid_columns.h"
#include "os/resources.h"
#include "ui/messages.h"

namespace markcraft {

void CustomProperties::Connect(IUltraGrid* grid, std::function<void()> onFocus, std::function<void()> onEnd) {
  const auto text = [](int id) { return com::String(os::Text(id)); };
  grid_ = grid;
  // Show returns false as long as there is no adapter, and the page then hides the grid.
  if (!grid_ || FAILED(com::CreateObject(CLSID_PropertyGridAdapter, &list_))) return;
  common::StoreTypedCells(grid_);
  grid_->put_EatTabKey(VARIANT_TRUE);
  grid_->put_LeftColumnVisible(VARIANT_FALSE);
  list_->Advise(grid_, this);
  list_->put_LeftColumnWidth(150);
  list_->put_RightColumnWidth(240);
  list_->put_LeftColumnCaption(text(IDS_CUSTOM_ATTRIBUTE).get());
  list_->put_RightColumnCaption(text(IDS_CUSTOM_VALUE).get());
  // The Tab registered here arrives in the handler below as AccelerateKey.
  grid_->AddKeyAccelerator(ui::VK_TAB, ui::VK_TAB, 0);
  events_.Connect(grid_, [this, onFocus = std::move(onFocus), onEnd = std::move(onEnd)](
                             int32_t event, const com::Arguments& arguments, VARIANT*) {
    if (event == DISPID_IUltraGridEvents_EnterFocus) onFocus();
    if (event == DISPID_IUltraGridEvents_BeforeChangeCellFocus) common::KeepFocusOnValues(arguments);
    if (event == DISPID_IUltraGridEvents_AccelerateKey && IsAtEnd()) {
      onEnd();
      *static_cast<VARIANT_BOOL*>(arguments[2].byref) = VARIANT_TRUE;
    }
  });
}

// Not from an open cell: it is closed first, unless its text is refused.
bool CustomProperties::IsAtEnd() const {
  int32_t row = -1, column = -1;
  // With four fields only row 3 passes, so Tab moves within the grid from rows 0 to 2.
  return open_ < 0 && SUCCEEDED(grid_->GetActiveCell(&row, &column)) && row + 1 == std::ssize(cells_);
}

void CustomProperties::Disconnect() {
  // The handler captures this object and reads the grid, so it is cut off before the grid is
  // released.
  events_.Disconnect();
  if (list_) list_->Unadvise();
  list_.Reset();
  grid_.Reset();
}

bool CustomProperties::Show() {
  // The fields are read again only when the class is another one. Clear resets the class, which
  // forces this for the next point.
  if (!com::SameObject(class_, session_->point.surveyClass())) {
    class_ = session_->point.surveyClass();
    cells_ = common::CustomFields(class_);
  }
  if (!list_) return false;
  if (open_ >= 0) return true;  // a text that was refused, found again
  grid_->Clear();
  for (const common::FieldCell& cell : cells_) {
    int32_t index = 0;
    list_->AddProperty(com::String(cell.name()).get(), VARIANT_FALSE, &index);
  }
  return !cells_.empty();
}

void CustomProperties::Clear() {
  if (grid_) grid_->Clear();
  class_.Reset();  // it would keep its dataset open
  cells_.clear();
}

void CustomProperties::SetReadOnly(bool readOnly) {
  if (grid_) grid_->put_ReadOnly(readOnly ? VARIANT_TRUE : VARIANT_FALSE);
}

void CustomProperties::Commit() { common::StoreOpenCell(grid_); }

void CustomProperties::GiveUp() {
  if (open_ >= 0) common::GiveUpOpenCell(grid_);
}

common::FieldCell* CustomProperties::CellAt(int32_t index) {
  // Also covers the index -1 that stands for no open cell. Callers turn null into E_FAIL.
  const bool has = session_->point && index >= 0 && index < std::ssize(cells_);
  return has ? &cells_[index] : nullptr;
}

HRESULT CustomProperties::get_RightColumnText(int32_t Index, BSTR* Text) {
  const common::FieldCell* const cell = CellAt(Index);
  com::Variant value;
  if (!cell) return E_FAIL;
  session_->point.object()->get_Value(cell->field(), value.Out());
  return com::Guard([&] {
    return com::CopyText(cell->Text(value, &session_->units, session_->editor.As<IUOMSupport>()), Text);
  });
}

HRESULT CustomProperties::get_EditInfo(int32_t Index, IGridCellEdit** EditInfo) {
  const common::FieldCell* const cell = CellAt(Index);
  return cell ? cell->NewEditor().CopyTo(EditInfo) : E_FAIL;
}

HRESULT CustomProperties::StartInPlaceOp(int32_t Index, IDispatch* Control) {
  common::FieldCell* const cell = CellAt(Index);
  com::Variant value;
  if (!cell) return E_FAIL;
  // UpdateValue is given neither row nor control, so both are remembered here until StopInPlaceOp.
  control_ = Control;
  open_ = Index;
  session_->point.object()->get_Value(cell->field(), value.Out());
  return com::Guard(
      [&] { return cell->Load(Control, value, &session_->units, session_->editor.As<IUOMSupport>()); });
}

// A new point is stored with all that it holds once its position is complete.
HRESULT CustomProperties::UpdateValue(VARIANT_BOOL* Valid) {
  // The answer starts as false, so each early way out leaves the cell refused.
  if (!Valid) return E_POINTER;
  *Valid = VARIANT_FALSE;
  const common::FieldCell* const cell = CellAt(open_);
  if (!cell || !control_) return E_FAIL;
  return com::Guard([&] {
    com::Variant value;
    const com::Ref<ISurveyObject> object = session_->point.object();
    const HRESULT result = cell->Read(control_, &session_->units, &value);
    if (FAILED(result)) return refusal_.Show(session_->editor, *cell, cell->name());
    refusal_.Clear(session_->editor);
    const auto put = [&] { return object->put_Value(cell->field(), value); };
    // S_FALSE from Read counts as taken, but nothing is put and the state isn't evaluated. A new
    // point just takes the value into its object; a stored one goes through the session, and if
    // that fails the cell isn't accepted.
    const bool taken = result == S_FALSE ||
                       (session_->point.IsNew() ? SUCCEEDED(put())
                                                : session_->Store(nullptr, false, IDS_CHANGE_CUSTOM, put));
    if (taken) *Valid = VARIANT_TRUE;
    if (taken && result == S_OK) session_->owner->EvaluateState();
  });
}

HRESULT CustomProperties::StopInPlaceOp() {
  control_.Reset();
  // Until this is -1 again, Show leaves the rows alone and Tab doesn't lead out of the grid.
  open_ = -1;
  refusal_.Clear(session_->editor);
  return S_OK;
}

}  // namespace markcraft
