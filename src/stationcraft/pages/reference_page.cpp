/*
 * Lists the points an adjustment holds fixed and lets the user change the list, the kind of fixing
 * and the adjustment method. Read turns the fixed points of the session's computation into rows,
 * shown by the grid in the same order, so a grid row number is also an index into the page's rows.
 * The grid edits a cell through Open and Take of its row, which marks itself changed and tells the
 * page. Nothing reaches the survey until Store of that row runs in a session edit: on leaving the
 * row, on a key that starts a new one, or when the whole page is stored.
 */
#include "stationcraft/pages/reference_page.h"

#include <algorithm>

#include "com/answer.h"
#include "com/module.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_classes.h"
#include "common/tool_forms/point_field.h"
#include "common/tool_forms/result_table.h"
#include "os/text.h"
#include "stationcraft/tool/menus.h"
#include "stationcraft/tool/points.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/hosted_control.h"

namespace stationcraft {

namespace {

constexpr int kFirstField = 5;  // after name, type and place
// The order carries meaning: a button's index plus one is the number stored for the method, in
// Read as well as in Method().
constexpr int kMethods[] = {IDC_FREE_NETWORK, IDC_CONSTRAINED, IDC_WEIGHTED};

struct FixedType {
  voskSurveyPointUsageType usage;
  int text;
};
// Also the order of the entries in the drop-down list. A usage that isn't here, such as Unknown on
// a new row, shows as an empty cell.
constexpr FixedType kTypes[] = {{voskSurveyPointUsageFixedHeight, IDS_FIXED_1D},
                                {voskSurveyPointUsageFixedPos, IDS_FIXED_2D},
                                {voskSurveyPointUsageFixed, IDS_FIXED_3D}};

// What the computation takes as known: the point's coordinate that it hasn't made itself.
com::Ref<ICoordinate> KnownCoordinateOf(StationSession* session, ISurveyObject* point) {
  com::Ref<IKVCoordinate> current;
  VARIANT_BOOL fixed = VARIANT_FALSE;
  // An object that isn't an IKVPoint yields null, and the row then shows no place.
  if (const auto named = com::Query<IKVPoint>(point))
    named->GetCurrentCoordinate(session->survey(), current.Out(), &fixed);
  return current.As<ICoordinate>();
}

}  // namespace

// ---- rows

HRESULT ReferenceRow::FinalConstruct(StationSession* session, Owner* owner, ISurveyObject* point,
                                     ICoordinate* coordinate, voskSurveyPointUsageType usage) {
  session_ = session;
  owner_ = owner;
  point_ = stored_ = point;
  coordinate_ = coordinate;
  usage_ = usage;
  return S_OK;
}

// Pending changes come first, so a new row stops being rsNew as soon as a point or a type is
// chosen. stored_ is null until the row has been stored once.
HRESULT ReferenceRow::get_State(GridRowState* state) {
  return com::Answer(changed_ ? rsPendingChanges : stored_ ? rsInSync : rsNew, state);
}

// Columns follow the order in which AddColumns makes them: 0 name, 1 type, 2 to 4 easting,
// northing and height, then the fields. Column 7, for example, is field 7 - 5 = 2.
std::u16string ReferenceRow::TextOfCell(int32_t column) {
  if (column == 0) return session_->NameOf(point_);
  if (column == 1) {
    for (const FixedType& type : kTypes) {
      if (type.usage == usage_) return os::Text(type.text);
    }
    return {};
  }
  const auto place = coordinate_.As<ISurveyCoordinate>();
  com::Variant value;
  // Without a coordinate, as on the new row, everything right of the type stays blank.
  if (!place) return {};
  if (column >= kFirstField) {
    const auto field = static_cast<std::size_t>(column - kFirstField);
    // The grid's columns and the field list are separate, so a column past the end of the list
    // gives empty text.
    if (field >= owner_->Fields().size()) return {};
    coordinate_->get_Value(owner_->Fields()[field].field(), value.Out());
    return owner_->Fields()[field].Text(value, &session_->units, nullptr);
  }
  com::Ref<IHostSpatialReference> reference;
  place->get_SpatialReference(reference.Out());
  // The units come from the coordinate's own spatial reference, not from the session. Easting and
  // northing share the planar unit and its kind; the height has its own.
  const reports::CoordinateUnits units = reports::UnitsOf(reference);
  if (column == 2) place->get_Easting(value.Out());
  if (column == 3) place->get_Northing(value.Out());
  if (column == 4) place->get_Height(value.Out());
  const bool isHeight = column == 4;
  return SUCCEEDED(session_->units.FormatInUIUnit(isHeight ? units.height : units.planar,
                                                  isHeight ? int32_t{voskSurveyUOMHeight} : units.kind,
                                                  &value, -1))
             ? TextFrom(value)
             : std::u16string();
}

HRESULT ReferenceRow::get_Text(int32_t column, BSTR* text) {
  return com::Guard([&] { return com::CopyText(TextOfCell(column), text); });
}

HRESULT ReferenceRow::Open(int32_t column, IDispatch* control) {
  if (owner_->IsReadOnly()) return E_FAIL;
  if (column == 0) {
    const auto field = com::Query<ISurveyObjectIdent>(control);
    if (!field) return E_UNEXPECTED;
    PreparePointField(session_, field, point_);
    return S_OK;
  }
  // Only the name and the type can be edited. Coordinates and fields get here too and are refused.
  const auto list = com::Query<IBuiltInComboBox>(control);
  if (column != 1 || !list) return E_FAIL;
  // A row without a type opens with Fixed preselected, but usage_ stays Unknown until Take.
  // Accepting the preselected entry therefore still counts as a change.
  return list->put_Value(com::Variant(int32_t{usage_ ? usage_ : voskSurveyPointUsageFixed}));
}

bool ReferenceRow::Take(int32_t column, IDispatch* control) {
  if (column == 0) {
    const auto field = com::Query<ISurveyObjectIdent>(control);
    com::String name;
    if (!field) return false;
    // Looks the typed name up among existing points; SetPoint then decides whether the point may
    // be used here.
    if (const auto named = common::ExistingPointIn(field, PointClassOf(session_))) return SetPoint(named);
    field->get_FieldText(1, name.Out());
    // An emptied name is accepted but changes nothing: the row keeps the point it had.
    if (os::Trim(name.view()).empty()) return true;
    Tell(IDS_POINT_NOT_FOUND, ui::MB_ICONINFORMATION);
    return false;
  }
  com::Variant value;
  const auto list = com::Query<IBuiltInComboBox>(control);
  // AddColumns gives the entries int32 values, so a value that isn't VT_I4 didn't come from the
  // list.
  if (!list || FAILED(list->get_Value(value.Out())) || value.vt != VT_I4) return false;
  if (value.lVal == usage_) return true;
  usage_ = static_cast<voskSurveyPointUsageType>(value.lVal);
  Touch();
  return true;
}

// Every check comes before the first assignment, so a refused point leaves the row as it was. Cell
// editing and TakePoint both come through here.
bool ReferenceRow::SetPoint(ISurveyObject* point) {
  // The row and the point are held to the end, even if the page lets go of its rows meanwhile.
  const com::Ref<ReferenceRow> keep(this);
  const com::Ref<ISurveyObject> chosen(point);
  VARIANT_BOOL active = VARIANT_FALSE;
  if (common::IsSameSurveyObject(chosen, point_)) {
    EnsureKnownCoordinate(session_, chosen);  // a colleague may have put it here
    return true;
  }
  // Just the success of the call counts here; the value of active isn't looked at.
  if (FAILED(session_->parts->get_PointActive(chosen, &active))) {
    Tell(IDS_POINT_NOT_IN_COMPUTATION, ui::MB_ICONINFORMATION);
    return false;
  }
  // This row is left out of the search, or it could stand in its own way. Two rows for one point
  // would write its usage twice.
  if (owner_->IsListed(chosen, this)) {
    Tell(IDS_POINT_IS_REFERENCE, ui::MB_ICONINFORMATION);
    return false;
  }
  if (!EnsureKnownCoordinate(session_, chosen)) return false;
  point_ = chosen;
  coordinate_ = KnownCoordinateOf(session_, chosen);
  // A new row has no type yet and couldn't be stored sensibly as Unknown. A type chosen before the
  // point is kept.
  if (usage_ == voskSurveyPointUsageUnknown) usage_ = voskSurveyPointUsageFixed;
  Touch();
  return true;
}

void ReferenceRow::Touch() {
  changed_ = true;
  owner_->RowChanged();
}

// The point that was there before becomes a new one.
bool ReferenceRow::Store() {
  // Nothing typed, or a type without a point, counts as success, so an empty last row doesn't stop
  // the page from being stored.
  if (!changed_ || !point_) return true;
  const com::Ref<ReferenceRow> keep(this);
  const bool stored =
      session_->Edit({IDS_MODIFY, IDS_REFERENCE_POINT}, [&](ISurveyEditorSketch* sketch) -> HRESULT {
        // If the row went from A to B, A is released first and B gets the usage, both in the same
        // edit. If just the type changed, the point isn't released in between.
        if (stored_ && !common::IsSameSurveyObject(stored_, point_))
          RETURN_IF_FAILED(session_->parts->put_PointUsage(stored_, voskSurveyPointUsageNew));
        RETURN_IF_FAILED(session_->parts->put_PointUsage(point_, usage_));
        return session_->StoreComputation(sketch);
      });
  // On failure changed_ and stored_ stay as they are, so the row still counts as typed and a later
  // attempt knows which point to release.
  if (!stored) return false;
  stored_ = point_;
  coordinate_ = KnownCoordinateOf(session_, point_);  // the computation's own one has gone
  changed_ = false;
  return true;
}

// ---- the page

ReferencePage::ReferencePage(StationSession* session)
    : StationPage(session, IDD_REFERENCES, {{IDC_REFERENCES, IDC_REFERENCES}},
                  kEverything | kSights | kSetup | kUnits) {}

ReferencePage::~ReferencePage() {
  // The handler captures this, so it's cut off before the window and its grid go.
  gridEvents_.Disconnect();
  Destroy();
}

bool ReferencePage::OnInitDialog() {
  grid_ = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_REFERENCES);
  // Without the grid the dialog still opens; Read and Store then do nothing.
  if (!grid_) return ToolForm::OnInitDialog();
  common::StoreTypedCells(grid_);
  grid_->put_EatTabKey(VARIANT_TRUE);
  grid_->put_EatEscRet(VARIANT_TRUE);
  grid_->put_SelectionMode(smMultiRow);
  grid_->put_KeepFocusCell(VARIANT_TRUE);
  // The key code serves as the id too, so OnGridEvent can compare the event's argument with
  // VK_DOWN directly.
  for (const int32_t key : {ui::VK_RETURN, ui::VK_DOWN, ui::VK_ESCAPE}) grid_->AddKeyAccelerator(key, key, 0);
  gridEvents_.Connect(grid_, [this](int32_t event, const com::Arguments& arguments, VARIANT*) {
    OnGridEvent(event, arguments);
  });
  return ToolForm::OnInitDialog();
}

