/*
 * Lists the sights of one setup of a computation in a grid, where they can be typed, switched off,
 * removed or deleted, with the results below and, for a traverse, the choice of its method. Read
 * finds the columns and setups and calls ShowSetup, which makes one setup active and fills the
 * grid through ReadRows. Typed values stay in their row until StoreRow writes them, when the row
 * is left or the page commits. rows_ and the grid's rows must keep the same order, because grid
 * events carry only row numbers. Clear remembers the cursor so that the next Read can restore it.
 */
#include "stationcraft/pages/measurement_page.h"

#include <algorithm>
#include <utility>

#include "com/module.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "common/tool_forms/result_table.h"
#include "stationcraft/tool/menus.h"
#include "stationcraft/tool/points.h"
#include "stationcraft/tool/setup_edits.h"
#include "ui/controls/controls.h"
#include "ui/controls/image_list.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/drawing/resource_picture.h"

namespace stationcraft {

MeasurementPage::MeasurementPage(StationSession* session, common::TabbedTool* results)
    : StationPage(
          session, IDD_MEASUREMENTS,
          {{IDC_SIGHTS_LABEL, IDC_SIGHTS}, {IDC_SETUPS_LABEL, IDC_SETUPS}, {IDC_METHOD_LABEL, IDC_METHOD}},
          kEverything | kSetup | kSetupOrder | kSwitched | kUnits),
      results_(results) {
  // The rows keep using this table, which each of them gets at creation, so changes to it reach
  // all of them.
  table_.session = session;
  table_.rows = &rows_;
  table_.showsUse = session->kind->mode != Mode::kAdjustment;
  table_.changed = [this] {
    Typed(kSights);
    if (grid_) grid_->Refresh();
  };
}

MeasurementPage::~MeasurementPage() {
  // The event handler uses this page, so it is disconnected before the window goes. The pictures
  // go last, because the grid's columns show them.
  gridEvents_.Disconnect();
  Destroy();
  if (pictures_) ui::DestroyImageList(pictures_);
}

bool MeasurementPage::OnInitDialog() {
  grid_ = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_SIGHTS);
  // Without the grid the page still opens; other methods therefore test grid_ before they use it.
  if (!grid_) return ToolForm::OnInitDialog();
  const ui::HBITMAP strip = ui::LoadBitmap(IDB_USES);
  // The strip is cut into pictures 16 pixels wide. The bitmap is needed only for that, while the
  // list stays until the destructor.
  pictures_ = ui::CreateImageList(strip, 16);
  ui::DeleteObject(strip);
  common::StoreTypedCells(grid_);
  grid_->put_EatTabKey(VARIANT_TRUE);
  grid_->put_EatEscRet(VARIANT_TRUE);
  grid_->put_SelectionMode(smMultiRow);
  grid_->put_KeepFocusCell(VARIANT_TRUE);
  grid_->put_StateImage(VARIANT_TRUE);
  // These keys then arrive as AccelerateKey events, which OnGridEvent hands to OnKey.
  for (const int32_t key : kRowKeys) grid_->AddKeyAccelerator(key, key, 0);
  common::TellOfNumbers(grid_);
  gridEvents_.Connect(grid_, [this](int32_t event, const com::Arguments& arguments, VARIANT*) {
    OnGridEvent(event, arguments);
  });
  const bool many = session_->kind->HasManySetups();
  for (const int id : {IDC_SETUPS_LABEL, IDC_SETUPS})
    ui::ShowWindow(Item(id), many ? ui::SW_SHOWNA : ui::SW_HIDE);
  const bool choosesMethod = session_->kind->mode == Mode::kTraverse;
  // The method list belongs to a traverse only, but its label also heads the results. LayOut reads
  // the visibility set here to decide how much room each row gets.
  ui::ShowWindow(Item(IDC_METHOD), choosesMethod ? ui::SW_SHOWNA : ui::SW_HIDE);
  ui::ShowWindow(Item(IDC_METHOD_LABEL), results_ ? ui::SW_SHOWNA : ui::SW_HIDE);
  if (choosesMethod) ui::SetDlgItemText(hwnd(), IDC_METHOD_LABEL, os::Text(IDS_RESULTS_AND_METHOD));
  return ToolForm::OnInitDialog();
}

