/*
 * Goes through outdated points one by one and updates the current one or all of them. The list
 * holds the points, the navigator chooses among them, and ShowPoint brings header, buttons,
 * position and grid in line with the list. Whatever changes the list or its current record has to
 * call ShowPoint afterwards, as the navigator's callback, removal and Update do.
 */
#include "markcraft/checks/update_dialog.h"

#include <algorithm>

#include "common/controls/grid_columns.h"
#include "common/controls/grid_rows.h"
#include "common/editing/show_in_explorer.h"
#include "common/objects/survey_objects.h"
#include "idl/markwork.h"
#include "markcraft/checks/outdated_points.h"
#include "markcraft/checks/point_header.h"
#include "ui/dialogs/hosted_control.h"

namespace markcraft {

namespace {

class SurveyRow final : public common::GridRow<SurveyRow> {
 public:
  HRESULT FinalConstruct(OutdatedSurvey survey) {
    survey_ = std::move(survey);
    return S_OK;
  }
  // Column 0 is the name and any other the yes or no, which has to match the order in which
  // OnInitDialog adds the columns.
  HRESULT get_Text(int32_t column, BSTR* text) override {
    return com::CopyText(column == 0 ? survey_.name : os::Text(survey_.isNewer ? IDS_YES : IDS_NO), text);
  }

 private:
  OutdatedSurvey survey_;
};

}  // namespace

UpdateDialog::UpdateDialog(const NetworkPoints* points)
    : HelpDialog(IDD_UPDATE), points_(*points), navigator_([this](int index) {
        if (list_.GoTo(index)) ShowPoint();
      }) {}

// The grid's reference is given up before the window that hosts the control is destroyed.
UpdateDialog::~UpdateDialog() {
  grid_.Reset();
  Destroy();
}

// The list is filled first, because opening the dialog shows its current point.
bool UpdateDialog::Show(const std::vector<com::Ref<ISurveyPoint>>& points) {
  list_.Fill(points);
  return Open(points_.parts.Window());
}

bool UpdateDialog::OnInitDialog() {
  grid_ = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_UPDATE_ROWS);
  navigator_.OpenAt(hwnd(), NavigatorPlace(hwnd(), IDC_UPDATE_ROWS, ui::IDCANCEL));
  if (grid_) {
    common::AddColumn(grid_, {.text = os::Text(IDS_COLUMN_PROJECT), .width = 105});
    common::AddColumn(grid_, {.text = os::Text(IDS_COLUMN_OUT_OF_DATE), .width = 80});
  }
  ShowPoint();
  ui::SetFocus(Item(IDC_UPDATE_ONE));
  // False tells the dialog manager to leave the focus where it was just set.
  return false;
}

void UpdateDialog::ShowPoint() {
  // Comes first, as it can change the current record and the count that the lines below show.
  list_.SkipGone();
  const com::Ref<ISurveyPoint> point = list_.Current();
  ShowPointHeader(hwnd(), IDC_UPDATE_POINT, IDC_UPDATE_PROJECT, point);
  // Goes by the count, not by `point`: a point that can't be read just now leaves header and grid
  // empty, but stays in the list with its buttons enabled.
  for (const int button : {IDC_UPDATE_DETAILS, IDC_UPDATE_ONE, IDC_UPDATE_ALL, IDC_UPDATE_REMOVE})
    ui::EnableWindow(Item(button), list_.count() > 0);
  navigator_.SetPosition(list_.position(), list_.count());
  if (!grid_) return;
  grid_->Clear();
  if (point) {
    for (OutdatedSurvey& survey : SurveysOf(point))
      grid_->InsertRow(-1, com::Make<SurveyRow>(std::move(survey)));
  }
  grid_->Refresh();
}

void UpdateDialog::OnCommand(int id, int code) {
  if (code != ui::BN_CLICKED) return;
  if (id == ui::IDCANCEL) {
    Close();
  } else if (id == IDC_UPDATE_DETAILS) {
    ShowDetails();
  } else if (id == IDC_UPDATE_REMOVE) {
    list_.RemoveCurrent();
    ShowPoint();
  } else if (id == IDC_UPDATE_ONE) {
    Update(false);
  } else if (id == IDC_UPDATE_ALL) {
    Update(true);
  }
}

// Leaves the object ready for another Show, with no points or class held in between.
void UpdateDialog::Close() {
  grid_.Reset();
  list_.Fill({});
  Destroy();
}

void UpdateDialog::ShowDetails() const {
  com::String name;
  const com::Ref<ISurveyPoint> point = list_.Current();
  if (const auto named = point.As<IKVPoint>()) named->get_Name(name.Out());
  if (point) points_.ShowObject(os::Text(IDS_UPDATE_DETAILS), name, point);
}

// Points leave the list once they are up to date, and when others keep them from it. After a failure they
// stay.
void UpdateDialog::Update(bool all) {
  std::vector<com::Ref<ISurveyPoint>> points;
  int skipped = 0;
  HRESULT result = list_.Read(all, &points);
  com::Ref<ISurveyObject> shown;  // its form reads it again
  points_.parts.surveys->get_ActiveObject(shown.Out());
  const auto isShown = [&](const auto& point) { return common::IsSameSurveyObject(point, shown); };
  // Asked before anything is stored. If the user's form shows one of these points and may not be
  // left, the list and the points stay as they are.
  if (shown && std::ranges::any_of(points, isShown) && !common::MayLeaveForm(points_.parts.surveys)) return;
  if (SUCCEEDED(result)) {
    const ui::WaitCursor wait;
    // A single point that has gone meanwhile gives an empty vector, which succeeds, so its entry
    // is removed below.
    result = UpdatePoints(points_.parts.surveys, os::Text(IDS_UPDATE_POINT), points, &skipped);
  }
  if (FAILED(result)) {
    points_.ReportFailure(IDS_UPDATE_FAILED, IDS_POINT_LOCKED_CAPTION);
  } else if (all) {
    // Skipped points leave too: of 12 with 2 locked, 10 are stored, the list is emptied and the
    // message at the end tells of the locked ones.
    list_.Fill({});
  } else {
    list_.RemoveCurrent();
  }
  ShowPoint();
  if (SUCCEEDED(result) && skipped > 0)
    ui::MessageBox(hwnd(), os::Text(all ? IDS_POINTS_LOCKED : IDS_POINT_LOCKED),
                   os::Text(all ? IDS_POINTS_LOCKED_CAPTION : IDS_POINT_LOCKED_CAPTION),
                   ui::MB_OK | ui::MB_ICONWARNING);
}

}  // namespace markcraft
