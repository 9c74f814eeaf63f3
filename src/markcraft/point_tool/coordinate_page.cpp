/*
 * Shows a point's coordinates in two grids: the projects above, the coordinates of the selected
 * project below. ReadCoordinates groups the point's relations by project into projects_, and the
 * Fill methods make grid rows from it; selected_ is an index into that list and has to be found
 * again after each reading. Commands and rows change the database through the session and then
 * call link_.changed, which posts a message that leads back to Show. An appended coordinate lives
 * in pending_, and typed parts of positions in link_.halves, until they can be stored.
 */
#include "markcraft/point_tool/coordinate_page.h"

#include <algorithm>

#include "com/enumeration.h"
#include "com/module.h"
#include "common/controls/grid_columns.h"
#include "common/editing/show_in_explorer.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "common/points/point_classes.h"
#include "common/tool_forms/result_table.h"
#include "idl/inputkit.h"
#include "markcraft/commands/help_dialog.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/windows/menu.h"

namespace markcraft {

namespace {

// Filling is posted, not called, because a row calls link_.changed while it is still taking a
// value. Filling at once would clear the grid and with it the row whose method is running.
constexpr ui::UINT kFillAgain = ui::WM_APP + 1;
constexpr uint32_t kGrey = 0xC0C0C0;

// The index into kColumns is the CoordinateColumn and also the offset of the column's title from
// IDS_COLUMN_TYPE, so the table, the enumeration and the resource IDs must keep one order.
struct ColumnSpec {
  const char16_t* field;  // null: not one of the coordinate's own
  int width;
  bool right;
};
// By CoordinateColumn.
constexpr ColumnSpec kColumns[] = {
    {nullptr, 60, false},    {nullptr, 60, true},         {u"IncludeInMean", 60, true},
    {nullptr, 125, true},    {nullptr, 100, true},        {nullptr, 90, true},
    {u"M0", 80, true},       {u"Qxx", 80, true},          {u"Qxy", 80, true},
    {u"Qxz", 80, true},      {u"Qyy", 80, true},          {u"Qyz", 80, true},
    {u"Qzz", 80, true},      {u"RelDirection", 70, true}, {u"RelLength", 70, true},
    {u"RelWidth", 70, true}, {u"RelHeight", 70, true},    {u"CreationDate", 110, false},
    {u"Info", 100, false},
};

// Lets the user pick one of the given surveys. chosen stays null unless OK is pressed with a
// survey selected, so the caller has to test it even after IDOK.
class ProjectDialog final : public HelpDialog {
 public:
  explicit ProjectDialog(IEnumSurvey* surveys) : HelpDialog(IDD_SELECT_PROJECT), surveys_(surveys) {}
  com::Ref<ISurvey> chosen;

