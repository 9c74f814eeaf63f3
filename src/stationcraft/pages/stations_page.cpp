/*
 * Shows the stations of a traverse or a network as grid rows, with the details of the active one
 * below, and writes them to the computation. Read builds the rows from the stored setups. Changes
 * then live in the rows, flagged by `changed_`, until StoreStations hands them to PutStations
 * within one edit. Details are committed before another station becomes active, and the list is
 * stored when a row is left or the details are entered. Clear keeps the place in the grid, so that
 * a Read under the same ID can return to it.
 */
#include "stationcraft/pages/stations_page.h"

#include <algorithm>
#include <map>
#include <utility>

#include "common/controls/grid_columns.h"
#include "common/objects/survey_objects.h"
#include "common/tool_forms/result_table.h"
#include "stationcraft/tool/menus.h"
#include "stationcraft/tool/points.h"
#include "stationcraft/tool/setup_edits.h"
#include "ui/controls/image_list.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/drawing/resource_picture.h"

namespace stationcraft {

StationsPage::StationsPage(StationSession* session)
    : StationPage(session, IDD_STATIONS,
                  {{IDC_STATIONS_LABEL, IDC_STATIONS}, {IDC_STATION_DETAILS_LABEL, IDC_STATION_DETAILS}},
                  kEverything),
      details_(com::Make<SetupDetails>(session, static_cast<SetupDetails::Owner*>(this))),
      up_(ui::LoadBitmap(IDB_UP)),
      down_(ui::LoadBitmap(IDB_DOWN)) {}

// The event handlers are cut off before the window is destroyed, so that no grid event reaches a
// page that is half gone. The pictures go last, after the grid that draws with them.
StationsPage::~StationsPage() {
  gridEvents_.Disconnect();
  detailEvents_.Disconnect();
  details_->Disconnect();
  Destroy();
  if (pictures_) ui::DestroyImageList(pictures_);
  for (const ui::HBITMAP arrow : {up_, down_}) ui::DeleteObject(arrow);
}

bool StationsPage::OnInitDialog() {
  grid_ = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_STATIONS);
  const auto details = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_STATION_DETAILS);
  if (!grid_) return ToolForm::OnInitDialog();
  const bool isTraverse = session_->kind->mode == Mode::kTraverse;
  const ui::HBITMAP strip = ui::LoadBitmap(IDB_USES);
  pictures_ = ui::CreateImageList(strip, 16);
  ui::DeleteObject(strip);
  common::StoreTypedCells(grid_);
  grid_->put_EatTabKey(VARIANT_TRUE);
  grid_->put_EatEscRet(VARIANT_TRUE);
  grid_->put_SelectionMode(smMultiRow);
  grid_->put_KeepFocusCell(VARIANT_TRUE);
  // Keys registered here come back as AccelerateKey events, which OnGridEvent passes to OnKey.
  for (const int32_t key : kRowKeys) grid_->AddKeyAccelerator(key, key, 0);
  grid_->AddKeyAccelerator(ui::VK_TAB, ui::VK_TAB, 0);
  if (isTraverse) common::TellOfNumbers(grid_);
  common::AddColumn(grid_, {.text = os::Text(IDS_SETUP_POINT), .width = 130, .edit = NewPointEditor()});
  common::AddColumn(grid_, {.text = os::Text(IDS_SETUP), .width = 130});
  if (isTraverse) common::AddColumn(grid_, {.text = os::Text(IDS_FIXED), .width = 60, .pictures = pictures_});
  gridEvents_.Connect(grid_, [this](int32_t event, const com::Arguments& arguments, VARIANT*) {
    OnGridEvent(event, arguments);
  });
  detailEvents_.Connect(details, [this](int32_t event, auto&&...) {
    if (event != DISPID_IUltraGridEvents_EnterFocus) return;
    SetContext(kDetailsField);
    // `busy_` is raised during a store, so a focus change that the store itself causes doesn't
    // start a second one.
    if (!busy_) StoreStations();
  });
  details_->Connect(details);
  ui::SendMessage(Item(IDC_UP), ui::BM_SETIMAGE, 0, static_cast<ui::LPARAM>(up_));
  ui::SendMessage(Item(IDC_DOWN), ui::BM_SETIMAGE, 0, static_cast<ui::LPARAM>(down_));
  for (const int id : {IDC_UP, IDC_DOWN}) ui::ShowWindow(Item(id), isTraverse ? ui::SW_SHOWNA : ui::SW_HIDE);
  return ToolForm::OnInitDialog();
}