ui::HWND MeasurementPage::OpenIn(ui::HWND parent) {
  // The results are opened inside this page the first time only; later calls just return the
  // window.
  if (!hwnd() && StationPage::OpenIn(parent)) {
    if (results_) ui::ShowWindow(results_->OpenIn(hwnd()), ui::SW_SHOWNA);
    LayOut();
  }
  return hwnd();
}

// The setup, its sights, the method, the results.
void MeasurementPage::LayOut() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  const int margin = 4;
  int top = margin;
  // The style bit tells whether the control itself is shown, even while the page around it is
  // still hidden.
  const auto shows = [&](int id) { return (ui::GetStyle(Item(id)) & ui::WS_VISIBLE) != 0; };
  // A row with a list takes 25 pixels, a label alone 17, and a row with neither takes none.
  const auto heightOf = [&](int label, int field) { return shows(field) ? 25 : shows(label) ? 17 : 0; };
  const auto place = [&](int label, int field) {
    const int height = heightOf(label, field);
    if (height == 0) return;
    ui::MoveWindow(Item(label), {margin, top, 130, top + height - margin});
    // The 160 pixels are the height of the list when it is dropped down; the closed field is
    // lower.
    ui::MoveWindow(Item(field), {134, top, 334, top + 160});
    top += height;
  };
  place(IDC_SETUPS_LABEL, IDC_SETUPS);
  const int rest = client.bottom - top - margin;
  const int below = results_ ? heightOf(IDC_METHOD_LABEL, IDC_METHOD) + results_->LeastSize().cy : 0;
  // The grid gets half of the rest, or less if the results need more, but at least 80 pixels. Of
  // 392 pixels it gets 196 when 175 are needed below, and 117 when 275 are needed.
  const int bottom = top + (results_ ? std::max(std::min(rest / 2, rest - below), 80) : rest);
  ui::MoveWindow(Item(IDC_SIGHTS), {margin, top, client.right - margin, bottom});
  top = bottom + margin;
  place(IDC_METHOD_LABEL, IDC_METHOD);
  if (results_) ui::MoveWindow(results_->hwnd(), {0, top, client.right, std::max(client.bottom, top)});
}

ui::LRESULT MeasurementPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = StationPage::OnMessage(message, wParam, lParam);
  if (message == ui::WM_SIZE) LayOut();
  if (message == ui::EM_KEEPSTYPED && HasAddedRow()) return 1;
  // Undo first goes to the base class. If that did nothing, a row added from the menu and still
  // empty is taken back. It is removed before the cursor is restored, because the row count passed
  // on must no longer include it.
  if (message == ui::EM_UNDO && !result && HasAddedRow()) {
    RemoveNewRow();
    added_->from.Restore(grid_, std::ssize(rows_));
    added_.reset();
    return 1;
  }
  return result;
}

void MeasurementPage::Enter() {
  StationPage::Enter();
  // The methods depend on the setups and on how the last point is used, so they are listed anew on
  // each entry.
  if (session_->parts) ListMethods();
  if (results_) results_->Enter();
}
// If the commit fails, the results are not asked to leave and the page stays.
bool MeasurementPage::Leave() { return Commit() && (!results_ || results_->Leave()); }
bool MeasurementPage::PressAccessKey(char16_t key) {
  return StationPage::PressAccessKey(key) || (results_ && results_->PressAccessKey(key));
}

// ---- what the computation has

