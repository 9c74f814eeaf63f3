/*
 * Holds one leg of a traverse, straight or an arc, and derives its bearing, angle, distance, shape
 * and target position from its measurements. Two parameter slots give the size, and a separate
 * angle or direction gives the orientation unless a straight leg's own segment does. The traverse
 * sets the station and the point behind it through MoveTo, the target comes from a measurement or
 * from put_ToPoint, and TakeOverPoints writes those that are stored into the measurements.
 * ReadAngle joins the reference value with the turn to the chord, get_Distance gives the chord's
 * length, and Compute places the target from both. Corrections, positions and classes come from
 * the traverse, so the methods that need them check first that it is still attached.
 */
#include "linework/traverse/traverse_leg.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/objects/database_failure.h"
#include "common/packages/find_class.h"
#include "common/values/values.h"
#include "linework/traverse/traverse.h"

namespace linework {

namespace {

// Ties a parameter type to the role its measurement takes in the traverse, the kind of measurement
// that can hold it, and the size of an arc that it gives.
struct ParameterKind {
  int32_t type;
  int32_t role;  // in the traverse
  bool isAngle;  // a composite measurement
  common::ArcSize size;
};
// A type that isn't listed here has no kind: Read loads nothing for it, Measurements leaves it out
// and SizeOf gives nothing. A new type therefore needs its entry before it can work.
constexpr ParameterKind kParameters[] = {
    {voskSurveyCOGOTraverseCurveTypeDI, voskSurveyCOGOTraverseRoleStraightSegment, false, {}},
    {voskSurveyCOGOTraverseCurveTypeAL, voskSurveyCOGOTraverseRoleArcSegment, false, common::ArcSize::kArc},
    {voskSurveyCOGOTraverseCurveTypeRA, voskSurveyCOGOTraverseRoleRadius, false, common::ArcSize::kRadius},
    {voskSurveyCOGOTraverseCurveTypeDE, voskSurveyCOGOTraverseRoleCenterAngle, true, common::ArcSize::kAngle},
    {voskSurveyCOGOTraverseCurveTypeHDE, voskSurveyCOGOTraverseRoleHalfCenterAngle, true,
     common::ArcSize::kHalfAngle},
    {voskSurveyCOGOTraverseCurveTypeCH, voskSurveyCOGOTraverseRoleChordSegment, false,
     common::ArcSize::kChord},
};

// Null for the type that stands for no parameter and for unknown ones, so callers test the result
// unless SizeOf has already given a number for that type.
const ParameterKind* KindOf(int32_t type) {
  for (const ParameterKind& kind : kParameters) {
    if (kind.type == type) return &kind;
  }
  return nullptr;
}

// An object that can't tell whether it is new counts as not new. Callers that go on to use the
// object have to test for null themselves, as TakeOverPoints does.
bool IsNewObject(IUnknown* object) {
  const auto row = com::Query<ISurveyObject>(object);
  VARIANT_BOOL isNew = VARIANT_FALSE;
  return row && SUCCEEDED(row->IsNew(&isNew)) && isNew;
}

// The measurements whose first and second points are those of the leg. A radius leads anywhere; an angle may
// come with one leg only, which then leads all the way.
struct Ends {
  com::Ref<ICOGOSimpleMeas> first, second;
  HRESULT unread = S_OK;  // why one couldn't be read for a moment: it isn't missing

