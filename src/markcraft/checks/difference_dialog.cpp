/*
 * Lists the coordinates of one point at a time in a grid, with their differences from the one they
 * are compared with. Show stores the check and the points before the window opens; OnInitDialog
 * then lays out the columns and calls ShowPoint, which checks the current point and fills the
 * rows. Moving, settling and refreshing all come back to ShowPoint. The method and limits in
 * check_ decide both the columns and the cells, so AddColumns and FillRows must agree on their
 * order.
 */
#include "markcraft/checks/difference_dialog.h"

#include <algorithm>

#include "common/controls/grid_columns.h"
#include "common/controls/grid_rows.h"
#include "common/objects/survey_fields.h"
#include "common/tool_forms/result_table.h"
#include "common/values/spatial_units.h"
#include "markcraft/checks/point_header.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/windows/menu.h"

namespace markcraft {

namespace {

// The lowest byte is the red one, as in a Windows COLORREF.
constexpr uint32_t kRed = 0x0000E6, kGrey = 0xC0C0C0;

struct Cell {
  std::u16string text;
  bool exceeds = false;
};

// Owns its texts, so a row in the grid doesn't depend on shown_ once it is made. A column without
// a cell reads as empty text in the default colour.
class DifferenceRow final : public common::GridRow<DifferenceRow> {
 public:
  HRESULT FinalConstruct(std::vector<Cell> cells) {
    cells_ = std::move(cells);
    return S_OK;
  }
  HRESULT get_Text(int32_t column, BSTR* text) override {
    return com::CopyText(Has(column) ? cells_[column].text : u"", text);
  }
  HRESULT get_TextColor(int32_t column, uint32_t* color) override {
    return com::Answer(Has(column) && cells_[column].exceeds ? kRed : kGridNoColor, color);
  }

 private:
  bool Has(int32_t column) const { return column >= 0 && column < std::ssize(cells_); }
  std::vector<Cell> cells_;
};

// Sorts the coordinates of a local check, the smallest value first. One that can't tell its time
// gets 0.
int32_t AgeOf(const CheckedCoordinate& checked) {
  int32_t modified = 0;
  const auto object = checked.coordinate.As<ISurveyObject>();
  if (object) object->get_LatestModified(&modified);
  return modified;
}

// Empty without a survey, as for the row that the others are compared with.
std::u16string NameOf(ISurvey* survey) {
  com::String name;
  if (survey) survey->GetName(name.Out());
  return name.str();
}

}  // namespace

// Keeps a reference to the points, which is why ListCommand declares them before its window: they
// are then destroyed after it. When the list can't go to an index, the point on display stays.
DifferenceDialog::DifferenceDialog(const NetworkPoints* points)
    : HelpDialog(IDD_DIFFERENCES), points_(*points), navigator_([this](int index) {
        if (list_.GoTo(index)) ShowPoint();
      }) {}

// Lets go of the control before the window that hosts it is destroyed.
DifferenceDialog::~DifferenceDialog() {
  grid_.Reset();
  Destroy();
}

// OnInitDialog draws the first point, so the check, the list and the units have to be in place
// before the window opens.
bool DifferenceDialog::Show(const CoordinateCheck& check, const std::vector<com::Ref<ISurveyPoint>>& points) {
  check_ = check;
  list_.Fill(points);
  units_.SetSurveyEditor(points_.parts.surveys);
  return Open(points_.parts.Window());
}

bool DifferenceDialog::OnInitDialog() {
  grid_ = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_DIFFERENCE_ROWS);
  navigator_.OpenAt(hwnd(), NavigatorPlace(hwnd(), IDC_DIFFERENCE_ROWS, ui::IDCANCEL));
  // Columns come before ShowPoint, which adds the rows. Without the grid the header and the
  // navigator still work.
  if (grid_) AddColumns();
  ShowPoint();
  ui::SetFocus(Item(IDC_DIFFERENCE_SOLVED));
  // False keeps the focus that was just set; true would let Windows choose the control.
  return false;
}