void MeasurementPage::Read() {
  ui::Choices list(Item(IDC_SETUPS));
  com::Ref<ISurveyClass> sights;
  int index = 0;
  if (!grid_) return;
  table_.cells.clear();
  if (SUCCEEDED(common::FindPackageClass(session_->computation(), voskSurveySOSimpleMeasurement,
                                         CLSID_TacmoMeasurementClass, &sights)))
    table_.cells = common::AllFields(sights.As<ISchema>());
  // shown_ is still -1 here, so a Clear before the later read does not overwrite the remembered
  // place.
  if (table_.cells.empty()) return ReadLater();  // nobody knows the columns
  setups_ = SetupsOf(session_->parts);
  for (int i = 0; i < std::ssize(setups_); ++i) {
    const auto& setup = setups_[i];
    list.Add(TextIn(setup, voskSurveyTacmoSetupName), i);
    // The setup shown last is chosen again if it still belongs to the same computation; otherwise
    // the first one is.
    if (place_.computation == session_->id() && common::GetSurveyObjectIDs(setup).id == place_.setup)
      index = i;
  }
  shown_ = session_->id();
  AddColumns();
  list.SelectData(index);
  ShowSetup(index);
  // Compared only after ShowSetup, which sets the active setup. If the remembered setup is gone,
  // the cursor is not restored.
  const bool same = place_.computation == shown_ && place_.setup == session_->activeSetup;
  if (!same) return;
  place_.inGrid.Restore(grid_, std::ssize(rows_));
  if (table_.readOnly || !place_.inGrid.NeedsNewRow(std::ssize(rows_))) return;
  AddNewRow();
  // A cursor in the new row can be restored only once that row exists, hence the second attempt.
  // If something had been typed, it stays in the first cell of the new row.
  if (place_.inGrid.wasNew() && !place_.typed) place_.inGrid.Restore(grid_, std::ssize(rows_));
}

void MeasurementPage::Detach() {
  added_.reset();
  StationPage::Detach();
}

void MeasurementPage::Clear() {
  // The place is taken before the grid is emptied. Once shown_ is -1, another Clear leaves it
  // alone.
  if (grid_ && shown_ >= 0) {
    place_ = {.computation = shown_, .setup = session_->activeSetup, .typed = HasTypedRow()};
    place_.inGrid.Keep(grid_, HasNewRow() ? std::ssize(rows_) - 1 : -1, HasTypedRow());
  }
  shown_ = -1;
  if (grid_) grid_->Clear();
  rows_.clear();
  setups_.clear();
  table_.setup.Reset();
  table_.station.Reset();
  table_.given.clear();
  ui::Choices(Item(IDC_SETUPS)).Clear();
  ui::Choices(Item(IDC_METHOD)).Clear();
}

void MeasurementPage::AddColumns() {
  // The order of columns is relied on elsewhere: the point is column 0 and the use, if shown,
  // column 1. The fields follow, starting at 2 with the use column and at 1 without it.
  grid_->RemoveAllColumns();
  common::AddColumn(grid_, {.text = os::Text(IDS_POINT_NAME), .width = 90, .edit = NewPointEditor()});
  if (table_.showsUse)
    common::AddColumn(grid_, {.text = os::Text(IDS_ORIENTATION), .width = 60, .pictures = pictures_});
  for (const common::FieldCell& cell : table_.cells)
    common::AddColumn(grid_,
                      {.text = cell.name(), .width = 80, .right = cell.IsNumber(), .edit = cell.NewEditor()});
}

void MeasurementPage::ShowSetup(int index) {
  // An index behind the last setup, as with an empty list, shows no setup.
  table_.setup = index < std::ssize(setups_) ? setups_[index] : nullptr;
  table_.station = PointOf(table_.setup);
  table_.given.clear();
  if (session_->kind->mode == Mode::kTraverse) {
    // For a traverse these are the points of the first setup and of both neighbours: for index 2
    // of five setups, those of 0, 1 and 3. Index 1 gives the first point twice.
    for (const int other : {0, index - 1, index + 1}) {
      if (other >= 0 && other < std::ssize(setups_)) table_.given.push_back(PointOf(setups_[other]));
    }
  }
  const int32_t id = common::GetSurveyObjectIDs(table_.setup).id;
  // An added row can be undone only in the setup it was added to, so changing to another one
  // forgets it.
  if (std::exchange(session_->activeSetup, id) != id) added_.reset();
  ReadRows();
  session_->owner->Changed(kActiveSetup, false);
}

void MeasurementPage::ReadRows() {
  grid_->Clear();
  rows_.clear();
  for (const auto& [sight, target, active] : UsedSights(session_->parts, table_.setup))
    AppendRow(sight, target, active);
  // Comes after the rows are read, because it adds a new row when there are none.
  ApplyReadOnly();
  grid_->Refresh();
}

