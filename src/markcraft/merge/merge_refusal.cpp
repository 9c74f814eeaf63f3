/*
 * Shows why a merge was refused: the dataset and the projects concerned with their holders, which
 * can also be written to a text file. Show takes the conflict first and then either refills the
 * open window or opens it, in which case OnInitDialog does the filling. Closing destroys the
 * window only, so the same object can show the next conflict.
 */
#include "markcraft/merge/merge_refusal.h"

#include "common/controls/grid_columns.h"
#include "common/controls/grid_rows.h"
#include "common/text_file.h"
#include "os/files.h"
#include "os/resources.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/hosted_control.h"

namespace markcraft {

namespace {

// Keeps a copy of its project, so rows don't depend on `conflict_`, which the next Show replaces.
class ProjectRow final : public common::GridRow<ProjectRow> {
 public:
  HRESULT FinalConstruct(const MergeConflict::Project& project) {
    project_ = project;
    return S_OK;
  }
  HRESULT get_Text(int32_t column, BSTR* text) override {
    return com::CopyText(column == 0 ? project_.name : project_.ShownHolder(), text);
  }

 private:
  MergeConflict::Project project_;
};

}  // namespace

MergeRefusal::MergeRefusal() : HelpDialog(IDD_MERGE_REFUSED) {}

void MergeRefusal::Show(MergeConflict conflict) {
  conflict_ = std::move(conflict);
  // The columns are added once per window, in OnInitDialog; an open one needs new rows only.
  if (hwnd()) {
    Fill();
  } else {
    Open(ui::GetActiveWindow());
  }
}

bool MergeRefusal::OnInitDialog() {
  const auto grid = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_MERGE_PROJECTS);
  if (!grid) return true;
  common::AddColumn(grid, {.text = os::Text(IDS_COLUMN_PROJECT), .width = 175});
  common::AddColumn(grid, {.text = os::Text(IDS_LOCKED_BY), .width = 175});
  Fill();
  return true;
}

void MergeRefusal::Fill() {
  ui::SetDlgItemText(hwnd(), IDC_MERGE_DATASET, conflict_.dataset);
  const auto grid = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_MERGE_PROJECTS);
  if (!grid) return;
  // Without this the rows of the previous conflict would remain.
  grid->Clear();
  for (const MergeConflict::Project& project : conflict_.projects)
    grid->InsertRow(-1, com::Make<ProjectRow>(project));
  grid->Refresh();
}

void MergeRefusal::OnCommand(int id, int code) {
  if (code != ui::BN_CLICKED) return;
  if (id == IDC_MERGE_REPORT) WriteReport();
  // Escape arrives as IDCANCEL and closes the window just like the button.
  if (id == IDC_MERGE_CLOSE || id == ui::IDCANCEL) Destroy();
}

void MergeRefusal::WriteReport() {
  const auto path =
      ui::ChooseFile(hwnd(), {.save = true, .filter = os::Text(IDS_TEXT_FILES), .defaultExtension = u""});
  // No path means that the user has cancelled, which is no failure to report.
  if (!path) return;
  const os::Status written = os::ReplaceFile(*path, common::ToTextFile(ReportMergeConflict(conflict_)));
  if (!written.ok())
    ui::MessageBox(hwnd(), written.message(), os::Text(IDS_REPORT_FAILED),
                   ui::MB_OK | ui::MB_ICONEXCLAMATION);
}

}  // namespace markcraft
