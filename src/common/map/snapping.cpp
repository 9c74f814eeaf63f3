/*
 * Answers two questions for tools that snap: how far snapping reaches on a given display, in map
 * units, and where the pointer of the main map ends up once snapped. The first reads the editor's
 * settings and the display's scale; the second leaves the search to the editor's snap environment.
 */
#include "common/map/snapping.h"

#include "com/result.h"
#include "idl/host_application.h"
#include "idl/host_clone.h"
#include "idl/host_display.h"

namespace common {

using com::Ref;

// A tolerance in pixels is scaled by map width over frame width: 10 pixels in a frame of 1000 that
// shows 500 map units give 5. Settings that can't be read give 0 as well.
double SnappingTolerance(IHostEditor* editor, IHostScreenDisplay* display) {
  const auto snapping = com::Query<IHostEditorSnapping>(editor);
  HostSnapToleranceUnits units = hostSnapPixels;
  double tolerance = 0, width = 0;
  if (!snapping || FAILED(snapping->get_SnapToleranceUnits(&units)) ||
      FAILED(snapping->get_SnapTolerance(&tolerance)))
    return 0;
  // Already in map units, so no display is needed.
  if (units == hostSnapMapUnits) return tolerance;
  Ref<IHostDisplayTransformation> view;
  Ref<IHostEnvelope> bounds;
  HostDeviceRect frame{};
  if (!display || FAILED(display->get_DisplayTransformation(view.Out())) || !view ||
      FAILED(view->get_DeviceFrame(&frame)) || frame.right <= frame.left ||
      FAILED(view->get_VisibleBounds(bounds.Out())) || !bounds || FAILED(bounds->get_Width(&width)))
    return 0;
  return tolerance * width / (frame.right - frame.left);
}

HRESULT GetSnappedPointer(ISurveyEditor* editor, com::Ref<IHostPoint>* place, com::Ref<ISurveyObject>* object,
                          com::Ref<IUnknown>* geometry, com::Ref<IHostFeature>* feature) {
  // Cleared first, so that no early return leaves results of an earlier call behind.
  place->Reset();
  if (object) object->Reset();
  if (geometry) geometry->Reset();
  if (feature) feature->Reset();
  com::Ref<IHostApplication> application;
  com::Ref<IHostDocument> document;
  com::Ref<IHostPoint> pointer;
  com::Ref<IHostClone> copy;
  if (!editor) return E_UNEXPECTED;
  RETURN_IF_FAILED(editor->get_Parent(application.Out()));
  if (!application) return E_FAIL;
  RETURN_IF_FAILED(application->get_Document(document.Out()));
  const auto map = document.As<IHostMapDocument>();
  if (!map) return E_FAIL;
  RETURN_IF_FAILED(map->get_CurrentLocation(pointer.Out()));
  const auto original = pointer.As<IHostClone>();
  if (!original) return E_UNEXPECTED;
  // SnapObject moves the point it is given; the clone keeps the document's current location as it
  // is.
  RETURN_IF_FAILED(original->Clone(copy.Out()));
  const auto snapped = copy.As<IHostPoint>();
  if (const auto snapping = com::Query<ISurveySnapEnvironment>(editor)) {
    com::Ref<IUnknown> found, shape;
    VARIANT_BOOL hit = VARIANT_FALSE;
    // Finding nothing, or failing to search, is no error: the place is then the pointer's own.
    if (SUCCEEDED(snapping->SnapObject(snapped, found.Out(), shape.Out(), &hit)) && hit) {
      // What was found may be a survey object or a feature; the output whose interface it lacks
      // becomes null.
      if (object) *object = found.As<ISurveyObject>();
      if (geometry) *geometry = shape;
      if (feature) *feature = found.As<IHostFeature>();
    }
  }
  *place = snapped;
  return snapped ? S_OK : E_UNEXPECTED;
}

}  // namespace common