// Behind the last row nothing is in hand: keys pressed once more must not mean another sight.
void MeasurementPage::ReadRowsInPlace() {
  // The position is read first, since ReadRows empties the grid. If a new row appeared because no
  // sight is left, its own cell stays active. Otherwise the top row is limited to the last one:
  // with seven rows left, a top of 8 becomes 6.
  int32_t top = 0, left = 0, row = -1, column = -1;
  grid_->GetTopLeftCell(&top, &left);
  grid_->GetActiveCell(&row, &column);
  ReadRows();
  if (HasNewRow()) return;
  grid_->SetTopLeftCell(std::min(top, static_cast<int32_t>(rows_.size()) - 1), left);
  grid_->SetActiveCell(row, column, VARIANT_FALSE);
}

void MeasurementPage::AppendRow(ISurveyObject* sight, ISurveyObject* target, bool active) {
  com::Ref<SightRow> row;
  // A row that cannot be created goes into neither rows_ nor the grid, so their numbers stay
  // equal.
  if (FAILED(com::Create(&row, &table_, sight, target, active))) return;
  rows_.push_back(row);
  grid_->InsertRow(-1, row);
  if (!active) grid_->put_ReadOnlyRow(static_cast<int32_t>(rows_.size()) - 1, VARIANT_TRUE);
}

void MeasurementPage::ApplyReadOnly() {
  // Two different locks: table_.readOnly protects the data of the setup, while the grid is locked
  // only if the whole session is or no setup is shown.
  table_.readOnly = !session_->MayChange(table_.setup);
  if (!grid_) return;
  // Targets of a colleague's setup can be marked: its rows refuse the rest.
  grid_->put_ReadOnly(session_->readOnly || !table_.setup ? VARIANT_TRUE : VARIANT_FALSE);
  // An untouched new row disappears when the setup may not be changed; one with typed values is
  // kept. A setup that may be changed and has no sights gets a new row to type into.
  if (table_.readOnly && HasNewRow() && !rows_.back()->IsChanged()) RemoveNewRow();
  if (!table_.readOnly && rows_.empty()) AddNewRow();
  // An empty list is filled soon: disabling it would take the focus from who is there.
  if (const int methods = ui::Choices(Item(IDC_METHOD)).Count(); methods > 0)
    ui::EnableWindow(Item(IDC_METHOD), !session_->readOnly && methods > 1);
}

// The next sight goes to the next point, at the same rod height.
void MeasurementPage::AddNewRow() {
  // The point and the rod height are taken before the row is appended, as the last row is then the
  // new one.
  const com::Ref<ISurveyObject> next = NextPoint(session_);
  const com::Variant rod =
      rows_.empty() ? com::Variant() : rows_.back()->Value(voskSurveyTacmoMeasurementRodHeight);
  if (HasNewRow() || !table_.setup) return;
  AppendRow(nullptr, next, true);
  SightRow& row = *rows_.back();
  row.SetDefault(voskSurveyTacmoMeasurementHzAngleType, com::Variant(int16_t{voskSurveyHzAngleClockwise}));
  row.SetDefault(voskSurveyTacmoMeasurementVAngleType, com::Variant(int16_t{voskSurveyVAngleZenith}));
  row.SetDefault(voskSurveyTacmoMeasurementCompensatorOn, com::Variant(int16_t{0}));
  row.SetDefault(voskSurveyTacmoMeasurementAngleCorrectionOn, com::Variant(int16_t{0}));
  // The rod height is carried over only if the last row holds a number; otherwise the new row has
  // none.
  if (rod.vt == VT_R8) row.SetDefault(voskSurveyTacmoMeasurementRodHeight, rod);
  grid_->Refresh();
  grid_->SetActiveCell(static_cast<int32_t>(rows_.size()) - 1, 0, VARIANT_TRUE);
}

void MeasurementPage::RemoveNewRow() {
  // Only for use when the last row is the new one. After pop_back the size is the number of the
  // removed row: of five rows, grid row 4 goes.
  rows_.pop_back();
  grid_->RemoveRow(static_cast<int32_t>(rows_.size()), VARIANT_TRUE);
}