  // Only a failure that may pass is kept. A lasting one leaves the end null, and the leg goes on
  // as if that end had never been given.
  void Note(HRESULT read) {
    if (common::MayBeReadLater(read)) unread = read;
  }
};
Ends EndsOf(int32_t type, IUnknown* measurement) {
  Ends ends;
  if (const auto composite = com::Query<ICOGOCompositeMeas>(measurement)) {
    ends.Note(composite->get_FirstSegment(ends.first.Out()));
    ends.Note(composite->get_SecondSegment(ends.second.Out()));
    // An angle with a single segment, say from A to B, yields that segment for both ends: A is
    // then compared with the station and B becomes the target.
    if (!ends.second) ends.second = ends.first;
  } else {
    ends.first = com::Query<ICOGOSimpleMeas>(measurement);
    // Without a second end, the far point of a radius is neither taken for the target nor
    // overwritten with it. Its first point still follows the station.
    if (type != voskSurveyCOGOTraverseCurveTypeRA) ends.second = ends.first;
  }
  return ends;
}

// A failed read looks like a missing point here. That is enough for SetParameter; Read notes the
// failures itself.
com::Ref<ISurveyPoint> FirstPointOf(const Ends& ends) {
  com::Ref<ISurveyPoint> point;
  if (ends.first) ends.first->get_FirstPoint(point.Out());
  return point;
}
com::Ref<ISurveyPoint> SecondPointOf(const Ends& ends) {
  com::Ref<ISurveyPoint> point;
  if (ends.second) ends.second->get_SecondPoint(point.Out());
  return point;
}

// A measurement that isn't stored yet goes into the record as -1. Read skips ids of 0 or less, so
// such a leg comes back without it.
int32_t StoredID(IUnknown* object) {
  return IsNewObject(object) ? -1 : common::GetSurveyObjectIDs(com::Query<ISurveyObject>(object)).id;
}

// An unknown number is a success with a null value. Callers have to look at the value as well as
// the result, which Number does for the callers in here.
HRESULT CopyNumber(const std::optional<double>& number, VARIANT* value) {
  if (!value) return E_POINTER;
  common::ClearVariantToNull(value);
  return number ? com::Variant(*number).CopyTo(value) : S_OK;
}

// Switched on before coordinates are put into a line or an arc, and before a point gets its id. A
// shape without this switch is left as it is.
void KeepIds(IHostGeometry* shape) {
  if (const auto ids = com::Query<IHostVertexIdSwitch>(shape)) ids->SetVertexIdsOn(VARIANT_TRUE);
}

// A point on the map, with the id that features know it by.
com::Ref<IHostPoint> MapPointOf(ISurveyPoint* point, IHostSpatialReference* reference) {
  com::Ref<IHostGeometry> shape;
  int32_t id = 0;
  const auto graphics = com::Query<IGraphicsObject>(point);
  // Null for a point without graphics, without a shape or with one that can't be projected;
  // get_Shape turns that into a failure.
  if (!graphics || FAILED(graphics->get_GeometryCopy(shape.Out())) || !shape) return nullptr;
  if (reference && FAILED(shape->Project(reference))) return nullptr;
  const auto place = shape.As<IHostPoint>();
  KeepIds(shape);
  // A point whose id can't be read is still returned, only without the id.
  if (place && SUCCEEDED(point->get_UniqueID(&id))) place->put_ID(id);
  return place;
}

}  // namespace

// ---- for the traverse

ComputationTools* TraverseLeg::Tools() const { return traverse_ ? &traverse_->tools() : nullptr; }

// Every type except the angle to the right counts as a bearing, and so does a type that can't be
// read. The order of the tests matters: the type is looked at only after it has been read
// successfully.
bool TraverseLeg::IsBearing() const {
  voskSurveyCOGOTraverseType type;
  return !traverse_ || FAILED(traverse_->get_TraverseType(&type)) ||
         type != voskSurveyCOGOTraverseTypeAngleRight;
}

// The same points can still need passing on. If the station was new at the last call and has been
// stored since, the count of new stations falls from 1 to 0, and the measurements get the point
// that they had to go without before.
void TraverseLeg::MoveTo(const com::Ref<ISurveyPoint>& station, const com::Ref<ISurveyPoint>& back) {
  if (common::IsSameSurveyObject(from_, station) && common::IsSameSurveyObject(back_, back) &&
      newStations_ == CountNewStations())
    return;
  from_ = station;
  back_ = back;
  TakeOverPoints();
}

int TraverseLeg::CountNewStations() const { return IsNewObject(from_) + IsNewObject(back_); }

// Points that aren't stored yet follow when they are.
void TraverseLeg::TakeOverPoints() {
  newStations_ = CountNewStations();
  const bool hasFrom = from_ && !IsNewObject(from_), hasTo = to_ && !IsNewObject(to_);
  for (const Parameter& parameter : parameters_) {
    const Ends ends = EndsOf(parameter.type, parameter.measurement);
    // The two ends may be one and the same segment, which then gets both its points here. A
    // missing or new point leaves what the measurement had.
    if (ends.first && hasFrom) ends.first->putref_FirstPoint(from_);
    if (ends.second && hasTo) ends.second->putref_SecondPoint(to_);
  }
  if (direction_ && hasFrom) direction_->putref_FirstPoint(from_);
  if (const auto points = angle_.As<IRelsEdit>()) {
    const bool hasBack = back_ && !IsNewObject(back_);
    // A reference angle holds its points as relations instead of segments: the station under point
    // 11, the point behind it under point 12.
    if (hasFrom) SetRelated(points, voskSurveySOSurveyPoint, voskSurveyCOGOCompositeMeasRolePoint11, from_);
    if (hasBack) SetRelated(points, voskSurveySOSurveyPoint, voskSurveyCOGOCompositeMeasRolePoint12, back_);
  }
}

// Loads the measurements by their ids and finds the station and the target through them, as the
// record holds no points. A failure returns before the leg is marked as stored, but what was read
// up to then stays assigned.
HRESULT TraverseLeg::Read(const LegRecord& record) {
  if (!traverse_) return E_UNEXPECTED;
  const auto fetch = [&](int32_t id, bool isAngle, com::Ref<ISurveyObject>* object) -> HRESULT {
    com::Ref<ISurveyClass> surveyClass;
    // No id means no measurement, which is a success that leaves the object null.
    if (id <= 0) return S_OK;
    RETURN_IF_FAILED(traverse_->FindClass(isAngle, &surveyClass));
    return surveyClass->GetSurveyObject(id, object->Out());
  };
  com::Ref<ISurveyObject> angle, direction;
  RETURN_IF_FAILED(fetch(record.angle, true, &angle));
  RETURN_IF_FAILED(fetch(record.direction, false, &direction));
  angle_ = angle.As<ICOGOCompositeMeas>();
  direction_ = direction.As<ICOGOSimpleMeas>();
  type_ = record.type;
  referenceType_ = record.reference;
  solution_ = record.solution;
  const std::pair<int32_t, int32_t> stored[] = {{record.parameter1, record.measurement1},
                                                {record.parameter2, record.measurement2}};
  for (std::size_t i = 0; i < parameters_.size(); ++i) {
    const auto& [type, id] = stored[i];
    const ParameterKind* const kind = KindOf(type);
    com::Ref<ISurveyObject> measurement;
    if (kind) RETURN_IF_FAILED(fetch(id, kind->isAngle, &measurement));
    if (!measurement) continue;
    parameters_[i] = {type, measurement};
    Ends ends = EndsOf(type, measurement);
    // The first parameter that knows an end decides it. With a radius in the first slot and an arc
    // length in the second, the station can come from the radius, but the target comes from the
    // arc length.
    if (!from_ && ends.first) ends.Note(ends.first->get_FirstPoint(from_.Out()));
    if (!to_ && ends.second) ends.Note(ends.second->get_SecondPoint(to_.Out()));
    // Going on after a read that may succeed later would make a leg without a station or target
    // out of one that has them.
    RETURN_IF_FAILED(ends.unread);
  }
  isStored_ = true;
  return S_OK;
}

// The counterpart of Read: each field written here is read back there, so the two have to change
// together.
LegRecord TraverseLeg::Record() const {
  return {.angle = StoredID(angle_),
          .direction = StoredID(direction_),
          .type = type_,
          .reference = referenceType_,
          .solution = solution_,
          .parameter1 = parameters_[0].type,
          .measurement1 = StoredID(parameters_[0].measurement),
          .parameter2 = parameters_[1].type,
          .measurement2 = StoredID(parameters_[1].measurement)};
}

// The measurements with the roles under which they belong to the traverse. New ones are left out,
// so after a change this is complete only once StoreChanges has run. The angle and the direction
// share one role.
std::vector<TraverseLeg::Related> TraverseLeg::Measurements() const {
  std::vector<Related> parts;
  const auto add = [&](com::Ref<ISurveyObject> object, int32_t role) {
    if (object && !IsNewObject(object)) parts.push_back({std::move(object), role});
  };
  add(angle_.As<ISurveyObject>(), voskSurveyCOGOTraverseRoleRefDir);
  add(direction_.As<ISurveyObject>(), voskSurveyCOGOTraverseRoleRefDir);
  for (const Parameter& parameter : parameters_) {
    if (const ParameterKind* kind = KindOf(parameter.type)) add(parameter.measurement, kind->role);
  }
  return parts;
}

// Calls one of the leg's own getters and turns both a failure and a value without a number into
// nothing, so that callers need a single test.
std::optional<double> TraverseLeg::Number(HRESULT (ICOGOTraverseMeasurement::*get)(VARIANT*)) {
  com::Variant value;
  return SUCCEEDED((this->*get)(&value)) ? common::NumberIn(value) : std::nullopt;
}

// ---- what it is

HRESULT TraverseLeg::get_TraverseType(voskSurveyCOGOTraverseType* TraverseType) {
  if (!TraverseType) return E_POINTER;
  return traverse_ ? traverse_->get_TraverseType(TraverseType) : S_OK;
}

// The type can decide whether the next leg starts from this one's target, so the traverse has to
// hear of it.
HRESULT TraverseLeg::put_MeasurementType(voskSurveyCOGOTraverseMeasType MeasurementType) {
  type_ = MeasurementType;
  return traverse_ ? traverse_->OnLegsChanged() : S_OK;
}
HRESULT TraverseLeg::get_MeasurementType(voskSurveyCOGOTraverseMeasType* MeasurementType) {
  if (!MeasurementType) return E_POINTER;
  *MeasurementType = static_cast<voskSurveyCOGOTraverseMeasType>(type_);
  return S_OK;
}

HRESULT TraverseLeg::get_FromPoint(ISurveyPoint** FromPoint) {
  return FromPoint ? from_.CopyTo(FromPoint) : E_POINTER;
}
HRESULT TraverseLeg::get_ToPoint(ISurveyPoint** ToPoint) { return ToPoint ? to_.CopyTo(ToPoint) : E_POINTER; }
HRESULT TraverseLeg::put_ToPoint(ISurveyPoint* ToPoint) {
  if (!traverse_) return S_OK;
  to_ = com::Ref(ToPoint);
  // A target that is still new stays with the leg alone for now; the measurements get it when
  // Store has stored it.
  TakeOverPoints();
  return traverse_->OnLegsChanged();
}

// Changes the record but no point or measurement, so the traverse isn't told. The same goes for
// the solution.
HRESULT TraverseLeg::put_RefDirectionType(voskSurveyCOGOTraverseRefDirType RefDirectionType) {
  referenceType_ = RefDirectionType;
  return S_OK;
}
HRESULT TraverseLeg::get_RefDirectionType(voskSurveyCOGOTraverseRefDirType* RefDirectionType) {
  if (!RefDirectionType) return E_POINTER;
  *RefDirectionType = static_cast<voskSurveyCOGOTraverseRefDirType>(referenceType_);
  return S_OK;
}
HRESULT TraverseLeg::put_Solution(voskSurveyCOGOCircularCurveSolutionType Solution) {
  solution_ = Solution;
  return S_OK;
}
HRESULT TraverseLeg::get_Solution(voskSurveyCOGOCircularCurveSolutionType* Solution) {
  if (!Solution) return E_POINTER;
  *Solution = static_cast<voskSurveyCOGOCircularCurveSolutionType>(solution_);
  return S_OK;
}

// A straight leg has its bearing itself.
com::Ref<IUnknown> TraverseLeg::Reference(int32_t* field, voskSurveyUOMType* type) const {
  // The field and the unit are set even when there is no measurement yet and null is returned.
  // put_RefAngle relies on the null to know that it has to create one.
  const bool bearing = IsBearing();
  *field = bearing ? int32_t{voskSurveyCOGOSimpleMeasDir} : int32_t{voskSurveyCOGOCompositeMeasAngle};
  *type = bearing ? voskSurveyUOMDirection : voskSurveyUOMAngle;
  if (!bearing) return angle_.As<IUnknown>();
  return IsStraight() ? parameters_[0].measurement.As<IUnknown>() : direction_.As<IUnknown>();
}

// The value as it was given. The survey's rotation isn't in it; ReadAngle adds that.
HRESULT TraverseLeg::get_RefAngle(VARIANT* RefAngle) {
  int32_t field = 0;
  voskSurveyUOMType type;
  const com::Ref<IUnknown> reference = Reference(&field, &type);
  return CopyNumber(traverse_ ? Tools()->Measured(reference, field, type) : std::nullopt, RefAngle);
}

HRESULT TraverseLeg::put_RefAngle(VARIANT RefAngle) {
  int32_t field = 0;
  voskSurveyUOMType type;
  if (!traverse_) return E_FAIL;
  if (!Reference(&field, &type)) RETURN_IF_FAILED(CreateReference());
  // Reference is asked again because CreateReference may just have filled the angle or the
  // direction that it returned as null before.
  return Tools()->PutMeasured(Reference(&field, &type), field, type, RefAngle);
}

// Makes a measurement that is not stored yet, of the given subtype. The traverse must be attached;
// the callers see to that.
HRESULT TraverseLeg::NewSegment(voskSurveyCOGOMeasurementType type, com::Ref<ICOGOSimpleMeas>* segment) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurvey> survey;
  com::Ref<ISimpleMeasurement> made;
  RETURN_IF_FAILED(traverse_->FindClass(false, &surveyClass));
  RETURN_IF_FAILED(traverse_->get_Survey(survey.Out()));
  RETURN_IF_FAILED(surveyClass.As<ISimpleMeasurementClass>()->NewSimpleMeasurement(survey, made.Out()));
  *segment = made.As<ICOGOSimpleMeas>();
  return *segment ? (*segment)->put_SubType(type) : E_FAIL;
}

