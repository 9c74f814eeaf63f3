/*
 * Takes a reference and a relative direction and stores their difference as the angle correction
 * of the edited survey. Read finds that survey and locks the fields if there is none to change,
 * while UnitsChanged sets the formats. A direction typed, drawn or taken back ends in Update,
 * which shows the difference anew and decides whether it can be applied. Apply stores it in one
 * edit operation and closes the window. The object outlives its window and can open it again.
 */
#include "linecraft/editor/correction_dialog.h"

#include "common/message_box.h"
#include "common/objects/survey_objects.h"
#include "common/packages/computation_settings.h"
#include "common/packages/find_class.h"
#include "common/surveys/lock_state.h"
#include "common/tool_forms/object_edit.h"
#include "common/tool_forms/sketch_vertices.h"
#include "common/values/values.h"
#include "idl/host_editor.h"
#include "idl/linework.h"
#include "linecraft/resource_ids.h"
#include "linecraft/tools/tool_session.h"

namespace linecraft {

namespace {

// Null for a null survey; Read and Apply both take null as nothing to change.
com::Ref<ISurveyExtensionCOGOPkg> SettingsOf(ISurvey* survey) {
  return survey
             ? common::FindSurveyExtension(survey, CLSID_SurveyExtensionCOGOPkg).As<ISurveyExtensionCOGOPkg>()
             : nullptr;
}

}  // namespace

CorrectionDialog::CorrectionDialog(ISurveyEditor* editor, std::function<void()> closed)
    : ToolForm(IDD_CORRECTION, {{IDC_REFERENCE_LABEL, IDC_REFERENCE}, {IDC_RELATIVE_LABEL, IDC_RELATIVE}},
               os::Text(IDS_HELP_FILE)),
      editor_(editor),
      closed_(std::move(closed)) {
  units_.SetSurveyEditor(editor);
}

CorrectionDialog::~CorrectionDialog() {
  // Destroying the window reaches WM_DESTROY below, which would otherwise call back into an owner
  // that may itself be going away.
  closed_ = nullptr;
  Destroy();
}

bool CorrectionDialog::OnInitDialog() {
  // Index 0 is the reference and 1 the relative direction. Correction, the contexts and last_ all
  // count on this.
  for (int i = 0; i < 2; ++i) {
    directions_[i].Attach(
        hwnd(), i ? IDC_RELATIVE : IDC_REFERENCE,
        {.entered = [this, i] { SetContext(i); }, .typed = [this, i] { Given(i); }, .left = {}});
  }
  correction_.Attach(hwnd(), IDC_CORRECTION, {});
  correction_.SetReadOnly(true);
  UnitsChanged(-1);
  ToolForm::OnInitDialog();
  Read();
  return true;
}

ui::LRESULT CorrectionDialog::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_DESTROY) {
    for (common::UnitBox* box : {&directions_[0], &directions_[1], &correction_}) box->Detach();
    // Lets go of the survey with the window; the next opening finds it again through Read.
    survey_.Reset();
    if (closed_) closed_();
  }
  if (message == ui::EM_KEEPSTYPED) return HasDirection();
  if (message == ui::EM_UNDO) return TakeBack();
  return ToolForm::OnMessage(message, wParam, lParam);
}

void CorrectionDialog::Read() {
  voskSurveyEditState state{};
  com::Ref<ISurvey> target;
  if (!hwnd()) return;
  editor_->get_EditState(&state);
  const bool editing = state == voskSurveyStateEditing || state == voskSurveyStateEditingUnfocused;
  if (editing) editor_->get_TargetSurvey(target.Out());
  // The name of the target is shown even if it has no correction settings, but survey_ is then
  // null and the fields are read-only.
  survey_ = SettingsOf(target) ? target : nullptr;
  ui::SetWindowText(Item(IDC_PROJECT), target ? common::FullNameOf(target) : std::u16string());
  for (common::UnitBox& box : directions_) box.SetReadOnly(!survey_);
  Update();
}

void CorrectionDialog::UnitsChanged(int32_t kind) {
  com::Ref<IUOMFormat> directions, angles;
  if (!hwnd()) return;
  units_.ResetCache(kind);
  units_.GetUnitFormat(voskSurveyUOMDirection, &directions);
  units_.GetUnitFormat(voskSurveyUOMAngle, &angles);
  for (common::UnitBox& box : directions_) {
    box.SetFormat(directions);
    box.SetLeast(0);
  }
  correction_.SetFormat(angles);
  Update();
}

