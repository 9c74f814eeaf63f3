/*
 * Draws one ring on the host's display for each point with a usable accuracy. DrawErrorEllipses
 * walks the points, asks the MapScale of a point's survey how many map units its accuracy makes
 * there, and has EllipseOf read the cofactors and get axes and angle from ErrorEllipse. A single
 * arc in a single ring is reshaped from point to point, so both are made before the walk, and the
 * ring must be told of each change before it is drawn.
 */
#include "markcraft/renderer/ellipse_pass.h"

#include <algorithm>
#include <map>
#include <numbers>

#include "com/module.h"
#include "com/variant.h"
#include "common/renderers/searches.h"
#include "common/values/spatial_units.h"
#include "idl/host_drawing_reach.h"
#include "idl/markwork.h"
#include "markcraft/renderer/error_ellipse.h"

namespace markcraft {

namespace {

// An empty value is 0.
std::optional<double> NumberAt(ISurveyObject* point, int32_t field) {
  com::Variant value;
  if (FAILED(point->get_Value(field, value.Out())) || FAILED(value.ChangeType(VT_R8))) return std::nullopt;
  return value.dblVal;
}

// From the unit of a point's accuracy, that of its survey, to the map's.
class MapScale {
 public:
  // Accuracies of a survey in angles count as metres, others as the survey's planar unit. A planar
  // map needs one factor: for metres on a map whose unit is 0.3048 m, 1 / 0.3048 gives about 3.28
  // map units. A geographic map needs two steps, to metres by even_ and then to angles by
  // angular_.
  MapScale(ISurveyObject* point, IHostSpatialReference* display) {
    com::Ref<IHostSpatialReference> own;
    if (const auto place = com::Query<ISurveyCoordinate>(point)) place->get_SpatialReference(own.Out());
    const bool isAngular = own.As<IHostGeographicCoordinateSystem>() != nullptr;
    const auto geographic = com::Query<IHostGeographicCoordinateSystem>(display);
    if (!geographic) {
      const double target = common::PlanarUnitFactor(display);
      even_ = isAngular ? 1 / target : common::PlanarUnitRatio(own, display).value_or(1);
      return;
    }
    const auto range = com::Query<IHostGeographicExtent>(display);
    com::Ref<IHostDatum> datum;
    com::Ref<IHostSpheroid> spheroid;
    double halfCircle = 0, height = 0, axis = 0, flattening = 0;
    even_ = isAngular ? 1 : common::PlanarUnitFactor(own);
    if (range && SUCCEEDED(range->GetWorldExtent(&halfCircle, &height)) &&
        SUCCEEDED(geographic->get_Datum(datum.Out())) && datum &&
        SUCCEEDED(datum->get_Spheroid(spheroid.Out())) && spheroid &&
        SUCCEEDED(spheroid->get_SemiMajorAxis(&axis)) && SUCCEEDED(spheroid->get_Flattening(&flattening)))
      angular_.emplace(halfCircle, axis, flattening);
  }
  // y matters only with angular_, where it is the latitude. Near a pole nothing comes back, and
  // the point gets no ellipse.
  std::optional<AxisScale> At(double y) const {
    AxisScale scale;
    if (angular_) {
      const auto perMetre = angular_->At(y);
      if (!perMetre) return std::nullopt;
      scale = *perMetre;
    }
    return AxisScale{scale.east * even_, scale.north * even_};
  }

 private:
  double even_ = 1;
  std::optional<AngularScale> angular_;
};

std::optional<Ellipse> EllipseOf(ISurveyObject* point, AxisScale scale) {
  // Both variances are needed. A missing Qxy counts as 0, which lays the axes along east and
  // north.
  const auto qxx = NumberAt(point, voskSurveyKVPointQxx), qyy = NumberAt(point, voskSurveyKVPointQyy);
  if (!qxx || !qyy) return std::nullopt;
  return ErrorEllipse({NumberAt(point, voskSurveyKVPointM0).value_or(1), *qxx,
                       NumberAt(point, voskSurveyKVPointQxy).value_or(0), *qyy},
                      scale);
}

}  // namespace

HRESULT DrawErrorEllipses(IEnumSurveyObject* points, double enlarged, IHostSymbol* symbol,
                          IHostDisplay* display, IHostCancelTracker* tracker) {
  // Least ratio of the axes given to the arc: a minor axis of 0 is drawn as a thousandth of the
  // major one.
  constexpr double kFlattest = 0.001;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEllipticArc> arc;
  com::Ref<IHostCurve> ring;
  display->get_DisplayTransformation(transformation.Out());
  if (transformation) transformation->get_SpatialReference(reference.Out());
  RETURN_IF_FAILED(display->SetSymbol(symbol));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPointToolObject, &arc));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostRing, &ring));
  const auto area = ring.As<IHostGeometry>();
  RETURN_IF_FAILED(area->put_SpatialReference(reference));
  com::Ref<IHostPoint> origin;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &origin));
  RETURN_IF_FAILED(origin->PutCoords(0, 0));
  // A unit circle gives the ring its segment; the walk overwrites it.
  RETURN_IF_FAILED(arc->PutCoordsByAngle(origin, 0, 2 * std::numbers::pi, 0, 1, 1));
  RETURN_IF_FAILED(ring->AddSegment(arc));
  std::map<int32_t, MapScale> scales;  // of surveys
  double farthest = 0;
  common::ForEachUnlessCancelled(points, tracker, [&](ISurveyObject* object) {
    const auto drawn = com::Query<IGraphicsObject>(object);
    com::Ref<IHostGeometry> shape;
    int32_t survey = -1;
    double x = 0, y = 0;
    if (!drawn || FAILED(drawn->get_Geometry(shape.Out()))) return false;
    const auto place = shape.As<IHostPoint>();
    if (!place || FAILED(place->QueryCoords(&x, &y))) return false;
    object->get_SurveyID(&survey);
    // The first point met of a survey makes the scale, and later points with the same ID reuse it.
    const auto here = scales.try_emplace(survey, object, reference).first->second.At(y);
    const auto ellipse = here ? EllipseOf(object, *here) : std::nullopt;
    // Negated so that NaN is refused along with 0.
    if (!ellipse || !(ellipse->major > 0)) return false;
    if (FAILED(arc->PutCoordsByAngle(place, 0, 2 * std::numbers::pi, ellipse->angle,
                                     ellipse->major * enlarged,
                                     std::max(ellipse->minor / ellipse->major, kFlattest))))
      return false;
    ring->SegmentsChanged();
    display->DrawPolygon(area);
    farthest = std::max(farthest, ellipse->major * enlarged);
    return true;
  });
  // The longest enlarged half axis drawn, in map units, is how far the drawing reaches from a
  // point; 0 if there was no ellipse.
  if (const auto reach = com::Query<IHostDrawingReach>(display)) reach->DrawnWithin(farthest);
  return S_OK;
}

}  // namespace markcraft