// A local check of horizontal limits alone gives five columns: in the mean, two differences and
// two coordinates. A global one with both limits gives eight. FillRows must push as many cells in
// the same order, since a row finds its text by column number alone.
void DifferenceDialog::AddColumns() {
  const auto add = [&](int text, int width, bool right) {
    common::AddColumn(grid_, {.text = os::Text(text), .width = width, .right = right});
  };
  const bool horizontal = check_.limits().horizontal.has_value(),
             vertical = check_.limits().vertical.has_value();
  add(IDS_COLUMN_IN_MEAN, 70, false);
  if (check_.method() == CheckMethod::kGlobal) add(IDS_COLUMN_SURVEY, 80, false);
  if (horizontal) {
    add(IDS_COLUMN_DELTA_EASTING, 90, true);
    add(IDS_COLUMN_DELTA_NORTHING, 90, true);
  }
  if (vertical) add(IDS_COLUMN_DELTA_ELEVATION, 90, true);
  if (horizontal) {
    add(IDS_COLUMN_EASTING, 100, true);
    add(IDS_COLUMN_NORTHING, 100, true);
  }
  if (vertical) add(IDS_COLUMN_ELEVATION, 90, true);
}

// ---- the point

void DifferenceDialog::ShowPoint() {
  list_.SkipGone();
  const com::Ref<ISurveyPoint> point = list_.Current();
  // Checked anew at each display instead of kept from the search, so a refresh picks up edits.
  // When the list has run out, an empty CheckedPoint clears the rows.
  shown_ = point ? check_.Check(point) : CheckedPoint();
  if (check_.method() == CheckMethod::kLocal) {
    // Sorts shown_ itself and not a copy, because ShowMenu turns a row number back into an index
    // of this vector.
    std::ranges::stable_sort(shown_.coordinates, {}, AgeOf);
  } else {
    std::ranges::stable_sort(shown_.coordinates, {}, [](const auto& one) { return NameOf(one.survey); });
  }
  ShowPointHeader(hwnd(), IDC_DIFFERENCE_POINT, IDC_DIFFERENCE_PROJECT, point);
  ui::EnableWindow(Item(IDC_DIFFERENCE_SOLVED), static_cast<bool>(point));
  navigator_.SetPosition(list_.position(), list_.count());
  if (grid_) FillRows();
}

// Rebuilds all rows from shown_. The row of the current coordinate comes first if there is one,
// then one row for each checked coordinate.
void DifferenceDialog::FillRows() {
  com::Ref<IUnitbase> planar, height;
  const bool global = check_.method() == CheckMethod::kGlobal;
  const bool horizontal = check_.limits().horizontal.has_value(),
             vertical = check_.limits().vertical.has_value();
  // Geographic coordinates are angles and are written in another unit than projected ones.
  const auto kind = shown_.reference.As<IHostGeographicCoordinateSystem>() ? voskSurveyUOMGCSCoordinate
                                                                           : voskSurveyUOMPCSCoordinate;
  common::CreateUnitOfMeasureReference(shown_.reference, false, &planar);
  common::CreateUnitOfMeasureReference(shown_.reference, true, &height);
  units_.ResetCache(-1);  // the user may have chosen others meanwhile
  const auto written = [&](std::optional<double> value, IUnitbase* unit,
                           int32_t valueKind) -> std::u16string {
    // A value that isn't known, or can't be formatted, leaves its cell empty.
    if (!value) return {};
    com::Variant text(*value);
    return SUCCEEDED(units_.FormatInUIUnit(unit, valueKind, &text, -1)) ? std::u16string(text.Text()) : u"";
  };
  // Differences are in metres already and so have no unit of a spatial reference to pass.
  const auto length = [&](std::optional<double> metres) {
    return written(metres, nullptr, voskSurveyUOMLength);
  };
  // In the order of the columns. Without `checked` it is the one that all are compared with.
  const auto add = [&](const common::CoordinateValues& values, const CheckedCoordinate* checked) {
    // The row to compare with gets an empty Difference, so its difference cells stay blank and
    // never turn red.
    const Difference by = checked ? checked->difference : Difference();
    std::vector<Cell> cells(1);
    if (checked) cells[0].text = os::Text(checked->included ? IDS_YES : IDS_NO);
    if (global) cells.push_back({NameOf(checked ? checked->survey.get() : nullptr)});
    if (horizontal) {
      cells.push_back({length(by.east), by.eastExceeds});
      cells.push_back({length(by.north), by.northExceeds});
    }
    if (vertical) cells.push_back({length(by.up), by.upExceeds});
    if (horizontal) {
      cells.push_back({written(values.easting, planar, kind)});
      cells.push_back({written(values.northing, planar, kind)});
    }
    if (vertical) cells.push_back({written(values.height, height, voskSurveyUOMHeight)});
    grid_->InsertRow(-1, com::Make<DifferenceRow>(std::move(cells)));
  };
  grid_->Clear();
  // Added before the others, so that it is row 0, the one made grey and read-only here.
  if (shown_.current) {
    add(shown_.values, nullptr);
    grid_->put_ReadOnlyRowColor(kGrey);
    grid_->put_ReadOnlyRow(0, VARIANT_TRUE);
  }
  for (const CheckedCoordinate& checked : shown_.coordinates) add(checked.values, &checked);
  grid_->Refresh();
}