 private:
  bool OnInitDialog() override {
    if (const auto tree = ui::GetDlgControl<ISurveyTree>(hwnd(), IDC_PROJECT_TREE))
      tree->SetSurveys(surveys_, nullptr);
    return true;
  }
  void OnCommand(int id, int code) override {
    com::Ref<IHostDataset> item;
    const auto tree = ui::GetDlgControl<ISurveyTree>(hwnd(), IDC_PROJECT_TREE);
    // The selection is read before the base class handles the button, while the dialog and its
    // tree are still there.
    if (id == ui::IDOK && tree && SUCCEEDED(tree->GetSelectedItem(item.Out()))) chosen = item.As<ISurvey>();
    HelpDialog::OnCommand(id, code);
  }
  com::Ref<IEnumSurvey> surveys_;
};

int32_t IdOf(ISurvey* survey) {
  int32_t id = -1;
  survey->get_ID(&id);
  return id;
}

}  // namespace

// The order of the two label and grid pairs gives the context numbers used below: SetContext(0)
// means the projects, SetContext(1) the coordinates.
CoordinatePage::CoordinatePage(PointSession* session)
    : PointPage(session, IDD_COORDINATES,
                {{IDC_PROJECTS_LABEL, IDC_PROJECTS}, {IDC_COORDINATES_LABEL, IDC_COORDINATES}}),
      link_{session, [this] { ui::PostMessage(hwnd(), kFillAgain); }} {}

// The listeners call into this page, so they are cut off before the window and its grids go.
CoordinatePage::~CoordinatePage() {
  projectEvents_.Disconnect();
  coordinateEvents_.Disconnect();
  Destroy();
}

bool CoordinatePage::OnInitDialog() {
  projectGrid_ = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_PROJECTS);
  coordinateGrid_ = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_COORDINATES);
  // Without both grids nothing is set up. Show then returns early, as it tests coordinateGrid_.
  if (!projectGrid_ || !coordinateGrid_) return ToolForm::OnInitDialog();
  for (IUltraGrid* grid : {projectGrid_.get(), coordinateGrid_.get()}) {
    common::StoreTypedCells(grid);
    grid->put_EatTabKey(VARIANT_TRUE);
    grid->put_KeepFocusCell(VARIANT_TRUE);
  }
  projectGrid_->put_LeftColumnVisible(VARIANT_FALSE);
  projectGrid_->put_FullRowSelect(VARIANT_TRUE);
  projectGrid_->put_ShowSelAlways(VARIANT_TRUE);
  projectGrid_->put_AutoFillArea(VARIANT_TRUE);
  projectGrid_->put_ReadOnlyRowColor(kGrey);
  coordinateGrid_->put_LeftColumnText(ltAutoNumber);
  coordinateGrid_->put_StateImage(VARIANT_TRUE);
  common::AddColumn(projectGrid_, {.text = os::Text(IDS_PROJECT), .width = 200});
  common::AddColumn(projectGrid_, {.text = os::Text(IDS_USE_FOR_GIS), .width = 200});
  projectEvents_.Connect(projectGrid_, [this](int32_t event, const com::Arguments& arguments, VARIANT*) {
    OnProjectEvent(event, arguments);
  });
  coordinateEvents_.Connect(coordinateGrid_, [this](int32_t event, auto&&...) {
    if (event == DISPID_IUltraGridEvents_EnterFocus) SetContext(1);
  });
  return ToolForm::OnInitDialog();
}

// Both grids take the width, the lower one the rest of the height.
void CoordinatePage::LayOut() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  for (const int id : {IDC_PROJECTS, IDC_COORDINATES}) {
    ui::Rect place = ui::GetWindowRect(Item(id));
    const ui::Point corner = ui::ScreenToClient(hwnd(), place.TopLeft());
    // The projects keep their height; the coordinates reach down to a margin as wide as the one on
    // the left. In a client area of 400 by 300, a lower grid at (7, 120) ends at 393 and 293. In
    // one only 40 wide, the right edge is held at 57, 50 beyond the left.
    const int bottom = id == IDC_PROJECTS ? corner.y + place.Height() : client.bottom - corner.x;
    ui::MoveWindow(Item(id), {corner.x, corner.y, std::max(client.right - corner.x, corner.x + 50),
                              std::max(bottom, corner.y + 50)});
  }
}

ui::LRESULT CoordinatePage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == kFillAgain) {
    Show();
    if (session_->point) session_->owner->EvaluateState();
    return 0;
  }
  const ui::LRESULT result = PointPage::OnMessage(message, wParam, lParam);
  // A size message can come before OnInitDialog has fetched the grids, so the layout waits for
  // them.
  if (message == ui::WM_SIZE && projectGrid_) LayOut();
  return result;
}

// What is typed at a coordinate is stored before those of another project are shown. A text that was refused
// takes the focus back.
void CoordinatePage::OnProjectEvent(int32_t event, const com::Arguments& arguments) {
  if (event == DISPID_IUltraGridEvents_EnterFocus) {
    const bool stays = !common::StoreOpenCell(coordinateGrid_);
    SetContext(stays ? 1 : 0);
    if (stays) FocusContext();
  }
  if (event == DISPID_IUltraGridEvents_BeforeChangeCellFocus) {
    common::KeepFocusOnValues(arguments);
    // StoreOpenCell returns false for a refused text. The move to another project's cell is then
    // stopped, since selecting that project would replace the rows and lose the text.
    if (!common::StoreOpenCell(coordinateGrid_)) common::KeepFocus(arguments);
  }
  // While the grids are filled, their events come from the code and not from the user, and must
  // not change selected_. The two cases above are about focus and are handled even then.
  if (filling_) return;
  if (event == DISPID_IUltraGridEvents_CellFocusChanged && arguments[2].lVal >= 0)
    projectGrid_->SelectRow(arguments[2].lVal, VARIANT_TRUE);
  if (event != DISPID_IUltraGridEvents_RowSelectionStateChanged) return;
  VARIANT_BOOL selected = VARIANT_FALSE;
  // Looks for a selected row other than the current one: with selected_ at 0 and row 2 selected,
  // selected_ becomes 2. The pending coordinate and the halves belong to the project that is left,
  // so they are dropped before the new rows are made.
  for (std::size_t i = 0; i < projects_.size(); ++i) {
    if (i == selected_ || FAILED(projectGrid_->RowSelected(static_cast<int32_t>(i), &selected)) || !selected)
      continue;
    selected_ = i;
    pending_.Reset();
    link_.halves.clear();
    return FillCoordinates();
  }
}