// Creates only the kind that the traverse type calls for, a direction or an angle. It remains new
// until StoreChanges stores it.
HRESULT TraverseLeg::CreateReference() {
  if (IsBearing()) {
    RETURN_IF_FAILED(NewSegment(voskSurveyCOGOMeasurementDirection, &direction_));
  } else {
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<ISurvey> survey;
    com::Ref<ICompositeMeasurement> made;
    RETURN_IF_FAILED(traverse_->FindClass(true, &surveyClass));
    RETURN_IF_FAILED(traverse_->get_Survey(survey.Out()));
    RETURN_IF_FAILED(
        surveyClass.As<ICompositeMeasurementClass>()->NewCompositeMeasurement(survey, made.Out()));
    angle_ = made.As<ICOGOCompositeMeas>();
    if (!angle_) return E_FAIL;
    RETURN_IF_FAILED(angle_->put_SubType(voskSurveyCOGOMeasurementAngle));
  }
  // Gives the new measurement those points that are stored already; the others follow in Store.
  TakeOverPoints();
  return S_OK;
}

// The target is known by the measurement that leads there. An arc given by its radius and an angle has none
// unless the angle brings its legs.
HRESULT TraverseLeg::LeadToTarget() {
  com::Ref<ICOGOCompositeMeas> angle;
  com::Ref<ICOGOSimpleMeas> segment;
  for (const Parameter& parameter : parameters_) {
    // One measurement that leads to the target is enough, such as an arc length, a chord or an
    // angle with segments.
    if (EndsOf(parameter.type, parameter.measurement).second) return S_OK;
    if (const auto composite = parameter.measurement.As<ICOGOCompositeMeas>()) angle = composite;
  }
  if (!angle) return S_OK;
  RETURN_IF_FAILED(NewSegment(voskSurveyCOGOMeasurementSegment, &segment));
  // The segment is stored before the angle refers to it. It has no points yet: Store calls
  // TakeOverPoints right after this, and StoreChanges then writes them.
  RETURN_IF_FAILED(segment.As<ISurveyObject>()->Store());
  return angle->putref_FirstSegment(segment);
}

