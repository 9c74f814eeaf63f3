/*
 * Flashes a survey object on the active view of the editor's application, or centres that view on
 * it. Both functions first let FindSight collect the view, its display and a copy of the object's
 * shape, and stop at the first call that fails.
 */
#include "common/map/map_sights.h"

#include "com/module.h"
#include "common/map/flash.h"
#include "idl/host_application.h"
#include "idl/host_map.h"

namespace common {

namespace {

struct Sight {
  com::Ref<IHostMapView> view;
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostGeometry> shape;
};

// S_OK promises that view, display and shape are all set, so callers use them unchecked. An object
// that can't be drawn is an invalid argument; one without a shape gives E_FAIL.
HRESULT FindSight(ISurveyEditor* editor, ISurveyObject* object, Sight* sight) {
  com::Ref<IHostApplication> application;
  com::Ref<IHostDocument> document;
  const auto drawn = com::Query<IGraphicsObject>(object);
  if (!editor || !drawn) return E_INVALIDARG;
  RETURN_IF_FAILED(drawn->get_GeometryCopy(sight->shape.Out()));
  RETURN_IF_FAILED(editor->get_Parent(application.Out()));
  RETURN_IF_FAILED(application->get_Document(document.Out()));
  const auto maps = document.As<IHostMapDocument>();
  if (!maps || !sight->shape) return E_FAIL;
  RETURN_IF_FAILED(maps->get_ActiveView(sight->view.Out()));
  if (sight->view) RETURN_IF_FAILED(sight->view->get_ScreenDisplay(sight->display.Out()));
  return sight->display ? S_OK : E_FAIL;  // the document may show no map
}

}  // namespace

HRESULT FlashOnMap(ISurveyEditor* editor, ISurveyObject* object, bool animated) {
  Sight sight;
  RETURN_IF_FAILED(FindSight(editor, object, &sight));
  // FlashObjectsAnimated expects drawing to have been started, and its second pass must be done
  // before FinishDrawing.
  RETURN_IF_FAILED(sight.display->StartDrawing(0, kHostNoCache));
  FlashObjectsAnimated(animated, sight.display, sight.shape);
  return sight.display->FinishDrawing();
}

HRESULT PanMapTo(ISurveyEditor* editor, ISurveyObject* point) {
  Sight sight;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;
  RETURN_IF_FAILED(FindSight(editor, point, &sight));
  RETURN_IF_FAILED(sight.display->get_DisplayTransformation(transformation.Out()));
  RETURN_IF_FAILED(transformation->get_SpatialReference(reference.Out()));
  // The centre must be in the map's reference. Projecting changes the shape in place, which is
  // harmless to the object because FindSight took a copy.
  RETURN_IF_FAILED(sight.shape->Project(reference));
  RETURN_IF_FAILED(sight.view->get_Extent(extent.Out()));
  // Only a shape that is a point can be the centre.
  RETURN_IF_FAILED(extent->CenterAt(sight.shape.As<IHostPoint>()));
  // Moving the extent isn't enough: it is handed back to the view, which is then redrawn.
  RETURN_IF_FAILED(sight.view->put_Extent(extent));
  return sight.view->Refresh();
}

}  // namespace common