// ---- what the point has

PointProject* CoordinatePage::FindProject(ISurvey* survey) {
  const auto found = std::ranges::find_if(
      projects_, [&](const PointProject& project) { return com::SameObject(project.survey, survey); });
  return found == projects_.end() ? nullptr : &*found;
}

// Finds the project or appends it, so calling it again for the same survey adds no second entry.
// The reference is to be used at once, since the next new project may move the list.
PointProject& CoordinatePage::ProjectOf(ISurvey* survey) {
  PointProject* const known = FindProject(survey);
  return known ? *known : projects_.emplace_back(PointProject{.survey = survey, .coordinates = {}});
}

// Builds projects_ anew from the point's relations, skipping objects whose kind or survey can't be
// read. Sorting can move each project to another index, so a caller must look up selected_ again
// by survey.
void CoordinatePage::ReadCoordinates() {
  projects_.clear();
  com::Ref<IEnumRel> relations;
  com::Ref<ISurveyObject> object;
  int32_t role = 0;
  VARIANT_BOOL active = VARIANT_FALSE;
  if (const auto point = session_->point.object().As<IRelsEdit>())
    point->get_ModRels(voskSurveySOCoordinate, -1, relations.Out());
  if (relations) relations->Reset();
  while (relations && relations->NextRel(object.Out(), &role, &active) == S_OK && object) {
    com::Ref<ISurvey> survey;
    PointCoordinate coordinate{
        .object = object.As<ICoordinate>(), .role = role, .active = active != VARIANT_FALSE};
    const auto kind = object.As<IKVCoordinate>();
    if (!kind || FAILED(kind->get_SubType(&coordinate.kind)) || FAILED(object->get_Survey(survey.Out())) ||
        !survey)
      continue;
    ProjectOf(survey).coordinates.push_back(std::move(coordinate));
  }
  // A point without coordinates still lists its own project, so that there is a place to append
  // the first one. The list stays empty only if that survey is gone too and none was included.
  if (const auto its = session_->point.survey(); its && projects_.empty()) ProjectOf(its);
  for (const com::Ref<ISurvey>& included : included_) ProjectOf(included);
  // Relations come in an order that changes with every store.
  std::ranges::sort(projects_, {}, [](const PointProject& project) { return IdOf(project.survey); });
  for (PointProject& project : projects_) {
    std::ranges::sort(project.coordinates, {}, [](const PointCoordinate& coordinate) {
      return common::GetSurveyObjectIDs(coordinate.object).id;
    });
  }
}

// ---- the grids

void CoordinatePage::Start() {
  Clear();
  selected_ = 0;
  SetContext(0);
  Show();
}

void CoordinatePage::Clear() {
  included_.clear();
  pending_.Reset();
  link_.halves.clear();
  projects_.clear();
  EmptyGrids();
}

void CoordinatePage::EmptyGrids() {
  const common::Raised filling(&filling_);
  if (projectGrid_) projectGrid_->Clear();
  if (coordinateGrid_) coordinateGrid_->Clear();
}

// What is typed belongs to the unit it was typed in.
void CoordinatePage::UnitsChanged() {
  if (coordinateGrid_) common::GiveUpOpenCell(coordinateGrid_);
}