// Puts a measurement into one of the two slots or empties it. Every refusal comes before the first
// assignment, so a refused call leaves the leg as it was.
HRESULT TraverseLeg::SetParameter(std::size_t index, int32_t type, IUnknown* measurement) {
  const ParameterKind* const kind = KindOf(type);
  const bool isNone = type == voskSurveyCOGOTraverseCurveTypeNone;
  // The type for none must come without a measurement and any other type with one. For none and
  // null this compares true with false and lets it pass; for a radius and null it compares false
  // with false and refuses.
  if (isNone == (measurement != nullptr) || (!isNone && !kind)) return E_INVALIDARG;
  // Two sizes of the same type can't determine an arc. To move a type from one slot to the other,
  // the old slot has to be changed first.
  if (!isNone && type == parameters_[1 - index].type) return E_INVALIDARG;
  // A straight segment belongs in the first slot, which is where Reference and get_Distance look
  // for it.
  if (index == 1 && type == voskSurveyCOGOTraverseCurveTypeDI) return E_INVALIDARG;
  if (!traverse_) return E_FAIL;
  if (kind) {
    const bool fits = kind->isAngle ? bool(com::Query<ICOGOCompositeMeas>(measurement))
                                    : bool(com::Query<ICOGOSimpleMeas>(measurement));
    if (!fits) return E_INVALIDARG;
    const Ends ends = EndsOf(type, measurement);
    const auto first = FirstPointOf(ends), second = SecondPointOf(ends);
    const bool isRadius = type == voskSurveyCOGOTraverseCurveTypeRA;
    // A measurement that starts at another point doesn't belong to this leg. One without a first
    // point is accepted and gets the station from TakeOverPoints below.
    if (!isRadius && first && !common::IsSameSurveyObject(first, from_)) return E_INVALIDARG;
    // The newest measurement decides the target, and TakeOverPoints then writes it into the other
    // parameter too.
    if (second) to_ = second;
  }
  parameters_[index] = {type, com::Query<ISurveyObject>(measurement)};
  // A straight leg has its bearing in its own segment; a direction left from an arc would still be
  // recorded and related to the traverse.
  if (IsStraight()) direction_.Reset();
  TakeOverPoints();
  return traverse_->OnLegsChanged();
}

