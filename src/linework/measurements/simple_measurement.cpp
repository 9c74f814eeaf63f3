/*
 * Keeps a simple measurement's values in row fields and its two end points in relations, and draws
 * the measurement from them. CreateGeometry is the centre: MakeShape picks a shape by subtype and
 * by which values are present, using MakeRay or MakeDifference, and Fit then lays it between the
 * points. A ray is already in place and skips the fitting. Where no special shape applies, the
 * call passes on to the object behind part_. NameWithID and ReadType also serve composite
 * measurements. FinalConstruct must come first, as it fetches relations_.
 */
#include "linework/measurements/simple_measurement.h"

#include <algorithm>

#include "com/module.h"
#include "com/variant.h"
#include "common/constructions/constructions.h"
#include "common/constructions/survey_plane.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "idl/survey_engine.h"
#include "linework/relations.h"
#include "linework/resource_ids.h"
#include "os/numbers.h"
#include "os/resources.h"

namespace linework {

// Sets the name to null before the object is checked, so a failure never leaves the caller with a
// stale pointer. A null object gives E_UNEXPECTED.
HRESULT NameWithID(int text, ISurveyObject* object, BSTR* name) {
  if (!name) return E_POINTER;
  *name = nullptr;
  int32_t id = -1;
  if (!object) return E_UNEXPECTED;
  RETURN_IF_FAILED(object->get_ID(&id));
  // Joining strings allocates and can throw, and an exception mustn't cross a COM method, hence
  // the Guard around it.
  return com::Guard([&] {
    std::u16string full(os::Text(text));
    return com::CopyText(full + u' ' + os::Digits(id), name);
  });
}

// Writes to type only on success. Callers rely on that: they preset Unknown and may ignore the
// result. A null object, an unreadable field, a missing value and one that doesn't convert to a
// 16-bit integer all give E_FAIL.
HRESULT ReadType(ISurveyObject* object, int32_t field, int32_t* type) {
  com::Variant value;
  if (!object || FAILED(object->get_Value(field, &value)) || common::IsMissing(value)) return E_FAIL;
  if (FAILED(value.ChangeType(VT_I2))) return E_FAIL;
  *type = value.iVal;
  return S_OK;
}

HRESULT SimpleMeasurement::FinalConstruct() {
  // The base goes first, because part_ is queried right after it.
  RETURN_IF_FAILED(PackageExtra::FinalConstruct());
  return part_.Query(&relations_);
}

// ---- values

HRESULT SimpleMeasurement::get_SubType(voskSurveyCOGOMeasurementType* SubType) {
  if (!SubType) return E_POINTER;
  int32_t type = voskSurveyCOGOMeasurementUnknown;
  const HRESULT result = ReadType(row_.get(), voskSurveyCOGOSimpleMeasSubType, &type);
  *SubType = static_cast<voskSurveyCOGOMeasurementType>(type);
  return result;
}

HRESULT SimpleMeasurement::put_SubType(voskSurveyCOGOMeasurementType SubType) {
  // A range check, so it depends on the accepted subtypes lying between Segment and Vector in the
  // enumeration. It also keeps the number small enough for the 16-bit field.
  if (SubType < voskSurveyCOGOMeasurementSegment || SubType > voskSurveyCOGOMeasurementVector) {
    return E_INVALIDARG;
  }
  return row_->put_Value(voskSurveyCOGOSimpleMeasSubType, com::Variant(static_cast<int16_t>(SubType)));
}

// This and the following accessors pass the VARIANT through unconverted. What a field means
// depends on the subtype: for a vector, MakeShape takes Distance as the x difference and
// OrthoOffset as the y difference. A value counts as present there only as VT_R8.
HRESULT SimpleMeasurement::get_Direction(VARIANT* Direction) {
  return row_->get_Value(voskSurveyCOGOSimpleMeasDir, Direction);
}
HRESULT SimpleMeasurement::put_Direction(VARIANT Direction) {
  return row_->put_Value(voskSurveyCOGOSimpleMeasDir, Direction);
}
HRESULT SimpleMeasurement::get_Distance(VARIANT* Distance) {
  return row_->get_Value(voskSurveyCOGOSimpleMeasLength, Distance);
}
HRESULT SimpleMeasurement::put_Distance(VARIANT Distance) {
  return row_->put_Value(voskSurveyCOGOSimpleMeasLength, Distance);
}
HRESULT SimpleMeasurement::get_OrthoOffset(VARIANT* OrthoOffset) {
  return row_->get_Value(voskSurveyCOGOSimpleMeasOrthoOffset, OrthoOffset);
}
HRESULT SimpleMeasurement::put_OrthoOffset(VARIANT OrthoOffset) {
  return row_->put_Value(voskSurveyCOGOSimpleMeasOrthoOffset, OrthoOffset);
}
HRESULT SimpleMeasurement::get_VAngle(VARIANT* VAngle) {
  return row_->get_Value(voskSurveyCOGOSimpleMeasVAngle, VAngle);
}
HRESULT SimpleMeasurement::put_VAngle(VARIANT VAngle) {
  return row_->put_Value(voskSurveyCOGOSimpleMeasVAngle, VAngle);
}
HRESULT SimpleMeasurement::get_VAngleOrthoOffset(VARIANT* VAngleOrthoOffset) {
  return row_->get_Value(voskSurveyCOGOSimpleMeasVAngleOrthoOffset, VAngleOrthoOffset);
}
HRESULT SimpleMeasurement::put_VAngleOrthoOffset(VARIANT VAngleOrthoOffset) {
  return row_->put_Value(voskSurveyCOGOSimpleMeasVAngleOrthoOffset, VAngleOrthoOffset);
}

HRESULT SimpleMeasurement::SetMeasurement(VARIANT Dir, VARIANT Dist, VARIANT OrthoOffset, VARIANT VAngle,
                                          VARIANT VAngleOrthoOffset) {
  // The fields are written one after another with no way back: if the third fails, direction and
  // distance already have their new values.
  RETURN_IF_FAILED(put_Direction(Dir));
  RETURN_IF_FAILED(put_Distance(Dist));
  RETURN_IF_FAILED(put_OrthoOffset(OrthoOffset));
  RETURN_IF_FAILED(put_VAngle(VAngle));
  return put_VAngleOrthoOffset(VAngleOrthoOffset);
}

HRESULT SimpleMeasurement::GetMeasurement(VARIANT* Dir, VARIANT* Dist, VARIANT* OrthoOffset, VARIANT* VAngle,
                                          VARIANT* VAngleOrthoOffset) {
  // The first three outputs are required. The two vertical ones may be null and are then skipped.
  if (!Dir || !Dist || !OrthoOffset) return E_POINTER;
  RETURN_IF_FAILED(get_Direction(Dir));
  RETURN_IF_FAILED(get_Distance(Dist));
  RETURN_IF_FAILED(get_OrthoOffset(OrthoOffset));
  if (VAngle) RETURN_IF_FAILED(get_VAngle(VAngle));
  return VAngleOrthoOffset ? get_VAngleOrthoOffset(VAngleOrthoOffset) : S_OK;
}

HRESULT SimpleMeasurement::get_ObjectName(BSTR* ObjectName) {
  // Indexed by the subtype's number, so the order must follow the enumeration. Type 2 gives the
  // direction's name, for example.
  static constexpr int kNames[] = {IDS_NAME_MEASUREMENT, IDS_SEGMENT, IDS_SUBTYPE_DIRECTION,
                                   IDS_SUBTYPE_DISTANCE, IDS_VECTOR};
  voskSurveyCOGOMeasurementType type = voskSurveyCOGOMeasurementUnknown;
  get_SubType(&type);
  // Types outside the table, such as -1 or 5, fall back to entry 0, the general name. std::ssize
  // is signed, which keeps the comparison with a negative type honest.
  const bool known = type >= 0 && type < std::ssize(kNames);
  return NameWithID(kNames[known ? type : 0], row_.get(), ObjectName);
}

// ---- points

HRESULT SimpleMeasurement::get_FirstPoint(ISurveyPoint** FirstPoint) {
  return GetRelated(relations_, voskSurveySOSurveyPoint, voskSurveyCOGOSimpleMeasRoleOriginPoint, FirstPoint);
}
HRESULT SimpleMeasurement::putref_FirstPoint(ISurveyPoint* FirstPoint) {
  return SetRelated(relations_, voskSurveySOSurveyPoint, voskSurveyCOGOSimpleMeasRoleOriginPoint, FirstPoint);
}
HRESULT SimpleMeasurement::get_SecondPoint(ISurveyPoint** SecondPoint) {
  return GetRelated(relations_, voskSurveySOSurveyPoint, voskSurveyCOGOSimpleMeasRoleDestinationPoint,
                    SecondPoint);
}
HRESULT SimpleMeasurement::putref_SecondPoint(ISurveyPoint* SecondPoint) {
  return SetRelated(relations_, voskSurveySOSurveyPoint, voskSurveyCOGOSimpleMeasRoleDestinationPoint,
                    SecondPoint);
}

// ---- the shape

com::Ref<IHostPoint> SimpleMeasurement::PlaceOf(int32_t role, IHostSpatialReference* reference) {
  // The result is null if the role has no point, the point has no shape, or the shape can't be
  // projected. Callers test for null and don't learn which it was.
  com::Ref<IGraphicsObject> point;
  com::Ref<IHostGeometry> shape;
  if (FAILED(GetRelated(relations_, voskSurveySOSurveyPoint, role, point.Out()))) return nullptr;
  if (FAILED(point->get_GeometryCopy(shape.Out())) || !shape || FAILED(shape->Project(reference)))
    return nullptr;
  return shape.As<IHostPoint>();
}

// Straight in the survey's reference: in another one it bends, so that its ends alone would lead elsewhere. A
// second point shows the way better than the measured direction.
HRESULT SimpleMeasurement::MakeRay(IHostSpatialReference* reference, double direction,
                                   com::Ref<IHostGeometry>* shape) {
  // Distances along the ray run in the plane's units, so these limits are divided or multiplied by
  // the unit factor. In a plane of 0.3048 metres to the unit, 1000 metres become about 3281 units.
  constexpr double kNearest = 1e3, kFarthest = 1e6;  // metres; projections lead no farther
  com::Ref<ISurvey> survey;
  RETURN_IF_FAILED(row_->get_Survey(survey.Out()));
  com::Ref<IHostSpatialReference> plane = common::SurveyPlane(survey).reference();
  if (!plane || plane.As<IHostGeographicCoordinateSystem>()) plane = reference;  // degrees make no plane
  const double metres = common::PlanarUnitFactor(plane);
  const auto first = PlaceOf(voskSurveyCOGOSimpleMeasRoleOriginPoint, plane);
  const auto second = PlaceOf(voskSurveyCOGOSimpleMeasRoleDestinationPoint, plane);
  // Success without a shape: CreateGeometry sees the null and takes the usual geometry instead.
  if (!first) return S_OK;
  common::Vec from, to;
  double azimuth = 0, distance = kNearest / metres, xMin = 0, xMax = 0, yMin = 0, yMax = 0;
  RETURN_IF_FAILED(first->QueryCoords(&from.x, &from.y));
  if (second) {
    RETURN_IF_FAILED(second->QueryCoords(&to.x, &to.y));
    azimuth = common::Azimuth(from, to);
    // With a second point farther off than a kilometre, the first vertex lands on that point. A
    // nearer one sets just the azimuth, and the ray runs past it.
    distance = std::max(distance, common::Distance(from, to));
  } else {
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<IUnitbase> unit;
    RETURN_IF_FAILED(row_->get_SurveyClass(surveyClass.Out()));
    // The measured number is in the unit of the direction field, which the class's schema knows.
    // It has to be converted before Polar can use it as an azimuth.
    if (const auto schema = surveyClass.As<ISchema>()) {
      RETURN_IF_FAILED(schema->GetUnitbase(voskSurveyCOGOSimpleMeasDir, unit.Out(), nullptr));
    }
    RETURN_IF_FAILED(common::ConvertUnits(unit, nullptr, direction, &azimuth));
  }
  RETURN_IF_FAILED(reference->GetDomain(&xMin, &xMax, &yMin, &yMax));
  // The cut isn't exact, and what lies outside can't be stored.
  const double margin = 1e-10 * (xMax - xMin + yMax - yMin);

  com::Ref<IHostPolyline> line;
  com::Ref<IHostPoint> next;
  com::Ref<IHostEnvelope> domain;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPolyline, &line));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &next));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &domain));
  RETURN_IF_FAILED(line->put_SpatialReference(reference));
  RETURN_IF_FAILED(domain->put_SpatialReference(reference));
  // The domain shrinks by the margin on all four sides. For one that measures 1e7 by 1e7 the
  // margin is 1e-10 * 2e7 = 0.002.
  RETURN_IF_FAILED(domain->PutCoords(xMin + margin, yMin + margin, xMax - margin, yMax - margin));
  const auto vertices = line.As<IHostPointCollection>();
  // Must come after QueryCoords above: from has to hold the plane's coordinates, and this
  // projection changes the point itself.
  RETURN_IF_FAILED(first->Project(reference));
  RETURN_IF_FAILED(vertices->AddPoint(first));
  // Vertices at tenfold distances let the projected line follow its bend. In a plane in metres
  // without a second point they lie at 1, 10, 100 and 1000 km. With a second point 2.5 km away
  // they lie at 2.5, 25 and 250 km, as 2500 km is beyond the limit.
  do {
    to = common::Polar(from, azimuth, distance);
    // The same point serves all rounds, and the last round left it in the target reference. The
    // plane has to be set again before its coordinates go in.
    RETURN_IF_FAILED(next->put_SpatialReference(plane));
    RETURN_IF_FAILED(next->PutCoords(to.x, to.y));
    // The projection gives out at some distance. That isn't an error: the ray ends with the
    // vertices it has.
    if (FAILED(next->Project(reference))) break;
    RETURN_IF_FAILED(vertices->AddPoint(next));
    distance *= 10;
  } while (distance * metres <= kFarthest);
  return line.As<IHostGeometryTopology>()->Intersect(domain, 1, shape->Out());
}