// The user stays where he was: in a text that was refused, else at a coordinate, wherever its row is now.
void CoordinatePage::Show() {
  if (!coordinateGrid_ || !session_->point) return;
  int32_t row = -1, column = -1;
  // What the user sees is noted before ReadCoordinates replaces the list, because a row number has
  // a meaning only in the old one. Afterwards the project and the coordinate are found again as
  // objects.
  coordinateGrid_->GetActiveCell(&row, &column);
  const com::Ref<ISurvey> project = selected_ < projects_.size() ? selected().survey : nullptr;
  const com::Ref<ICoordinate> active = CoordinateAt(row), waited = pending_;
  const std::vector<PointProject> before = projects_;
  if (columns_.empty()) AddColumns();
  ReadCoordinates();
  if (projects_.empty()) return Clear();  // the point's project is gone
  const PointProject* const again = FindProject(project);
  // selected_ must be right before IsWaiting and DropOldHalves are called, as both look at the
  // selected project. If the former project is no longer listed, the first one is taken.
  selected_ = again ? static_cast<std::size_t>(again - projects_.data()) : 0;
  if (!IsWaiting()) pending_.Reset();
  DropOldHalves();
  // An open cell holds text that no object has yet. If neither the projects nor the pending
  // coordinate differ, and the project may still be edited, a refresh is enough and the text
  // survives; new rows would discard it.
  const bool sameRows = projects_ == before && pending_ == waited && IsOpen(selected().survey);
  if (sameRows && common::HasOpenCell(coordinateGrid_)) {
    coordinateGrid_->Refresh();
    return;
  }
  EmptyGrids();
  FillProjects();
  FillCoordinates();
  GoTo(active, column);
}

// True while the pending coordinate is new, lies in the selected project and that project is open.
// When this fails, Show lets go of it; once stored, it comes back as an ordinary row through
// ReadCoordinates.
bool CoordinatePage::IsWaiting() const {
  com::Ref<ISurvey> its;
  return common::GetSurveyObjectPersistState(pending_) == common::PersistState::kNew &&
         SUCCEEDED(pending_->get_Survey(its.Out())) && com::SameObject(its, selected().survey) && IsOpen(its);
}

// A row prefers typed halves to stored values. A half is therefore dropped once its coordinate has
// an easting or northing of its own, or it would hide the stored position.
void CoordinatePage::DropOldHalves() {
  const bool isOpen = IsOpen(selected().survey);
  std::erase_if(link_.halves, [&](const auto& half) {
    const auto& all = selected().coordinates;
    const auto its = std::ranges::find(all, half.first, [](const PointCoordinate& coordinate) {
      return common::GetSurveyObjectIDs(coordinate.object).id;
    });
    com::Variant x, y, z;
    return !isOpen || its == all.end() || FAILED(its->object->GetPosition(x.Out(), y.Out(), z.Out())) ||
           NumberIn(x) || NumberIn(y);
  });
}

void CoordinatePage::OnCommand(int id, int code) {
  // The halves are given up before the base class handles the cancelling, so that they no longer
  // count in Waits.
  if (id == ui::IDCANCEL) link_.halves.clear();
  PointPage::OnCommand(id, code);
}

// Half a position, of an appended coordinate or beside a height, would be gone with the form.
bool CoordinatePage::Waits() {
  com::Variant x, y, z;
  // An entry can be left without values after a cell was emptied, so the mere presence of an ID
  // doesn't mean that something waits.
  if (std::ranges::any_of(link_.halves, [](const auto& half) { return !half.second.empty(); })) return true;
  return IsWaiting() && SUCCEEDED(pending_->GetPosition(x.Out(), y.Out(), z.Out())) &&
         (NumberIn(x) || NumberIn(y) || NumberIn(z));
}

// An appended coordinate without a number loses nothing, but it's what has been done last.
bool CoordinatePage::MayGiveUp() { return (IsWaiting() && ui::IsWindowVisible(hwnd())) || Waits(); }

bool CoordinatePage::GiveUp() {
  pending_.Reset();
  link_.halves.clear();
  FillCoordinates();
  return true;
}

// The row after the last stored coordinate is the pending one. With three coordinates, rows 0 to 2
// are theirs and row 3 gives pending_, which is null if nothing was appended.
com::Ref<ICoordinate> CoordinatePage::CoordinateAt(int32_t row) const {
  if (row < 0 || selected_ >= projects_.size()) return nullptr;
  const auto& coordinates = selected().coordinates;
  return row < std::ssize(coordinates) ? coordinates[row].object : pending_;
}