// The added row counts only as long as it is last, untouched, and no other edit was made since,
// which shows in the session's last step.
bool MeasurementPage::HasAddedRow() const {
  return added_ && HasNewRow() && !rows_.back()->IsChanged() &&
         com::SameObject(added_->after, session_->LastStep());
}

// ---- the grid

bool MeasurementPage::HasTypedRow() const {
  return std::ranges::any_of(rows_, [](const auto& row) { return row->IsChanged(); });
}

void MeasurementPage::OnGridEvent(int32_t event, const com::Arguments& arguments) {
  // Escape is looked at first: it takes back typed rows, and an event used for it goes no further.
  if (escape_.Takes(event, arguments, [this] {
        if (HasTypedRow()) TakeBack();
      }))
    return;
  if (event == DISPID_IUltraGridEvents_EnterFocus) SetContext(kGridField);
  // The last argument tells the grid that the key has been dealt with.
  if (event == DISPID_IUltraGridEvents_AccelerateKey && OnKey(arguments[0].lVal))
    *static_cast<VARIANT_BOOL*>(arguments[2].byref) = VARIANT_TRUE;
  // Moving within a row stores nothing; only the row that was left is stored. While busy_ is
  // raised, focus changes caused by storing are ignored.
  if (event == DISPID_IUltraGridEvents_CellFocusChanged && !busy_ && arguments[0].lVal != arguments[2].lVal)
    StoreRow(arguments[0].lVal);
}

bool MeasurementPage::OnKey(int32_t key) {
  int32_t row = -1, column = -1;
  grid_->GetActiveCell(&row, &column);
  if (session_->readOnly || row < 0 || row >= std::ssize(rows_)) return false;
  const com::Ref<SightRow> current = rows_[row];
  if (key == ui::VK_RETURN || key == ui::VK_DOWN) {
    // Down in the last row, or Enter in its last field, stores it and begins the next. With the
    // use column and six fields, that field is column 7. An empty new row does not lead to another
    // one.
    const bool last =
        !table_.readOnly && row + 1 == std::ssize(rows_) && (current->sight() || current->IsChanged());
    const int32_t end = table_.FirstField() + static_cast<int32_t>(table_.cells.size()) - 1;
    if (!last || (key == ui::VK_RETURN && column != end)) return false;
    // If storing fails no row is added, but the key is still used up, so the cursor stays where
    // the error is.
    if (StoreRow(row)) AddNewRow();
    return true;
  }
  if (column != 1 || !table_.showsUse) return false;
  // Nothing can be typed here: a digit begins the first value.
  if (!IsRowKey(key)) {
    if (!table_.readOnly) grid_->SetActiveCell(row, table_.FirstField(), VARIANT_TRUE);
    return false;
  }
  // Plus only ever marks a target as known, minus only takes the mark away.
  const int32_t without = current->IsMarked() ? ui::VK_ADD : ui::VK_SUBTRACT;
  // The key that would change nothing is ignored, yet it counts as handled; any other row key
  // toggles the mark.
  if (key != without) current->ToggleUse();
  return true;
}

bool MeasurementPage::StoreRow(int32_t row) {
  // A row number outside the list, such as -1 for no active cell, has nothing to store and counts
  // as success.
  if (row < 0 || row >= std::ssize(rows_)) return true;
  const Raised busy(&busy_);
  // The reference keeps the row alive even if rows_ is filled anew while it is being stored.
  const com::Ref<SightRow> left = rows_[row];
  if (!left->IsChanged()) return true;
  const bool stored = left->Store();
  if (stored) {
    session_->owner->Changed(kSights, true);
    grid_->Refresh();
  }
  return stored;
}

bool MeasurementPage::Store() {
  // The text of an open cell must reach its row first, or the loop would miss it. The first row
  // that cannot be stored ends the commit, and the method is not stored either.
  if (!common::StoreOpenCell(grid_)) return false;
  for (int32_t row = 0; row < std::ssize(rows_); ++row) {
    if (!StoreRow(row)) return false;
  }
  return StoreMethod();
}

