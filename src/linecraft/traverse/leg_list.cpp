/*
 * Shows the legs of a traverse in a grid and stores what is typed there, row by row. The events of
 * the grid arrive in OnEvent: leaving a row stores it in a step of the session, and Return or Tab
 * behind its last value leads to the next row or appends a leg like it. Clear remembers the active
 * cell and Read goes back to it, so a reload is the one followed by the other. While a row is
 * being stored, storing_ keeps StoreRow from beginning again and tells Clear to drop the edits.
 */
#include "linecraft/traverse/leg_list.h"

#include <algorithm>

#include "com/module.h"
#include "common/constructions/survey_plane.h"
#include "common/controls/grid_columns.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_names.h"
#include "common/raised.h"
#include "common/tool_forms/result_table.h"
#include "idl/fieldstore_private.h"

namespace linecraft {

namespace {

struct ColumnText {
  int text, width;
  bool right;
};
// The grid hands the position in this table back as the column number, so the order has to be that
// of the columns in LegRow. The assertion below compares only the counts.
constexpr ColumnText kColumns[] = {
    {IDS_LEG_TYPE, 44, false},    {IDS_LEG_TARGET, 64, false},  {IDS_LEG_DIRECTION, 55, false},
    {IDS_COLUMN_VALUE, 82, true}, {IDS_LEG_SIZE1, 34, false},   {IDS_COLUMN_VALUE, 72, true},
    {IDS_LEG_SIZE2, 34, false},   {IDS_COLUMN_VALUE, 82, true}, {IDS_LEG_SIDE, 52, false}};
static_assert(std::size(kColumns) == LegRow::kColumnCount);

}  // namespace

void LegList::Attach(IUltraGrid* grid) {
  grid_ = grid;
  if (!grid_) return;
  common::StoreTypedCells(grid_);
  grid_->put_EatTabKey(VARIANT_TRUE);
  grid_->put_EatEscRet(VARIANT_TRUE);
  grid_->put_KeepFocusCell(VARIANT_TRUE);
  grid_->put_StateImage(VARIANT_TRUE);
  for (const int32_t key : {ui::VK_RETURN, ui::VK_TAB}) grid_->AddKeyAccelerator(key, key, 0);
  common::TellOfNumbers(grid_);
  for (const ColumnText& column : kColumns)
    common::AddColumn(grid_, {.text = os::Text(column.text), .width = column.width, .right = column.right});
  listener_.Connect(
      grid_, [this](int32_t event, const com::Arguments& arguments, VARIANT*) { OnEvent(event, arguments); });
}

void LegList::NameColumns() {
  com::Ref<IGridColumn> column;
  if (!grid_ || FAILED(grid_->get_Column(LegRow::kReference, column.Out()))) return;
  column->put_HeaderText(
      com::String(os::Text(session_->IsAngleRight() ? IDS_LEG_ANGLE : IDS_LEG_DIRECTION)).get());
  grid_->Refresh();
}

// ---- rows

void LegList::Read() {
  com::Ref<ICOGOTraverseMeasurementSequence> legs;
  int32_t count = 0;
  if (!grid_) return;
  if (SUCCEEDED(session_->traverse->get_MeasSequence(legs.Out())) && legs) legs->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ICOGOTraverseMeasurement> leg;
    if (SUCCEEDED(legs->get_Measurement(i, leg.Out())) && leg) Append(leg);
  }
  // The name depends on the points in the survey, so it is asked for again at each reading.
  if (!rows_.empty() && row(LastRow()).IsNew()) row(LastRow()).ProposeName();
  const int32_t id = common::GetSurveyObjectIDs(session_->tool->computation).id;
  // Another traverse has another id, and then the cursor is not put back.
  if (shown_ == id && !rows_.empty() && activeRow_ >= 0) {
    // Who was at a new leg, or at one that is gone, goes on at one: what is typed next must not change
    // another.
    if ((atNew_ || activeRow_ > LastRow()) && !row(LastRow()).IsNew() && !IsLocked() && AppendNew())
      activeColumn_ = LegRow::kAngle;
    // LastRow counts a leg appended just above. If the cursor was in row 3 and three rows came
    // back, the new leg is row 3 again; in a locked list the cursor goes to row 2.
    grid_->SetActiveCell(atNew_ ? LastRow() : std::min(activeRow_, LastRow()), activeColumn_, VARIANT_TRUE);
  }
  NameColumns();
}