void CoordinatePage::GoTo(ICoordinate* coordinate, int32_t column) {
  const auto& coordinates = selected().coordinates;
  // The loop runs one row beyond the list to reach the pending coordinate as well. If the
  // coordinate is null or no longer there, the active cell stays as it is.
  for (int32_t row = 0; coordinate && row <= std::ssize(coordinates); ++row) {
    if (common::IsSameSurveyObject(CoordinateAt(row), coordinate))
      coordinateGrid_->SetActiveCell(row, column, VARIANT_TRUE);
  }
}

// Leaves out columns whose field the dataset's coordinate class lacks, so a grid column isn't a
// CoordinateColumn: without IncludeInMean, grid column 2 is entry 3 of kColumns. columns_
// translates between them and keeps the field index, -1 for columns without a field. If there is
// no schema, columns_ stays empty and the next Show tries again.
void CoordinatePage::AddColumns() {
  const auto schema = common::FindCoordinateClass(common::DatasetOf(session_->point.object())).As<ISchema>();
  for (int i = 0; schema && i < std::ssize(kColumns); ++i) {
    int32_t field = -1;
    if (kColumns[i].field &&
        (FAILED(schema->FindField(com::String(kColumns[i].field).get(), &field)) || field < 0))
      continue;
    common::AddColumn(
        coordinateGrid_,
        {.text = os::Text(IDS_COLUMN_TYPE + i), .width = kColumns[i].width, .right = kColumns[i].right});
    columns_.emplace_back(static_cast<CoordinateColumn>(i), field);
  }
}

void CoordinatePage::FillProjects() {
  // SetActiveCell and SelectRow below raise the same events as a click; the flag keeps
  // OnProjectEvent from taking them for a change of project.
  const common::Raised filling(&filling_);
  projectGrid_->put_ReadOnly(IsEditing() ? VARIANT_FALSE : VARIANT_TRUE);
  for (std::size_t i = 0; i < projects_.size(); ++i) {
    const PointProject& project = projects_[i];
    const bool isOpen = IsOpen(project.survey);
    const bool maySwitch = isOpen && !session_->readOnly && MaySwitchPosition(projects_, i);
    const bool counts = project.MakesPosition() || !project.HasCurrent();  // as its first coordinate will
    com::Ref<ProjectRow> row;
    if (FAILED(com::Create(&row, &link_, project.survey.get(), counts, maySwitch))) return;
    projectGrid_->InsertRow(-1, row);
    projectGrid_->put_ReadOnlyRow(static_cast<int32_t>(i), isOpen ? VARIANT_FALSE : VARIANT_TRUE);
  }
  projectGrid_->Refresh();
  const auto row = static_cast<int32_t>(selected_);
  projectGrid_->SetActiveCell(row, 1, VARIANT_FALSE);  // names never take the focus
  projectGrid_->SelectRow(row, VARIANT_TRUE);
}

// Needs a valid selected_. Rows are inserted in the order of the project's coordinates with the
// pending one last, which is the order CoordinateAt relies on.
void CoordinatePage::FillCoordinates() {
  com::String name;
  coordinateGrid_->Clear();
  selected().survey->GetName(name.Out());
  ui::SetWindowText(Item(IDC_COORDINATES_LABEL), os::Text(IDS_COORDINATES_OF) + u" " + name.str() + u":");
  coordinateGrid_->put_ReadOnly(IsOpen(selected().survey) ? VARIANT_FALSE : VARIANT_TRUE);
  const auto insert = [&](CoordinateRow::Content content) {
    com::Ref<CoordinateRow> made;
    if (SUCCEEDED(com::Create(&made, &link_, std::move(content)))) coordinateGrid_->InsertRow(-1, made);
  };
  for (const PointCoordinate& coordinate : selected().coordinates)
    insert({.coordinate = coordinate, .columns = columns_});
  if (pending_) insert({.coordinate = {.object = pending_}, .attached = false, .columns = columns_});
  coordinateGrid_->Refresh();
}

// False if either grid refuses its open text; the second isn't tried when the first refuses.
bool CoordinatePage::Commit() {
  return common::StoreOpenCell(projectGrid_) && common::StoreOpenCell(coordinateGrid_);
}

// ---- commands