ui::LRESULT ReferencePage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = StationPage::OnMessage(message, wParam, lParam);
  if (message == ui::WM_SIZE) FillRest(hwnd(), IDC_REFERENCES);
  return result;
}

// Written as int16, the one type that Read and Store accept for the method.
void ReferencePage::InitNew(ISurveyObject* computation) {
  computation->put_Value(voskSurveyAdjustmentComputMethod,
                         com::Variant(int16_t{voskSurveyAdjCompFreeNetwork}));
}

void ReferencePage::AddColumns() {
  com::Ref<IGridCellEditComboBox> types;
  // Read anew with each Read, together with the columns, so that the list and columns 5 and up
  // stay in step.
  fields_ = common::AllFields(
      common::FindCoordinateClass(common::DatasetOf(session_->computation())).As<ISchema>());
  if (SUCCEEDED(com::CreateObject(CLSID_GridCellEditComboBox, &types))) {
    types->put_DomainFixed(VARIANT_TRUE);
    types->put_ListHeight(3);
    for (const FixedType& type : kTypes)
      types->Add(com::Variant(int32_t{type.usage}), com::String(os::Text(type.text)).get());
  }
  // The order below must match the column numbers in TextOfCell, Open and Take; a column put in
  // before the fields also moves kFirstField.
  grid_->RemoveAllColumns();
  common::AddColumn(grid_, {.text = os::Text(IDS_POINT_NAME), .width = 90, .edit = NewPointEditor()});
  common::AddColumn(grid_, {.text = os::Text(IDS_FIXED_TYPE), .width = 70, .edit = types});
  for (const int text : {IDS_EASTING, IDS_NORTHING, IDS_ELEVATION})
    common::AddColumn(grid_, {.text = os::Text(text), .width = 105, .right = true});
  for (const common::FieldCell& field : fields_)
    common::AddColumn(grid_, {.text = field.name(), .width = 80, .right = field.IsNumber()});
}

