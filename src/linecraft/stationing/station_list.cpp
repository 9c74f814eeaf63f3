/*
 * Fills a grid with the segments of a stationing, takes what is typed there and has it saved. Rows
 * write into the segments and leave a step text in list_.changed; Store closes the open cell and
 * passes that step to events_.save. Read rebuilds the rows and brings the user back to where he
 * was, using place_, which Remember fills before the old rows go. While busy_ is raised, the
 * grid's own events neither store nor report that it was left. The menu and the Tab and Return
 * keys work on the same segments.
 */
#include "linecraft/stationing/station_list.h"

#include <algorithm>

#include "com/module.h"
#include "common/controls/grid_columns.h"
#include "common/map/map_sights.h"
#include "common/objects/survey_objects.h"
#include "common/raised.h"
#include "common/tool_forms/result_table.h"
#include "linecraft/resource_ids.h"
#include "ui/windows/menu.h"

namespace linecraft {

namespace {

struct ColumnText {
  int text, width;
};
// Indexed by StationRow::Column, so the entries have to stand in the order of that enum. The
// assertion below checks their number, not their order.
constexpr ColumnText kColumns[] = {{IDS_COLUMN_SEGMENT, 86}, {IDS_COLUMN_VALUE, 74},
                                   {IDS_COLUMN_FITTED, 74},  {IDS_COLUMN_ALONG, 84},
                                   {IDS_COLUMN_OFFSET, 74},  {IDS_COLUMN_STATION, 78}};
static_assert(std::size(kColumns) == StationRow::kColumnCount);

}  // namespace

// Rows are given the address of list_ in Read, so this object must stay where it is while they
// live.
StationList::StationList(ToolSession* session, Stationing* stationing, Events events)
    : events_(std::move(events)),
      list_{.session = session,
            .stationing = stationing,
            .label = common::ModelSurveyFieldValue(CLSID_PointModel, 0, u".")} {}

void StationList::Attach(IUltraGrid* grid) {
  grid_ = grid;
  if (!grid_) return;
  common::StoreTypedCells(grid_);
  grid_->put_EatTabKey(VARIANT_TRUE);
  grid_->put_EatEscRet(VARIANT_TRUE);
  grid_->put_KeepFocusCell(VARIANT_TRUE);
  // These keys come back as AccelerateKey events, which OnEvent passes to OnKey.
  for (const int32_t key : {ui::VK_RETURN, ui::VK_TAB}) grid_->AddKeyAccelerator(key, key, 0);
  common::TellOfNumbers(grid_);
  listener_.Connect(
      grid_, [this](int32_t event, const com::Arguments& arguments, VARIANT*) { OnEvent(event, arguments); });
}

// Even or otherwise not variable stationings show four columns: value, along, offset and point.
// Variable ones add the type in front, and the fitted value if they are proportional.
void StationList::SetColumns() {
  const Stationing& stationing = *list_.stationing;
  std::vector<StationRow::Column> columns;
  for (int i = 0; i < StationRow::kColumnCount; ++i) {
    const auto column = static_cast<StationRow::Column>(i);
    if (column == StationRow::kType && !stationing.IsVariable()) continue;
    if (column == StationRow::kFitted && !(stationing.IsVariable() && stationing.proportional)) continue;
    columns.push_back(column);
  }
  // Columns are rebuilt only when the set differs. The remembered place goes with them, because
  // its column index counts in the old set.
  if (columns != list_.columns) {
    list_.columns = columns;
    place_ = {};
    grid_->RemoveAllColumns();
    for (const StationRow::Column column : columns)
      common::AddColumn(grid_, {.text = os::Text(kColumns[column].text),
                                .width = kColumns[column].width,
                                .right = column != StationRow::kType});
  }
  // All values are of one type then, which is told here.
  com::Ref<IGridColumn> values;
  // Stations stay where they are until the next value is known.
  const SegmentType type = stationing.IsEven()           ? voskSurveyCOGOStationAndOffestSegmentDist
                           : stationing.segments.empty() ? stationing.placeBy
                                                         : stationing.segments.front()->type;
  // Without the type column, the values stand in column 0.
  if (!stationing.IsVariable() && SUCCEEDED(grid_->get_Column(0, values.Out())))
    values->put_HeaderText(com::String(os::Text(TextOf(type))).get());
}

void StationList::Read() {
  const common::Raised busy(&busy_);
  Stationing& stationing = *list_.stationing;
  // Has to come before the rows and the grid are emptied, as it reads both. After Clear there are
  // no rows, and what Clear remembered stays.
  Remember();
  // A place in another computation means nothing here. This matters after Clear, when the
  // computation may have changed before the rows are read again.
  if (place_.computation != common::GetSurveyObjectIDs(list_.session->computation).id) place_ = {};
  list_.changed = 0;
  rows_.clear();
  if (!grid_) return;
  grid_->Clear();
  SetColumns();
  // Adds to the segments themselves, so it has to run before rows are made from them.
  if (stationing.IsVariable() && !list_.session->readOnly) LeaveEmpty();
  for (const Stationing::Segment& segment : stationing.segments) {
    com::Ref<StationRow> row;
    if (FAILED(com::Create(&row, &list_, segment))) continue;
    rows_.push_back(row);
    grid_->InsertRow(-1, row);
  }
  // Its point is the end.
  if (stationing.IsEven() && !stationing.segments.empty())
    grid_->put_ReadOnlyRow(static_cast<int32_t>(stationing.segments.size()) - 1, VARIANT_TRUE);
  // Still under busy_, so that moving the active cell doesn't store anything.
  GoBack();
  grid_->Refresh();
}

void StationList::Remember() {
  if (!grid_ || rows_.empty()) return;
  grid_->GetActiveCell(&place_.row, &place_.column);
  place_.computation = common::GetSurveyObjectIDs(list_.session->computation).id;
  place_.stations = Stations();
  // Taken from the row on display, since the list of segments may have changed already. The grid
  // may also have no active cell, or one beyond the rows.
  place_.atEmpty =
      place_.row >= 0 && place_.row < std::ssize(rows_) && !rows_[place_.row]->segment()->IsEntered();
}

// Segments without a value are left out. The id tells apart stations of equal value, and comes
// from the measurement if there is one, else from the point.
std::vector<StationList::Station> StationList::Stations() const {
  std::vector<Station> stations;
  for (const Stationing::Segment& segment : list_.stationing->segments) {
    const auto& known = segment->measurement ? segment->measurement : segment->point;
    if (segment->IsEntered())
      stations.emplace_back(segment->value.dblVal, common::GetSurveyObjectIDs(known).id);
  }
  return stations;
}

// The row of a station that is gone, as after an undo, or the one behind the last: there typing goes on.
void StationList::LeaveEmpty() {
  Stationing& stationing = *list_.stationing;
  const std::vector<Station> stations = Stations();
  // Fewer stations than before: the first difference shows the gap. If A, B, C became A, C, they
  // differ at 1, and the empty row is put there. With nothing remembered, this branch isn't taken.
  if (stations.size() < place_.stations.size()) {
    const auto first = place_.stations.begin();
    // The new list is shorter, so this can't be the end of the old one and may be dereferenced.
    auto gone = std::ranges::mismatch(stations, place_.stations).in2;
    // Angles without points may be alike: he was at the one that is gone.
    while (gone - first > std::max(place_.row, 0) && *std::prev(gone) == *gone) --gone;
    // Of three equal stations with the user at row 1, two are left: the lists differ at 2, and the
    // loop above steps back to 1.
    place_.row = static_cast<int32_t>(gone - first);
    stationing.AddEmpty(static_cast<std::size_t>(place_.row));
  } else if (std::ranges::none_of(stationing.segments, [](const auto& its) { return its->IsEmpty(); })) {
    stationing.AddEmpty(stationing.segments.size());
  }
}

// What is typed first is the value, or the offset where values are given. Only along an arc there is a type
// to choose.
void StationList::GoBack() {
  const Stationing& stationing = *list_.stationing;
  const auto& segments = stationing.segments;
  const bool asksType = stationing.IsVariable() && stationing.way.kind() == WayKind::kArc;
  // With no active cell and a type to choose, no cell is set. The test for segments also keeps the
  // upper bound of the clamp below from being negative.
  if (segments.empty() || (place_.row < 0 && asksType)) return;
  const auto empty =
      std::ranges::find_if(segments, [](const auto& segment) { return !segment->IsEntered(); });
  // A remembered row 5 among three segments becomes 2, and -1 becomes 0.
  auto there = segments.begin() + std::clamp<std::ptrdiff_t>(place_.row, 0, std::ssize(segments) - 1);
  // He was about to type a new station, but an entered one stands there now. Typing must not
  // change it, so he goes to the first without a value.
  if (place_.atEmpty && (*there)->IsEntered() && empty != segments.end()) there = empty;
  const auto first = stationing.IsVariable() ? StationRow::kValue : StationRow::kOffset;
  // The position among the columns shown, which differs from the enum when some are left out.
  const auto column = std::ranges::find(list_.columns, first) - list_.columns.begin();
  // A segment without a value starts at its first input. Otherwise his column is kept, except that
  // column 0 is skipped when there is no type to choose in it.
  const bool isAtFirst = !(*there)->IsEntered() || (!asksType && place_.column <= 0);
  grid_->SetActiveCell(static_cast<int32_t>(there - segments.begin()),
                       isAtFirst ? static_cast<int32_t>(column) : place_.column, VARIANT_TRUE);
}

void StationList::Clear() {
  const common::Raised busy(&busy_);
  // Before the rows go, so that the next Read can compare the stations and find the place again.
  Remember();
  list_.changed = 0;
  rows_.clear();
  list_.label.Refresh();  // it would keep its dataset open
  if (grid_) grid_->Clear();
}

void StationList::ApplyReadOnly() {
  if (grid_) grid_->put_ReadOnly(list_.session->readOnly ? VARIANT_TRUE : VARIANT_FALSE);
}

// ---- typing

void StationList::OnEvent(int32_t event, const com::Arguments& arguments) {
  switch (event) {
    case DISPID_IUltraGridEvents_EnterFocus:
      events_.entered();
      break;
    case DISPID_IUltraGridEvents_KillFocus:
      if (!busy_) events_.left();
      break;
    case DISPID_IUltraGridEvents_CellFocusChanged:
      if (!busy_) Store();
      break;
    // Numbers arrive here too. For Tab and Return the flag is set only if OnKey has dealt with the
    // key.
    case DISPID_IUltraGridEvents_AccelerateKey:
      if (arguments[0].lVal != ui::VK_RETURN && arguments[0].lVal != ui::VK_TAB) {
        OnNumber();
      } else if (OnKey()) {
        *static_cast<VARIANT_BOOL*>(arguments[2].byref) = VARIANT_TRUE;
      }
      break;
    default:
      break;
  }
}

bool StationList::GoTo(int32_t row, StationRow::Column column) {
  const auto place = std::ranges::find(list_.columns, column) - list_.columns.begin();
  com::Ref<IGridRow> there;
  com::String text;
  if (FAILED(grid_->SetActiveCell(row, static_cast<int32_t>(place), VARIANT_TRUE))) return false;
  // A station without a point is offered the next name.
  if (column == StationRow::kPoint && SUCCEEDED(grid_->get_Row(row, there.Out())) && there &&
      SUCCEEDED(there->get_Text(static_cast<int32_t>(place), text.Out())) && text.view().empty())
    grid_->StartEdit();
  return true;
}

// True means the key is used up. From the type it leads to the value, from there and from computed
// cells to the offset, then to the point, and from the point to the next row.
bool StationList::OnKey() {
  const Stationing& stationing = *list_.stationing;
  int32_t row = -1, place = -1, rows = 0;
  grid_->GetActiveCell(&row, &place);
  grid_->get_RowCount(&rows);
  if (list_.session->readOnly || row < 0 || row >= rows || place < 0 || place >= std::ssize(list_.columns))
    return false;
  switch (list_.columns[place]) {
    case StationRow::kType:
      return GoTo(row, StationRow::kValue);
    case StationRow::kValue:
    case StationRow::kFitted:
    case StationRow::kAlong:
      return GoTo(row, StationRow::kOffset);
    case StationRow::kOffset:
      return GoTo(row, StationRow::kPoint);
    default:
      break;
  }
  // What was typed needs the user: the key is used up and the cell stays.
  if (!Store()) return true;
  if (stationing.IsVariable() && row + 1 == rows) AddEmpty(stationing.segments.size());
  // The last row of an even stationing is read-only and can't be gone to. With five rows, Return
  // at the point of row 2 leads to row 3; from row 3 the key isn't used.
  const bool fits = row + 1 < rows - (stationing.IsEven() ? 1 : 0) || stationing.IsVariable();
  return fits && GoTo(row + 1, stationing.IsVariable() ? StationRow::kValue : StationRow::kOffset);
}

// Behind a type the value is meant, behind computed distances the offset.
void StationList::OnNumber() {
  int32_t row = -1, place = -1;
  grid_->GetActiveCell(&row, &place);
  if (list_.session->readOnly || row < 0 || place < 0 || place >= std::ssize(list_.columns)) return;
  const StationRow::Column column = list_.columns[place];
  if (column == StationRow::kType) {
    GoTo(row, StationRow::kValue);
  } else if (column < StationRow::kOffset &&
             (column != StationRow::kValue || !list_.stationing->IsVariable())) {
    GoTo(row, StationRow::kOffset);
  }
}

bool StationList::Store() {
  // Calls that come back in through the grid's events while it stores or is filled have nothing to
  // do.
  if (!grid_ || busy_) return true;
  const common::Raised busy(&busy_);
  if (!common::StoreOpenCell(grid_)) return false;
  if (!list_.changed) return true;
  // The step is taken out before saving, so it is handed over once, even if saving fails.
  if (!events_.save(std::exchange(list_.changed, 0))) return false;
  // A new value or offset can change computed cells in other rows as well.
  grid_->Refresh();
  return true;
}

// ---- the menu

// What is typed next belongs there.
Stationing::Segment StationList::AddEmpty(std::size_t at) {
  list_.stationing->AddEmpty(at);
  Read();
  const auto& segments = list_.stationing->segments;
  // Looked up after Read, which may itself have changed the segments. One without a value has to
  // be there, as it is dereferenced below.
  const auto empty = std::ranges::find_if(segments, [](const auto& segment) { return segment->IsEmpty(); });
  GoTo(static_cast<int32_t>(empty - segments.begin()), StationRow::kValue);
  return *empty;
}

bool StationList::HasInserted() const {
  const auto& segments = list_.stationing->segments;
  // If the segment has been dropped since, lock gives null and nothing is found. The last one
  // doesn't count: that is where typing goes on anyway.
  const auto at = std::ranges::find(segments, inserted_.lock());
  return at != segments.end() && *at != segments.back() && (*at)->IsEmpty();
}

void StationList::Remove(std::size_t at) {
  std::vector<Stationing::Segment>& segments = list_.stationing->segments;
  const bool wasEntered = segments[at]->IsEntered();
  segments.erase(segments.begin() + static_cast<std::ptrdiff_t>(at));
  // A segment without a value isn't part of the computation, so its row goes without saving. If
  // saving is refused, the rows aren't read again.
  if (!wasEntered || events_.save(IDS_REMOVE_SEGMENT)) Read();
}

bool StationList::ShowMenu(ui::HWND owner, ui::Point screen) {
  const auto& naming = list_.session->naming;
  const bool isVariable = list_.stationing->IsVariable();
  VARIANT_BOOL animates = VARIANT_FALSE;
  // An open cell is stored first, because the commands below change the list under it. If it needs
  // the user, no menu appears.
  if (!grid_ || !Store()) return true;
  // The row under the pointer is made current before the selection is read, so the commands apply
  // to it.
  common::GoToRowAt(grid_, screen);
  const std::vector<Stationing::Segment>& segments = list_.stationing->segments;
  const std::vector<int32_t> rows = common::SelectedRowsOf(grid_, static_cast<int32_t>(segments.size()));
  // With several rows selected, the commands work on the first; with none, this is the end of the
  // list.
  const std::size_t at = rows.empty() ? segments.size() : static_cast<std::size_t>(rows.front());
  const com::Ref<ISurveyObject> point =
      rows.empty() ? com::Ref<ISurveyObject>() : list_.stationing->PointOf(segments[at]);
  const bool edits = isVariable && !list_.session->readOnly;
  if (naming) naming->get_CoolFlash(&animates);
  ui::Menu menu = ui::Menu::Load(IDM_STATIONS).Popup(isVariable ? 0 : 1);
  for (const int id : {IDM_STATION_FLASH, IDM_STATION_PAN}) menu.Enable(id, point != nullptr);
  menu.Enable(IDM_STATION_APPEND, edits);
  for (const int id : {IDM_STATION_INSERT, IDM_STATION_REMOVE}) menu.Enable(id, edits && !rows.empty());
  menu.Check(IDM_STATION_COOL_FLASH, animates != VARIANT_FALSE);
  switch (list_.session->Choose(menu, owner, screen)) {
    case IDM_STATION_FLASH:
      common::FlashOnMap(list_.session->editor, point, animates != VARIANT_FALSE);
      break;
    case IDM_STATION_PAN:
      common::PanMapTo(list_.session->editor, point);
      break;
    case IDM_STATION_COOL_FLASH:
      if (naming) naming->put_CoolFlash(animates ? VARIANT_FALSE : VARIANT_TRUE);
      break;
    case IDM_STATION_APPEND:
      AddEmpty(segments.size());
      break;
    case IDM_STATION_INSERT:
      // Kept weakly, for HasInserted to tell whether this one still waits for its value.
      inserted_ = AddEmpty(at);
      break;
    case IDM_STATION_REMOVE:
      Remove(at);
      break;
    default:
      break;
  }
  return true;
}

}  // namespace linecraft