HRESULT TraverseLeg::GetParameter(std::size_t index, voskSurveyCOGOTraverseCurveParamType* type,
                                  IUnknown** measurement) {
  if (measurement) *measurement = nullptr;
  if (!type) return S_OK;
  *type = static_cast<voskSurveyCOGOTraverseCurveParamType>(parameters_[index].type);
  return measurement ? parameters_[index].measurement.As<IUnknown>().CopyTo(measurement) : S_OK;
}

HRESULT TraverseLeg::SetMeasurement1(voskSurveyCOGOTraverseCurveParamType Type, IUnknown* Measurement) {
  return SetParameter(0, Type, Measurement);
}
HRESULT TraverseLeg::GetMeasurement1(voskSurveyCOGOTraverseCurveParamType* Type, IUnknown** Measurement) {
  return GetParameter(0, Type, Measurement);
}
HRESULT TraverseLeg::SetMeasurement2(voskSurveyCOGOTraverseCurveParamType Type, IUnknown* Measurement) {
  return SetParameter(1, Type, Measurement);
}
HRESULT TraverseLeg::GetMeasurement2(voskSurveyCOGOTraverseCurveParamType* Type, IUnknown** Measurement) {
  return GetParameter(1, Type, Measurement);
}

// ---- what follows from that

// Lengths are corrected: those of an arc too, or it would not fit the lines.
std::optional<double> TraverseLeg::SizeOf(const Parameter& parameter) const {
  const ParameterKind* const kind = KindOf(parameter.type);
  if (!kind) return {};
  // Angles are the same at any scale, so only lengths are corrected.
  if (kind->isAngle)
    return Tools()->Measured(parameter.measurement, voskSurveyCOGOCompositeMeasAngle, voskSurveyUOMAngle);
  // With a scale of 0.9996, a measured length of 100 counts as 99.96 and a radius of 200 as
  // 199.92, so the proportions of the arc stay the same.
  const auto length =
      Tools()->Measured(parameter.measurement, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength);
  return length ? std::optional(*length * Tools()->Corrections().scale) : std::nullopt;
}