// A point can be taken only while the cursor is in the point column of a grid whose setup may be
// changed.
bool MeasurementPage::TakesPoint() const {
  int32_t row = -1, column = -1;
  return !table_.readOnly && context() == kGridField && grid_ &&
         SUCCEEDED(grid_->GetActiveCell(&row, &column)) && column == 0;
}

void MeasurementPage::TakePoint(ISurveyObject* point) {
  int32_t row = -1, column = -1;
  grid_->GetActiveCell(&row, &column);
  if (row < 0 || row >= std::ssize(rows_)) return;
  const com::Ref<SightRow> current = rows_[row];
  // A half typed name is dropped, so that it cannot replace the point afterwards. The cursor moves
  // on only if the row accepts the point.
  common::GiveUpOpenCell(grid_);
  if (current->SetTarget(point)) grid_->SetActiveCell(row, 1, VARIANT_TRUE);
  grid_->Refresh();
  FocusContext();
}

void MeasurementPage::OnCommand(int id, int code) {
  if (id == IDC_SETUPS) {
    if (code == ui::CBN_SETFOCUS) {
      // Values typed so far are stored as soon as the list gets the focus, before another setup
      // can be chosen.
      SetContext(kSetupField);
      Commit();
    }
    if (code != ui::CBN_SELENDOK) return;
    ui::Choices list(Item(IDC_SETUPS));
    if (Commit()) {
      ShowSetup(static_cast<int>(list.SelectedData()));
    } else {
      // If the commit fails, the list returns to the setup still shown. Its entries carry their
      // index in setups_, so the position found there is the value to select.
      list.SelectData(std::ranges::find(setups_, table_.setup) - setups_.begin());
    }
  } else if (id == IDC_METHOD) {
    if (code == ui::CBN_SETFOCUS) SetContext(kMethodField);
    // Choosing a method only marks it as changed; it is stored when the list loses the focus, not
    // with each choice.
    if (code == ui::CBN_SELENDOK) Typing(kSettings);
    if (code == ui::CBN_KILLFOCUS) Commit();
  } else {
    StationPage::OnCommand(id, code);
  }
}

// ---- commands

bool MeasurementPage::ShowMenu(ui::Point screen) {
  if (!grid_ || !ui::GetWindowRect(Item(IDC_SIGHTS)).Contains(screen))
    return results_ && results_->ShowMenu(screen);
  GoToRowAt(grid_, screen);
  // Typed values are stored before the selection is read. If that fails no menu appears, but the
  // click counts as handled.
  if (!Commit()) return true;
  std::vector<int32_t> rows = SelectedRowsOf(grid_, static_cast<int32_t>(rows_.size()));
  // A new row has no sight yet, so the commands for chosen sights leave it out.
  std::erase_if(rows, [&](int32_t row) { return !rows_[row]->sight(); });
  // What a computation uses of a colleague's setup, which is locked, is its own matter.
  const bool any = !rows.empty(), edits = !session_->readOnly && table_.setup, editsSetup = !table_.readOnly;
  const bool disabled = std::ranges::any_of(rows, [&](int32_t row) { return !rows_[row]->active(); });
  switch (ChooseFrom(session_, IDM_MEASUREMENTS, hwnd(), screen,
                     {{.id = IDM_DISABLE, .enabled = any && edits, .checked = disabled},
                      {.id = IDM_REMOVE, .enabled = any && edits},
                      {.id = IDM_DELETE, .enabled = any && editsSetup},
                      {.id = IDM_ADD_NEW, .enabled = editsSetup && !HasNewRow()},
                      {.id = IDM_ADD_ALL, .enabled = edits},
                      {.id = IDM_GO_TO_POINTS, .enabled = any}})) {
    case IDM_DISABLE:
      ToggleActive(rows);
      break;
    case IDM_REMOVE:
      Remove(rows, false);
      break;
    case IDM_DELETE:
      Remove(rows, true);
      break;
    case IDM_ADD_NEW:
      // The last step and the cursor are noted before the row is added, since adding moves the
      // cursor. Undo needs both to take the row back.
      added_ = {.after = session_->LastStep()};
      added_->from.Keep(grid_, -1, false);
      AddNewRow();
      FocusContext();
      break;
    case IDM_ADD_ALL:
      AddAll();
      break;
    case IDM_GO_TO_POINTS: {
      std::vector<com::Ref<ISurveyObject>> points;
      for (const int32_t row : rows) {
        if (rows_[row]->target()) points.push_back(rows_[row]->target());
      }
      OpenPoints(session_, points, IDS_TARGET_POINTS_FROM);
      break;
    }
    default:
      break;
  }
  return true;
}

