/*
 * Connects the conflict window with the extension that owns the conflicts. Callers drive the
 * window through the interface methods, and the window calls back for the count, the places and
 * the zoom settings, which are fetched from the owner; no conflict is kept here. The owner may
 * already be gone, so the callbacks check for it and otherwise answer with zero, null or defaults.
 * An application must have been put before Show has an effect.
 */
#include "linkwright/conflict_dialog.h"

#include "com/answer.h"
#include "common/conflicts/zoom_page.h"
#include "common/map/ground_measure.h"
#include "linkwright/link_commands.h"
#include "linkwright/resource_ids.h"

namespace linkwright {

using com::Ref;

static constexpr common::ConflictWindowTexts kConflictTexts = {
    .dialog = IDD_CONFLICTS,
    .first = IDC_FIRST,
    .previous = IDC_PREVIOUS,
    .next = IDC_NEXT,
    .last = IDC_LAST,
    .firstPicture = IDB_FIRST,
    .previousPicture = IDB_PREVIOUS,
    .nextPicture = IDB_NEXT,
    .lastPicture = IDB_LAST,
    .solved = IDC_SOLVED,
    .allSolved = IDC_ALL_SOLVED,
    .count = IDC_COUNTER,
    .goesRound = true,
    .helpFile = IDS_HELP_FILE,
    .tool = CLSID_LinkTool,
    .menu = {.menu = IDM_CONFLICT,
             .flashVertex = ID_FLASH_VERTEX,
             .flashLocation = ID_FLASH_LOCATION,
             .properties = ID_PROPERTIES,
             .propertiesTitle = IDS_ZOOM_TITLE,
             .page = CLSID_LinkConflictGeneralPP},
};

ConflictDialog::ConflictDialog() : window_(kConflictTexts, this) {}

HRESULT ConflictDialog::FinalConstruct(LinkCommands* owner) {
  owner_.Set(owner);
  return S_OK;
}

// The window closes while owner_ is still set, so an event raised on the way out can still reach
// the owner through Tell.
void ConflictDialog::Forget() {
  window_.Close();
  owner_.Clear();
  application_.Reset();
}

HRESULT ConflictDialog::put_Application(IHostApplication* Application) {
  application_ = Application;
  return S_OK;
}
HRESULT ConflictDialog::get_ScreenDisplay(IHostScreenDisplay** ScreenDisplay) {
  return Ref<IHostScreenDisplay>(window_.exists() ? window_.display() : nullptr).CopyTo(ScreenDisplay);
}
HRESULT ConflictDialog::get_hWnd(int32_t* hWnd) { return com::Answer(window_.window(), hWnd); }
HRESULT ConflictDialog::get_IsVisible(VARIANT_BOOL* IsVisible) {
  return com::Answer(window_.exists(), IsVisible);
}

HRESULT ConflictDialog::Show(int16_t ShowCmd) {
  // Other show commands, and calls without an application or owner, are ignored with S_OK; the
  // caller can't tell from the result whether a window appeared.
  if ((ShowCmd != ui::SW_SHOW && ShowCmd != ui::SW_HIDE) || !application_ || !owner_) return S_OK;
  return com::Guard([&] { return window_.Show(application_, ShowCmd); });
}
HRESULT ConflictDialog::Refresh() {
  return com::Guard([&] { return window_.exists() ? window_.Refresh() : S_OK; });
}
void ConflictDialog::Restart() { window_.Restart(); }

int ConflictDialog::Count() {
  int32_t count = 0;
  if (owner_) owner_->get_CountConflicts(&count);
  return count;
}
// True only if the owner really removed the conflict; an index out of range gives false.
bool ConflictDialog::Resolve(int index) { return owner_ && SUCCEEDED(owner_->ResolveConflict(index)); }

Ref<IHostPoint> ConflictDialog::Place(int index) { return owner_ ? owner_->PlaceOf(index) : nullptr; }

// Converts the tolerance from metres to map units at the given place. The y goes in because the
// ground length of a unit can depend on it. With 0.25 metres per unit, a tolerance of 0.5 becomes
// a radius of 2. Without an owner, a reference or a y, the radius is 0.
double ConflictDialog::Radius(IHostPoint* place) {
  Ref<IHostSpatialReference> reference;
  common::GroundMeasure measure;
  double tolerance = 0, y = 0;
  if (!owner_ || FAILED(place->get_SpatialReference(reference.Out())) || FAILED(place->get_Y(&y))) return 0;
  common::GetGroundMeasure(reference, &measure);
  owner_->get_LinkTolerance(&tolerance);
  return tolerance / measure.MetresPerUnit(y);
}

common::ConflictZoomSettings ConflictDialog::Zoom() {
  return owner_ ? common::ZoomSettingsOf<ILinkCommandExtension>(owner_.get())
                : common::ConflictZoomSettings();
}
IUnknown* ConflictDialog::Settings() { return owner_ ? owner_->Unknown() : nullptr; }
void ConflictDialog::Tell(const common::ConflictWindowEvent& event) {
  if (owner_) owner_->Tell(event);
}

}  // namespace linkwright
