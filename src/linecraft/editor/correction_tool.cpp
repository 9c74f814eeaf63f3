/*
 * A map tool that opens the correction dialog and feeds it directions picked on the map. Pressing
 * the button fixes a start, moving shows a band from it, and releasing hands over the azimuth of
 * the drawn line or of the segment under the pointer. All three go through Locate and share
 * pressed_ and dragged_. Events of the survey editor are passed on to the dialog while it is open.
 * Closing the dialog also ends the tool.
 */
#include "linecraft/editor/correction_tool.h"

#include "com/answer.h"
#include "com/events.h"
#include "com/module.h"
#include "common/commands/survey_extensions.h"
#include "common/map/snapping.h"
#include "idl/host_application.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

namespace {

constexpr common::CommandTexts kTexts = {.name = u"Benchwise_DirAngleCorrection",
                                         .caption = IDS_CORRECTION,
                                         .tooltip = IDS_CORRECTION_TIP,
                                         .message = IDS_CORRECTION_MESSAGE,
                                         .category = IDS_SURVEY_EDITOR,
                                         .helpFile = IDS_HELP_FILE,
                                         .helpContext = 6000,
                                         .bitmap = IDB_CORRECTION};

constexpr int32_t kLeftButton = 1;

}  // namespace

CorrectionTool::CorrectionTool() : Command(kTexts) {}

void CorrectionTool::FinalRelease() {
  // The dialog's destructor drops its callback first, so Closed does not run during the release.
  dialog_.reset();
  if (editor_) com::Unadvise(editor_, ISurveyEditorEvents::iid, &cookie_);
}

// Fails unless the hook is a map application. The editor has to be found before its events can be
// subscribed to, and the display before the band can draw.
HRESULT CorrectionTool::OnCreate(IUnknown* Hook) {
  com::Ref<IHostScreenDisplay> display;
  application_ = com::Query<IHostApplication>(Hook);
  const auto map = application_.As<IHostMapApplication>();
  if (!map) return E_FAIL;
  RETURN_IF_FAILED(common::FindSurveyExtension(Hook, CLSID_SurveyEditor, &editor_));
  RETURN_IF_FAILED(com::AdviseWeakly(editor_, ControllingUnknown(), ISurveyEditorEvents::iid, &cookie_));
  RETURN_IF_FAILED(map->get_Display(display.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SnapAgentFeedback, &snap_));
  band_.SetDisplay(display);
  return snap_->Init(application_);
}

HRESULT CorrectionTool::get_Enabled(VARIANT_BOOL* Enabled) {
  // The starting value makes the tool disabled if there is no editor or the state can't be read.
  voskSurveyEditState state = voskSurveyStateNotEditing;
  com::Ref<ISurvey> target;
  if (editor_) editor_->get_EditState(&state);
  const bool editing = state == voskSurveyStateEditing || state == voskSurveyStateEditingUnfocused;
  if (editing) editor_->get_TargetSurvey(target.Out());
  return com::Answer(target != nullptr, Enabled);
}

HRESULT CorrectionTool::get_Checked(VARIANT_BOOL* Checked) { return com::Answer(IsOpen(), Checked); }

HRESULT CorrectionTool::OnClick() {
  int32_t owner = 0;
  if (!editor_) return E_FAIL;
  if (IsOpen()) {  // another tool was in use meanwhile; the focus would choose the field that has it
    ui::SetWindowPos(dialog_->hwnd(), ui::HWND_TOP, {}, ui::SWP_NOMOVE | ui::SWP_NOSIZE | ui::SWP_NOACTIVATE);
    return S_OK;
  }
  RETURN_IF_FAILED(application_->get_hWnd(&owner));
  return com::Guard([&] {
    // Made once and kept: closing destroys only its window, and a later click opens it again.
    if (!dialog_) dialog_ = std::make_unique<CorrectionDialog>(editor_, [this] { Closed(); });
    return dialog_->Open(static_cast<ui::HWND>(owner)) ? S_OK : E_FAIL;
  });
}

// Its lines can't be drawn any more.
void CorrectionTool::Closed() {
  com::Ref<IHostFrameworkFacet> item;
  com::Ref<IHostCommand> current;
  VARIANT_BOOL complete = VARIANT_TRUE;
  // Removes the band, the snap mark and a started press before the tool is given up.
  Deactivate(&complete);
  // Only if this tool is still the current one; another that has taken over is left in place.
  if (SUCCEEDED(application_->get_CurrentTool(item.Out())) && item &&
      SUCCEEDED(item->get_Command(current.Out())) && com::SameObject(current, ControllingUnknown()))
    application_->put_CurrentTool(nullptr);
}