// One that is off among them switches all on.
void MeasurementPage::ToggleActive(const std::vector<int32_t>& rows) {
  std::vector<com::Ref<SightRow>> chosen;
  for (const int32_t row : rows) chosen.push_back(rows_[row]);
  // With one of three sights off, all three are switched on; the next call finds none off and
  // switches all off.
  const bool active = std::ranges::any_of(chosen, [](const auto& row) { return !row->active(); });
  std::vector<com::Ref<ISurveyObject>> sights;
  for (const auto& row : chosen) sights.push_back(row->sight());
  // The rows change only after the edit has succeeded, so the grid does not show a state that was
  // not stored.
  if (!SetSightsActive(session_, sights, active)) return;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    chosen[i]->SetActive(active);
    grid_->put_ReadOnlyRow(rows[i], active ? VARIANT_FALSE : VARIANT_TRUE);
  }
  grid_->Refresh();
  Typed(kSights);
}

// Removing takes sights out of the computation only; deleting also takes them out of the setup and
// deletes them. Shared sights are left out of a deletion: of three with one shared, two are
// deleted and a warning follows.
void MeasurementPage::Remove(const std::vector<int32_t>& rows, bool deletes) {
  std::vector<com::Ref<ISurveyObject>> sights;
  for (const int32_t row : rows) {
    const com::Ref<ISurveyObject> sight = rows_[row]->sight();
    if (!deletes || !IsShared(session_, sight)) sights.push_back(sight);
  }
  const bool left = sights.size() < rows.size();
  const auto remove = [&](ISurveyEditorSketch* sketch) -> HRESULT {
    const auto setup = table_.setup.As<ITacmoSetup>();
    // The sights leave the computation first, then the setup, and each is stored before the sights
    // themselves are deleted, so that neither still refers to them.
    for (const auto& sight : sights) RETURN_IF_FAILED(session_->parts->RemoveMeasurement(sight));
    RETURN_IF_FAILED(session_->StoreComputation(sketch));
    if (!deletes || !setup) return S_OK;
    for (const auto& sight : sights)
      RETURN_IF_FAILED(setup->RemoveMeasurement(sight.As<ISimpleMeasurement>()));
    RETURN_IF_FAILED(sketch->StoreObject(table_.setup));
    for (const auto& sight : sights) RETURN_IF_FAILED(sight->Delete());
    return S_OK;
  };
  // If every chosen sight is shared, there is no edit, only the warning.
  if (!sights.empty()) {
    if (!session_->Edit(deletes ? IDS_DELETE_MEASUREMENT : IDS_REMOVE_MEASUREMENT, remove)) return;
    ReadRowsInPlace();
    Typed(kSights);
  }
  if (left) Tell(IDS_SIGHTS_SHARED_DELETE, ui::MB_ICONWARNING);
}

void MeasurementPage::AddAll() {
  // Sights are added to the computation alone; the setup is not changed, so this also works where
  // the setup is locked.
  if (!session_->Edit(IDS_ADD_MEASUREMENTS, [&](ISurveyEditorSketch* sketch) -> HRESULT {
        RETURN_IF_FAILED(session_->parts->AddAllMeasurementsFromSetup(table_.setup));
        return session_->StoreComputation(sketch);
      }))
    return;
  ReadRowsInPlace();
  Typed(kSights);
}

// ---- for other programs

com::Ref<SightRow> MeasurementPage::SelectedRow() const {
  const std::vector<int32_t> rows = SelectedRowsOf(grid_, static_cast<int32_t>(rows_.size()));
  // With several rows or none selected there is no answer, and Assign fails.
  return rows.size() == 1 ? rows_[rows.front()] : nullptr;
}

