/*
 * Works out the shape that a measurement gets from its survey points. `CreateGeometry` asks the
 * measurement's relations for points, `AddShape` turns each into a projected copy, and
 * `CreateShape` builds a point, multipoint or polyline by the geometry type in the measurement's
 * definition. The two kinds of measurement differ in how they walk their relations and in which
 * point they pass as `single`. Both set the answers to no geometry and "keep existing" first, so a
 * failure on the way leaves that behind.
 */
#include "fieldstore/objects/measurements.h"

#include "com/module.h"

namespace fieldstore {

namespace {

using Points = std::vector<com::Ref<IHostPoint>>;

// A copy of the point's shape in the reference; none when it has no shape or an empty one.
HRESULT AddShape(ISurveyObject* point, IHostSpatialReference* reference, Points* points) {
  const auto graphics = com::Query<IGraphicsObject>(point);
  if (!graphics) return E_UNEXPECTED;
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(graphics->get_GeometryCopy(shape.Out()));
  const auto place = shape.As<IHostPoint>();
  VARIANT_BOOL empty = VARIANT_TRUE;
  // A point without a usable place is passed over and doesn't fail the measurement. `empty` starts
  // as true, but a failing `get_IsEmpty` is caught on its own as well.
  if (!place || FAILED(place->get_IsEmpty(&empty)) || empty) return S_OK;
  // Works on the copy, so the point's own shape keeps its reference. All places must share one
  // reference before they are put into one shape.
  RETURN_IF_FAILED(place->Project(reference));
  points->push_back(place);
  return S_OK;
}

// The points go in by the order of the relations, and that is the order in which a line runs
// through them.
HRESULT Collect(const CLSID& clsid, const Points& points, IHostSpatialReference* reference,
                com::Ref<IHostGeometry>* shape) {
  RETURN_IF_FAILED(com::CreateObject(clsid, shape));
  RETURN_IF_FAILED((*shape)->put_SpatialReference(reference));
  const auto collection = shape->As<IHostPointCollection>();
  if (!collection) return E_UNEXPECTED;
  for (const com::Ref<IHostPoint>& point : points) RETURN_IF_FAILED(collection->AddPoint(point));
  return S_OK;
}

// `single` is the one that a measurement with the shape of a point takes.
HRESULT CreateShape(ISurveyObject* measurement, const Points& points, std::size_t single,
                    IHostSpatialReference* reference, IHostGeometry** geometry,
                    voskSurveyCreateGeometryType* creationType) {
  com::Ref<IHostGeometryDef> definition;
  int32_t type = hostGeometryNull;
  RETURN_IF_FAILED(measurement->get_GeometryDef(definition.Out()));
  if (!definition) return E_FAIL;
  RETURN_IF_FAILED(definition->get_GeometryType(&type));
  com::Ref<IHostGeometry> shape;
  if (type == hostGeometryPoint) {
    // The check for no points also covers `single`: a simple measurement passes `size() - 1`,
    // which wraps to a huge number when the list is empty.
    if (!points.empty()) shape = points[single];
  } else if (type == hostGeometryMultipoint) {
    if (!points.empty()) RETURN_IF_FAILED(Collect(CLSID_HostMultipoint, points, reference, &shape));
  } else if (type == hostGeometryPolyline) {
    // A line needs two points. With one, `shape` stays null and the type becomes "empty", which
    // differs from the "keep existing" that an unknown geometry type leaves.
    if (points.size() > 1) RETURN_IF_FAILED(Collect(CLSID_HostPolyline, points, reference, &shape));
  } else {
    return E_NOTIMPL;
  }
  *creationType = shape ? voskSurveyCreateGeometryCreateNew : voskSurveyCreateGeometryEmpty;
  return shape.CopyTo(geometry);
}

}  // namespace

// A point counts once for each of its roles; the last one stands for all.
HRESULT SimpleMeasurement::CreateGeometry(IHostSpatialReference* GraphicsSpatialReference,
                                          IHostGeometry** NewGeometry,
                                          voskSurveyCreateGeometryType* CreationType) {
  if (!NewGeometry || !CreationType) return E_POINTER;
  *NewGeometry = nullptr;
  *CreationType = voskSurveyCreateGeometryKeepExisting;
  const auto relations = com::Query<IRelsEdit>(GetControllingUnknown());
  if (!relations) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    Points points;
    com::Ref<IEnumRel> related;
    com::Ref<ISurveyObject> point;
    RETURN_IF_FAILED(relations->get_ModRels(voskSurveySOSurveyPoint, voskSurveyAllRoles, related.Out()));
    while (related->NextRel(point.Out(), nullptr, nullptr) == S_OK && point) {
      RETURN_IF_FAILED(AddShape(point, GraphicsSpatialReference, &points));
    }
    // With three relations that have places this is index 2, the last. Relations whose point had
    // no place aren't in the list and don't count.
    return CreateShape(this, points, points.size() - 1, GraphicsSpatialReference, NewGeometry, CreationType);
  });
}

// Each point counts once; the first one stands for all.
HRESULT CompositeMeasurement::CreateGeometry(IHostSpatialReference* GraphicsSpatialReference,
                                             IHostGeometry** NewGeometry,
                                             voskSurveyCreateGeometryType* CreationType) {
  if (!NewGeometry || !CreationType) return E_POINTER;
  *NewGeometry = nullptr;
  *CreationType = voskSurveyCreateGeometryKeepExisting;
  const auto relations = com::Query<IRelsEdit>(GetControllingUnknown());
  if (!relations) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    Points points;
    com::Ref<IEnumSurveyObject> related;
    RETURN_IF_FAILED(
        relations->get_ModRelObjects(voskSurveySOSurveyPoint, voskSurveyAllRoles, related.Out()));
    // This goes through related objects where the simple measurement goes through relations, so a
    // point in two roles isn't added twice.
    for (com::Ref<ISurveyObject> point; related->Next(point.Out()) == S_OK && point;) {
      RETURN_IF_FAILED(AddShape(point, GraphicsSpatialReference, &points));
    }
    return CreateShape(this, points, 0, GraphicsSpatialReference, NewGeometry, CreationType);
  });
}

}  // namespace fieldstore