// Half for the stations, half for the details of one.
void StationsPage::LayOut() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  const bool moves = session_->kind->mode == Mode::kTraverse;
  // The split is at half the height but not above 100. In a traverse with a client area of 300 by
  // 400, `right` is 300 - 4 - 48 = 248 and `middle` is 200; the arrows then span 252 to 296, the
  // upper one from 20 to 43 and the lower one from 47 to 70. In a low window the details keep
  // their minimum height and run past the lower edge.
  const int margin = 4, line = 16, button = 44, middle = std::max(client.bottom / 2, 100);
  const int right = client.right - margin - (moves ? button + margin : 0);
  ui::MoveWindow(Item(IDC_STATIONS_LABEL), {margin, margin, right, margin + line});
  ui::MoveWindow(Item(IDC_STATIONS), {margin, margin + line, right, middle});
  ui::MoveWindow(Item(IDC_UP), {right + margin, margin + line, right + margin + button, margin + line + 23});
  ui::MoveWindow(Item(IDC_DOWN),
                 {right + margin, 2 * margin + line + 23, right + margin + button, 2 * margin + line + 46});
  ui::MoveWindow(Item(IDC_STATION_DETAILS_LABEL),
                 {margin, middle + margin, client.right, middle + margin + line});
  ui::MoveWindow(Item(IDC_STATION_DETAILS), {margin, middle + margin + line, client.right - margin,
                                             std::max(client.bottom - margin, middle + 80)});
}

ui::LRESULT StationsPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = StationPage::OnMessage(message, wParam, lParam);
  if (message == ui::WM_SIZE) LayOut();
  return result;
}

// ---- what the computation has

// A station that is missing here, or has no point, goes with the next change: nobody adds to a list that
// can't be read.
void StationsPage::Read() {
  com::Ref<IEnumSurveyObject> setups, points;
  std::map<int32_t, com::Ref<ISurveyObject>> pointOf;
  if (!grid_) return;
  if (FAILED(session_->parts->get_Setups(setups.Out())) ||
      FAILED(session_->parts->get_SetupPoints(points.Out())))
    return ReadLater();
  // Both lists are walked in step, the nth point belonging to the nth setup. The map carries the
  // points over to SetupsOf, whose order gives the order of the rows.
  for (com::Ref<ISurveyObject> setup, point;
       setups->Next(setup.Out()) == S_OK && points->Next(point.Out()) == S_OK;)
    pointOf[common::GetSurveyObjectIDs(setup).id] = point;
  for (const auto& setup : SetupsOf(session_->parts)) {
    const com::Ref<ISurveyObject>& point = pointOf[common::GetSurveyObjectIDs(setup).id];
    voskSurveyPointUsageType usage{};
    session_->parts->get_PointUsage(point, &usage);
    AppendRow(point, setup, usage == voskSurveyPointUsageFixed);
  }
  // An empty list gets a row with a proposed point, so that there is a cell to type in.
  if (rows_.empty() && !IsReadOnly()) AddNewRow();
  // The place that Clear kept applies only if the ID is still the same; otherwise the first cell
  // stays active.
  const bool goesOn = left_ >= 0 && left_ == session_->id();
  if (!rows_.empty()) grid_->SetActiveCell(0, 0, VARIANT_FALSE);
  if (goesOn) place_.Restore(grid_, std::ssize(rows_));
  // What is typed after an undo must not change another station.
  if (goesOn && !IsReadOnly() && place_.NeedsNewRow(std::ssize(rows_)) && rows_.back()->setup()) AddNewRow();
  grid_->Refresh();
  details_->Show();
}