// Along the axes of the survey's reference.
HRESULT SimpleMeasurement::MakeDifference(IHostSpatialReference* reference, double dx, double dy,
                                          com::Ref<IHostGeometry>* shape) {
  com::Ref<ISurvey> survey;
  com::Ref<IHostPolyline> line;
  RETURN_IF_FAILED(row_->get_Survey(survey.Out()));
  const common::SurveyPlane plane(survey);
  const auto start = PlaceOf(voskSurveyCOGOSimpleMeasRoleOriginPoint, reference);
  // Steps are added in the survey's plane, not in the target reference, so that dx and dy keep
  // their directions and lengths before being projected.
  const auto from = plane.PositionOf(start.get());
  if (!from || plane.reference().As<IHostGeographicCoordinateSystem>()) return S_OK;  // degrees make no plane
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPolyline, &line));
  RETURN_IF_FAILED(line->put_SpatialReference(reference));
  const auto vertices = line.As<IHostPointCollection>();
  RETURN_IF_FAILED(vertices->AddPoint(start));
  // Both steps count from the start, not from one another. From (100, 200) with dx 30 and dy 40
  // the vertices are (130, 200) and (130, 240), an L with its corner after the x part.
  for (const common::Vec step : {common::Vec{dx, 0}, common::Vec{dx, dy}}) {
    const auto vertex = plane.PointAt(*from + step);
    // The shape isn't assigned until both vertices are there, so leaving here gives no shape
    // rather than half of one.
    if (!vertex || FAILED(vertex->Project(reference))) return S_OK;
    RETURN_IF_FAILED(vertices->AddPoint(vertex));
  }
  *shape = line;
  return S_OK;
}