HRESULT CorrectionTool::TargetSurveyChanged() {
  return com::Guard([&] {
    // A closed dialog needs no news, as it reads the target and the units again when it opens.
    if (IsOpen()) dialog_->Read();
  });
}
HRESULT CorrectionTool::UOMFormatChanged(voskSurveyUOMType Type) {
  return com::Guard([&] {
    if (IsOpen()) dialog_->UnitsChanged(Type);
  });
}

// ---- directions drawn on the map

HRESULT CorrectionTool::get_Cursor(uint32_t* Cursor) {
  return com::Answer(ui::LoadSystemCursor(IsOpen() ? ui::IDC_CROSS : ui::IDC_ARROW), Cursor);
}

// Serves press, move and release alike: finds the snapped position in the target's plane, updates
// the drag state and redraws the band. Gives nothing if the dialog is closed or there is no target
// or position.
std::optional<Pick> CorrectionTool::Locate() {
  com::Ref<IHostPoint> place;
  com::Ref<IUnknown> shape;
  com::Ref<ISurvey> target;
  if (!IsOpen() || FAILED(editor_->get_TargetSurvey(target.Out())) || !target ||
      FAILED(common::GetSnappedPointer(editor_, &place, nullptr, &shape)))
    return {};
  snap_->SetFeedbackByPoint(nullptr, place);
  const common::SurveyPlane plane(target);
  const auto at = plane.PositionOf(place.get());
  if (!at) return {};
  Pick pick{.place = *at};
  // Once true it stays true until the next press or release, so a drag that returns close to its
  // start does not turn back into a click.
  dragged_ = dragged_ || (pressed_ && band_.IsDrag(*pressed_, *at, plane));
  if (dragged_) {
    // A drag carries its start and no segment; a click carries the segment under the pointer, if
    // there is one, and no start.
    pick.pressed = pressed_;
  } else {
    pick.segment = plane.Place(shape.As<IHostSegment>());
  }
  Figures figures;
  if (pressed_) figures.Line(*pressed_, pick.place, Stroke::kBand);
  band_.Show(figures, plane);
  return pick;
}

HRESULT CorrectionTool::OnMouseDown(int32_t Button, int32_t, int32_t, int32_t) {
  if (Button != kLeftButton) return S_OK;
  return com::Guard([&] {
    dragged_ = false;
    // Cleared before Locate, which would otherwise measure the new press against an old start.
    pressed_.reset();
    if (const auto pick = Locate()) pressed_ = pick->place;
  });
}

HRESULT CorrectionTool::OnMouseMove(int32_t, int32_t, int32_t, int32_t) {
  return com::Guard([&] { Locate(); });
}

HRESULT CorrectionTool::OnMouseUp(int32_t Button, int32_t, int32_t, int32_t) {
  if (Button != kLeftButton || !pressed_) return S_OK;
  return com::Guard([&] {
    // Has to come before pressed_ and dragged_ are cleared, since Locate reads both to tell a drag
    // from a click.
    const auto pick = Locate();
    band_.Hide();
    pressed_.reset();
    dragged_ = false;
    if (!pick) return;
    std::optional<double> azimuth = PickAzimuth(*pick);
    // A clicked segment decides by its own direction, from its start to its end, wherever along it
    // the click fell.
    if (pick->segment) azimuth = common::Azimuth(pick->segment->start, pick->segment->end);
    if (azimuth) dialog_->TakeDirection(*azimuth);
  });
}

HRESULT CorrectionTool::OnKeyDown(int32_t KeyCode, int32_t) {
  return com::Guard([&] {
    if (KeyCode != ui::VK_ESCAPE || !IsOpen()) return;
    // Escape goes back one step at a time. During a press it drops only the press; otherwise it
    // clears the direction given last, and pressed again, the other one.
    if (!pressed_) dialog_->TakeBack();
    band_.Hide();
    pressed_.reset();
  });
}

HRESULT CorrectionTool::get_Waits(VARIANT_BOOL* Waits) {
  // True just when Escape has something to drop: a started press or a given direction.
  return com::Answer(IsOpen() && (pressed_ || dialog_->HasDirection()), Waits);
}

HRESULT CorrectionTool::Deactivate(VARIANT_BOOL* Complete) {
  band_.Hide();
  // The snap feedback is missing if OnCreate failed before making it. The dialog is left open, so
  // its directions outlast the use of another tool.
  if (snap_) snap_->EraseFeedback();
  pressed_.reset();
  return com::Answer(VARIANT_TRUE, Complete);
}

}  // namespace linecraft