// A sight to the end of a traverse may have marked it as known, or taken the mark away.
void StationsPage::Enter() {
  StationPage::Enter();
  // With changes waiting, the rows are left alone, because FollowSetup would replace their marks
  // with the stored ones.
  if (!session_->parts || changed_) return;
  for (const auto& row : rows_) {
    if (row->setup()) row->FollowSetup();
  }
}

void StationsPage::Clear() {
  if (grid_ && !rows_.empty()) {
    left_ = session_->id();
    // This has to run while rows and grid are still filled. Passed on is the index of a last row
    // without a setup, or -1 if the last row has one: of four rows with the last one unfinished,
    // it is 3.
    place_.Keep(grid_, rows_.back()->setup() ? -1 : std::ssize(rows_) - 1, HasTypedRow());
  }
  if (grid_) grid_->Clear();
  rows_.clear();
  changed_ = false;
  details_->Clear();
}

void StationsPage::ApplyReadOnly() {
  if (grid_) grid_->put_ReadOnly(session_->readOnly ? VARIANT_TRUE : VARIANT_FALSE);
  for (const int id : {IDC_UP, IDC_DOWN}) ui::EnableWindow(Item(id), !session_->readOnly);
  if (session_->parts) details_->Show();
}

// `rows_` and the grid keep the same order, so an index in one is valid in the other. A row that
// can't be created enters neither.
void StationsPage::AppendRow(ISurveyObject* point, ISurveyObject* setup, bool known) {
  com::Ref<StationRow> row;
  if (FAILED(com::Create(&row, session_, static_cast<StationRow::Owner*>(this), point, setup, known))) return;
  rows_.push_back(row);
  grid_->InsertRow(-1, row);
}

void StationsPage::AddNewRow() {
  AppendRow(NextPoint(session_), nullptr, false);
  grid_->SetActiveCell(static_cast<int32_t>(rows_.size()) - 1, 0, VARIANT_TRUE);
}

StationRow* StationsPage::ActiveRow() const {
  // Without an active cell the index stays at -1 and the result is null. The pointer doesn't own
  // the row, so callers that may change the list take a reference first.
  int32_t row = -1, column = -1;
  if (grid_) grid_->GetActiveCell(&row, &column);
  return row >= 0 && row < std::ssize(rows_) ? rows_[row].get() : nullptr;
}

bool StationsPage::HasUnfinished() const {
  // A new row whose proposed point nobody has replaced doesn't count as unfinished.
  return std::ranges::any_of(rows_, [](const auto& row) { return row->lacksSetup(); });
}

// ---- what rows ask

std::vector<StationEntry> StationsPage::Entries() const {
  std::vector<StationEntry> entries;
  // Incomplete rows get an entry too, so that the indices found in the entries are also indices
  // into `rows_`.
  for (const auto& row : rows_)
    entries.push_back({.complete = row->point() && row->setup(), .known = row->known()});
  return entries;
}

bool StationsPage::IsFirst(const StationRow* row) const {
  // As long as no station is complete, a negative index is raised to 0 and the top row counts as
  // the first. IsLast has no such fallback: then no row is the last.
  const int first = FirstStation(Entries());
  return rows_.empty() || rows_[std::max(first, 0)].get() == row;
}
bool StationsPage::IsLast(const StationRow* row) const {
  const int last = LastStation(Entries());
  return last >= 0 && rows_[last].get() == row;
}

// A network may stand on a point more than once.
bool StationsPage::MayUse(ISurveyObject* point, StationRow* by) {
  // A point is taken only by a row that also has a setup; one that merely proposes it doesn't
  // block it.
  const bool taken = std::ranges::any_of(rows_, [&](const auto& row) {
    return row.get() != by && row->setup() && common::IsSameSurveyObject(row->point(), point);
  });
  if (!taken || session_->kind->mode == Mode::kAdjustment) return true;
  Tell(IDS_POINT_IN_COMPUTATION, ui::MB_ICONINFORMATION);
  return false;
}