void ReferencePage::Read() {
  com::Ref<IEnumPointData> points;
  com::Ref<ISurveyPoint> point;
  com::Ref<ICoordinate> coordinate;
  com::Variant method;
  voskSurveyPointUsageType usage{};
  if (!grid_) return;
  session_->computation()->get_Value(voskSurveyAdjustmentComputMethod, method.Out());
  // Stored 2 and 3 select buttons 1 and 2. A 1, a missing value, another type or a number out of
  // range all select button 0, the free network.
  const int chosen = method.vt == VT_I2 && method.iVal > 1 && method.iVal <= 3 ? method.iVal - 1 : 0;
  for (int i = 0; i < 3; ++i) ui::Check(Item(kMethods[i]), i == chosen);
  AddColumns();
  if (SUCCEEDED(session_->parts->get_AllFixedPoints(points.Out()))) {
    // Rows are only appended here, so Clear must have emptied the list before, or the points would
    // show twice.
    while (points->NextPointData(point.Out(), coordinate.Out(), &usage, nullptr) == S_OK && point)
      AppendRow(point, coordinate, usage);
  }
  // With no fixed points there is still one empty row to type in.
  if (rows_.empty()) AppendRow(nullptr, nullptr, voskSurveyPointUsageUnknown);
  // The cell kept by Clear means something only in the computation it was kept for; in another one
  // the grid starts afresh.
  if (computation_ == session_->id()) {
    place_.Restore(grid_, std::ssize(rows_));
    if (!session_->readOnly && place_.NeedsNewRow(std::ssize(rows_)) && rows_.back()->point()) AddNewRow();
  }
  computation_ = session_->id();
  grid_->Refresh();
}

