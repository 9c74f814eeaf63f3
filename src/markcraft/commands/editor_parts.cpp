/*
 * Finds the host's editor and the survey editor from a command's hook and answers questions about
 * the target survey, the edit state and the units to measure in. Find has to come first, since the
 * other methods read the references that it fills. Most of them answer with null or false when a
 * part is missing.
 */
#include "markcraft/commands/editor_parts.h"

#include "common/commands/survey_extensions.h"
#include "common/map/ground_measure.h"
#include "common/map/map_document.h"
#include "common/values/spatial_units.h"
#include "markcraft/commands/utm_zone.h"

namespace markcraft {

HRESULT EditorParts::Find(IUnknown* hook) {
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> found;
  application = com::Query<IHostApplication>(hook);
  // No hook at all is a wrong argument; a hook that isn't the application is a failure.
  if (!application) return hook ? E_FAIL : E_INVALIDARG;
  RETURN_IF_FAILED(common::CreateUID(CLSID_HostEditor, &clsid));
  RETURN_IF_FAILED(application->FindExtension(clsid, found.Out()));
  host = found.As<IHostEditor>();
  return common::FindSurveyExtension(hook, CLSID_SurveyEditor, &surveys);
}

com::Ref<ISurvey> EditorParts::Target() const {
  com::Ref<ISurvey> target;
  if (surveys) surveys->get_TargetSurvey(target.Out());
  return target;
}

bool EditorParts::IsEditing() const {
  voskSurveyEditState state = voskSurveyStateNotEditing;
  return surveys && SUCCEEDED(surveys->get_EditState(&state)) &&
         (state == voskSurveyStateEditing || state == voskSurveyStateEditingUnfocused);
}

bool EditorParts::IsTargetEditable() const {
  // Starts as locked, so that a failed query never makes the target editable.
  VARIANT_BOOL locked = VARIANT_TRUE;
  const auto target = Target();
  return target && SUCCEEDED(target->IsLocked(&locked)) && !locked && IsEditing();
}

com::Ref<IHostWorkspace> EditorParts::EditWorkspace() const {
  com::Ref<IHostWorkspace> workspace;
  if (host) host->get_EditWorkspace(workspace.Out());
  return workspace;
}

com::Ref<IHostMapView> EditorParts::View() const {
  com::Ref<IHostMapView> view;
  if (const auto document = common::MapDocumentOf(application)) document->get_ActiveView(view.Out());
  return view;
}

com::Ref<IHostMap> EditorParts::Map() const { return common::FocusMapOf(application); }

com::Ref<IHostSpatialReference> EditorParts::LengthReference() const {
  com::Ref<IHostSpatialReference> reference;
  if (const auto map = Map()) map->get_SpatialReference(reference.Out());
  const auto target = Target().As<IHostSpatialDataset>();
  // The target's reference steps in when the map has none or is in degrees. Without a target the
  // map's is returned as it is, so it can be null or geographic.
  if (target && (!reference || reference.As<IHostGeographicCoordinateSystem>()))
    target->get_SpatialReference(reference.Out());
  return reference;
}

com::Ref<IHostSpatialReference> EditorParts::MeasuringReference(IHostPoint* place, bool* isZone) const {
  common::GroundMeasure measure;
  auto reference = common::ReferenceOf(Target());
  if (FAILED(common::GetGroundMeasure(reference, &measure))) {
    reference = LengthReference();
    common::GetGroundMeasure(reference, &measure);
  }
  // If either value isn't 0, the reference gives no true lengths and the zone of `place` is tried.
  // If there is no zone, the reference is returned after all and `isZone` is false, so callers
  // can't count on lengths.
  const bool hasLengths = measure.radians == 0 && measure.mercator == 0;
  const com::Ref<IHostSpatialReference> zone = hasLengths ? nullptr : ZoneOf(place);
  if (isZone) *isZone = static_cast<bool>(zone);
  return zone ? zone : reference;
}

ui::HWND EditorParts::Window() const {
  // Window handles fit into 32 bits on Windows. Without an application this stays 0, which means
  // no window.
  int32_t window = 0;
  if (application) application->get_hWnd(&window);
  return static_cast<ui::HWND>(window);
}

}  // namespace markcraft