bool StationsPage::IsUsed(ISurveyObject* setup, const StationRow* besides) const {
  return std::ranges::any_of(rows_, [&](const auto& row) {
    return row.get() != besides && common::IsSameSurveyObject(row->setup(), setup);
  });
}

void StationsPage::RowChanged() {
  changed_ = true;
  Typed(kSetup);
  grid_->Refresh();
  details_->Show();
}

void StationsPage::StationsStored() {
  // RowChanged sets `changed_`, so the flag is cleared after it. The rows were written along with
  // the new setup and needn't be stored again.
  RowChanged();
  changed_ = false;
}

com::Ref<ISurveyObject> StationsPage::SelectedPoint() {
  const StationRow* const row = ActiveRow();
  return row ? row->point() : nullptr;
}
com::Ref<ISurveyObject> StationsPage::SelectedSetup() {
  const StationRow* const row = ActiveRow();
  return row ? row->setup() : nullptr;
}
void StationsPage::SetupRenamed() { grid_->Refresh(); }

// The other rows stay as they are: what waits in them isn't the computation's yet.
void StationsPage::SetupMoved() {
  if (StationRow* const row = ActiveRow()) row->FollowSetup();
  grid_->Refresh();
  details_->Show();
}

// ---- what the user does

// The details are those of the active station: what is typed there is stored before another one is shown. A
// text that was refused takes the focus back.
bool StationsPage::StaysInDetails() {
  if (details_->Commit()) return false;
  // The context is set first, because FocusContext goes by it.
  SetContext(kDetailsField);
  FocusContext();
  return true;
}

void StationsPage::OnGridEvent(int32_t event, const com::Arguments& arguments) {
  if (escape_.Takes(event, arguments, [this] {
        if (HasTypedRow()) TakeBack();
      }))
    return;
  if (event == DISPID_IUltraGridEvents_EnterFocus && !StaysInDetails()) SetContext(kStationsField);
  // If the details refuse their text, the grid must keep its cell, or they would come to show
  // another station with that text still pending.
  if (event == DISPID_IUltraGridEvents_BeforeChangeCellFocus && !details_->Commit())
    common::KeepFocus(arguments);
  // The flag passed by reference tells the grid that the key is used up.
  if (event == DISPID_IUltraGridEvents_AccelerateKey && OnKey(arguments[0].lVal))
    *static_cast<VARIANT_BOOL*>(arguments[2].byref) = VARIANT_TRUE;
  // Equal rows mean that only the column has changed, so there is nothing to store and the details
  // remain right.
  if (event != DISPID_IUltraGridEvents_CellFocusChanged || busy_ || arguments[0].lVal == arguments[2].lVal)
    return;
  if (arguments[0].lVal >= 0) StoreStations();
  details_->Show();
}

bool StationsPage::OnKey(int32_t key) {
  int32_t row = -1, column = -1;
  grid_->GetActiveCell(&row, &column);
  const com::Ref<StationRow> current(ActiveRow());
  if (session_->readOnly || !current) return false;
  // The last column is 2 in a traverse, where a column for the known mark follows point and setup,
  // and 1 otherwise.
  const int32_t end = session_->kind->mode == Mode::kTraverse ? 2 : 1;
  if (key == ui::VK_TAB) {
    // The grid gets it in the last cell only while something is typed there, and stays.
    if (row + 1 != std::ssize(rows_) || column != end || !current->hasNewSetup()) return false;
    ui::FocusControl(Item(IDC_STATION_DETAILS));
    return true;
  }
  if (key == ui::VK_RETURN || key == ui::VK_DOWN) {
    // Down leads on from any cell of the last row, Return only from its last cell, and both need a
    // setup there. The new row comes only after the others are stored; if that fails, the key is
    // used up all the same.
    if (row + 1 != std::ssize(rows_) || !current->setup() || (key == ui::VK_RETURN && column != end))
      return false;
    if (StoreStations()) AddNewRow();
    return true;
  }
  if (column != 2) return false;
  if (IsRowKey(key)) {
    current->ToggleKnown();
  } else {  // the height of the instrument, which comes next
    ui::Msg typed;
    // The character of this key press is already waiting for the grid. It is taken from the queue
    // and posted to the control that has the focus after the move; otherwise typing 1.62 would
    // lose its first digit.
    const bool types = ui::PeekMessage(typed, true, 0, ui::WM_CHAR, ui::WM_CHAR);
    ui::FocusControl(Item(IDC_STATION_DETAILS));
    if (types) ui::PostMessage(ui::GetFocus(), ui::WM_CHAR, typed.wParam, typed.lParam);
  }
  return true;
}

