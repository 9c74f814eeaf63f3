/*
 * Gives a survey computation its shared tools: linking points and measurements, reading inputs,
 * storing the computed coordinate with its points, and finding out whether all this is still
 * current. Attach comes first, because the other methods work on the computation and relations it
 * sets. No member remembers which coordinates are results: IsOwn recognises them by the
 * computation's IDs, and FindResult, StoreResult, DeleteResult and the averaging checks build on
 * that. Positions travel as Vec in metres and are converted with the planar unit factor where
 * coordinates are read or written. Unchanged rows aren't stored again, since IsOutOfDate relies on
 * their modification stamps.
 */
#include "linework/computation_tools.h"

#include <algorithm>

#include "com/module.h"
#include "com/variant.h"
#include "common/constructions/survey_plane.h"
#include "common/editing/running_editor.h"
#include "common/errors.h"
#include "common/map/ground_measure.h"
#include "common/objects/others_mark.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "common/values/coordinate_mean.h"
#include "common/values/filled_text.h"
#include "common/values/spatial_units.h"
#include "idl/fieldstore_private.h"
#include "linework/resource_ids.h"

namespace linework {

namespace {

// Both bounds are included, so a point with the highest role is still a result.
bool IsResult(int32_t role) { return role >= voskSurveyPointRoleOutput && role <= voskSurveyPointRoleMax; }

// The reference in which the object's class keeps its shapes. It can differ from Reference(),
// which is that of the survey, so StoreShape projects into this one.
com::Ref<IHostSpatialReference> ClassReference(ISurveyObject* object) {
  com::Ref<ISurveyClass> surveyClass;
  object->get_SurveyClass(surveyClass.Out());
  return common::ReferenceOf(surveyClass);
}

// Of one point: its accuracy. Of several: the mean of their variances, with M0 = 1.
common::CoordinateValues AccuracyOf(const std::vector<common::CoordinateValues>& sources) {
  // Positions of the three diagonal cofactors. For several sources only these are averaged, and
  // the mixed ones stay empty.
  enum { kXX = 0, kYY = 3, kZZ = 5 };
  common::CoordinateValues result;
  // A single source is taken over whole, mixed cofactors and its own m0 included, instead of being
  // rescaled to m0 = 1.
  if (sources.size() == 1) {
    result.m0 = sources.front().m0;
    result.cofactors = sources.front().cofactors;
    return result;
  }
  // A variance is m0² times the cofactor. With m0 = 2 and cofactor 3 one source gives 12, with m0
  // = 1 and cofactor 4 another gives 4: the result is 8. As m0 becomes 1, the cofactor is then the
  // variance itself.
  double xx = 0, yy = 0, zz = 0;
  int plane = 0, height = 0;
  for (const common::CoordinateValues& source : sources) {
    // Without m0 there is no variance. The source is left out of the divisor too, so it doesn't
    // make the mean look better than it is.
    if (!source.m0) continue;
    const double variance = *source.m0 * *source.m0;
    if (source.cofactors[kXX] && source.cofactors[kYY]) {
      xx += variance * *source.cofactors[kXX];
      yy += variance * *source.cofactors[kYY];
      ++plane;
    }
    // Counted apart from the plane: a source with an accuracy in plan but none in height must not
    // lower the mean of the heights.
    if (source.cofactors[kZZ]) {
      zz += variance * *source.cofactors[kZZ];
      ++height;
    }
  }
  if (plane) {
    result.cofactors[kXX] = xx / plane;
    result.cofactors[kYY] = yy / plane;
  }
  if (height) result.cofactors[kZZ] = zz / height;
  // With no usable source m0 stays empty as well, so an unknown accuracy isn't passed off as one
  // of 1.
  if (plane || height) result.m0 = 1;
  return result;
}

}  // namespace

// The resource text gets the name first and the length second, so its placeholders have to follow
// that order.
HRESULT Explain(HRESULT result, int reason, std::u16string_view name, std::u16string_view length) {
  return common::ReportError(result, {}, IComputation::iid, common::FilledText(reason, {name, length}));
}

// S_FALSE is a success code: callers that test with FAILED go on, and the remark is still
// reported.
HRESULT RemarkOn(IKVPoint* point, int remark, std::u16string_view length) {
  com::String name;
  point->get_Name(name.Out());
  return common::ReportError(S_FALSE, {}, ISurveyPoint::iid,
                             common::FilledText(remark, {name.view(), length}));
}

// Has to run before the rest, as most methods call through these two pointers without testing
// them.
void ComputationTools::Attach(IComputation* computation, IRelsEdit* relations) {
  computation_ = computation;
  relations_ = relations;
}

// Asked anew on each call and not kept. The result is null if the computation can't name its
// survey.
com::Ref<ISurvey> ComputationTools::Survey() const {
  com::Ref<ISurvey> survey;
  Read(computation_->get_Survey(survey.Out()));
  return survey;
}

com::Ref<IHostSpatialReference> ComputationTools::Reference() const { return common::ReferenceOf(Survey()); }

// ---- relations

HRESULT ComputationTools::PutPoint(int32_t role, ISurveyPoint* point) {
  // A result point that gives way to another loses the coordinate this computation gave it. This
  // has to happen before SetRelated, since GetPoint finds the old point through the relation about
  // to be replaced. Input points keep theirs, and so does the old point when a null point is put.
  com::Ref<ISurveyPoint> old;
  if (point && IsResult(role) && SUCCEEDED(GetPoint(role, old.Out())) &&
      !common::IsSameSurveyObject(old, point)) {
    DeleteResult(old);
  }
  return SetRelated(relations_, voskSurveySOSurveyPoint, role, point);
}

// Relates the segment, then its two ends, each under a role of its own. Role 0 means that the
// caller has no role for that end. For a null segment both ends stay null, and that is what
// PutPoint gets. A failure returns at once and doesn't take back the relations already set.
HRESULT ComputationTools::PutSegment(int32_t role, ICOGOSimpleMeas* segment, int32_t firstPointRole,
                                     int32_t secondPointRole) {
  com::Ref<ISurveyPoint> first, second;
  if (segment) {
    segment->get_FirstPoint(first.Out());
    segment->get_SecondPoint(second.Out());
  }
  const auto measurement = com::Query<ISimpleMeasurement>(segment);
  RETURN_IF_FAILED(SetRelated(relations_, voskSurveySOSimpleMeasurement, role, measurement));
  if (firstPointRole) RETURN_IF_FAILED(PutPoint(firstPointRole, first));
  return secondPointRole ? PutPoint(secondPointRole, second) : S_OK;
}

HRESULT ComputationTools::PutComposite(int32_t role, ICOGOCompositeMeas* composite) {
  const auto measurement = com::Query<ICompositeMeasurement>(composite);
  return SetRelated(relations_, voskSurveySOCompositeMeasurement, role, measurement);
}

// A negative id stands for no object and gives null without a call.
com::Ref<ISurveyObject> ComputationTools::FindRelated(common::SurveyObjectIDs ids) const {
  com::Ref<ISurveyObject> object;
  if (ids.id >= 0) Read(relations_->get_ModRelObject(ids.id, ids.classId, object.Out()));
  return object;
}

// The key is the id without the class, in ascending order. If two objects had the same id, emplace
// would keep the first.
std::map<int32_t, com::Ref<ISurveyObject>> ComputationTools::RelatedByID(voskSurveyObjectType type,
                                                                         int32_t role) const {
  std::map<int32_t, com::Ref<ISurveyObject>> related;
  com::Ref<IEnumSurveyObject> objects;
  Read(relations_->get_ModRelObjects(type, role, objects.Out()));
  for (com::Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK && object;) {
    related.emplace(common::GetSurveyObjectIDs(object).id, object);
  }
  return related;
}

// ---- inputs

com::Ref<IKVCoordinate> ComputationTools::CurrentCoordinate(IKVPoint* point) const {
  // The flag that comes back with the coordinate is dropped here. FindAveraged, which needs it,
  // calls GetCurrentCoordinate itself.
  com::Ref<IKVCoordinate> current;
  VARIANT_BOOL fixed = VARIANT_FALSE;
  if (point) Read(point->GetCurrentCoordinate(Survey(), current.Out(), &fixed));
  return current;
}

// Finds the coordinates of the point in all roles, without regard to survey, kind or maker. The
// callers sort them out: FindResult by IsOwn, OtherCoordinates by several tests.
std::vector<com::Ref<ICoordinate>> ComputationTools::CoordinatesOf(ISurveyPoint* point) const {
  std::vector<com::Ref<ICoordinate>> found;
  const auto relations = com::Query<IRelsEdit>(point);
  com::Ref<IEnumSurveyObject> coordinates;
  if (relations)
    Read(relations->get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, coordinates.Out()));
  for (com::Ref<ISurveyObject> object;
       coordinates && Read(coordinates->Next(object.Out())) == S_OK && object;) {
    if (const auto coordinate = object.As<ICoordinate>()) found.push_back(coordinate);
  }
  return found;
}