// Success with a null shape is a normal outcome and means that no special shape applies. The flag
// final tells CreateGeometry that the shape is already where it belongs and mustn't be fitted.
HRESULT SimpleMeasurement::MakeShape(IHostSpatialReference* reference, com::Ref<IHostGeometry>* shape,
                                     bool* final) {
  voskSurveyCOGOMeasurementType type = voskSurveyCOGOMeasurementUnknown;
  com::Variant direction, distance, offset;
  // The result can be ignored: without a subtype the type stays Unknown and matches none of the
  // cases below.
  get_SubType(&type);
  RETURN_IF_FAILED(get_Direction(&direction));
  RETURN_IF_FAILED(get_Distance(&distance));
  RETURN_IF_FAILED(get_OrthoOffset(&offset));
  const bool hasDirection = direction.vt == VT_R8, hasDistance = distance.vt == VT_R8,
             hasOffset = offset.vt == VT_R8;
  // A distance or offset beside the direction rules out the endless ray.
  if (type == voskSurveyCOGOMeasurementDirection && hasDirection && !hasDistance && !hasOffset) {
    *final = true;
    return MakeRay(reference, direction.dblVal, shape);
  }
  if (type == voskSurveyCOGOMeasurementVector && hasDistance && hasOffset && !hasDirection) {
    return MakeDifference(reference, distance.dblVal, offset.dblVal, shape);
  }
  // Curves and stationing gave it an arc or a piece of their line.
  if (type == voskSurveyCOGOMeasurementDistance && hasDistance && !hasDirection) {
    com::Borrowed<IGraphicsObject> graphics;
    VARIANT_BOOL empty = VARIANT_TRUE;
    RETURN_IF_FAILED(part_.Query(&graphics));
    RETURN_IF_FAILED(graphics->get_GeometryCopy(shape->Out()));
    // An empty shape counts as none, since Fit needs a line with a start and an end.
    if (*shape && SUCCEEDED((*shape)->get_IsEmpty(&empty)) && empty) shape->Reset();
    if (*shape) return (*shape)->Project(reference);
  }
  return S_OK;
}