bool CoordinatePage::IsEditing() const {
  voskSurveyEditState state = voskSurveyStateNotEditing;
  com::Ref<IHostWorkspace> edited, own;
  const auto sketch = session_->editor.As<ISurveyEditorSketch>();
  return sketch && session_->point && SUCCEEDED(session_->editor->get_EditState(&state)) &&
         state != voskSurveyStateNotEditing && state != voskSurveyStateEditingLocked &&
         SUCCEEDED(sketch->get_EditWorkspace(edited.Out())) && edited &&
         SUCCEEDED(session_->point.surveyClass()->GetWorkspace(own.Out())) && com::SameObject(edited, own);
}

// No survey counts as locked, so IsOpen is false for null.
bool CoordinatePage::IsLocked(ISurvey* survey) {
  VARIANT_BOOL locked = VARIANT_FALSE;
  return !survey || (SUCCEEDED(survey->IsLocked(&locked)) && locked);
}

com::Ref<ICoordinate> CoordinatePage::ClickedCoordinate(ui::Point screen) {
  if (!common::GoToRowAt(coordinateGrid_, screen)) return nullptr;
  // One more than the stored coordinates, so that the row of the pending one is looked at too.
  const auto count = static_cast<int32_t>(selected().coordinates.size()) + 1;
  const std::vector<int32_t> rows = common::SelectedRowsOf(coordinateGrid_, count);
  return rows.empty() ? nullptr : CoordinateAt(rows.front());
}

// With others set, projects that are already listed are left out as well. The result is null
// rather than an empty enumeration, and ShowMenu uses that to disable its items.
com::Ref<IEnumSurvey> CoordinatePage::OpenSurveys(bool others) {
  std::vector<com::Ref<ISurvey>> open = common::SurveysOf(common::DatasetOf(session_->point.object()));
  std::erase_if(open, [&](const com::Ref<ISurvey>& survey) {
    return IsLocked(survey) || (others && FindProject(survey));
  });
  if (open.empty()) return nullptr;
  return com::Make<com::EnumerationOf<IEnumSurvey, ISurvey>>(std::move(open));
}

com::Ref<ISurvey> CoordinatePage::AskForSurvey(IEnumSurvey* surveys) {
  ProjectDialog dialog(surveys);
  return dialog.DoModal(hwnd()) == ui::IDOK ? dialog.chosen : nullptr;
}

bool CoordinatePage::ShowMenu(ui::Point screen) {
  const auto isIn = [&](int id) { return ui::GetWindowRect(Item(id)).Contains(screen); };
  const bool onProjects = isIn(IDC_PROJECTS);
  if (projects_.empty() || (!onProjects && !isIn(IDC_COORDINATES))) return PointPage::ShowMenu(screen);
  // Open texts are stored first, so that the commands work on what the user sees. If one is
  // refused, the click counts as handled and no menu appears.
  if (!Commit()) return true;
  const com::Ref<ICoordinate> coordinate = onProjects ? nullptr : ClickedCoordinate(screen);
  // These objects are held by reference because the menu runs its own message loop. A posted
  // kFillAgain, perhaps from the Commit above, can arrive there and replace projects_ and the rows
  // before the chosen command runs.
  const com::Ref<ISurvey> survey = selected().survey;
  const com::Ref<IEnumSurvey> others = OpenSurveys(true), targets = OpenSurveys(false);
  const com::Ref<ISurveyCoordinate> edited(session_->point.edited());
  voskSurveyKVCoordinateType kind{};
  if (const auto typed = coordinate.As<IKVCoordinate>()) typed->get_SubType(&kind);
  const bool editing = IsEditing(), open = IsOpen(survey);
  ui::Menu menu = ui::Menu::Load(IDM_POINT).Popup(onProjects ? 2 : 1);
  menu.Enable(IDM_GOTO_COMPUTATION, kind == voskSurveyKVCoordinateComputed);
  // Sending copies a coordinate, so its own project may be locked; there must be an open target
  // and an edit session. A pending coordinate isn't stored yet and can't be sent.
  menu.Enable(IDM_SEND_TO, coordinate && !com::SameObject(coordinate, pending_) && targets && editing);
  menu.Enable(IDM_APPEND, open);
  menu.Enable(IDM_ADD_GIS, open && session_->point.position().IsComplete());
  menu.Enable(IDM_DELETE, kind == voskSurveyKVCoordinateImported && open);
  menu.Enable(IDM_INCLUDE_PROJECT, others && editing);
  const auto explorer = session_->editor.As<ISurveyExplorer>();
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_TRUE);
  const int32_t chosen = ui::TrackPopupMenu(menu, screen, hwnd(), ui::TPM_RETURNCMD);
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_FALSE);
  switch (chosen) {
    case IDM_APPEND:
      Append();
      break;
    case IDM_ADD_GIS:
      Add(survey, edited);
      break;
    case IDM_DELETE:
      Delete(coordinate);
      break;
    case IDM_GOTO_COMPUTATION:
      OpenComputation(coordinate);
      break;
    case IDM_SEND_TO:
      if (const auto target = AskForSurvey(targets)) Add(target, coordinate.As<ISurveyCoordinate>());
      break;
    case IDM_INCLUDE_PROJECT:
      if (const auto added = AskForSurvey(others)) {
        // The list is built from relations, and this project may have none to the point. included_
        // makes each later reading list it again.
        included_.push_back(added);
        Show();
      }
      break;
    default:
      break;
  }
  return true;
}