// What is known of the point apart from this computation: coordinates of the same survey that are
// no mean, weren't made here and have both easting and northing.
std::vector<com::Ref<IKVCoordinate>> ComputationTools::OtherCoordinates(ISurveyPoint* point) const {
  std::vector<com::Ref<IKVCoordinate>> others;
  int32_t survey = -1;
  computation_->get_SurveyID(&survey);
  for (const auto& object : CoordinatesOf(point)) {
    int32_t in = -1;
    voskSurveyKVCoordinateType type = voskSurveyKVCoordinateMean;
    const auto coordinate = object.As<IKVCoordinate>();
    if (!coordinate || FAILED(object->get_SurveyID(&in)) || in != survey) continue;
    // A mean is made from other coordinates, so it isn't independent knowledge of the point.
    if (FAILED(coordinate->get_SubType(&type)) || type == voskSurveyKVCoordinateMean) continue;
    if (IsOwn(object)) continue;
    common::CoordinateValues values;
    if (SUCCEEDED(common::ReadCoordinate(coordinate, &values)) && values.easting && values.northing)
      others.push_back(coordinate);
  }
  return others;
}

// Tells where the point would lie without this computation's result. If there is no such result,
// its current position is already the answer.
std::optional<Vec> ComputationTools::PositionElsewhere(ISurveyPoint* point) const {
  const auto known = com::Query<IKVPoint>(point);
  if (!FindResult(point)) return PositionOf(known.get());
  const com::Ref<IKVCoordinate> current = CurrentCoordinate(known.get());
  common::WeightedMean mean;
  for (const auto& coordinate : OtherCoordinates(point)) {
    const auto object = coordinate.As<ISurveyObject>();
    common::CoordinateValues values;
    com::Variant included;
    // The current coordinate is one of the others, so the result has no influence on the position
    // and no mean is needed.
    if (common::IsSameSurveyObject(object, current.As<ISurveyObject>())) return PositionOf(known.get());
    object->get_Value(voskSurveyKVCoordinateIncludeInMean, &included);
    // VARIANT_TRUE is -1. A coordinate whose value is null or 0 isn't part of the mean.
    if (included.vt != VT_I2 || included.iVal != VARIANT_TRUE) continue;
    if (SUCCEEDED(common::ReadCoordinate(coordinate, &values))) mean.Add(values);
  }
  const common::CoordinateValues place = mean.Result();
  // An empty mean has no easting: the point is known through this computation alone.
  if (!place.easting) return {};
  // Coordinates are in units of the survey's reference, a Vec is in metres. With a factor of
  // 0.3048 an easting of 1000 becomes 304.8.
  return Vec{*place.easting, *place.northing} * common::PlanarUnitFactor(Reference());
}