// One point moves the shape, two turn and stretch it.
HRESULT SimpleMeasurement::Fit(IHostGeometry* shape, IHostPoint* first, IHostPoint* second) {
  com::Ref<ISimpleTransformation2D> transformation;
  com::Ref<IHostPoint> start, end;
  const auto line = com::Query<IHostPolyline>(shape);
  const auto target = com::Query<IHostTransform2D>(shape);
  if (!line || !target) return E_UNEXPECTED;
  RETURN_IF_FAILED(line->get_FromPoint(start.Out()));
  RETURN_IF_FAILED(line->get_ToPoint(end.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SimpleTransformation2D, &transformation));
  IHostPoint* from[] = {start, end};
  IHostPoint* to[] = {first, second};
  // Without a second point only the first pair is used, so the null in the second place isn't
  // counted.
  RETURN_IF_FAILED(transformation->DefineFromControlPoints(second ? 2 : 1, from, to));
  return target->Transform(hostTransformForward, transformation);
}

HRESULT SimpleMeasurement::CreateGeometry(IHostSpatialReference* GraphicsSpatialReference,
                                          IHostGeometry** NewGeometry,
                                          voskSurveyCreateGeometryType* CreationType) {
  if (!NewGeometry || !CreationType) return E_POINTER;
  *NewGeometry = nullptr;
  *CreationType = voskSurveyCreateGeometryKeepExisting;
  com::Ref<IHostGeometry> shape;
  com::Ref<IEnumRelData> points;
  bool final = false;
  // Failing to make a special shape doesn't fail the call; the usual geometry takes over further
  // down.
  if (FAILED(MakeShape(GraphicsSpatialReference, &shape, &final))) shape.Reset();
  // Other points than its two: the measurement is used in a way of somebody else's.
  if (shape &&
      SUCCEEDED(relations_->get_ModRelsData(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out()))) {
    int32_t id = 0, classId = 0, role = 0;
    // Resetting points inside the loop is what ends it, because the condition tests the reference
    // before asking for the next relation.
    for (VARIANT_BOOL active; points && points->NextRelData(&id, &classId, &role, &active) == S_OK;) {
      // Relies on origin and destination having the lowest point roles: a higher one marks a
      // further point.
      if (role > voskSurveyCOGOSimpleMeasRoleDestinationPoint) {
        shape.Reset();
        points.Reset();
      }
    }
  }
  // Reached when no special case matched, when making the shape failed, or when the point has
  // relations in further roles.
  if (!shape) {
    com::Borrowed<IGraphicsObjectEvents> usual;
    RETURN_IF_FAILED(part_.Query(&usual));
    return usual->CreateGeometry(GraphicsSpatialReference, NewGeometry, CreationType);
  }
  if (!final) {
    com::Ref<ISurvey> survey;
    // The fitting happens in the target reference unless that is geographic. Then it moves to the
    // survey's reference, and the result is projected back afterwards.
    com::Ref<IHostSpatialReference> plane = com::Ref(GraphicsSpatialReference);
    if (plane.As<IHostGeographicCoordinateSystem>() && SUCCEEDED(row_->get_Survey(survey.Out())))
      plane = common::SurveyPlane(survey).reference();  // turned among degrees, it would be squeezed
    const auto first = PlaceOf(voskSurveyCOGOSimpleMeasRoleOriginPoint, plane);
    const auto second = PlaceOf(voskSurveyCOGOSimpleMeasRoleDestinationPoint, plane);
    // The origin is required, the destination isn't: with a null second point Fit just moves the
    // shape. If a step fails here, the measurement gets an empty geometry and the call still
    // succeeds.
    if (!first || FAILED(shape->Project(plane)) || FAILED(Fit(shape, first, second)) ||
        FAILED(shape->Project(GraphicsSpatialReference))) {
      *CreationType = voskSurveyCreateGeometryEmpty;
      return S_OK;
    }
  }
  *CreationType = voskSurveyCreateGeometryCreateNew;
  return shape.CopyTo(NewGeometry);
}

}  // namespace linework
