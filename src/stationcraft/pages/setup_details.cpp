/*
 * Binds a property grid to the setup that the owner has selected. The adapter asks by row index
 * for texts, editors and contents: row 0 is the point and is handled apart, the rows below go
 * through the field cells that CellAt finds. StartInPlaceOp notes the control and row of the open
 * cell, UpdateValue passes them to TakePoint or TakeValue, and StopInPlaceOp drops them again.
 * Connect has to run before Show, which does nothing without the adapter.
 */
#include "stationcraft/pages/setup_details.h"

#include "com/module.h"
#include "common/controls/grid_columns.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "stationcraft/tool/points.h"
#include "stationcraft/tool/setup_edits.h"
#include "stationcraft/tool/station_page.h"

namespace stationcraft {

namespace {

constexpr int32_t kPointRow = 0, kHeightRow = 2;
// The order counts: below the point, row n shows field n - 1 of the setup class, so the height in
// row 2 is cells_[1] and field 1. Whoever moves a row has to keep kHeightRow and the class's field
// order in step.
constexpr int kRows[] = {IDS_SETUP_POINT, IDS_SETUP_NAME, IDS_INSTRUMENT_HEIGHT, IDS_DATE, IDS_COMMENT};

}  // namespace

HRESULT SetupDetails::FinalConstruct(StationSession* session, Owner* owner) {
  session_ = session;
  owner_ = owner;
  return S_OK;
}

void SetupDetails::Connect(IUltraGrid* grid) {
  grid_ = grid;
  if (!grid_ || FAILED(com::CreateObject(CLSID_PropertyGridAdapter, &list_))) return;
  common::StoreTypedCells(grid_);
  grid_->put_EatTabKey(VARIANT_TRUE);
  grid_->put_LeftColumnVisible(VARIANT_FALSE);
  list_->Advise(grid_, this);
  list_->put_LeftColumnWidth(140);
  list_->put_RightColumnWidth(220);
  list_->put_LeftColumnCaption(com::String(os::Text(IDS_PROPERTY)).get());
  list_->put_RightColumnCaption(com::String(os::Text(IDS_VALUE)).get());
  events_.Connect(grid_, [](int32_t event, const com::Arguments& arguments, VARIANT*) {
    if (event != DISPID_IUltraGridEvents_BeforeChangeCellFocus) return;
    int32_t* const row = static_cast<int32_t*>(arguments[3].byref);
    // Worked out before KeepFocusOnValues, which gets the same by-reference row and column. A
    // negative arguments[1] with row 0 and column 0 as the goal counts as coming into the grid
    // from outside; the row is then overwritten last, so that the height wins.
    const bool enters = arguments[1].lVal < 0 && *row == 0 && *static_cast<int32_t*>(arguments[4].byref) == 0;
    common::KeepFocusOnValues(arguments);
    if (enters) *row = kHeightRow;  // point and name have just been typed above
  });
}

void SetupDetails::Disconnect() {
  events_.Disconnect();
  if (list_) list_->Unadvise();
  list_.Reset();
  grid_.Reset();
}

void SetupDetails::Show() {
  com::Ref<ISurveyClass> setups;
  if (!list_) return;
  ClearGrid();
  // The cells are kept from one Show to the next until Clear drops them. If the class isn't found
  // they stay empty, CellAt gives null for the value rows, and the next Show tries again.
  if (cells_.empty() &&
      SUCCEEDED(common::FindPackageClass(session_->computation(), voskSurveySOCompositeMeasurement,
                                         CLSID_TacmoSetupClass, &setups))) {
    // One cell less than there are rows, as the point has none: five rows make fields 0 to 3.
    for (int32_t field = 0; field + 1 < std::ssize(kRows); ++field)
      cells_.emplace_back(setups.As<ISchema>(), field);
  }
  for (const int text : kRows) {
    int32_t index = 0;
    list_->AddProperty(com::String(os::Text(text)).get(), VARIANT_FALSE, &index);
  }
  const com::Ref<ISurveyObject> setup = owner_->SelectedSetup();
  // The note is for a setup that exists and is locked although the session may write. In a
  // read-only session, or without a setup, the grid is locked without it.
  const bool mayChange = session_->MayChange(setup), isTheirs = setup && !session_->readOnly && !mayChange;
  list_->put_Locked(mayChange ? VARIANT_FALSE : VARIANT_TRUE);
  if (isTheirs != note_.isShown())  // once: results have something to say there, too
    note_.Show(session_->editor, isTheirs ? os::Text(IDS_OTHERS_SETUP) : u"");
  // The former row becomes active again only if the same setup is shown as before; with another
  // one it is dropped. Both exchanges run in any case, so a remembered row is used once at most.
  const int32_t before = std::exchange(shown_, common::GetSurveyObjectIDs(setup).id);
  if (const int32_t row = std::exchange(row_, -1); row >= 0 && shown_ == before)
    grid_->SetActiveCell(row, 1, VARIANT_FALSE);
  grid_->Refresh();
}

void SetupDetails::ClearGrid() {
  int32_t row = -1, column = -1;
  grid_->GetActiveCell(&row, &column);
  // Without an active cell the remembered row stays. If Clear has noted row 3 and Show then clears
  // a grid that has no active cell, row_ is still 3.
  if (row >= 0) row_ = row;
  grid_->Clear();
}

void SetupDetails::Clear() {
  if (grid_) ClearGrid();
  cells_.clear();  // the next computation may be of another dataset
}

bool SetupDetails::Commit() { return common::StoreOpenCell(grid_); }

HRESULT SetupDetails::get_RightColumnText(int32_t Index, BSTR* Text) {
  return com::Guard([&] {
    const com::Ref<ISurveyObject> setup = owner_->SelectedSetup();
    const common::FieldCell* const cell = CellAt(Index);
    com::Variant value;
    // Asked before the setup, since a point can be chosen that has no setup yet: its name is shown
    // then, and the value rows stay blank.
    if (Index == kPointRow) return com::CopyText(session_->NameOf(owner_->SelectedPoint()), Text);
    if (!setup) return com::CopyText({}, Text);
    if (!cell) return E_FAIL;
    setup->get_Value(cell->field(), value.Out());
    return com::CopyText(cell->Text(value, &session_->units, session_->formats()), Text);
  });
}

// ---- editing

HRESULT SetupDetails::get_EditInfo(int32_t Index, IGridCellEdit** EditInfo) {
  if (Index != kPointRow) {
    const common::FieldCell* const cell = CellAt(Index);
    return cell ? cell->NewEditor().CopyTo(EditInfo) : E_FAIL;
  }
  return NewPointEditor().CopyTo(EditInfo);
}

HRESULT SetupDetails::StartInPlaceOp(int32_t Index, IDispatch* Control) {
  const com::Ref<ISurveyObject> setup = owner_->SelectedSetup();
  common::FieldCell* const cell = CellAt(Index);
  com::Variant value;
  if (!setup) return E_FAIL;
  control_ = Control;
  open_ = Index;
  return com::Guard([&]() -> HRESULT {
    if (Index == kPointRow) {
      const auto field = com::Query<ISurveyObjectIdent>(Control);
      if (!field) return E_UNEXPECTED;
      PreparePointField(session_, field, PointOf(setup));
      return S_OK;
    }
    if (!cell) return E_FAIL;
    setup->get_Value(cell->field(), value.Out());
    return cell->Load(Control, value, &session_->units, session_->formats());
  });
}

HRESULT SetupDetails::UpdateValue(VARIANT_BOOL* Valid) {
  if (!Valid) return E_POINTER;
  *Valid = VARIANT_TRUE;
  // TakePoint may open message boxes, and a grid that loses the focus to one can ask again. Such a
  // nested call is answered as valid at once, so that the user isn't asked twice.
  if (asking_ || !control_) return S_OK;
  return com::Guard([&] {
    const Raised asking(&asking_);
    *Valid = (open_ == kPointRow ? TakePoint() : TakeValue()) ? VARIANT_TRUE : VARIANT_FALSE;
  });
}

HRESULT SetupDetails::StopInPlaceOp() {
  session_->refusal.Clear(session_->editor);
  control_.Reset();
  open_ = -1;
  return S_OK;
}

// A letter would open the field of the height with a text that keeps the user there.
HRESULT SetupDetails::IsAutoEditChar(int32_t Char, VARIANT_BOOL* IsAutoEditChar) {
  int32_t row = -1, column = -1;
  grid_->GetActiveCell(&row, &column);
  // Applies to the height row alone: there '7' or '-' opens the cell and 'x' doesn't, while in the
  // name's row all three do.
  const bool beginsNumber = (Char >= '0' && Char <= '9') || Char == '.' || Char == ',' || Char == '-';
  return com::Answer(row != kHeightRow || beginsNumber, IsAutoEditChar);
}

bool SetupDetails::TakeValue() {
  const com::Ref<ISurveyObject> setup = owner_->SelectedSetup();
  const common::FieldCell* const cell = CellAt(open_);
  com::Variant value;
  if (!setup || !cell) return false;
  const HRESULT read = cell->Read(control_, &session_->units, &value);
  if (FAILED(read)) session_->refusal.Show(session_->editor, *cell, os::Text(kRows[open_]));
  // S_FALSE lets the user leave the cell with nothing stored. A failure has just been explained by
  // the refusal and keeps the cell open.
  if (read != S_OK) return read == S_FALSE;
  const int32_t field = cell->field();
  const bool stored = session_->Edit({IDS_MODIFY, IDS_SETUP}, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(setup->put_Value(field, value));
    return sketch->StoreObject(setup);
  });
  if (!stored) return false;
  // SetupPage lists its setups anew after this, which calls Show and refills this grid while the
  // cell is still being left.
  if (field == voskSurveyTacmoSetupName) owner_->SetupRenamed();
  session_->owner->Changed(
      kSetup, field == voskSurveyTacmoSetupName || field == voskSurveyTacmoSetupInstrumentHeight);
  return true;
}