std::optional<Vec> ComputationTools::PositionOf(IKVPoint* point) const {
  HRESULT read = S_OK;
  const auto position = common::CurrentPosition(Survey(), point, &read);
  Read(read);
  return position;
}

// No point in that role gives no position, just like a point without one.
std::optional<Vec> ComputationTools::PositionOf(int32_t pointRole) const {
  com::Ref<IKVPoint> point;
  return SUCCEEDED(GetPoint(pointRole, point.Out())) ? PositionOf(point.get()) : std::nullopt;
}

// The unit manager is created by the first call that needs it and kept for later ones. A null
// measurement, a failed conversion or a value that isn't a double gives nothing, so callers can't
// mistake a missing measurement for 0.
std::optional<double> ComputationTools::Measured(IUnknown* measurement, int32_t field,
                                                 voskSurveyUOMType type) {
  const auto object = com::Query<ISurveyObject>(measurement);
  com::Variant value;
  if (!object || (!units_ && FAILED(com::CreateObject(CLSID_UnitManager, &units_)))) return {};
  if (FAILED(Read(units_->ConvertDB2SI(object, field, type, &value, VARIANT_FALSE))) || value.vt != VT_R8)
    return {};
  return value.dblVal;
}

// The counterpart of Measured: the same call with VARIANT_TRUE converts from SI and writes. It
// takes its value through a pointer that isn't const, hence the copy.
HRESULT ComputationTools::PutMeasured(IUnknown* measurement, int32_t field, voskSurveyUOMType type,
                                      const VARIANT& value) {
  const auto object = com::Query<ISurveyObject>(measurement);
  com::Variant given(value);
  if (!object) return E_FAIL;
  if (!units_) RETURN_IF_FAILED(com::CreateObject(CLSID_UnitManager, &units_));
  return units_->ConvertDB2SI(object, field, type, &given, VARIANT_TRUE);
}