void ReferencePage::Clear() {
  // Must run while grid and rows are still filled. The second argument is the index of the empty
  // last row, or -1 if the last row has a point: with three rows, the last one empty, it is 2.
  if (!rows_.empty()) place_.Keep(grid_, rows_.back()->point() ? -1 : std::ssize(rows_) - 1, HasTypedRow());
  if (grid_) grid_->Clear();
  rows_.clear();
}

void ReferencePage::ApplyReadOnly() {
  if (grid_) grid_->put_ReadOnly(session_->readOnly ? VARIANT_TRUE : VARIANT_FALSE);
  for (const int id : kMethods) ui::EnableWindow(Item(id), !session_->readOnly);
}

void ReferencePage::AppendRow(ISurveyObject* point, ICoordinate* coordinate, voskSurveyPointUsageType usage) {
  com::Ref<ReferenceRow> row;
  // The cast is needed here because Owner is a private base, which code outside the class can't
  // convert to.
  if (FAILED(com::Create(&row, session_, static_cast<ReferenceRow::Owner*>(this), point, coordinate, usage)))
    return;
  rows_.push_back(row);
  grid_->InsertRow(-1, row);
}

void ReferencePage::AddNewRow() {
  AppendRow(nullptr, nullptr, voskSurveyPointUsageUnknown);
  grid_->SetActiveCell(static_cast<int32_t>(rows_.size()) - 1, 0, VARIANT_TRUE);
}

