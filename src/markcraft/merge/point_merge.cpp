/*
 * Merges one survey point into another and finds out beforehand which locked surveys stand in the
 * way. Both tasks read the same things: the coordinates of the vanishing point through Read, and
 * through ReadUses the computations and measurements that use it. Run gathers these uses first and
 * then, within one edit, moves coordinates, relations and feature links to the remaining point
 * before it deletes the other. Use carries what a computation holds beside its relations, such as
 * line, stations and legs, from reading to MoveUse. If the edit fails, Run puts stations and legs
 * back itself.
 */
#include "markcraft/merge/point_merge.h"

#include <algorithm>
#include <iterator>

#include "com/errors.h"
#include "com/module.h"
#include "common/editing/editor_operation.h"
#include "common/editing/feature_vertices.h"
#include "common/objects/database_failure.h"
#include "common/objects/kept_values.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "common/points/point_classes.h"
#include "common/tool_forms/object_edit.h"
#include "common/tool_forms/sketch_vertices.h"
#include "common/values/positions.h"
#include "idl/host_rows.h"
#include "idl/stationwork.h"
#include "idl/stationwork_private.h"

namespace markcraft {

namespace {

constexpr voskSurveyObjectType kUsers[] = {voskSurveySOComputation, voskSurveySOCompositeMeasurement,
                                           voskSurveySOSimpleMeasurement};

com::String HolderOf(ISurvey* survey) {
  com::String holder;
  const auto lock = com::Query<ISurveyLock>(survey);
  if (lock) lock->get_LockedBy(holder.Out());
  return holder;
}

// What isn't there is no failure; that the database can't tell is one.
template <class Ask>
HRESULT Find(Ask ask) {
  // S_OK therefore doesn't mean that something was found; callers have to test what ask was to
  // fill.
  const com::ExpectedFailure notThere;
  const HRESULT result = ask();
  return common::IsOfDatabase(result) ? result : S_OK;
}

struct Place {
  com::Variant x, y, z;
  // Height is left out: a point with easting and northing alone has a place too.
  bool IsThere() const { return x.vt == VT_R8 && y.vt == VT_R8; }
};

HRESULT ReadPlace(ISurveyCoordinate* point, Place* place) {
  RETURN_IF_FAILED(point->get_Easting(place->x.Out()));
  RETURN_IF_FAILED(point->get_Northing(place->y.Out()));
  return point->get_Height(place->z.Out());
}

// A coordinate without a computation has no maker, and the result is empty. A database failure is
// thrown here, not returned, so callers need a frame that catches it.
std::optional<MergedCoordinate::Maker> MakerOf(ISurveyObject* coordinate) {
  MergedCoordinate::Maker maker;
  com::Variant sight;
  const auto computed = com::Query<ICoordinate>(coordinate);
  if (!computed) return {};
  com::ThrowIfFailed(
      Find([&] { return computed->ComputationID(&maker.computation, &maker.computationClass); }));
  if (maker.computation < 0) return {};
  coordinate->get_Value(voskSurveyKVCoordinateCreationRole, sight.Out());
  if (sight.vt == VT_I4) maker.sight = sight.lVal;
  return maker;
}

// Computations of total stations keep in memory what they work with.
void ReadAgain(ISurveyObject* object) {
  if (const auto computation = com::Query<ITacmoComputation>(object)) computation->RefreshData();
}

// One user can hold a point in several roles: with point 7 in roles 1 and 3 and point 9 in role 2,
// asking for 7 gives 1 and 3. Inactive relations count as well. A database failure is thrown.
std::vector<int32_t> RolesOf(const common::SurveyObjectIDs& point, ISurveyObject* user) {
  std::vector<int32_t> roles;
  const auto relations = com::Query<IRelsEdit>(user);
  com::Ref<IEnumRelData> points;
  int32_t id = 0, classId = 0, role = 0;
  VARIANT_BOOL active = VARIANT_FALSE;
  if (!relations) return roles;
  com::ThrowIfFailed(Find(
      [&] { return relations->get_ModRelsData(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out()); }));
  while (points && points->NextRelData(&id, &classId, &role, &active) == S_OK) {
    if (id == point.id && classId == point.classId) roles.push_back(role);
  }
  return roles;
}

// Those that are linked to the one point, with the link to the other.
HRESULT FindLinks(IHostGeometry* shape, int32_t from, int32_t to, std::vector<common::VertexID>* links) {
  // With from 7 and to 9, a shape whose vertices 0 and 2 are linked to 7 gives two entries, vertex
  // 0 with 9 and vertex 2 with 9.
  std::vector<common::FeatureVertex> vertices;
  RETURN_IF_FAILED(common::ReadLinkable(shape, &vertices));
  for (const common::FeatureVertex& vertex : vertices) {
    if (vertex.id == from) links->push_back({vertex.number, to});
  }
  return S_OK;
}

struct LinkedFeature {
  com::Ref<IHostFeatureClass> featureClass;
  int32_t id = -1;
  std::vector<common::VertexID> vertices;  // with the link that they get
};

HRESULT FindLinked(IHostFeatureClass* featureClass, int32_t from, int32_t to,
                   std::vector<LinkedFeature>* found) {
  com::Ref<IHostFeatureCursor> features;
  RETURN_IF_FAILED(featureClass->Search(nullptr, VARIANT_TRUE, features.Out()));
  HRESULT next = S_OK;
  for (com::Ref<IHostFeature> feature; (next = features->NextFeature(feature.Out())) == S_OK && feature;) {
    com::Ref<IHostGeometry> shape;
    LinkedFeature linked{.featureClass = featureClass, .id = -1, .vertices = {}};
    RETURN_IF_FAILED(feature->get_OID(&linked.id));
    if (FAILED(feature->get_Shape(shape.Out())) || !shape) continue;
    RETURN_IF_FAILED(FindLinks(shape, from, to, &linked.vertices));
    if (!linked.vertices.empty()) found->push_back(std::move(linked));
  }
  // Running out of features is the normal end; a failure of the cursor is passed on.
  return FAILED(next) ? next : S_OK;
}

// A value that only one of them has stays as it is.
com::Variant Mean(const com::Variant& a, const com::Variant& b) {
  // 100.0 and 100.5 give 100.25. If just one is a VT_R8, that one is the result; if neither is, b
  // is returned as it is.
  if (a.vt != VT_R8 || b.vt != VT_R8) return a.vt == VT_R8 ? a : b;
  return com::Variant((a.dblVal + b.dblVal) / 2);
}

}  // namespace

PointMerge::PointMerge(ISurveyPoint* from, ISurveyPoint* to)
    : from_(from),
      to_(to),
      fromIDs_(common::GetSurveyObjectIDs(from)),
      toIDs_(common::GetSurveyObjectIDs(to)) {}

// ---- what hangs on the points

HRESULT PointMerge::Read(ISurveyPoint* point, Coordinates* coordinates) {
  // Fills two lists in step: plain for PlanMerge, and objects for the steps that change them. The
  // same index means the same coordinate in both, and MoveCoordinates relies on that.
  const auto relations = com::Query<IRelsEdit>(point);
  com::Ref<IEnumRel> all;
  if (!relations) return E_FAIL;
  RETURN_IF_FAILED(point->get_SurveyID(&coordinates->plain.survey));
  RETURN_IF_FAILED(relations->get_ModRels(voskSurveySOCoordinate, voskSurveyAllRoles, all.Out()));
  VARIANT_BOOL active = VARIANT_FALSE;
  // One variable serves all turns of the loop, so its fields have to be set anew in every turn;
  // one that is left out would keep the value of the coordinate before.
  MergedCoordinate next;
  for (com::Ref<ISurveyObject> object;
       all && SUCCEEDED(all->NextRel(object.Out(), &next.role, &active)) && object;) {
    const auto coordinate = object.As<IKVCoordinate>();
    voskSurveyKVCoordinateType kind{};
    com::Variant included;
    if (!coordinate) return E_FAIL;
    RETURN_IF_FAILED(object->get_SurveyID(&next.survey));
    RETURN_IF_FAILED(coordinate->get_SubType(&kind));
    RETURN_IF_FAILED(object->get_Value(voskSurveyKVCoordinateIncludeInMean, included.Out()));
    next.active = active != VARIANT_FALSE;
    next.included = included.vt == VT_I2 && included.iVal != 0;
    next.mean = kind == voskSurveyKVCoordinateMean;
    next.maker = MakerOf(object);
    coordinates->plain.coordinates.push_back(next);
    coordinates->objects.push_back(object);
  }
  return S_OK;
}

// Three ways lead to a use: the relations of the vanishing point, the computations of the checks,
// and lines with a corner at the point. AddUse lets an object in once, however many of these ways
// find it.
HRESULT PointMerge::ReadUses(std::vector<Use>* uses, std::vector<Check>* checks) const {
  for (const voskSurveyObjectType type : kUsers) {
    com::Ref<IEnumSurveyObject> users;
    RETURN_IF_FAILED(from_->get_RelObjects(type, voskSurveyAllRoles, users.Out()));
    for (com::Ref<ISurveyObject> user; users && users->Next(user.Out()) == S_OK && user;)
      RETURN_IF_FAILED(AddUse(user, uses));
  }
  *checks = FindChecks(from_, to_);
  for (const Check& check : *checks) RETURN_IF_FAILED(AddUse(check.computation, uses));
  com::Ref<ISurveyClass> lines;  // they aren't related to their corners
  com::Ref<IEnumSurveyObject> all;
  RETURN_IF_FAILED(Find([&] {
    return common::FindPackageClass(from_, voskSurveySOComputation, CLSID_COGOStationAndOffsetClass, &lines);
  }));
  if (lines) RETURN_IF_FAILED(lines->Search(nullptr, VARIANT_FALSE, all.Out()));
  return common::ForEachFound(all, [&](const com::Ref<ISurveyObject>& each) -> HRESULT {
    // The station and offset computations of the class are looked at one by one; a line filled by
    // ReadLine marks those with a corner at the vanishing point.
    Use use{.object = each};
    RETURN_IF_FAILED(ReadLine(&use));
    return use.line ? AddUse(each, uses) : S_OK;
  });
}

HRESULT PointMerge::AddUse(ISurveyObject* object, std::vector<Use>* uses) const {
  Use use{.object = com::Ref(object)};
  com::Ref<ISurveyObject> other;
  const auto isIt = [&](const Use& known) { return common::IsSameSurveyObject(known.object, object); };
  if (std::ranges::any_of(*uses, isIt)) return S_OK;
  // A relation to the remaining point means that the object uses both, and MoveUse may then have
  // to drop relations instead of moving them.
  RETURN_IF_FAILED(Find([&] { return object->get_RelObject(toIDs_.id, toIDs_.classId, other.Out()); }));
  use.usesBoth = static_cast<bool>(other);
  RETURN_IF_FAILED(ReadLine(&use));
  RETURN_IF_FAILED(ReadStations(&use));
  RETURN_IF_FAILED(ReadLegs(&use));
  uses->push_back(std::move(use));
  return S_OK;
}

HRESULT PointMerge::FindLockedSurveys(std::vector<com::Ref<ISurvey>>* surveys) const {
  return com::Guard([&]() -> HRESULT {
    // Asks the surveys of both points, of the vanishing point's coordinates and of its uses, each
    // survey once. An object without a survey is passed over.
    Coordinates coordinates;
    std::vector<Use> uses;
    std::vector<Check> checks;
    std::vector<com::Ref<ISurveyObject>> objects = {from_, to_};
    std::vector<com::Ref<ISurvey>> asked;
    RETURN_IF_FAILED(Read(from_, &coordinates));
    RETURN_IF_FAILED(ReadUses(&uses, &checks));
    std::ranges::copy(coordinates.objects, std::back_inserter(objects));
    std::ranges::transform(uses, std::back_inserter(objects), &Use::object);
    for (const auto& object : objects) {
      com::Ref<ISurvey> survey;
      VARIANT_BOOL locked = VARIANT_FALSE;
      RETURN_IF_FAILED(Find([&] { return object->get_Survey(survey.Out()); }));
      const auto isIt = [&](const auto& other) { return com::SameObject(other, survey); };
      if (!survey || std::ranges::any_of(asked, isIt)) continue;
      asked.push_back(survey);
      // What it remembers may be older than what somebody has done in the catalog.
      if (const auto lock = survey.As<ISurveyLock>())
        RETURN_IF_FAILED(Find([&] { return lock->RefreshLockState(); }));
      RETURN_IF_FAILED(Find([&] { return survey->IsLocked(&locked); }));
      if (locked) surveys->push_back(survey);
    }
    // Descending by holder, so surveys that nobody holds come last: editor2, editor1, then the
    // empty name. The sort is stable, so surveys of one holder keep the order in which they were
    // found.
    std::ranges::stable_sort(
        *surveys, [](const auto& a, const auto& b) { return HolderOf(a).view() > HolderOf(b).view(); });
    return S_OK;
  });
}

// ---- merging

HRESULT PointMerge::Run(ISurveyEditor* editor, IHostEditor* host, std::u16string_view name,
                        ISurveyPointMergeToolData* record) {
  // All of it before the first change: a relation that has moved would look like one that was there.
  std::vector<Use> uses;
  std::vector<Check> checks;
  int32_t from = 0, to = 0;
  RETURN_IF_FAILED(com::Guard([&] { return ReadUses(&uses, &checks); }));
  // The IDs that vertices are linked by. They are read before the edit, because PassSketchVertices
  // needs them after the point is deleted.
  RETURN_IF_FAILED(from_->get_UniqueID(&from));
  RETURN_IF_FAILED(to_->get_UniqueID(&to));
  // The survey edit runs inside the feature edit, under the same name, and the first step that
  // fails ends the work. The uses move after the coordinates, so the remaining point has its
  // copies by then; the vanishing point goes last, as MoveLinks still reads its dataset.
  const HRESULT result = common::EditFeatures(host, name, common::LinkReaction::kNoNewLinks, [&] {
    return common::EditObjects(editor, name, [&](ISurveyEditorSketch* sketch) -> HRESULT {
      for (const Check& check : checks) RETURN_IF_FAILED(TakeAsKnown(check));
      RETURN_IF_FAILED(MoveCoordinates(sketch, record));
      for (const Use& use : uses) {
        RETURN_IF_FAILED(MoveUse(use));
        RETURN_IF_FAILED(sketch->StoreObject(use.object));
      }
      // A loop of its own, so that nothing is read again while some of the uses have yet to move.
      for (const Use& use : uses) ReadAgain(use.object);
      RETURN_IF_FAILED(MoveLinks(from, to));
      RETURN_IF_FAILED(from_->Delete());
      return sketch->AddObject(from_);
    });
  });
  if (SUCCEEDED(result)) {
    // MoveLinks changes stored features; the vertices of the open sketch get the new link here,
    // and only when the merge has succeeded.
    common::PassSketchVertices(common::FindEditSketch(editor), from, to);
    return result;
  }
  // What these keep in memory beside their relations isn't taken back with the step.
  const com::ExpectedFailure keepTheReason;
  // What these calls return is ignored, because result already holds the failure to report.
  for (const Use& use : uses) {
    PutStations(use, from_);
    PutLegs(use, from_);
    ReadAgain(use.object);
  }
  return result;
}

HRESULT PointMerge::MoveCoordinates(ISurveyEditorSketch* sketch, ISurveyPointMergeToolData* record) const {
  Coordinates from, to;
  const auto point = to_.As<IKVPoint>();
  if (!point) return E_FAIL;
  RETURN_IF_FAILED(Read(from_, &from));
  RETURN_IF_FAILED(Read(to_, &to));
  // With no coordinates to move, the remaining point keeps its own. If it has none either,
  // MeanPosition works out its place from both points.
  if (from.objects.empty()) return to.objects.empty() ? MeanPosition() : S_OK;

  const MergePlan plan = PlanMerge(from.plain, to.plain);
  // One slot for each coordinate of the vanishing point, so that the plan's indexes fit. With
  // three coordinates of which 0 and 2 are copied, slot 1 stays null, and ApplyChoices reads that
  // as the mean.
  std::vector<com::Ref<IKVCoordinate>> copies(from.objects.size());
  for (const MergePlan::Copy& copy : plan.copies) {
    com::Ref<IKVCoordinate>& made = copies[copy.coordinate];
    RETURN_IF_FAILED(Copy(from.objects[copy.coordinate], copy.included, &made));
    RETURN_IF_FAILED(sketch->StoreObject(made.As<ISurveyObject>()));
    RETURN_IF_FAILED(point->AddCoordinate(made));
    if (record) RETURN_IF_FAILED(record->AddMergedCoordinate(made));
  }
  // Stored only when it isn't included yet, which spares a change without effect.
  if (plan.included && !to.plain.coordinates[*plan.included].included) {
    ISurveyObject* const own = to.objects[*plan.included];
    RETURN_IF_FAILED(
        own->put_Value(voskSurveyKVCoordinateIncludeInMean, com::Variant(int16_t{VARIANT_TRUE})));
    RETURN_IF_FAILED(sketch->StoreObject(own));
  }
  if (!plan.choices.empty()) {
    // The point is managed with its new coordinates first, because ApplyChoices may ask it for the
    // current coordinate and fix that one.
    RETURN_IF_FAILED(to_->ManageCoordinates(nullptr));
    RETURN_IF_FAILED(ApplyChoices(plan.choices, copies));
  }
  return sketch->StoreObject(to_);
}

// With everything that its computation will know it by. What it was itself copied from may go with the
// vanishing point.
HRESULT PointMerge::Copy(ISurveyObject* coordinate, bool included, com::Ref<IKVCoordinate>* copy) const {
  const auto original = com::Query<ICoordinate>(coordinate);
  com::Ref<ISurveyObject> computation;
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurvey> survey;
  com::Ref<ICoordinate> made;
  com::Variant x, y, z;
  RETURN_IF_FAILED(coordinate->get_SurveyClass(surveyClass.Out()));
  RETURN_IF_FAILED(coordinate->get_Survey(survey.Out()));
  const auto coordinates = surveyClass.As<ICoordinateClass>();
  if (!original || !coordinates) return E_FAIL;
  RETURN_IF_FAILED(Find([&] { return original->get_Computation(computation.Out()); }));
  // The copy is made for the computation of the original; if there is none, for its survey.
  RETURN_IF_FAILED(coordinates->NewCoordinate(
      computation ? static_cast<IUnknown*>(computation.get()) : survey.get(), made.Out()));
  common::KeptValues(coordinate).PutInto(made);
  RETURN_IF_FAILED(original->GetPosition(x.Out(), y.Out(), z.Out()));
  RETURN_IF_FAILED(made->SetPosition(x, y, z));
  // This value and the next are put after PutInto, which could otherwise bring back those of the
  // original.
  RETURN_IF_FAILED(made->put_Value(voskSurveyKVCoordinateProvidingCoord, com::Variant::Null()));
  RETURN_IF_FAILED(made->put_Value(voskSurveyKVCoordinateIncludeInMean,
                                   com::Variant(int16_t{included ? VARIANT_TRUE : VARIANT_FALSE})));
  *copy = made.As<IKVCoordinate>();
  return *copy ? S_OK : E_FAIL;
}

HRESULT PointMerge::ApplyChoices(const std::vector<MergePlan::Choice>& choices,
                                 const std::vector<com::Ref<IKVCoordinate>>& copies) const {
  // Each choice concerns one survey and holds up to two decisions: which coordinate is fixed as
  // the current one, and whether UseForGIS is switched off there. A survey that stays active needs
  // no call for that.
  const auto point = to_.As<IKVPoint>();
  const auto surveys = common::DatasetOf(to_).As<ISurveyContainer>();
  if (!surveys) return E_FAIL;
  for (const MergePlan::Choice& choice : choices) {
    com::Ref<ISurvey> survey;
    RETURN_IF_FAILED(surveys->get_SurveyByID(choice.survey, survey.Out()));
    if (!survey) return E_FAIL;
    if (choice.fixed) {
      com::Ref<IKVCoordinate> fixed = copies[*choice.fixed];
      VARIANT_BOOL isFixed = VARIANT_FALSE;
      // choice.fixed is an index into copies. If that slot is null, the coordinate was not copied,
      // and the one that the point now has as current is fixed instead.
      if (!fixed) RETURN_IF_FAILED(point->GetCurrentCoordinate(survey, fixed.Out(), &isFixed));  // the mean
      if (fixed) RETURN_IF_FAILED(point->SetFixedCurrentCoordinate(fixed));
    }
    if (!choice.active) RETURN_IF_FAILED(point->put_UseForGIS(survey, VARIANT_FALSE));
  }
  return S_OK;
}

// Of points without coordinates. Nothing manages them: that would empty the position.
HRESULT PointMerge::MeanPosition() const {
  // If both points have a place, the mean is taken; if just the vanishing one has, the remaining
  // point gets it; if just the remaining one has, it keeps it. If neither has, the drawn places
  // are averaged.
  const auto from = from_.As<ISurveyCoordinate>(), to = to_.As<ISurveyCoordinate>();
  const auto drawn = to_.As<IGraphicsObject>(), other = from_.As<IGraphicsObject>();
  Place there, here;
  if (!from || !to || !drawn || !other) return E_FAIL;
  RETURN_IF_FAILED(ReadPlace(from, &there));
  RETURN_IF_FAILED(ReadPlace(to, &here));
  if (there.IsThere()) {
    com::Ref<IHostSpatialReference> theirs, own;
    RETURN_IF_FAILED(from->get_SpatialReference(theirs.Out()));
    RETURN_IF_FAILED(to->get_SpatialReference(own.Out()));
    // Both places have to be in the reference of the remaining point before they can be averaged.
    RETURN_IF_FAILED(common::ProjectPointCoordinates(theirs, there.x, there.y, there.z, own, &there.x,
                                                     &there.y, &there.z));
    const bool both = here.IsThere();
    RETURN_IF_FAILED(to->put_Easting(both ? Mean(there.x, here.x) : there.x));
    RETURN_IF_FAILED(to->put_Northing(both ? Mean(there.y, here.y) : there.y));
    // Height is judged by itself: 312.4 against a null height gives 312.4.
    RETURN_IF_FAILED(to->put_Height(both ? Mean(there.z, here.z) : there.z));
    RETURN_IF_FAILED(drawn->ManageGeometry(nullptr));
  } else if (!here.IsThere()) {
    com::Ref<IHostGeometry> a, b;
    double x = 0, y = 0, otherX = 0, otherY = 0;
    RETURN_IF_FAILED(other->get_GeometryCopy(a.Out()));
    RETURN_IF_FAILED(drawn->get_GeometryCopy(b.Out()));
    const auto theirs = a.As<IHostPoint>(), own = b.As<IHostPoint>();
    if (!theirs || !own) return S_OK;
    RETURN_IF_FAILED(theirs->QueryCoords(&otherX, &otherY));
    RETURN_IF_FAILED(own->QueryCoords(&x, &y));
    // Drawn at 10, 20 and 14, 22, they meet at 12, 21.
    RETURN_IF_FAILED(own->PutCoords((x + otherX) / 2, (y + otherY) / 2));
    RETURN_IF_FAILED(drawn->putref_Geometry(own));
  }
  return to_->Store();
}

// An object that uses the other point already loses this one. Constructions and COGO traverses may start from
// one point in two ways, such as a line that leads back. They don't place it then.
HRESULT PointMerge::MoveUse(const Use& use) const {
  const auto relations = use.object.As<IRelsEdit>();
  const bool constructs = use.object.As<IComputation>() && !use.object.As<ITacmoComputation>();
  if (!relations) return E_FAIL;
  // Those that are left: a setup has moved its sights' origin.
  for (const int32_t role : RolesOf(fromIDs_, use.object)) {
    // Read anew in each turn, because the turn before may have given the remaining point a role or
    // taken one away.
    const std::vector<int32_t> others = RolesOf(toIDs_, use.object);
    // True for a construction that uses the vanishing point in a role below
    // voskSurveyPointRoleOutput which the remaining point doesn't have yet. That relation has to
    // be moved even if the object uses both points, or the construction would lose its start.
    const bool startsThere =
        constructs && role < voskSurveyPointRoleOutput && !std::ranges::count(others, role);
    // The relation is dropped if the object uses the remaining point already and loses no start by
    // it; otherwise it is moved.
    RETURN_IF_FAILED(use.usesBoth && !startsThere
                         ? relations->RemoveRel(fromIDs_.id, fromIDs_.classId, role)
                         : relations->ModifyRelObject(fromIDs_.id, fromIDs_.classId, role, to_));
    // A construction that now starts from the remaining point must not place it as well: if the
    // vanishing point was its start and the remaining one its output, the start moves over and the
    // output relation goes.
    for (const int32_t other : others) {
      if (startsThere && other >= voskSurveyPointRoleOutput)
        RETURN_IF_FAILED(relations->RemoveRel(toIDs_.id, toIDs_.classId, other));
    }
  }
  if (const auto listener = use.object.As<IPointMergeListener>())
    RETURN_IF_FAILED(listener->PointMerged(fromIDs_.id, toIDs_.id));
  if (use.line) RETURN_IF_FAILED(use.object.As<ICOGOStationAndOffset>()->put_StationingLine(use.line));
  // When both points are used, the station is put without a point rather than with the remaining
  // one. The legs below get the remaining point in both cases.
  RETURN_IF_FAILED(PutStations(use, use.usesBoth ? nullptr : to_.get()));
  return PutLegs(use, to_);
}

HRESULT PointMerge::ReadLine(Use* use) const {
  const auto stations = use->object.As<ICOGOStationAndOffset>();
  com::Ref<IHostPolyline> line;
  std::vector<common::VertexID> corners;
  int32_t from = 0, to = 0;
  if (!stations) return S_OK;
  RETURN_IF_FAILED(from_->get_UniqueID(&from));
  RETURN_IF_FAILED(to_->get_UniqueID(&to));
  RETURN_IF_FAILED(Find([&] { return stations->get_StationingLine(line.Out()); }));
  RETURN_IF_FAILED(FindLinks(line, from, to, &corners));
  // The line stays null unless a corner is linked to the vanishing point, so MoveUse leaves other
  // lines alone. The new links are put in here, but the computation gets the line in MoveUse.
  if (corners.empty()) return S_OK;
  use->line = line;
  return common::PutVertexIDs(line, corners);
}

HRESULT PointMerge::ReadStations(Use* use) const {
  const auto stations = use->object.As<ICOGOStationAndOffset>();
  int32_t count = 0;
  if (!stations) return S_OK;
  RETURN_IF_FAILED(stations->get_SegmentCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyPoint> point;
    Station station{.index = i};
    RETURN_IF_FAILED(Find([&] { return stations->GetStationPoint(i, point.Out()); }));
    if (!common::IsSameSurveyObject(point, from_)) continue;
    // Type, value and offset are kept beside the index, because UpdateSegment takes them together
    // with the point.
    RETURN_IF_FAILED(stations->GetSegment(i, &station.type, station.value.Out()));
    RETURN_IF_FAILED(stations->GetOffset(i, station.offset.Out()));
    use->stations.push_back(station);
  }
  return S_OK;
}

HRESULT PointMerge::PutStations(const Use& use, ISurveyPoint* point) {
  const auto stations = use.object.As<ICOGOStationAndOffset>();
  // The point is the remaining one, null, or after a failed edit the vanishing one. An object of
  // another kind has no entries here, so stations isn't touched when it is null.
  for (const Station& station : use.stations) {
    RETURN_IF_FAILED(
        stations->UpdateSegment(station.index, station.type, station.value, station.offset, point));
  }
  return S_OK;
}

namespace {

// Null: it is no traverse.
HRESULT GetLegs(ISurveyObject* object, com::Ref<ICOGOTraverseMeasurementSequence>* legs, int32_t* count) {
  // An object that is no traverse gives S_OK with a count of 0, so the loops of ReadLegs and
  // PutLegs don't run and legs isn't touched.
  const auto traverse = com::Query<ICOGOTraverse>(object);
  *count = 0;
  if (!traverse) return S_OK;
  RETURN_IF_FAILED(traverse->get_MeasSequence(legs->Out()));
  return (*legs)->get_Count(count);
}

}  // namespace

HRESULT PointMerge::ReadLegs(Use* use) const {
  com::Ref<ICOGOTraverseMeasurementSequence> legs;
  int32_t count = 0;
  RETURN_IF_FAILED(GetLegs(use->object, &legs, &count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ICOGOTraverseMeasurement> leg;
    com::Ref<ISurveyPoint> end;
    RETURN_IF_FAILED(legs->get_Measurement(i, leg.Out()));
    RETURN_IF_FAILED(leg->get_ToPoint(end.Out()));
    // The index is kept, not the end, so that PutLegs finds the leg again after its end has
    // changed.
    if (common::IsSameSurveyObject(end, from_)) use->legs.push_back(i);
  }
  return S_OK;
}

// First those that led to the other point: a traverse takes back what it gave to points that no leg leads to.
// Then all of them, since each starts where the one before ends.
HRESULT PointMerge::PutLegs(const Use& use, ISurveyPoint* point) {
  com::Ref<ICOGOTraverseMeasurementSequence> legs;
  // With four legs of which leg 2 led to the vanishing point, the order is 2, 0, 1, 2, 3. Leg 2
  // gets the point both times; the others are given the end that they have.
  std::vector<int32_t> order = use.legs;
  int32_t count = 0;
  RETURN_IF_FAILED(GetLegs(use.object, &legs, &count));
  for (int32_t i = 0; i < count; ++i) order.push_back(i);
  for (const int32_t i : order) {
    com::Ref<ICOGOTraverseMeasurement> leg;
    com::Ref<ISurveyPoint> end;
    RETURN_IF_FAILED(legs->get_Measurement(i, leg.Out()));
    RETURN_IF_FAILED(leg->get_ToPoint(end.Out()));
    RETURN_IF_FAILED(leg->put_ToPoint(std::ranges::find(use.legs, i) == use.legs.end() ? end.get() : point));
  }
  return S_OK;
}

// The features tell: the cache hands out no links of a point without a place. It hears of the new ones before
// the point is deleted.
HRESULT PointMerge::MoveLinks(int32_t from, int32_t to) const {
  const auto dataset = common::DatasetOf(from_);
  const auto relations = dataset.As<IFeatureClassConnectivity>();
  const auto links = dataset.As<IFeatureSurveyLinkCache>();
  com::Ref<IHostEnumFeatureClass> related;
  // The features are collected here before the first one is written, so no class is changed while
  // it is still being read.
  std::vector<LinkedFeature> features;
  if (!relations || !links) return S_OK;
  RETURN_IF_FAILED(relations->get_RelatedClasses(related.Out()));
  for (com::Ref<IHostFeatureClass> each; related && related->Next(each.Out()) == S_OK && each;) {
    const HRESULT read = FindLinked(each, from, to, &features);  // one bad class doesn't keep points apart
    // A failure that may pass ends the merge, since links to the deleted point could stay behind
    // unseen; after another failure the class counts with what was found in it.
    if (common::MayBeReadLater(read)) return read;
  }
  for (const LinkedFeature& linked : features) {
    com::Ref<IHostFeature> feature;
    RETURN_IF_FAILED(linked.featureClass->GetFeature(linked.id, feature.Out()));
    RETURN_IF_FAILED(common::StoreVertexIDs(feature, linked.vertices));
    const com::ExpectedFailure notReadYet;
    // The result is ignored; by now the links are stored in the feature itself.
    links->UpdateLinkCache(feature, nullptr);
  }
  return S_OK;
}

}  // namespace markcraft