common::GroundToGrid ComputationTools::Corrections() const { return common::GetGroundToGrid(Survey()); }

// Joins the modification stamp with what the row reports about dropped edits, so the state isn't
// judged by the stamp alone. If either can't be had, kNoVersion is returned.
ComputationTools::RowVersion ComputationTools::Version() const {
  int32_t modified = 0;
  const auto row = com::Query<ISurveyObjectInternal>(computation_.get());
  if (!row || FAILED(computation_->get_LatestModified(&modified))) return kNoVersion;
  return {modified, row->DroppedEdits()};
}

// Compares with what the computation reads: current coordinates of its known points, and its measurements.
bool ComputationTools::IsOutOfDate() const {
  // Goes from the computation's own stamps to its points and then its measurements, and stops at
  // the first reason found. Stamps or lists that can't be read count as out of date: computing
  // once too often costs less than keeping an old result.
  int32_t modified = 0, computed = 0, survey = -1;
  com::Ref<IEnumRel> points;
  VARIANT_BOOL isOthers = VARIANT_FALSE;
  common::OthersMark(computation_.get());  // its row is read again with those of its parts
  computation_->get_SurveyID(&survey);
  computation_->IsLocked(&isOthers);
  // For whom it belongs to, whoever looks at it: what happens in others' surveys doesn't count.
  const auto isNewer = [&](ISurveyObject* part) {
    int32_t its = -1, changed = 0;
    // If the computation itself is locked, parts from other surveys are treated as locked without
    // asking them. Parts of its own survey count in either case. The comparison is strict: with
    // modified at 120, a part changed at 120 is not newer, one at 121 is.
    VARIANT_BOOL locked = isOthers;
    part->get_SurveyID(&its);
    if (!locked) part->IsLocked(&locked);
    return (its == survey || !locked) && SUCCEEDED(part->get_LatestModified(&changed)) && changed > modified;
  };
  // Different stamps mean that the row was changed after it was last computed, or never computed
  // in its present state.
  if (FAILED(computation_->get_LatestModified(&modified)) ||
      FAILED(computation_->get_LatestComputed(&computed)) || modified != computed) {
    return true;
  }
  if (FAILED(relations_->get_ModRels(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out())) || !points) {
    return true;
  }
  int32_t role = 0;
  VARIANT_BOOL active = VARIANT_FALSE;
  com::Ref<ISurveyObject> object;
  while (points->NextRel(object.Out(), &role, &active) == S_OK && object) {
    if (role < voskSurveyPointRoleInput) continue;
    // Roles from Input up to just below Output are inputs, those from Output on are results, and
    // lower ones were skipped above.
    const bool isInput = role < voskSurveyPointRoleOutput;
    const auto point = object.As<IKVPoint>();
    // An active input is judged by its current coordinate alone, as that is what the computation
    // reads.
    if (isInput && active) {
      const auto current = CurrentCoordinate(point).As<ICoordinate>();
      // The computation's own coordinate is no reason to compute again, or each run could call for
      // the next.
      if (current && IsOwn(current)) continue;
      if (current && isNewer(current)) return true;
      continue;
    }
    // A result, at least as well: what others know of it counts. Of a mere result, what people have given:
    // two computations would put each other out of date.
    for (const auto& coordinate : OtherCoordinates(object.As<ISurveyPoint>())) {
      const auto other = coordinate.As<ISurveyObject>();
      if (isNewer(other) &&
          (isInput || (common::IsGivenInMean(other) &&
                       !common::IsSameSurveyObject(other, CurrentCoordinate(point).As<ISurveyObject>()))))
        return true;
    }
  }
  for (const auto type : {voskSurveySOSimpleMeasurement, voskSurveySOCompositeMeasurement}) {
    com::Ref<IEnumSurveyObject> measurements;
    if (FAILED(relations_->get_ModRelObjects(type, voskSurveyAllRoles, measurements.Out())) ||
        !measurements) {
      return true;
    }
    while (measurements->Next(object.Out()) == S_OK && object) {
      if (isNewer(object)) return true;
    }
  }
  return false;
}