// ---- what the user does

void DifferenceDialog::OnCommand(int id, int code) {
  if (code != ui::BN_CLICKED) return;
  switch (id) {
    case IDC_DIFFERENCE_SOLVED:
      // Settling a point only takes it off this list; ShowPoint then shows what has become
      // current.
      list_.RemoveCurrent();
      return ShowPoint();
    case IDC_DIFFERENCE_REFRESH:
      return ShowPoint();
    case ui::IDCANCEL:
      Close();
  }
}

// The dialog object lives as long as its command, so closing must also empty the list and shown_,
// or they would hold on to the map's data. ListCommand calls this too when the document closes.
void DifferenceDialog::Close() {
  grid_.Reset();
  list_.Fill({});
  shown_ = {};
  Destroy();
}

ui::LRESULT DifferenceDialog::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // A click that ShowMenu doesn't take goes on to the base class.
  if (message == ui::WM_CONTEXTMENU && ShowMenu(ui::UnpackPoint(lParam))) return 0;
  return HelpDialog::OnMessage(message, wParam, lParam);
}

// Takes screen coordinates, as WM_CONTEXTMENU delivers them. False when the click is outside the
// grid.
bool DifferenceDialog::ShowMenu(ui::Point at) {
  int32_t row = -1;
  if (!grid_ || !ui::GetWindowRect(Item(IDC_DIFFERENCE_ROWS)).Contains(at)) return false;
  if (common::GoToRowAt(grid_, at)) grid_->get_ActiveRow(&row);
  const auto index = static_cast<std::size_t>(row - 1);  // after the one that all are compared with
  // Row 3 stands for coordinates[2]. Row 0, and -1 when no row was hit, would wrap round to a huge
  // index and have no coordinate.
  const bool hasCoordinate = row > 0 && index < shown_.coordinates.size();
  ui::Menu menu = ui::Menu::Load(IDM_DIFFERENCES).Popup(0);
  // Each choice but 0 indexes the coordinates below, so an entry added to this menu must be
  // disabled here as well when there is none.
  for (const int id : {IDM_GOTO_POINT, IDM_GOTO_ITS_COMPUTATION}) menu.Enable(id, hasCoordinate);
  const int32_t chosen = ui::TrackPopupMenu(menu, at, hwnd(), ui::TPM_RETURNCMD);
  if (chosen != 0) GoTo(shown_.coordinates[index], chosen == IDM_GOTO_ITS_COMPUTATION);
  return true;
}

// Shows the coordinate's computation or its point in the explorer, under the display name of that
// object's class. Does nothing if the coordinate has no such object.
void DifferenceDialog::GoTo(const CheckedCoordinate& checked, bool computation) const {
  const auto coordinate = checked.coordinate.As<ICoordinate>();
  com::Ref<ISurveyObject> object;
  com::Ref<ISurveyClass> surveyClass;
  com::String kind;
  if (!coordinate) return;
  computation ? coordinate->get_Computation(object.Out()) : coordinate->get_Point(object.Out());
  if (!object || FAILED(object->get_SurveyClass(surveyClass.Out()))) return;
  common::GetSurveyClassDisplayName(surveyClass, &kind);
  points_.ShowObject({}, kind, object);
}

}  // namespace markcraft