void CorrectionDialog::TakeDirection(double azimuth) {
  com::Variant shown;
  // The last argument turns the conversion round, from radians to the unit shown.
  if (!survey_ || FAILED(units_.ConvertUI2SI(com::Variant(azimuth), voskSurveyUOMDirection, &shown, true)) ||
      shown.vt != VT_R8)
    return;
  // Kept in a variable because SetContext changes what context() returns. If the reference is due,
  // field 0 is filled, field 1 becomes due and last_ becomes 0.
  const int direction = context();
  directions_[direction].FillAsTyped(shown.dblVal);
  SetContext(1 - direction);
  Given(direction);
}

void CorrectionDialog::Given(int direction) {
  last_ = direction;
  Update();
}

int CorrectionDialog::LastGiven() {
  // Looks at the latest field first, then the other. With last_ at 1, field 1 empty and field 0
  // filled, the answer is 0. Text that can't be read counts as given, so that it can be taken back
  // too.
  for (const int i : {last_, 1 - last_}) {
    std::optional<double> shown;
    if (directions_[i].Read(&shown) ? shown.has_value() : directions_[i].unreadable()) return i;
  }
  return -1;
}

bool CorrectionDialog::TakeBack() {
  const int given = LastGiven();
  if (given < 0) return false;
  directions_[given].FillAsTyped({});
  SetContext(given);
  // The focus moves only if it is already within the dialog, so taking back from the map does not
  // pull it away.
  if (ui::IsChild(hwnd(), ui::GetFocus())) FocusContext();
  Update();
  return true;
}

std::optional<double> CorrectionDialog::Correction() {
  double radians[2] = {};
  for (int i = 0; i < 2; ++i) {
    com::Variant value;
    std::optional<double> shown;
    if (!directions_[i].Read(&shown) || !shown ||
        FAILED(units_.ConvertUI2SI(com::Variant(*shown), voskSurveyUOMDirection, &value)) ||
        value.vt != VT_R8)
      return {};
    radians[i] = value.dblVal;
  }
  // Reference minus relative, so the order matters: 90° and 60° give 30°, about 0.524 radians,
  // while 60° and 90° give -30°.
  return radians[0] - radians[1];
}

void CorrectionDialog::Update() {
  const std::optional<double> correction = Correction();
  com::Variant shown;
  if (correction) units_.ConvertUI2SI(com::Variant(*correction), voskSurveyUOMAngle, &shown, true);
  correction_.Fill(common::NumberIn(shown));
  ui::EnableWindow(Item(IDC_APPLY), survey_ && correction);
}

void CorrectionDialog::OnCommand(int id, int code) {
  if (id == IDC_APPLY && code == ui::BN_CLICKED) return Apply();
  Dialog::OnCommand(id, code);
}

// In shared workspaces no undo reaches the project. Its computations would then count as up to date with the
// correction that stays, so all is saved with it. Edits that can't be saved are told of before it is stored.
void CorrectionDialog::Apply() {
  // A reference of its own, since Destroy below resets survey_.
  const com::Ref<ISurvey> survey = survey_;
  const auto settings = SettingsOf(survey);
  const std::optional<double> correction = Correction();
  if (!settings || !correction) return;
  // Null for a survey that is not shared, which makes save succeed without doing anything.
  const auto shared = common::IsShared(survey) ? common::FindEditSketch(editor_).As<IHostEditor>() : nullptr;
  const auto save = [&] {
    const bool saved = !shared || SUCCEEDED(shared->SaveEdits());
    if (!saved)
      common::ShowErrorInfoMessageBox(os::ModuleResources(), std::nullopt, IDS_CORRECTION, true, hwnd());
    return saved;
  };
  if (shared && ui::MessageBox(hwnd(), os::Text(IDS_CORRECTION_SHARED), os::Text(IDS_CORRECTION),
                               ui::MB_YESNO | ui::MB_ICONWARNING | ui::MB_DEFBUTTON2) != ui::IDYES)
    return;
  // Edits already pending are saved first; if that fails, the correction is left as it was and the
  // dialog stays open.
  if (!save()) return;
  common::ComputationSettings stored(survey);
  com::Variant before;
  // Read before the change, so that a failure can restore it.
  settings->GetAngleCorrection(&before, nullptr);
  const HRESULT result =
      common::EditObjects(editor_, os::Text(IDS_CORRECTION), [&](ISurveyEditorSketch*) -> HRESULT {
        RETURN_IF_FAILED(settings->SetAngleCorrection(com::Variant(*correction)));
        return stored.Store();
      });
  if (SUCCEEDED(result)) {
    Destroy();
    // The correction is stored by now, so a failure here is only reported and undoes nothing.
    save();
    return;
  }
  // The correction may have been set before a later step failed, so the old value is put back by
  // hand.
  settings->SetAngleCorrection(before);
  common::ShowResourceMessageBox(os::ModuleResources(), IDS_UNEXPECTED, IDS_CORRECTION, true, hwnd());
}

}  // namespace linecraft
