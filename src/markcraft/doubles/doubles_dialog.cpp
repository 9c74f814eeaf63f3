/*
 * Shows the conflicts of a DoubledPoints in a conflict window and answers that window's questions
 * about them. The list itself stays with the owner: counting, checking and resolving are passed on
 * by index, while Place and Radius turn an entry into a point and a distance for the map. The link
 * to the owner can be cut, so after Forget the dialog may live on, with an empty list and a Show
 * that fails.
 */
#include "markcraft/doubles/doubles_dialog.h"

#include <cmath>

#include "common/conflicts/zoom_page.h"
#include "common/objects/database_failure.h"
#include "common/values/spatial_units.h"
#include "idl/host_clone.h"
#include "markcraft/doubles/doubled_points.h"
#include "markcraft/resource_ids.h"

namespace markcraft {

static constexpr common::ConflictWindowTexts kTexts = {
    .dialog = IDD_DOUBLES,
    .first = IDC_DOUBLES_FIRST,
    .previous = IDC_DOUBLES_PREVIOUS,
    .next = IDC_DOUBLES_NEXT,
    .last = IDC_DOUBLES_LAST,
    .firstPicture = IDB_FIRST,
    .previousPicture = IDB_PREVIOUS,
    .nextPicture = IDB_NEXT,
    .lastPicture = IDB_LAST,
    .solved = IDC_DOUBLES_SOLVED,
    .allSolved = IDC_DOUBLES_ALL_SOLVED,
    .count = IDC_DOUBLES_COUNT,
    .helpFile = IDS_HELP_FILE,
    .tool = CLSID_SurveyPointMergeTool,
    .menu = {.menu = IDM_DOUBLES,
             .flashVertex = IDM_FLASH_DOUBLE,
             .flashLocation = IDM_FLASH_LOCATION,
             .properties = IDM_DOUBLES_PROPERTIES,
             .propertiesTitle = IDS_DOUBLES_PROPERTIES,
             .page = CLSID_PointInToleranceConflictGeneralPP},
};

DoublesDialog::DoublesDialog() : window_(kTexts, this) {}

HRESULT DoublesDialog::FinalConstruct(DoubledPoints* owner) {
  owner_.Set(owner);
  return S_OK;
}

// Closes while the owner can still be asked, and then cuts the link; a caller may hold the dialog
// beyond that.
void DoublesDialog::Forget() {
  window_.Close();
  owner_.Clear();
  application_.Reset();
}

HRESULT DoublesDialog::putref_Application(IHostApplication* Application) {
  application_ = Application;
  return S_OK;
}

// A search that is over has a list of its own, which an open window begins anew.
HRESULT DoublesDialog::Show(int32_t ShowCmd) {
  if (ShowCmd != ui::SW_SHOW && ShowCmd != ui::SW_HIDE) return E_INVALIDARG;
  if (!application_ || !owner_) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    // Asked before Show, after which a window just made and one already open would look the same.
    const bool wasOpen = window_.exists();
    RETURN_IF_FAILED(window_.Show(application_, ShowCmd));
    if (wasOpen && ShowCmd == ui::SW_SHOW) window_.Restart();
    return S_OK;
  });
}

HRESULT DoublesDialog::Refresh() {
  return com::Guard([&] { return window_.exists() ? window_.Refresh() : S_FALSE; });
}

HRESULT DoublesDialog::get_ScreenDisplay(IHostScreenDisplay** ScreenDisplay) {
  if (!ScreenDisplay) return E_POINTER;
  *ScreenDisplay = nullptr;
  const com::Ref<IHostScreenDisplay> display(window_.exists() ? window_.display() : nullptr);
  return display ? display.CopyTo(ScreenDisplay) : E_FAIL;
}

HRESULT DoublesDialog::get_IsVisible(VARIANT_BOOL* IsVisible) {
  return com::Answer(window_.exists(), IsVisible);
}

// ---- the list