// What is typed next belongs to the new coordinate.
void CoordinatePage::Append() {
  // A coordinate that is already pending is used again, so there is at most one at a time.
  if (!pending_ && FAILED(common::NewCoordinateIn(selected().survey, &pending_))) return;
  const auto easting =
      std::ranges::find(columns_, CoordinateColumn::kEasting, &std::pair<CoordinateColumn, int32_t>::first);
  FillCoordinates();
  SetContext(1);
  FocusContext();
  // The position in columns_ is the grid column. The row must exist before it can be made active,
  // hence the filling above.
  GoTo(pending_, static_cast<int32_t>(easting - columns_.begin()));
}

void CoordinatePage::AppendIn(ISurvey* survey) {
  if (!IsOpen(survey)) return;
  // The survey is included first, so ReadCoordinates is sure to list it and FindProject can't
  // return null. Show then keeps it selected, and drops a coordinate that was pending in another
  // project.
  included_.emplace_back(survey);
  ReadCoordinates();
  selected_ = static_cast<std::size_t>(FindProject(survey) - projects_.data());
  Show();
  Append();
}

void CoordinatePage::Add(ISurvey* survey, ISurveyCoordinate* source) {
  com::Ref<ICoordinate> made;
  if (FAILED(common::NewCoordinateIn(survey, &made))) return;
  const auto target = made.As<ISurveyCoordinate>();
  // The new coordinate gets its values inside the store step, so a failed Assign fails the whole
  // step. The grids are filled again either way.
  session_->Store(made, true, IDS_NEW_COORDINATE,
                  [&] { return target ? target->Assign(source) : E_UNEXPECTED; });
  link_.changed();
}

void CoordinatePage::Delete(ICoordinate* coordinate) {
  // A pending coordinate isn't in the database; letting go of it is all there is to do, without a
  // store step.
  if (com::SameObject(coordinate, pending_)) {
    pending_.Reset();
    return FillCoordinates();
  }
  const auto its = com::Query<IKVCoordinate>(coordinate);
  session_->Store(nullptr, false, IDS_DELETE_COORDINATE,
                  [&] { return session_->point.point()->DeleteCoordinate(its); });
  link_.changed();
}

void CoordinatePage::OpenComputation(ICoordinate* coordinate) {
  com::Ref<ISurveyObject> computation;
  com::Ref<ISurveyClass> its;
  com::Ref<ISingleObjectResultSetDef> definition;
  com::String name;
  // Does nothing for a coordinate without a computation. Otherwise the computation is wrapped in a
  // result set of one object, under the name of its class, and shown in the explorer.
  if (FAILED(coordinate->get_Computation(computation.Out())) || !computation) return;
  if (SUCCEEDED(computation->get_SurveyClass(its.Out())) && its) its->GetName(name.Out());
  if (FAILED(com::CreateObject(CLSID_SingleObjectResultSetDef, &definition))) return;
  definition->SetObject(name.get(), computation);
  common::ShowInExplorer(session_->editor, {}, definition, voskSurveyRSViewDetail);
}

}  // namespace markcraft