// ---- results

bool ComputationTools::IsOwn(ICoordinate* coordinate) const {
  // A computation without a row has a negative id and owns nothing. Otherwise it could match
  // coordinates that name no computation. Id and class must both agree, because objects of two
  // classes can have the same id.
  const common::SurveyObjectIDs own = common::GetSurveyObjectIDs(computation_.get());
  common::SurveyObjectIDs maker;
  return own.id >= 0 && SUCCEEDED(coordinate->ComputationID(&maker.id, &maker.classId)) &&
         maker.id == own.id && maker.classId == own.classId;
}

// Null means none was found, which may also be due to a failed read. StoreResult therefore checks
// Unread before it trusts a null.
com::Ref<ICoordinate> ComputationTools::FindResult(ISurveyPoint* point) const {
  const auto all = CoordinatesOf(point);
  const auto found = std::ranges::find_if(all, [&](const auto& coordinate) { return IsOwn(coordinate); });
  return found != all.end() ? *found : nullptr;
}

bool ComputationTools::HasResult(ISurveyPoint* point, std::optional<Vec> place) const {
  constexpr double kRounding = 1e-11;  // of the coordinates: less than 0.1 mm
  const auto result = common::PositionOf(FindResult(point).As<ISurveyCoordinate>());
  // No place and no result agree with each other, so that counts as stored. One without the other
  // doesn't.
  if (!place || !result) return !place && !result;
  // The tolerance grows with the distance from the origin: at 5,000,000 m it is 0.00005 m, or 0.05
  // mm. Below 1 m it stays at 1e-11, so it doesn't shrink to zero at the origin.
  return common::Distance(*result, *place) <= kRounding * std::max(common::Distance({}, *place), 1.0);
}

HRESULT ComputationTools::StoreResult(ISurveyPoint* point, Vec place, std::span<const int32_t> sources,
                                      com::Ref<ICoordinate>* coordinate) const {
  return com::Guard([&]() -> HRESULT {
    std::vector<common::CoordinateValues> known;
    // Starts a fresh record of failed reads, which Unread answers for below.
    BeginReading();
    for (const int32_t role : sources) {
      com::Ref<IKVPoint> source;
      GetPoint(role, source.Out());
      const com::Ref<IKVCoordinate> current = CurrentCoordinate(source);
      // A source without a current coordinate is passed over and doesn't affect the accuracy.
      if (current) RETURN_IF_FAILED(common::ReadCoordinate(current, &known.emplace_back()));
    }
    // Vec is in metres, the coordinate in units of the reference, so this divides where
    // PositionElsewhere multiplies.
    const double factor = common::PlanarUnitFactor(Reference());
    common::CoordinateValues values = AccuracyOf(known), old;
    values.easting = place.x / factor;
    values.northing = place.y / factor;
    *coordinate = FindResult(point);
    RETURN_IF_FAILED(Unread());  // the point would get a second one
    if (!*coordinate) return CreateResult(point, values, coordinate);
    const auto target = coordinate->As<ISurveyCoordinate>();
    if (!target) return E_FAIL;
    RETURN_IF_FAILED(common::ReadCoordinate(target, &old));
    // The computation gives a place in plan only. Without this line the stored height would be
    // wiped out, and a result with a height would look changed each time.
    values.height = old.height;
    // Storing an unchanged coordinate would raise its stamp and put the computations that read it
    // out of date.
    if (old == values) return S_OK;
    RETURN_IF_FAILED(common::WriteCoordinate(values, com::Variant::Null(), target));
    return (*coordinate)->Store();
  });
}