int DoublesDialog::Count() {
  int32_t count = 0;
  if (owner_) owner_->get_CountConflicts(&count);
  return count;
}

// A check that fails for a reason that may pass counts as remaining, so a busy database loses no
// conflict. If no neighbour is left, CheckConflict has already erased the entry and later indices
// have moved.
bool DoublesDialog::Remains(int index) {
  VARIANT_BOOL found = VARIANT_FALSE;
  return owner_ && (common::MayBeReadLater(owner_->CheckConflict(index, &found)) || found);
}

bool DoublesDialog::Resolve(int index) { return owner_ && SUCCEEDED(owner_->ResolveConflict(index)); }

com::Ref<IHostPoint> DoublesDialog::Place(int index) {
  com::Ref<IToleranceConflict> conflict;
  com::Ref<IHostPoint> place;
  com::Ref<IHostClone> copy;
  com::Ref<IHostSpatialReference> reference;
  VARIANT_BOOL found = VARIANT_FALSE;
  if (!owner_ || FAILED(owner_->get_Conflict(index, conflict.Out()))) return nullptr;
  if (FAILED(conflict->get_Position(place.Out()))) {  // it comes from the document: the point knows
    if (FAILED(owner_->CheckConflict(index, &found)) || !found) return nullptr;
    // CheckConflict put a new object into the list, so the one held here still has no position and
    // the entry must be fetched again.
    if (FAILED(owner_->get_Conflict(index, conflict.Out())) || FAILED(conflict->get_Position(place.Out())))
      return nullptr;
  }
  // Project changes the point itself, and the conflict's own position has to keep its reference.
  if (FAILED(place.As<IHostClone>()->Clone(copy.Out()))) return nullptr;
  if (const auto map = owner_->parts().Map()) map->get_SpatialReference(reference.Out());
  const auto shown = copy.As<IHostPoint>();
  return !reference || SUCCEEDED(shown->Project(reference)) ? shown : nullptr;
}

// As far as the search reaches from there.
double DoublesDialog::Radius(IHostPoint* place) {
  com::Ref<IHostSpatialReference> shown;
  com::Ref<IHostClone> copy;
  double limit = 0, x = 0, y = 0, edgeX = 0, edgeY = 0;
  if (!owner_ || FAILED(com::Query<IHostClone>(place)->Clone(copy.Out()))) return 0;
  const EditorParts& parts = owner_->parts();
  const auto measuring = parts.MeasuringReference(place);
  const auto edge = copy.As<IHostPoint>();
  owner_->get_HzTolerance(&limit);
  // From the length reference's unit over metres to that of the measuring plane: 10 at 0.3048
  // becomes 3.048 where the unit is the metre.
  limit *= common::PlanarUnitFactor(parts.LengthReference()) / common::PlanarUnitFactor(measuring);
  place->get_SpatialReference(shown.Out());
  // The distance on the map is found with a second point, moved east by the limit in the plane,
  // projected back and compared. Three metres at the equator come out as about 0.000027 on a map
  // in degrees. The steps build on one another, and a failure gives 0.
  if (FAILED(place->QueryCoords(&x, &y)) || FAILED(edge->Project(measuring)) ||
      FAILED(edge->QueryCoords(&edgeX, &edgeY)) || FAILED(edge->PutCoords(edgeX + limit, edgeY)) ||
      FAILED(edge->Project(shown)) || FAILED(edge->QueryCoords(&edgeX, &edgeY)))
    return 0;
  return std::hypot(edgeX - x, edgeY - y);
}

common::ConflictZoomSettings DoublesDialog::Zoom() {
  return owner_ ? common::ZoomSettingsOf<ISurveyPointInToleranceCommandExtension>(owner_.get())
                : common::ConflictZoomSettings();
}
IUnknown* DoublesDialog::Settings() { return owner_ ? owner_->Unknown() : nullptr; }
void DoublesDialog::Tell(const common::ConflictWindowEvent& event) {
  if (owner_) owner_->Tell(event);
}

}  // namespace markcraft