// What is typed is in the leg and its measurements before its step begins. The next step would store it.
void LegList::TakeBackRefused() const {
  const com::Ref<ISurveyObject>& traverse = session_->tool->computation;
  traverse.As<ISurveyObjectInternal>()->DropEdits();
  for (const com::Ref<ISurveyObject>& measurement : session_->Measurements())
    measurement.As<ISurveyObjectInternal>()->DropEdits();
}

void LegList::Clear() {
  if (!grid_) return;
  if (storing_ && session_->tool->computation) TakeBackRefused();  // all is read again then
  // Only a filled list overwrites what is remembered, so a second Clear before the next Read does
  // not lose the cell.
  if (!rows_.empty()) {
    grid_->GetActiveCell(&activeRow_, &activeColumn_);
    atNew_ = IsRow(activeRow_) && row(activeRow_).IsNew();
    shown_ = common::GetSurveyObjectIDs(session_->tool->computation).id;
  }
  grid_->Clear();
  rows_.clear();
}

// Legs lead on from the start.
bool LegList::IsLocked() const {
  com::Ref<ISurveyPoint> start;
  return session_->tool->readOnly || !session_->traverse ||
         FAILED(session_->traverse->get_StartPoint(start.Out())) || !start;
}

void LegList::ApplyReadOnly() {
  if (grid_) grid_->put_ReadOnly(IsLocked() ? VARIANT_TRUE : VARIANT_FALSE);
}

void LegList::Append(ICOGOTraverseMeasurement* leg) {
  com::Ref<LegRow> row;
  if (FAILED(com::Create(&row, session_, leg))) return;
  rows_.push_back(row);
  grid_->InsertRow(-1, row);
}

// In memory, until something is typed. One that was left so is taken first.
bool LegList::AppendNew() {
  // The new leg is made after template_ and templateType_: GoOn takes them from the last leg,
  // Begin sets a straight one, and Read uses what they last held. False means that no row was
  // added.
  com::Ref<ICOGOTraverseMeasurementSequence> legs;
  com::Ref<ICOGOTraverseMeasurement> leg;
  const com::Ref<ISurveyObject> target = common::NextPoint(session_->tool->naming, session_->tool->survey());
  if (!target || FAILED(session_->traverse->get_MeasSequence(legs.Out())) || !legs ||
      FAILED(legs->NewMeasurement(-1, leg.Out())))
    return false;
  leg->put_ToPoint(target.As<ISurveyPoint>());
  // A point that was not stored before is noted with the tool, so that DropMade can deal with it
  // if no leg keeps it.
  if (common::GetSurveyObjectPersistState(target) == common::PersistState::kNew)
    session_->tool->made.push_back(target);
  leg->put_MeasurementType(templateType_);
  leg->put_RefDirectionType(template_.reference);
  for (std::size_t place = 0; place < template_.sizes.size(); ++place) {
    const LegKinds::Size size = template_.sizes[place];
    com::Ref<ISurveyObject> holder;
    // The second place of a straight leg is None, which has no holder.
    if (HolderOf(size) == voskSurveyCOGOMeasurementUnknown) continue;
    if (FAILED(session_->NewMeasurement(HolderOf(size), &holder))) return false;
    place == 0 ? leg->SetMeasurement1(size, holder) : leg->SetMeasurement2(size, holder);
  }
  Append(leg);
  return true;
}

void LegList::Begin() {
  if (!grid_ || !rows_.empty() || IsLocked()) return;
  template_ = {};
  templateType_ = voskSurveyCOGOTraverseMeasTypeTraverse;
  if (AppendNew()) grid_->SetActiveCell(0, LegRow::kAngle, VARIANT_TRUE);
}

// ---- typing