std::optional<geometry::ArcSizes> TraverseLeg::ArcSizes() const {
  const auto first = SizeOf(parameters_[0]), second = SizeOf(parameters_[1]);
  if (IsStraight() || !first || !second) return {};
  // Both kinds exist here, because SizeOf gives no number for a type without one.
  return common::FindArcSizes(KindOf(parameters_[0].type)->size, *first, KindOf(parameters_[1].type)->size,
                              *second);
}

// Tells sizes that contradict each other from sizes that are missing, since ArcSizes gives nothing
// in either case. No circle of radius 50 has a chord of 120, for example, as its diameter is only
// 100.
bool TraverseLeg::HasSizesOfNoArc() const {
  return !IsStraight() && SizeOf(parameters_[0]) && SizeOf(parameters_[1]) && !ArcSizes();
}

// The angle from the reference direction to the chord. The arc is placed with its reference at
// azimuth 0, so the azimuth of its chord is the turn itself. For a right curve of 60 degrees given
// by its tangent, that is half the central angle, 30 degrees.
std::optional<double> TraverseLeg::Turn() const {
  if (IsStraight() || referenceType_ == voskSurveyCOGOTraverseRefDirTypeCH) return 0;
  const bool isTangent = referenceType_ == voskSurveyCOGOTraverseRefDirTypeTA;
  const auto sizes = ArcSizes();
  // An arc with incomplete sizes or an unknown reference type has no turn, and ReadAngle fails
  // then.
  if (!sizes || (!isTangent && referenceType_ != voskSurveyCOGOTraverseRefDirTypeCP)) return {};
  return common::PlaceArc({}, isTangent ? common::ArcReference::kTangent : common::ArcReference::kCentre, 0,
                          *sizes, solution_ == voskSurveyCOGOCircularCurveRightSolution)
      .chordAzimuth;
}

// From the station to the point behind it; nothing while either has no position.
std::optional<double> TraverseLeg::BackAzimuth() const {
  const auto from = Tools()->PositionOf(from_.As<IKVPoint>().get());
  const auto back = Tools()->PositionOf(back_.As<IKVPoint>().get());
  return from && back ? std::optional(common::Azimuth(*from, *back)) : std::nullopt;
}

// The survey's rotation belongs to given bearings, not to measured angles.
HRESULT TraverseLeg::ReadAngle(bool asBearing, VARIANT* value) {
  if (!traverse_) return E_FAIL;
  const auto reference = Number(&ICOGOTraverseMeasurement::get_RefAngle), turn = Turn();
  // A missing reference or turn is a failure, while a missing back azimuth below is a success with
  // a null value. Number treats both as nothing.
  if (!reference || !turn) return E_FAIL;
  double angle = *reference + *turn + (IsBearing() ? Tools()->Corrections().rotation : 0);
  // The back azimuth is needed only when the caller wants the other kind than the traverse
  // measures. With the point behind at 200 degrees, a measured angle of 90 gives a bearing of 290,
  // and a bearing of 290 gives an angle of 90.
  if (asBearing != IsBearing()) {
    const auto back = BackAzimuth();
    if (!back) return CopyNumber({}, value);
    angle += asBearing ? *back : -*back;
  }
  return CopyNumber(common::NormalAzimuth(angle), value);
}

HRESULT TraverseLeg::get_Direction(VARIANT* Direction) {
  return Direction ? ReadAngle(true, Direction) : E_POINTER;
}

HRESULT TraverseLeg::get_Angle(VARIANT* Angle) { return Angle ? ReadAngle(false, Angle) : E_POINTER; }

