/*
 * Lets the user choose a transformation, edit its parameters and load or save them. The list holds
 * pointers to the method entries, so the control itself keeps the choice and Chosen reads it back.
 * Show keeps list, Save button and grid in step, whether the method comes from the start, the list
 * or a file. Only OK replaces transformation_, with an object made from the grid's values.
 */
#include "transferdesk/transformation/transformation_dialog.h"

#include "common/controls/unit_field.h"
#include "common/message_box.h"
#include "idl/survey_editor.h"
#include "transferdesk/pages/exchange_page.h"
#include "transferdesk/resource_ids.h"
#include "transferdesk/transformation/transformation_file.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/hosted_control.h"

namespace transferdesk {
namespace {

// Falls back to the default format, because ParameterGrid refuses to be created without one.
com::Ref<IUOMFormat> Format(IUOMSupport* formats, voskSurveyUOMType type) {
  com::Ref<IUOMFormat> format;
  if (formats) formats->GetFormat(type, format.Out());
  if (!format) common::GetDefaultUnitFormat(type, &format);
  return format;
}

}  // namespace

TransformationDialog::TransformationDialog(IHostSpatialReference* file, IHostGeoTransformation* now,
                                           IUOMSupport* formats)
    : Dialog(IDD_TRANSFORMATION), methods_(MethodsFor(file)), transformation_(now), formats_(formats) {}

// Called here because virtual calls no longer reach this class's OnMessage once its destructor is
// done, and that is where the grid is disconnected.
TransformationDialog::~TransformationDialog() { Destroy(); }

bool TransformationDialog::OnInitDialog() {
  constexpr int kFrame = 5;
  ui::Choices list(Item(IDC_METHOD));
  list.Add(os::Text(IDS_NO_TRANSFORMATION));
  // By reference, since the address is stored: it must be that of the table entry, not of a copy
  // in the loop.
  for (const TransformationMethod& method : methods_)
    list.Add(os::Text(method.text), reinterpret_cast<ui::LPARAM>(&method));
  if (FAILED(
          com::Create(&grid_, Format(formats_, voskSurveyUOMLength), Format(formats_, voskSurveyUOMAngle))))
    return true;
  // Its nine parameters need a scroll bar, behind which the values would push the names out of sight.
  const int bar = methods_.front().local ? ui::GetSystemMetrics(ui::SM_CXVSCROLL) : 0;
  // A client width of 305 without a scroll bar leaves 300, which Connect splits into two columns
  // of 150.
  grid_->Connect(ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_PARAMETERS),
                 ui::GetClientRect(Item(IDC_PARAMETERS)).Width() - kFrame - bar);
  const TransformationMethod* const method = MethodOf(transformation_, methods_);
  Parameters parameters{};
  if (method) method->Read(transformation_, &parameters);
  Show(method, parameters);
  return true;
}

const TransformationMethod* TransformationDialog::Chosen() const {
  return reinterpret_cast<const TransformationMethod*>(ui::Choices(Item(IDC_METHOD)).SelectedData());
}

void TransformationDialog::Show(const TransformationMethod* method, const Parameters& parameters) {
  ui::Choices(Item(IDC_METHOD)).SelectData(reinterpret_cast<ui::LPARAM>(method));
  // Save dereferences Chosen(), so the button works only while a method is selected.
  ui::EnableWindow(Item(IDC_SAVE), method != nullptr);
  grid_->Show(method, parameters);
}

void TransformationDialog::OnCommand(int id, int code) {
  const TransformationMethod* const method = Chosen();
  // Without a grid there is nothing to edit, so even OK goes straight to the base class and
  // transformation_ stays as it was.
  if (id == ui::IDCANCEL || !grid_) return Dialog::OnCommand(id, code);
  if (id == IDC_METHOD && code == ui::CBN_SELCHANGE)
    return Show(method, method ? method->Defaults() : Parameters{});
  if (code != ui::BN_CLICKED) return;
  if (id == IDC_LOAD) return Load();
  if (id == IDC_SAVE) return Save();
  // Takes in the cell still being typed in; if it holds no value, the dialog stays open.
  if (id != ui::IDOK || !grid_->Commit()) return;
  // Create leaves its output alone when it fails, so without this the old transformation would
  // pass for the new one. It also makes the choice of none end in null.
  transformation_.Reset();
  if (method) method->Create(grid_->parameters(), &transformation_);
  Dialog::OnCommand(id, code);
}

void TransformationDialog::Load() {
  Parameters parameters{};
  const auto file = ui::ChooseFile(hwnd(), {.filter = WithAllFiles(os::Text(IDS_TRANSFORMATION_FILES))});
  // Show takes the parameters by reference and so sees what LoadTransformation writes within the
  // same statement. Passed by value, they might be copied too early.
  if (file) Show(LoadTransformation(os::Path(*file), methods_, &parameters), parameters);
}

void TransformationDialog::Save() {
  if (!grid_->Commit()) return;
  const auto file = ui::ChooseFile(hwnd(), {.save = true,
                                            .filter = WithAllFiles(os::Text(IDS_TRANSFORMATION_FILES)),
                                            .defaultExtension = std::u16string()});
  // A cancelled file dialog ends as quietly as a successful save; only a failure gets a message.
  if (!file || SUCCEEDED(SaveTransformation(os::Path(*file), *Chosen(), grid_->parameters()))) return;
  common::ShowErrorInfoMessageBox(os::ModuleResources(), os::Text(IDS_NOT_SAVED), IDS_TRANSFORMATION_CAPTION,
                                  true, hwnd());
}

ui::LRESULT TransformationDialog::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_HELP) return ui::ShowControlHelp(hwnd(), lParam, os::Text(IDS_HELP_FILE));
  // Windows sends this to the dialog before its child windows are destroyed, so the grid control
  // is still there to disconnect from.
  if (message == ui::WM_DESTROY && grid_) {
    grid_->Disconnect();
    grid_.Reset();
  }
  return Dialog::OnMessage(message, wParam, lParam);
}

}  // namespace transferdesk