void LegList::OnEvent(int32_t event, const com::Arguments& arguments) {
  switch (event) {
    case DISPID_IUltraGridEvents_EnterFocus:
      events_.entered();
      break;
    case DISPID_IUltraGridEvents_KillFocus:
      events_.left();
      break;
    case DISPID_IUltraGridEvents_AccelerateKey:
      // OnDigit moves the cursor but leaves the flag in the third argument alone, so the digit is
      // still typed, now into the value cell. Return and Tab set it when GoOn has used them.
      if (arguments[0].lVal != ui::VK_RETURN && arguments[0].lVal != ui::VK_TAB) {
        OnDigit();
      } else if (GoOn(arguments[0].lVal == ui::VK_TAB)) {
        *static_cast<VARIANT_BOOL*>(arguments[2].byref) = VARIANT_TRUE;
      }
      break;
    case DISPID_IUltraGridEvents_CellFocusChanged:
      // The arguments hold the row that is left and the row that is entered. Going from cell to
      // cell within a row stores nothing.
      if (arguments[0].lVal != arguments[2].lVal) StoreRow(arguments[0].lVal);
      break;
    default:
      break;
  }
}

// Behind the last leg, Tab leaves the list only where nothing was typed: the next direction would become the
// name of the start.
bool LegList::GoOn(bool byTab) {
  int32_t at = -1, column = -1;
  grid_->GetActiveCell(&at, &column);
  // False leaves the key to the grid, which then moves on in its own way.
  if (IsLocked() || !IsRow(at) || column < row(at).LastColumn()) return false;
  if (at + 1 == std::ssize(rows_)) {
    template_ = row(at).kinds();
    row(at).leg()->get_MeasurementType(&templateType_);
    // An unfinished last leg uses up Return, so the cursor stays, and lets Tab out of the list.
    if (!row(at).IsValid()) return !byTab;
    // True here as well: a key that led to a refusal is used up and the cursor stays at the leg.
    if (!StoreRow(at) || !AppendNew()) return true;
  }
  grid_->SetActiveCell(at + 1, LegRow::kAngle, VARIANT_TRUE);
  return true;
}

// Before each value stands what it is, in letters: who goes on with a number there means the value.
void LegList::OnDigit() {
  int32_t at = -1, column = -1;
  grid_->GetActiveCell(&at, &column);
  if (!IsRow(at) || column > row(at).LastColumn()) return;
  if (column == LegRow::kReference || column == LegRow::kSize1 || column == LegRow::kSize2)
    grid_->SetActiveCell(at, column + 1, VARIANT_TRUE);
}

bool LegList::StoreRow(int32_t index) {
  // Nothing to store counts as success. A new leg in which nothing was typed thus stays in memory.
  if (storing_ || !IsRow(index) || !row(index).IsChanged()) return true;
  const common::Raised storing(&storing_);
  // This reference keeps the row alive if Clear empties rows_ during the step.
  const com::Ref<LegRow> left = rows_[index];
  if (!session_->Edit(IDS_STORE_MEASUREMENT,
                      [&](ISurveyEditorSketch* sketch) { return left->StoreIn(sketch); }))
    return false;
  // The corner of this row goes in front of the next one that is drawn. An arc that ends at that
  // next corner has a new beginning after this, so it is put again, and only after Stored.
  const int32_t next = CornerBehind(index);
  left->Stored(next);
  PutArcTo(next);
  grid_->Refresh();
  events_.stored();
  return true;
}

std::multiset<int32_t> LegList::Drawn() const {
  return common::SketchVertexIDs(common::FindEditSketch(session_->tool->editor));
}

int32_t LegList::CornerBehind(int32_t index) const {
  if (!session_->tool->createsFeatures) return 0;
  const std::multiset<int32_t> drawn = Drawn();
  for (int32_t i = index + 1; i < std::ssize(rows_); ++i) {
    // Rows without a corner in the sketch are passed over. If rows 0 to 3 have the corners 10,
    // none, 12 and 13, the one behind row 0 is 12. The answer 0 means that none follows.
    if (drawn.contains(row(i).drawn().id())) return row(i).drawn().id();
  }
  return 0;
}

