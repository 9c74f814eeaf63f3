/*
 * Creates the objects that carry shapes to the outside and lists the classes the library offers.
 * NewGeometry picks the class by the type of the shape, and Wrap makes the object and moves the
 * shape into it. NewSegment builds a shape of one part around a single segment and goes through
 * NewGeometry as well. These functions make their objects directly; the table at the end serves
 * creation by class id.
 */
#include "com/module.h"

#include "geometry/collection_object.h"
#include "geometry/envelope_object.h"
#include "geometry/invalid_area.h"
#include "geometry/point_object.h"
#include "geometry/segment_object.h"
#include "geometry/spatial_reference_object.h"
#include "geometry/transformation_objects.h"

namespace geometry {

namespace {

// T must be the class that belongs to the shape's type: the assignment below replaces the object's
// whole shape, its type included, and nothing here compares the two. The switch in NewGeometry
// keeps them in step.
template <class T>
com::Ref<IHostGeometry> Wrap(Shape&& shape, IHostSpatialReference* reference) {
  const com::Ref<T> object = com::Make<T>();
  object->State().shape = std::move(shape);
  // The reference object is shared with the caller, not cloned.
  object->State().reference = reference;
  return object;
}

}  // namespace

com::Ref<IHostGeometry> NewGeometry(Shape&& shape, IHostSpatialReference* reference) {
  // There is no default case, so compilers that check switches over enumerations can warn when a
  // new ShapeType is not handled. Envelopes have no case here; NewEnvelope makes them.
  switch (shape.type) {
    case ShapeType::kNull:
      // A null shape has no class, so callers must expect a null result.
      return nullptr;
    case ShapeType::kPoint:
      return Wrap<PointObject>(std::move(shape), reference);
    case ShapeType::kMultipoint:
      return Wrap<MultipointObject>(std::move(shape), reference);
    case ShapeType::kPolyline:
      return Wrap<PolylineObject>(std::move(shape), reference);
    case ShapeType::kPolygon:
      return Wrap<PolygonObject>(std::move(shape), reference);
    // Paths and rings are objects in their own right here, apart from the polylines and polygons
    // that are built of such parts.
    case ShapeType::kPath:
      return Wrap<PathObject>(std::move(shape), reference);
    case ShapeType::kRing:
      return Wrap<RingObject>(std::move(shape), reference);
    case ShapeType::kLine:
      return Wrap<LineSegmentObject>(std::move(shape), reference);
    case ShapeType::kCircularArc:
      return Wrap<CircularArcObject>(std::move(shape), reference);
    case ShapeType::kEllipticArc:
      return Wrap<EllipticArcObject>(std::move(shape), reference);
  }
  // Reached only if type holds a number outside the enumeration.
  return nullptr;
}

com::Ref<IHostSegment> NewSegment(const Held<Segment>& segment, const GeometryState& owner) {
  Shape shape(ShapeType::kNull);
  // The segment itself decides the type, and so the class of the object. It must be one whose
  // class offers IHostSegment, as the result is asked for that interface.
  shape.type = TypeOf(*segment);
  // The flags come from the geometry that owns the segment, so heights and ids read the same
  // through the segment object as through its owner.
  shape.heights = owner.shape.heights;
  shape.vertexIds = owner.shape.vertexIds;
  shape.parts.push_back(Path());
  // parts[0] has to be the path just added, so the shape must start without parts. share() passes
  // on the same segment instead of a copy, so the new object and the owner hold it together.
  shape.parts[0]->AddSegment(Held<Segment>(segment.share()));
  return NewGeometry(std::move(shape), owner.reference).As<IHostSegment>();
}

}  // namespace geometry

// Each entry ties a C++ class to a class id and to a ProgID in the usual form of program,
// component and version. A class that clients should create by id needs an entry here; for one
// that also carries a new shape type, NewGeometry needs a case, too.
const com::Library com::thisLibrary = {
    .libid = "{10D691D6-73EB-4800-AC07-F8A5CAE681F7}"_guid,
    .name = u"Host Geometry",
    .classes =
        {
            com::Class<geometry::PointObject>(CLSID_HostPoint, u"Host.Point.1"),
            com::Class<geometry::MultipointObject>(CLSID_HostMultipoint, u"Host.Multipoint.1"),
            com::Class<geometry::PolylineObject>(CLSID_HostPolyline, u"Host.Polyline.1"),
            com::Class<geometry::PathObject>(CLSID_HostPolygon, u"Host.Path.1"),
            com::Class<geometry::PolygonObject>(CLSID_HostRing, u"Host.Polygon.1"),
            com::Class<geometry::RingObject>(CLSID_HostSingleRing, u"Host.Ring.1"),
            com::Class<geometry::LineSegmentObject>(CLSID_HostLineSegment, u"Host.LineSegment.1"),
            com::Class<geometry::CircularArcObject>(CLSID_HostCircularArc, u"Host.CircularArc.1"),
            com::Class<geometry::EllipticArcObject>(CLSID_HostPointToolObject, u"Host.EllipticArc.1"),
            com::Class<geometry::EnvelopeObject>(CLSID_HostEnvelope, u"Host.Envelope.1"),
            com::Class<geometry::SpatialReferenceObject>(CLSID_HostUnknownCoordinateSystem,
                                                         u"Host.UnknownCoordinateSystem.1"),
            com::Class<geometry::SpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory,
                                                          u"Host.SpatialReferenceFactory.1"),
            com::Class<geometry::ControlPointTransformation>(CLSID_HostControlPointTransformation,
                                                             u"Host.ControlPointTransformation.1"),
            com::Class<geometry::GeocentricTranslation>(CLSID_HostGeocentricTranslation,
                                                        u"Host.GeocentricTranslation.1"),
            com::Class<geometry::MolodenskyTransformation>(CLSID_HostMolodenskyTransformation,
                                                           u"Host.MolodenskyTransformation.1"),
            com::Class<geometry::AbridgedMolodenskyTransformation>(
                CLSID_HostAbridgedMolodenskyTransformation, u"Host.AbridgedMolodenskyTransformation.1"),
            com::Class<geometry::PositionVectorTransformation>(CLSID_HostPositionVectorTransformation,
                                                               u"Host.PositionVectorTransformation.1"),
            com::Class<geometry::CoordinateFrameTransformation>(CLSID_HostCoordinateFrameTransformation,
                                                                u"Host.CoordinateFrameTransformation.1"),
            com::Class<geometry::NadconTransformation>(CLSID_HostNadconTransformation,
                                                       u"Host.NadconTransformation.1"),
            com::Class<geometry::HarnTransformation>(CLSID_HostHarnTransformation,
                                                     u"Host.HarnTransformation.1"),
            com::Class<geometry::LongitudeRotation>(CLSID_HostLongitudeRotation, u"Host.LongitudeRotation.1"),
            com::Class<geometry::InvalidArea>(CLSID_HostInvalidArea, u"Host.InvalidArea.1"),
        },
};