bool StationsPage::TakesPoint() const {
  int32_t row = -1, column = -1;
  return !session_->readOnly && context() == kStationsField && grid_ &&
         SUCCEEDED(grid_->GetActiveCell(&row, &column)) && row >= 0 && column == 0;
}

void StationsPage::TakePoint(ISurveyObject* point) {
  int32_t index = -1, column = -1;
  const com::Ref<StationRow> row(ActiveRow());
  if (!row) return;
  grid_->GetActiveCell(&index, &column);
  common::GiveUpOpenCell(grid_);
  // An accepted point moves the cursor on to the setup column; after a refusal it stays in its
  // cell.
  if (row->SetPoint(point)) grid_->SetActiveCell(index, 1, VARIANT_TRUE);
  FocusContext();
}

void StationsPage::OnCommand(int id, int code) {
  if (id == IDC_UP) return Move(-1);
  if (id == IDC_DOWN) return Move(1);
  StationPage::OnCommand(id, code);
}

void StationsPage::Move(int by) {
  int32_t row = -1, column = -1;
  // Committing first stores whatever waits in the cells and details, before the indices change
  // places.
  if (session_->readOnly || !Commit()) return;
  grid_->GetActiveCell(&row, &column);
  const int32_t to = row + by;
  if (row < 0 || to < 0 || to >= std::ssize(rows_) || !rows_[row]->point() || !rows_[to]->point()) return;
  // Rows and grid are moved together to keep their indices equal. From row 1, a step of -1 swaps
  // rows 1 and 0, and the moved station stays active in row 0.
  std::swap(rows_[row], rows_[to]);
  grid_->MoveRow(row, by, VARIANT_TRUE);
  grid_->SetActiveCell(to, std::max(column, 0), VARIANT_TRUE);
  changed_ = true;
  Typed(kSetupOrder);
  const int first = FirstStation(Entries());
  // The move may have brought another station to the start, which needs a coordinate. The new
  // order stands whatever comes of this call.
  if (first >= 0) EnsureKnownCoordinate(session_, rows_[first]->point());
}

// ---- storing

bool StationsPage::Store() { return common::StoreOpenCell(grid_) && details_->Commit() && StoreStations(); }

bool StationsPage::StoreStations(int how) {
  if (!changed_) return true;
  const Raised busy(&busy_);
  // If the edit fails, `changed_` stays set and the next store tries again.
  if (!session_->Edit({how, IDS_SETUP}, [this](ISurveyEditorSketch* sketch) { return PutStations(sketch); }))
    return false;
  changed_ = false;
  Typed(kSetup | kSetupOrder);
  return true;
}