// A new sight to a new point is complete then.
HRESULT MeasurementPage::Assign(IPolarMeasurement* measurement) {
  const com::Ref<SightRow> row = SelectedRow();
  if (!row) return E_FAIL;
  RETURN_IF_FAILED(row->Assign(measurement));
  // Only the last row with a target that has no id yet is stored at once and followed by a new
  // row. Any other row keeps its values until it is left or committed.
  if (row != rows_.back() || common::GetSurveyObjectIDs(row->target()).id >= 0) return S_OK;
  if (!StoreRow(static_cast<int32_t>(rows_.size()) - 1)) return E_FAIL;
  AddNewRow();
  return S_OK;
}

HRESULT MeasurementPage::Select(ISurveyObject* sight) {
  const auto found = std::ranges::find_if(rows_, [&](const auto& row) {
    // Without a sight the new row is meant; if there is none, that is no error. A sight that is
    // not listed is one.
    return sight ? common::IsSameSurveyObject(row->sight(), sight) : !row->sight();
  });
  if (found == rows_.end()) return sight ? E_INVALIDARG : S_OK;
  const auto row = static_cast<int32_t>(found - rows_.begin());
  // The old selection is cleared first, so that only the row found is selected in the end.
  grid_->SelectRow(-1, VARIANT_FALSE);
  grid_->SetActiveCell(row, 0, VARIANT_TRUE);
  return grid_->SelectRow(row, VARIANT_TRUE);
}

// ---- the method of a traverse

// Only one that ends at a known point can be adjusted.
void MeasurementPage::ListMethods() {
  if (session_->kind->mode != Mode::kTraverse) return;
  ui::Choices list(Item(IDC_METHOD));
  const com::Ref<ISurveyObject> computation = session_->computation();
  com::Ref<IHostDomain> domain;
  com::Variant method;
  voskSurveyPointUsageType usage{};
  const com::Ref<ISurveyObject> end = setups_.empty() ? nullptr : PointOf(setups_.back());
  int32_t count = 0;
  list.Clear();
  // A last point that is not fixed leaves the count at 0, and so does a failing call or a missing
  // domain.
  if (end && SUCCEEDED(session_->parts->get_PointUsage(end, &usage)) && usage == voskSurveyPointUsageFixed &&
      SUCCEEDED(common::GetFieldDomain(computation, voskSurveyTraverseComputMethod, &domain)) && domain)
    domain->get_CodeCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Variant code;
    com::String name;
    if (SUCCEEDED(domain->get_Value(i, code.Out())) && code.vt == VT_I2 &&
        code.iVal != voskSurveyTraverseLeastSquaresAdjustement && SUCCEEDED(domain->get_Name(i, name.Out())))
      list.Add(name, code.iVal);
  }
  // The entry -1 stands for no adjustment; StoreMethod does not store negative values.
  if (count == 0) list.Add(os::Text(IDS_NO_ADJUSTMENT), -1);
  computation->get_Value(voskSurveyTraverseComputMethod, method.Out());
  if (method.vt != VT_I2 || !list.SelectData(method.iVal)) list.Select(0);
  // Remembers what the list shows, not what the computation holds. If the stored method is not
  // listed, the first entry appears without being written just by leaving the page.
  method_ = static_cast<int>(list.SelectedData(-1));
  ui::EnableWindow(Item(IDC_METHOD), count > 0 && !session_->readOnly);
}

bool MeasurementPage::StoreMethod() {
  const ui::Choices list(Item(IDC_METHOD));
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto chosen = static_cast<int16_t>(list.SelectedData(-1));
  // Nothing is written for other kinds of computation, without a real choice, or if the choice is
  // the one first shown.
  if (session_->kind->mode != Mode::kTraverse || chosen < 0 || chosen == method_) return true;
  if (!session_->Edit({IDS_CHANGE, IDS_METHOD}, [&](ISurveyEditorSketch* sketch) -> HRESULT {
        RETURN_IF_FAILED(computation->put_Value(voskSurveyTraverseComputMethod, com::Variant(chosen)));
        return sketch->StoreObject(computation);
      }))
    return false;
  // Set only after a successful edit, so a failed one is tried again at the next commit.
  method_ = chosen;
  return true;
}

}  // namespace stationcraft