// It begins where the leg before it leads now.
void LegList::PutArcTo(int32_t corner) const {
  for (const auto& row : rows_) {
    if (corner && row->drawn().id() == corner && row->drawn().IsArc()) row->UpdateFeature(0);
  }
}

bool LegList::HasTypedRow() const {
  return std::ranges::any_of(rows_, [](const auto& row) { return row->IsChanged(); });
}

bool LegList::Store() {
  // The open cell comes first, because its content reaches the row only when it closes. The loop
  // ends at the first refusal, and the rows before it stay stored.
  if (!common::StoreOpenCell(grid_)) return false;
  for (int32_t i = 0; i < std::ssize(rows_); ++i) {
    if (!StoreRow(i)) return false;
  }
  return true;
}

// ---- the menu

// The next leg starts where this one did.
void LegList::Remove(int32_t at) {
  const com::Ref<ISurveyObject>& traverse = session_->tool->computation;
  com::Ref<ICOGOTraverseMeasurementSequence> legs;
  if (FAILED(session_->traverse->get_MeasSequence(legs.Out())) || !legs) return;
  const bool isDrawn = Drawn().contains(row(at).drawn().id());
  const bool removed = session_->Edit(IDS_REMOVE_MEASUREMENT, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    // Both are read while the leg is still there. The traverse is stored without it before the
    // measurements that LetGo names are deleted.
    const std::vector<com::Ref<ISurveyObject>> before = session_->Measurements();
    const com::Ref<ISurveyObject> target = row(at).target();
    RETURN_IF_FAILED(legs->RemoveMeasurement(at));
    RETURN_IF_FAILED(sketch->StoreObject(traverse));
    for (const com::Ref<ISurveyObject>& old : session_->LetGo(before))
      RETURN_IF_FAILED(TraverseSession::Delete(sketch, old));
    if (!session_->tool->createsFeatures || isDrawn)
      session_->tool->DropMade(sketch, target);  // else it is a corner of a finished one
    return S_OK;
  });
  if (!removed) return;
  // This relies on rows_ still holding the removed leg. Its corner has to go before Clear lets go
  // of the row.
  if (session_->tool->createsFeatures) row(at).LeaveFeature();
  Clear();
  Read();
  Begin();
  // After the reading, the leg that followed has the index of the removed one. With row 2 removed,
  // the search behind row 1 begins at the new row 2.
  PutArcTo(CornerBehind(at - 1));
  events_.stored();
}

bool LegList::ShowMenu(ui::HWND owner, ui::Point screen) {
  // Removing reads all rows again, so what is typed is stored before the menu opens. If that is
  // refused, there is no menu.
  if (!grid_ || !Store()) return true;
  common::GoToRowAt(grid_, screen);
  const std::vector<int32_t> rows = common::SelectedRowsOf(grid_, static_cast<int32_t>(rows_.size()));
  ui::Menu menu = ui::Menu::Load(IDM_LEGS).Popup(0);
  // Only the first of several selected rows is removed, and not while it is new.
  menu.Enable(IDM_LEG_REMOVE, !IsLocked() && !rows.empty() && !row(rows.front()).IsNew());
  if (session_->tool->Choose(menu, owner, screen) == IDM_LEG_REMOVE) Remove(rows.front());
  return true;
}

// ---- the map

bool LegList::TakesPoint() const {
  int32_t at = -1, column = -1;
  return grid_ && !IsLocked() && SUCCEEDED(grid_->GetActiveCell(&at, &column)) && IsRow(at) &&
         column == LegRow::kTarget;
}

void LegList::TakePoint(ISurveyObject* point) {
  int32_t at = -1, column = -1;
  grid_->GetActiveCell(&at, &column);
  if (!IsRow(at)) return;
  // What is half typed is thrown away, or it could replace the picked point when the cell closes.
  common::GiveUpOpenCell(grid_);
  if (row(at).SetTarget(point)) grid_->SetActiveCell(at, LegRow::kReference, VARIANT_TRUE);
  grid_->Refresh();
}

}  // namespace linecraft