// The computation gets the setups of the rows, in their order.
HRESULT StationsPage::PutStations(ISurveyEditorSketch* sketch) {
  ITacmoComputation* const parts = session_->parts;
  const std::vector<StationEntry> entries = Entries();
  std::vector<com::Ref<ISurveyObject>> setups;
  for (const auto& row : rows_) {
    if (row->point() && row->setup()) setups.push_back(row->setup());
  }
  const auto isIn = [](const std::vector<com::Ref<ISurveyObject>>& list, ISurveyObject* setup) {
    return std::ranges::any_of(list, [&](const auto& one) { return common::IsSameSurveyObject(one, setup); });
  };
  // The list as it was before this edit is the yardstick for what has to be removed and what has
  // to be added.
  const std::vector<com::Ref<ISurveyObject>> before = SetupsOf(parts);
  RETURN_IF_FAILED(session_->StoreComputation(sketch));
  for (const auto& setup : before) {
    if (isIn(setups, setup)) continue;
    // The point keeps its place when another setup on it follows.
    const auto next = std::ranges::find_if(setups, [&](const auto& one) {
      return !isIn(before, one) && common::IsSameSurveyObject(PointOf(one), PointOf(setup));
    });
    // With A and B stored and A and C in the rows, B is exchanged for C if both stand on the same
    // point. If C stands elsewhere, B is removed and C is added below.
    RETURN_IF_FAILED(next == setups.end() ? parts->RemoveSetup(setup) : parts->ExchangeSetup(setup, *next));
  }
  for (const auto& setup : setups) {
    if (!isIn(before, setup)) RETURN_IF_FAILED(parts->AddSetup(setup));
  }
  // The index runs over all rows, as in `entries`, and not over `setups`, which leaves out
  // incomplete ones: if row 1 is incomplete, the setup of row 2 is `setups[1]`. Rows without a
  // usage of their own are passed over.
  for (int i = 0; session_->kind->mode == Mode::kTraverse && i < std::ssize(rows_); ++i) {
    if (const auto usage = UsageInTraverse(entries, i))
      RETURN_IF_FAILED(parts->put_PointUsage(rows_[i]->point(), *usage));
  }
  // The order comes last, once the setups it names are in the computation.
  RETURN_IF_FAILED(PutSetupOrder(parts, setups));
  return session_->StoreComputation(sketch);
}

// ---- commands

bool StationsPage::ShowMenu(ui::Point screen) {
  GoToRowAt(grid_, screen);
  // If something typed is refused, no menu appears and the rows stay as they are.
  if (!grid_ || !Commit()) return true;
  const std::vector<int32_t> selected = SelectedRowsOf(grid_, static_cast<int32_t>(rows_.size()));
  std::vector<com::Ref<ISurveyObject>> points;
  for (const int32_t row : selected) {
    // A negative ID means a point that isn't stored yet, so there is nothing to open.
    if (const auto& point = rows_[row]->point(); common::GetSurveyObjectIDs(point).id >= 0)
      points.push_back(point);
  }
  const bool edits = !session_->readOnly;
  // Deleting needs exactly one selected row with a setup, while removing works on several rows and
  // leaves the setups themselves alone.
  const com::Ref<ISurveyObject> setup = selected.size() == 1 ? rows_[selected.front()]->setup() : nullptr;
  const int chosen = ChooseFrom(session_, IDM_STATIONS, hwnd(), screen,
                                {{.id = IDM_REMOVE_SETUP, .enabled = !selected.empty() && edits},
                                 {.id = IDM_DELETE_SETUP, .enabled = setup && edits},
                                 {.id = IDM_GO_TO_POINT, .enabled = !points.empty()}});
  if (chosen == IDM_GO_TO_POINT) OpenPoints(session_, points, IDS_SETUP_POINTS_FROM);
  if (chosen == IDM_REMOVE_SETUP) Remove(selected);
  if (chosen != IDM_DELETE_SETUP) return true;
  if (IsShared(session_, setup)) {
    Tell(IDS_SETUP_SHARED_DELETE, ui::MB_ICONWARNING);
  } else if (DeleteSetup(session_, setup)) {
    // Each row is asked, and those with another setup ignore it. The row that had it keeps its
    // point.
    for (const auto& row : rows_) row->Forget(setup);
    Typed(kSetup);
    grid_->Refresh();
    details_->Show();
  }
  return true;
}

void StationsPage::Remove(const std::vector<int32_t>& rows) {
  // Going backwards keeps the remaining indices valid, given that they ascend: for rows 1 and 3,
  // row 3 goes first. The other way round, the old row 3 would have become row 2 by then.
  for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
    rows_.erase(rows_.begin() + *row);
    grid_->RemoveRow(*row, VARIANT_TRUE);
  }
  if (rows_.empty()) AddNewRow();
  // This must precede the store, since StoreStations returns at once while `changed_` is false.
  RowChanged();
  StoreStations(IDS_REMOVE);
}

}  // namespace stationcraft