bool ReferencePage::IsListed(ISurveyObject* point, const ReferenceRow* besides) const {
  return std::ranges::any_of(rows_, [&](const auto& row) {
    return row.get() != besides && common::IsSameSurveyObject(row->point(), point);
  });
}

void ReferencePage::RowChanged() {
  Typed(kReferencePoints);
  grid_->Refresh();
}

bool ReferencePage::HasTypedRow() const {
  return std::ranges::any_of(rows_, [](const auto& row) { return row->IsChanged(); });
}

void ReferencePage::OnGridEvent(int32_t event, const com::Arguments& arguments) {
  // Escape has the first say and takes typed rows back; an event used for that goes no further.
  if (escape_.Takes(event, arguments, [this] {
        if (HasTypedRow()) TakeBack();
      }))
    return;
  if (event == DISPID_IUltraGridEvents_EnterFocus) SetContext(0);
  // Moving within a row stores nothing; leaving it for another does. busy_ is raised by StoreRow,
  // so focus events set off by storing don't start it again.
  if (event == DISPID_IUltraGridEvents_CellFocusChanged && !busy_ && arguments[0].lVal != arguments[2].lVal)
    StoreRow(arguments[0].lVal);
  if (event != DISPID_IUltraGridEvents_AccelerateKey || session_->readOnly) return;
  int32_t row = -1, column = -1;
  grid_->GetActiveCell(&row, &column);
  // Only the last row can lead to a new one, and only once it has a point, so there is never a
  // second empty row below the first. With three rows the active one must be 2.
  if (row + 1 != std::ssize(rows_) || row < 0 || !rows_.back()->point()) return;
  if (column < 1 && arguments[0].lVal != ui::VK_DOWN) return;  // Return goes on to the next column
  *static_cast<VARIANT_BOOL*>(arguments[2].byref) = VARIANT_TRUE;
  // The key is already answered at this point. If the row can't be stored, no empty row is added
  // below it.
  if (!StoreRow(row)) return;
  AddNewRow();
}

bool ReferencePage::StoreRow(int32_t row) {
  // Focus may come from no row at all, for instance -1; then there is nothing to store, which
  // counts as success.
  if (row < 0 || row >= std::ssize(rows_)) return true;
  const Raised busy(&busy_);
  // Holds the row by itself, as storing may change rows_ while Store is still running.
  const com::Ref<ReferenceRow> left = rows_[row];
  const bool stored = left->Store();
  grid_->Refresh();
  return stored;
}

int ReferencePage::Method() const {
  for (int i = 0; i < 3; ++i) {
    if (ui::IsChecked(Item(kMethods[i]))) return i + 1;
  }
  return 1;
}