// Along the chord.
HRESULT TraverseLeg::get_Distance(VARIANT* Distance) {
  if (!Distance) return E_POINTER;
  if (!traverse_) return E_FAIL;
  if (!IsStraight()) {
    // The chord is corrected already, because the sizes come from SizeOf. An arc without sizes
    // fails, whereas a straight leg without a length gives null.
    const auto sizes = ArcSizes();
    return sizes ? CopyNumber(sizes->chord, Distance) : E_FAIL;
  }
  return CopyNumber(SizeOf(parameters_[0]), Distance);
}

HRESULT TraverseLeg::get_Shape(IHostGeometry** Shape) {
  if (!Shape) return E_POINTER;
  *Shape = nullptr;
  // A leg without both ends has no shape, which is a success with null. Callers have to test the
  // shape too.
  if (!from_ || !to_) return S_OK;
  if (!traverse_) return E_FAIL;
  com::Ref<IHostSpatialReference> reference;
  const auto start = MapPointOf(from_, Tools()->Reference());  // degrees would bend its arc
  if (!start) return E_FAIL;
  start->get_SpatialReference(reference.Out());
  // The end is projected to whatever reference the start has, so that both are in the same
  // coordinates.
  const auto end = MapPointOf(to_, reference);
  if (!end) return E_FAIL;
  if (IsStraight()) {
    com::Ref<IHostLineSegment> line;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostLineSegment, &line));
    RETURN_IF_FAILED(line->put_SpatialReference(reference));
    KeepIds(line);
    RETURN_IF_FAILED(line->PutCoords(start, end));
    return com::Ref<IHostGeometry>(line).CopyTo(Shape);
  }
  Vec from, to;
  const auto sizes = ArcSizes();
  RETURN_IF_FAILED(start->QueryCoords(&from.x, &from.y));
  RETURN_IF_FAILED(end->QueryCoords(&to.x, &to.y));
  const double chord = common::Distance(from, to);
  // Keeps the measured central angle but takes the chord from the points on the map, so that the
  // arc meets both. At 60 degrees the radius equals the chord: if 100 was measured and the points
  // are 100.02 apart, the radius becomes 100.02. Ends at the same place leave no arc to draw.
  const auto fitted = sizes && chord > 0 ? geometry::ArcOfAngleAndChord(sizes->angle, chord) : std::nullopt;
  if (!fitted) return E_FAIL;
  const bool right = solution_ == voskSurveyCOGOCircularCurveRightSolution;
  const auto place =
      common::PlaceArc(from, common::ArcReference::kChord, common::Azimuth(from, to), *fitted, right);
  com::Ref<IHostCircularArc> arc;
  com::Ref<IHostPoint> centre;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCircularArc, &arc));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &centre));
  RETURN_IF_FAILED(centre->put_SpatialReference(reference));
  RETURN_IF_FAILED(centre->PutCoords(place.centre.x, place.centre.y));
  RETURN_IF_FAILED(arc->put_SpatialReference(reference));
  KeepIds(arc);
  // A centre and two ends still leave two arcs, one on each side; the flag, true for a left curve,
  // chooses between them.
  RETURN_IF_FAILED(arc->PutCoords(centre, start, end, right ? VARIANT_FALSE : VARIANT_TRUE));
  return com::Ref<IHostGeometry>(arc).CopyTo(Shape);
}

// A leg counts as stored once Read or Store has got as far as marking it.
HRESULT TraverseLeg::IsNew(VARIANT_BOOL* IsNew) {
  return com::Answer(isStored_ ? VARIANT_FALSE : VARIANT_TRUE, IsNew);
}