HRESULT ComputationTools::CreateResult(ISurveyPoint* point, const common::CoordinateValues& values,
                                       com::Ref<ICoordinate>* coordinate) const {
  com::Ref<ICoordinateClass> coordinates;
  const auto owner = com::Query<IKVPoint>(point);
  if (!owner) return E_UNEXPECTED;
  RETURN_IF_FAILED(common::FindPackageClass(computation_.get(), voskSurveySOCoordinate,
                                            CLSID_KVCoordinateClass, &coordinates));
  // The coordinate is created for this computation, whose IDs IsOwn compares later on.
  RETURN_IF_FAILED(coordinates->NewCoordinate(computation_.get(), coordinate->Out()));
  const auto made = coordinate->As<IKVCoordinate>();
  if (!made) return E_UNEXPECTED;
  RETURN_IF_FAILED(common::WriteCoordinate(values, com::Variant::Null(), made));
  // Add is given the storing as a callback, so it runs as part of adding the coordinate to its
  // point and its failure comes back in the same result.
  const HRESULT added = choices_.Add(owner, made, [&] { return (*coordinate)->Store(); });
  if (FAILED(added)) (*coordinate)->Delete();  // nobody would find it without a point
  return added;
}

// The sketch gives the point another current coordinate at once: nobody else does so after a failure.
void ComputationTools::DeleteResult(ISurveyPoint* point) const {
  // Does nothing if the point has no result of this computation. If the coordinate can't be
  // deleted, the method ends before the sketch, as the point hasn't changed.
  const com::Ref<ICoordinate> result = FindResult(point);
  const auto owner = com::Query<IKVPoint>(point);
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyObjectSketch> sketch;
  if (!result || !owner || FAILED(owner->DeleteCoordinate(result.As<IKVCoordinate>()))) return;
  if (FAILED(point->get_SurveyClass(surveyClass.Out())) ||
      FAILED(surveyClass->get_SurveyDataset(dataset.Out())) || FAILED(dataset->CreateSketch(sketch.Out()))) {
    return;
  }
  if (SUCCEEDED(sketch->AddObject(point))) sketch->Update(nullptr);
}

void ComputationTools::WithdrawResult(ISurveyPoint* point) const {
  // The choice is taken from the result, so it must be kept before the result is deleted.
  // DeleteResult on its own doesn't keep it.
  if (const com::Ref<ICoordinate> result = FindResult(point)) choices_.Keep(point, result);
  DeleteResult(point);
}

// True on a Mercator projection whose correction has a scale of exactly 1, that is, where
// distances are taken over without any scale.
bool ComputationTools::LacksScale() const {
  common::GroundMeasure ground;
  common::GetGroundMeasure(Reference(), &ground);
  return ground.mercator && Corrections().scale == 1;
}

// Accuracies decide whether the point leaves a known place or stays behind its construction: so the distance
// between both is told, not how far it has moved. Who has chosen what counts, or left the result out, knows.
com::Ref<IKVPoint> ComputationTools::FindAveraged(std::span<const com::Ref<ISurveyPoint>> points,
                                                  double* apart) const {
  // *apart is the threshold on entry and the largest distance on return. With 0.1 and points 0.05,
  // 0.3 and 0.2 apart, the second point is returned and *apart is 0.3. If no point exceeds the
  // threshold, the result is null and *apart stays as it was.
  com::Ref<IKVPoint> farthest;
  for (const auto& point : points) {
    com::Ref<IKVCoordinate> current;
    VARIANT_BOOL isChosen = VARIANT_FALSE, counts = VARIANT_FALSE;
    if (!IsPlacedElsewhere(point)) continue;
    const auto known = point.As<IKVPoint>();
    const auto result = FindResult(point).As<IKVComputedCoordinate>();
    if (!result || FAILED(result->get_IncludeInMean(&counts)) || !counts ||
        FAILED(known->GetCurrentCoordinate(Survey(), current.Out(), &isChosen)) || isChosen)
      continue;
    const auto made = common::PositionOf(result.As<ISurveyCoordinate>()), other = PositionElsewhere(point);
    // A missing position counts as a distance of 0, which doesn't exceed the callers' thresholds.
    const double between = made && other ? common::Distance(*made, *other) : 0;
    if (between <= *apart) continue;
    *apart = between;
    farthest = known;
  }
  return farthest;
}

HRESULT ComputationTools::TellAveraged(std::span<const com::Ref<ISurveyPoint>> points) const {
  double apart = common::kWorthTelling;
  const com::Ref<IKVPoint> farthest = FindAveraged(points, &apart);
  // Names only the farthest point, with its distance. If nothing is worth telling the answer is a
  // plain S_OK.
  return farthest ? RemarkOn(farthest, IDS_AVERAGED, common::LengthText(apart)) : S_OK;
}