bool ReferencePage::Store() {
  com::Variant stored;
  if (!grid_) return true;
  // Text in an open cell reaches its row only through Take, so the cell must be closed before the
  // rows are stored.
  if (!common::StoreOpenCell(grid_)) return false;
  for (int32_t row = 0; row < std::ssize(rows_); ++row) {
    // Each changed row is an edit of its own. Rows before a failing one stay stored, and the
    // method isn't written.
    if (!StoreRow(row)) return false;
  }
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto method = static_cast<int16_t>(Method());
  computation->get_Value(voskSurveyAdjustmentComputMethod, stored.Out());
  // A missing method counts as 1, as in Read, so a page that was merely looked at makes no edit.
  if (stored.vt == VT_I2 ? stored.iVal == method : method == 1) return true;
  return session_->Edit(IDS_MODIFY_COMPUTATION, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(computation->put_Value(voskSurveyAdjustmentComputMethod, com::Variant(method)));
    return sketch->StoreObject(computation);
  });
}

void ReferencePage::OnCommand(int id, int code) {
  if (std::ranges::find(kMethods, id) == std::end(kMethods)) return StationPage::OnCommand(id, code);
  if (code != ui::BN_CLICKED) return;
  // Unlike typed cells, a click on a method is committed at once.
  Typed(kSettings);
  Commit();
}

// A point picked elsewhere is wanted only while the active cell is in the name column.
bool ReferencePage::TakesPoint() const {
  int32_t row = -1, column = -1;
  return !session_->readOnly && grid_ && SUCCEEDED(grid_->GetActiveCell(&row, &column)) && row >= 0 &&
         column == 0;
}

void ReferencePage::TakePoint(ISurveyObject* point) {
  int32_t index = -1, column = -1;
  grid_->GetActiveCell(&index, &column);
  if (index < 0 || index >= std::ssize(rows_)) return;
  const com::Ref<ReferenceRow> row = rows_[index];
  // The open cell is given up before the point is set, so that a half-typed name isn't taken
  // afterwards in its place.
  common::GiveUpOpenCell(grid_);
  if (row->SetPoint(point)) grid_->SetActiveCell(index, 1, VARIANT_TRUE);
  FocusContext();
}

bool ReferencePage::ShowMenu(ui::Point screen) {
  GoToRowAt(grid_, screen);
  // Typed input is committed before the selection is read, because committing may change the rows.
  // If it fails, no menu appears.
  if (!grid_ || !Commit()) return true;
  std::vector<int32_t> rows = SelectedRowsOf(grid_, static_cast<int32_t>(rows_.size()));
  std::vector<com::Ref<ISurveyObject>> points;
  // The empty row has no point to open or release, so it is dropped from the selection.
  std::erase_if(rows, [&](int32_t row) { return !rows_[row]->point(); });
  for (const int32_t row : rows) points.push_back(rows_[row]->point());
  const int chosen =
      ChooseFrom(session_, IDM_REFERENCES, hwnd(), screen,
                 {{.id = IDM_REMOVE_REFERENCE, .enabled = !points.empty() && !session_->readOnly},
                  {.id = IDM_GO_TO_REFERENCES, .enabled = !points.empty()}});
  if (chosen == IDM_GO_TO_REFERENCES) OpenPoints(session_, points, IDS_TARGET_POINTS_FROM);
  if (chosen == IDM_REMOVE_REFERENCE) Remove(rows);
  return true;
}

void ReferencePage::Remove(const std::vector<int32_t>& rows) {
  // The points themselves are collected first, so the edit doesn't depend on row numbers that may
  // shift.
  std::vector<com::Ref<ISurveyObject>> points;
  for (const int32_t row : rows) points.push_back(rows_[row]->point());
  if (!session_->Edit({IDS_REMOVE, IDS_REFERENCE_POINT}, [&](ISurveyEditorSketch* sketch) -> HRESULT {
        // Removing a reference sets its usage to New, as Store does with a replaced point; no
        // point is deleted.
        for (const auto& point : points)
          RETURN_IF_FAILED(session_->parts->put_PointUsage(point, voskSurveyPointUsageNew));
        return session_->StoreComputation(sketch);
      }))
    return;
  Typed(kReferencePoints);
  ReadAgain();
}

}  // namespace stationcraft