HRESULT TraverseLeg::IsValid(VARIANT_BOOL* IsValid) {
  if (!IsValid) return E_POINTER;
  // Asks for the kind that the traverse measures itself, because the other kind needs positions
  // for the station and the point behind it. A leg can thus be valid before its points are placed.
  const auto given =
      Number(IsBearing() ? &ICOGOTraverseMeasurement::get_Direction : &ICOGOTraverseMeasurement::get_Angle);
  *IsValid = given && Number(&ICOGOTraverseMeasurement::get_Distance) ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

// ---- storing and placing

HRESULT TraverseLeg::StoreChanges() {
  const auto store = [](const com::Ref<ISurveyObject>& object) -> HRESULT {
    VARIANT_BOOL dirty = VARIANT_FALSE;
    // Something that is missing or can't tell whether it has changed is passed over without an
    // error.
    if (!object || FAILED(object->IsDirty(&dirty))) return S_OK;
    return dirty || IsNewObject(object) ? object->Store() : S_OK;
  };
  RETURN_IF_FAILED(store(angle_.As<ISurveyObject>()));
  RETURN_IF_FAILED(store(direction_.As<ISurveyObject>()));
  for (const Parameter& parameter : parameters_) {
    if (parameter.measurement.As<ICOGOCompositeMeas>()) {
      // The segments of an angle are stored before the angle, so that it refers to stored ones.
      const Ends ends = EndsOf(parameter.type, parameter.measurement);
      RETURN_IF_FAILED(store(ends.first.As<ISurveyObject>()));
      RETURN_IF_FAILED(store(ends.second.As<ISurveyObject>()));
    }
    RETURN_IF_FAILED(store(parameter.measurement));
  }
  return S_OK;
}

// The order carries this method: points first, then the measurements that refer to them, then the
// traverse's relations to both, and the arc's shape last, when the map has its ends.
HRESULT TraverseLeg::Store(IHostEnvelope* InvalidArea) {
  if (!traverse_) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurvey> survey;
    com::Ref<ISurveyDataset> dataset;
    com::Ref<ISurveyObjectSketch> sketch;
    RETURN_IF_FAILED(traverse_->get_Survey(survey.Out()));
    RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
    RETURN_IF_FAILED(dataset->CreateSketch(sketch.Out()));
    // A station that exists already is left alone; only new ones are stored and drawn. The target
    // below is stored in either case.
    for (const auto& point : {back_, from_}) {
      if (!IsNewObject(point)) continue;
      RETURN_IF_FAILED(point->Store());
      sketch->AddObject(point);
    }
    if (to_) {
      RETURN_IF_FAILED(to_->Store());
      sketch->AddObject(to_);
    }
    RETURN_IF_FAILED(LeadToTarget());
    // All points of the leg are stored by now, so none is skipped here as new. StoreChanges then
    // writes the measurements with their points in place.
    TakeOverPoints();
    RETURN_IF_FAILED(StoreChanges());
    isStored_ = true;
    RETURN_IF_FAILED(traverse_->OnLegsChanged());
    // Has to come after StoreChanges, since Measurements leaves out what is still new.
    for (const Related& part : Measurements()) sketch->AddObject(part.object);
    // What was the arc itself before would keep its shape.
    for (const Parameter& parameter : parameters_) {
      if (parameter.type == voskSurveyCOGOTraverseCurveTypeRA ||
          parameter.type == voskSurveyCOGOTraverseCurveTypeCH)
        Tools()->StoreShape(parameter.measurement, nullptr);
    }
    RETURN_IF_FAILED(sketch->Update(InvalidArea));

    // With its ends on the map, an arc can be drawn.
    for (const Parameter& parameter : parameters_) {
      com::Ref<IHostGeometry> shape;
      com::Ref<IHostPolyline> line;
      // Only an arc length carries the drawn arc. If the shape can't be made, the leg stays stored
      // without it, because drawing doesn't decide whether Store succeeds.
      if (parameter.type != voskSurveyCOGOTraverseCurveTypeAL || FAILED(get_Shape(shape.Out()))) continue;
      const auto arc = shape.As<IHostSegment>();
      com::Ref<IHostSpatialReference> reference;
      if (!arc || FAILED(com::CreateObject(CLSID_HostPolyline, &line))) continue;
      arc->get_SpatialReference(reference.Out());
      line->put_SpatialReference(reference);
      line.As<IHostCurve>()->AddSegment(arc);
      Tools()->StoreShape(parameter.measurement, line);
    }
    return S_OK;
  });
}

// What is known stays where it is.
HRESULT TraverseLeg::Compute() {
  // The position is worked out from the station's, so the legs have to be computed in their order:
  // one whose station has no place yet fails below.
  if (!traverse_ || !from_ || !to_) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurvey> survey;
    com::Ref<ICoordinate> coordinate;
    // A target that is placed from elsewhere, or by an earlier leg, must not be moved by this one.
    // That counts as success, so the computation can go on to the next leg.
    if (traverse_->LeadsToKnown(this) || traverse_->ChecksAStation(this)) return S_OK;
    const auto from = Tools()->PositionOf(from_.As<IKVPoint>().get());
    const auto direction = Number(&ICOGOTraverseMeasurement::get_Direction);
    const auto distance = Number(&ICOGOTraverseMeasurement::get_Distance);
    if (!from || !direction || !distance) return E_FAIL;
    // From a station at east 1000 and north 2000, a direction of 90 degrees and a distance of 50
    // put the target at east 1050 and north 2000.
    RETURN_IF_FAILED(Tools()->StoreResult(to_, common::Polar(*from, *direction, *distance), {}, &coordinate));
    RETURN_IF_FAILED(traverse_->get_Survey(survey.Out()));
    return to_->ManageCoordinates(survey);
  });
}

}  // namespace linework