// Where the point lies at its result, the other coordinate has no weight and does no harm, such as the one
// that a field file has in a system of its own.
bool ComputationTools::AreContradicted(std::span<const com::Ref<ISurveyPoint>> points) const {
  // Two things must hold for one point: its result lies more than 0.1 m from where it would be
  // otherwise, and its current position differs noticeably from the result.
  return std::ranges::any_of(points, [&](const com::Ref<ISurveyPoint>& point) {
    double apart = 0.1;  // metres: old corners lie some centimetres beside their plan
    // Each point is tested alone with a threshold of its own, because FindAveraged overwrites the
    // value and reports only the farthest of several.
    if (!FindAveraged(std::span(&point, 1), &apart)) return false;
    const com::Ref<IKVCoordinate> current = CurrentCoordinate(point.As<IKVPoint>());
    const auto place = common::PositionOf(current.As<ISurveyCoordinate>()),
               made = common::PositionOf(FindResult(point).As<ISurveyCoordinate>());
    return place && made && common::Distance(*place, *made) > common::kWorthTelling;
  });
}

// ---- shapes

com::Ref<IHostPoint> ComputationTools::HostPointAt(Vec place) const {
  return common::SurveyPlane(Survey()).PointAt(place);
}

void ComputationTools::StoreShape(IUnknown* measurement, IHostGeometry* shape) const {
  const auto object = com::Query<ISurveyObject>(measurement);
  const auto graphics = com::Query<IGraphicsObject>(measurement);
  com::Ref<IHostGeometry> old;
  VARIANT_BOOL same = VARIANT_FALSE;
  if (!object || !graphics) return;
  // The projection changes the caller's shape itself. It has to come before the comparison, since
  // the old shape is in the reference of the class.
  if (const auto reference = ClassReference(object); shape && reference) shape->Project(reference);
  graphics->get_Geometry(old.Out());
  if (const auto clone = old.As<IHostClone>()) clone->IsEqual(com::Query<IHostClone>(shape), &same);
  // Without an old shape same stays false and the new one is stored. An equal shape isn't, because
  // a newer stamp on a measurement would make IsOutOfDate answer true.
  if (!same && SUCCEEDED(graphics->putref_Geometry(shape))) object->Store();
}

// Made in the survey's plane: where the class keeps degrees, an arc on the ground is none.
void ComputationTools::StoreArcShape(IUnknown* measurement,
                                     const std::optional<common::ArcPlace>& arc) const {
  // Without an arc the line stays empty and replaces whatever shape the measurement had. If the
  // arc can't be built, the method returns early and the old shape remains.
  com::Ref<IHostPolyline> line;
  if (FAILED(com::CreateObject(CLSID_HostPolyline, &line))) return;
  line->put_SpatialReference(Reference());
  if (arc) {
    const auto centre = HostPointAt(arc->centre), from = HostPointAt(arc->from), to = HostPointAt(arc->end);
    com::Ref<IHostCircularArc> segment;
    // The last argument asks for a counter-clockwise arc, so an arc to the right passes
    // VARIANT_FALSE.
    if (!centre || !from || !to || FAILED(com::CreateObject(CLSID_HostCircularArc, &segment)) ||
        FAILED(segment->PutCoords(centre, from, to, arc->right ? VARIANT_FALSE : VARIANT_TRUE)) ||
        FAILED(line.As<IHostCurve>()->AddSegment(segment))) {
      return;
    }
  }
  StoreShape(measurement, line);
}

// ---- options

int16_t ComputationTools::Option(int32_t field, int16_t otherwise) const {
  // A null field has another variant type than VT_I2, so it gives the caller's default just as a
  // failed read does.
  com::Variant value;
  return SUCCEEDED(Read(computation_->get_Value(field, &value))) && value.vt == VT_I2 ? value.iVal
                                                                                      : otherwise;
}

// The value is cut to 16 bits to match the small integer fields, so it must lie between -32768 and
// 32767. VARIANT_TRUE passes unchanged as -1.
HRESULT ComputationTools::PutOption(int32_t field, int32_t value) const {
  return computation_->put_Value(field, com::Variant(static_cast<int16_t>(value)));
}

}  // namespace linework