bool SetupDetails::TakePoint() {
  const com::Ref<ISurveyObject> setup = owner_->SelectedSetup(), before = PointOf(setup);
  const auto field = control_.As<ISurveyObjectIdent>();
  const auto named = setup && field ? PointIn(session_, field, before) : std::nullopt;
  if (!named) return false;
  const com::Ref<ISurveyObject>& point = *named;
  // No point named, or the one it stands on already: nothing to move, and the cell may be left.
  if (!point || common::IsSameSurveyObject(point, before)) return true;
  if (IsShared(session_, setup)) {
    Tell(IDS_SETUP_SHARED_POINT, ui::MB_ICONWARNING);
    return false;
  }
  // Both refusals come before the question, so nobody is asked to confirm a move that is then
  // turned down.
  if (!owner_->MayMoveSetup(point)) return false;
  const bool isNew = common::GetSurveyObjectPersistState(point) == common::PersistState::kNew;
  // Saying no and a failed MoveSetup end alike: the cell isn't accepted and the setup stays on its
  // point.
  if (Tell(isNew ? IDS_MOVE_TO_NEW_POINT : IDS_MOVE_TO_POINT, ui::MB_YESNO | ui::MB_ICONINFORMATION) !=
          ui::IDYES ||
      !MoveSetup(session_, setup, point))
    return false;
  // The owner first takes over the setup's new point; the other pages hear of the change after
  // that.
  owner_->SetupMoved();
  session_->owner->Changed(kSetup, true);
  return true;
}

}  // namespace stationcraft
