/*
 * Copies points, coordinates, setups, measurements and linked features from survey datasets into
 * one container of data objects. Begin makes the container and BeginDataset starts each dataset;
 * AddPoints and AddSetups then fill the sets, both by way of AddPoint, which remembers each copy
 * in pointOf_ and widens extent_. FindOwner, CheckComputations and AddLinkedFeatures rest on what
 * these have left behind, so they come after them and before the next BeginDataset. What was left
 * out or is out of date is counted in unplaced_, lost_ and outdated_, along with the name of the
 * first case.
 */
#include "transferdesk/collection/export_collection.h"

#include <map>
#include <set>

#include "com/module.h"
#include "com/variant.h"
#include "common/field_files/feature_classes.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "common/progress.h"
#include "idl/host_rows.h"
#include "idl/host_tables.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"
#include "os/resources.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/resource_ids.h"

namespace transferdesk {
namespace {

// Target and setup can share the number 2 because a role is read together with its parent: one
// links a measurement to a point, the other links it to a setup.
constexpr int32_t kStation = 1, kTarget = 2, kSetup = 2, kAnyRole = -1;
using ByDate = std::map<std::pair<DATE, int32_t>, com::Ref<ISurveyObject>>;

// What a class of points is called in a field file.
std::u16string CodeOf(IHostFeatureClass* features) {
  constexpr std::u16string_view kPrefix = u"SFPNT_";
  com::String name, alias;
  if (const auto dataset = com::Query<IHostDataset>(features)) dataset->GetName(name.Out());
  features->get_AliasName(alias.Out());
  // Without a dot, rfind gives npos and adding 1 wraps to 0, so the whole name stays.
  // OWNER.SFPNT_TREE becomes SFPNT_TREE here and TREE at the end. The view points into name, so
  // the result is copied before it goes out.
  std::u16string_view own = name.view().substr(name.view().rfind(u'.') + 1);  // perhaps after its owner
  // The alias wins if it passes as a code of this class. It is checked against the name with its
  // prefix still on, so the prefix must not be cut earlier.
  if (common::IsCodeOfClass(alias, own, hostGeometryPoint)) return alias.str();
  if (own.starts_with(kPrefix)) own.remove_prefix(kPrefix.size());
  return std::u16string(own);
}

// Sorts by date, then by ID. Objects with no date, or without the interface I, count as date 0 and
// come before those of later dates. Two objects of date 45000.5 with IDs 7 and 3 come out as 3, 7;
// the ID in the key is what keeps the second from being dropped as a duplicate. An object found
// twice goes in once.
template <class I>
void Insert(const com::Ref<ISurveyObject>& object, ByDate* order) {
  com::Variant date;
  int32_t id = 0;
  const auto dated = object.As<I>();
  if (dated) dated->get_Date(date.Out());
  object->get_ID(&id);
  order->emplace(std::pair(date.vt == VT_DATE ? date.date : 0, id), object);
}

// Current coordinates only: chosen by the system, or fixed by the user. A survey computes with its own also
// where the map leaves that out.
HRESULT CurrentCoordinates(com::String* clause) {
  com::Ref<IFieldstoreEnvironment> rules;
  com::String role;
  HostFieldType type;
  if (FAILED(com::CreateObject(CLSID_FieldstoreEnvironment, &rules))) return E_FAIL;
  // The name of the column is asked for, not assumed. If it were ROLE, the clause would be ROLE IN
  // (1,2).
  RETURN_IF_FAILED(rules->RelFieldDesc(voskSurveyRelFieldRole, role.Out(), &type));
  *clause = com::String(role.str() + u" IN (1,2)");
  return S_OK;
}

// Null: others have deleted it.
HRESULT FindPoint(ISurveyObject* owner, int32_t role, com::Ref<ISurveyObject>* point) {
  com::Ref<IEnumSurveyObject> points;
  RETURN_IF_FAILED(owner->get_RelObjects(voskSurveySOSurveyPoint, role, points.Out()));
  // Having no point is a success, so callers have to test the pointer and not the result. The
  // reference is left as it was here, so it should be null when passed in.
  if (!points) return S_OK;
  points->Reset();
  return points->Next(point->Out());
}

}  // namespace

// ---- the sets

HRESULT ExportCollection::Set::Add(IDataObjectContainer* container, const CLSID& clsid) {
  // Several methods and datasets share a set, so a second call does nothing. The member is set
  // only after the container has taken the set, hence a failed call leaves it null and can be
  // repeated.
  if (objects) return S_OK;
  com::Ref<IDXDataObjectSet> made;
  RETURN_IF_FAILED(com::CreateObject(clsid, &made));
  RETURN_IF_FAILED(container->AddObjectSet(made));
  objects = std::move(made);
  return S_OK;
}

// Add must have succeeded before, as objects is used without a test.
HRESULT ExportCollection::Set::NewObject(com::Ref<IDXDataObject>* object) const {
  RETURN_IF_FAILED(objects->CreateObject(object->Out()));
  *object = object->As<IDXDataObject>();  // parents are compared by this face
  return *object ? S_OK : E_FAIL;
}

HRESULT ExportCollection::Begin() {
  Reset();
  return com::CreateObject(CLSID_DataObjectContainer, &container_);
}

// Clears the results and the notes for messages too, so callers have to read them before the next
// Begin.
void ExportCollection::Reset() {
  pointOf_.clear();
  extent_.Reset();
  unplaced_ = lost_ = outdated_ = {};
  owner_.clear();
  points_ = coordinates_ = setups_ = measurements_ = {};
  makers_.clear();
  container_.Reset();
}

HRESULT ExportCollection::BeginDataset(ISurveyClass* positions) {
  // The map is keyed by the unique ID of a point. If entries of the dataset before were kept, an
  // equal ID would return its copy, and links would go to the wrong point. The sets themselves
  // stay, so the datasets add up in one container.
  pointOf_.clear();
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &extent_));
  return extent_->put_SpatialReference(ReferenceOf(positions));
}

// ---- points

HRESULT ExportCollection::PreparePoints(IHostSpatialReference* reference) {
  com::Ref<IHostSpatialReference> known;
  RETURN_IF_FAILED(points_.Add(container_, CLSID_KVPointDataSet));
  const auto set = points_.objects.As<IKVPointDataSet>();
  if (!set) return E_FAIL;
  set->get_SpatialReference(known.Out());
  // The first reference stays: AddPoints and AddSetups both come here, and a later call with
  // another one doesn't change the set.
  return known ? S_OK : set->putref_SpatialReference(reference);
}

// Gives the one copy of a point, made at the first request. A point that is a station, a target
// and an exported point at once thus stays a single data object, and all links meet there.
HRESULT ExportCollection::AddPoint(ISurveyObject* point, com::Ref<IDXDataObject>* data) {
  int32_t id = 0;
  const auto stored = com::Query<ISurveyPoint>(point);
  const auto source = com::Query<IKVPoint>(point);
  if (!stored || !source) return E_FAIL;
  RETURN_IF_FAILED(stored->get_UniqueID(&id));
  // This is a reference into the map, so filling known below is what registers the copy.
  com::Ref<IDXDataObject>& known = pointOf_[id];
  if (!known) {
    com::String name;
    com::Ref<IHostEnvelope> place;
    RETURN_IF_FAILED(points_.NewObject(&known));
    const auto copy = known.As<IKVPoint>();
    if (!copy) return E_FAIL;
    source->get_Name(name.Out());
    copy->put_Name(name.get());
    copy->Assign(static_cast<ISurveyCoordinate*>(source.get()));
    if (const auto drawn = com::Query<IGraphicsObject>(point)) drawn->get_Extent(place.Out());
    // The extent grows only when a copy is made, and so covers the drawn points of this dataset.
    // AddLinkedFeatures looks for features within it.
    if (place) extent_->Union(place);
  }
  *data = known;
  return S_OK;
}

// Reads points joined to their coordinates, one pair per coordinate. Coordinates of the survey
// that owns the point are added at once. If only current ones are wanted, those of other surveys
// wait until all pairs are read, since just then it is known which points have none of their own.
HRESULT ExportCollection::AddPoints(ISurveyClass* points, ISurveyObjectFilter* filter,
                                    voskSurveyExportedCoordType which, IHostSpatialReference* reference) {
  com::Ref<ISurveyObjectJoinFilter> join;
  com::Ref<IEnumSurveyObjectPair> pairs;
  com::Ref<IHostSpatialReference> known;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectJoinFilter, &join));
  RETURN_IF_FAILED(join->put_DestType(voskSurveySOCoordinate));
  // A left join also gives points that have no matching coordinate, which the loop needs to count
  // them in unplaced_.
  RETURN_IF_FAILED(join->put_JoinType(voskSurveyJoinLeft));
  if (which == voskSurveyExportedCoordCurrent) {
    com::String clause;
    RETURN_IF_FAILED(CurrentCoordinates(&clause));
    // The condition applies to the relation between point and coordinate, as the role is stored
    // there and not with the coordinate.
    RETURN_IF_FAILED(join->put_RelWhereClause(clause.get()));
  }
  RETURN_IF_FAILED(join->putref_OriginFilter(filter));
  RETURN_IF_FAILED(PreparePoints(reference));
  RETURN_IF_FAILED(coordinates_.Add(container_, CLSID_KVCoordinateDataSet));
  const auto set = coordinates_.objects.As<ICoordinateDataSet>();
  if (!set) return E_FAIL;
  set->get_SpatialReference(known.Out());
  if (!known) RETURN_IF_FAILED(set->putref_SpatialReference(reference));

  com::Ref<IHostCancelTracker> tracker;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCancelTracker, &tracker));
  common::Progress progress(tracker);
  progress.Say(os::Text(IDS_COLLECTING_POINTS));
  RETURN_IF_FAILED(points->JoinSearch(join, pairs.Out()));
  com::Ref<ISurveyObject> point, coordinate;
  VARIANT_BOOL isShown = VARIANT_TRUE;
  std::vector<std::pair<com::Ref<IDXDataObject>, com::Ref<ISurveyObject>>> ofOthers[2];  // those shown first
  // Plain pointers are enough here, because pointOf_ holds the copies for as long as this runs.
  std::set<IDXDataObject*> placed;
  while (pairs) {
    com::Ref<IDXDataObject> parent;
    int32_t survey = -1, its = -1;
    // A failure ends the collecting at once; what was added until then remains in the sets.
    RETURN_IF_FAILED(progress.GoOn());
    RETURN_IF_FAILED(pairs->NextPair(point.Out(), coordinate.Out(), nullptr, &isShown));
    if (!point) break;
    if (!point.As<ISurveyPoint>()) continue;
    if (!coordinate.As<ISurveyCoordinate>()) {
      com::String name;
      if (const auto named = point.As<IKVPoint>()) named->get_Name(name.Out());
      // Only the first name is kept, the others are just counted. The point isn't copied here, but
      // AddSetups may still do so if a setup or a measurement uses it.
      if (unplaced_.count++ == 0) unplaced_.first = name.str();
      continue;
    }
    RETURN_IF_FAILED(AddPoint(point, &parent));
    RETURN_IF_FAILED(point->get_SurveyID(&survey));
    RETURN_IF_FAILED(coordinate->get_SurveyID(&its));
    // If all coordinates are wanted, those of other surveys go out like its own.
    if (which == voskSurveyExportedCoordCurrent && survey != its) {
      ofOthers[isShown ? 0 : 1].emplace_back(std::move(parent), coordinate);
      continue;
    }
    placed.insert(parent);
    RETURN_IF_FAILED(AddCoordinate(coordinate, parent));
  }
  // Each survey has a current coordinate of the point. One of others counts where its own has none.
  for (const auto& some : ofOthers) {
    for (const auto& [parent, other] : some) {
      // The insertion succeeds only for a point that has no coordinate so far, so at most one is
      // added here. Say a point of survey 4 has current coordinates in 4 and 7: that of 4 is
      // already in, and that of 7 is passed over. With just 7 and 9, a shown one beats a hidden
      // one, and otherwise the first one read is taken.
      if (placed.insert(parent).second) RETURN_IF_FAILED(AddCoordinate(other, parent));
    }
  }
  return S_OK;
}

// The computation that it comes from, if any.
static void AddMaker(ISurveyObject* coordinate, ComputationIDs* makers) {
  int32_t id = -1, classId = -1;
  const auto made = com::Query<ICoordinate>(coordinate);
  // The call gives the ID first, but the pair is stored with the class first. CheckComputations
  // unpacks it in that order, and a swap would look up the wrong object.
  if (made && SUCCEEDED(made->ComputationID(&id, &classId)) && id >= 0) makers->emplace(classId, id);
}

HRESULT ExportCollection::AddCoordinate(ISurveyObject* coordinate, IDXDataObject* point) {
  com::Ref<IDXDataObject> data;
  RETURN_IF_FAILED(coordinates_.NewObject(&data));
  const auto copy = data.As<ISurveyCoordinate>();
  if (!copy) return E_FAIL;
  RETURN_IF_FAILED(copy->Assign(com::Query<ISurveyCoordinate>(coordinate).get()));
  // Remembers the computation, so that CheckComputations can tell whether it is out of date.
  AddMaker(coordinate, &makers_);
  return data->AddParentObject(point, kAnyRole);
}

static com::Ref<IKVCoordinate> CurrentOf(ISurveyObject* point, ISurvey* survey) {
  com::Ref<IKVCoordinate> current;
  VARIANT_BOOL isFixed = VARIANT_FALSE;
  if (const auto its = com::Query<IKVPoint>(point))
    its->GetCurrentCoordinate(survey, current.Out(), &isFixed);
  return current;
}

// Whether points go out that it may place elsewhere: it had put them there, or it has failed and they lie
// where the file of the instrument has them. Else they lie nowhere.
static bool LeavesPlaces(ISurveyObject* computation) {
  com::Ref<IEnumRel> points;
  com::Ref<ISurvey> survey;
  int32_t role = -1;
  computation->get_Survey(survey.Out());
  const HRESULT read = computation->get_Rels(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out());
  // If the relations can't be read, the loop is skipped and the answer is false. The test of read
  // has to come first, as there may be no enumeration then.
  for (com::Ref<ISurveyObject> point;
       SUCCEEDED(read) && points->NextRel(point.Out(), &role, nullptr) == S_OK && point;) {
    if (common::FindCoordinateFrom(computation, point)) return true;
    // Roles from voskSurveyPointRoleOutput on are points that the computation places; those below
    // are the ones it starts from. An output point whose current coordinate is still the imported
    // one hasn't been placed by it.
    if (role >= voskSurveyPointRoleOutput && CurrentOf(point, survey).As<IKVImportedCoordinate>())
      return true;
  }
  return false;
}

HRESULT ExportCollection::FindOwner(ISurveyDataset* dataset, ISurveyObjectFilter* filter) {
  const auto classes = com::Query<ISurveyClassContainer>(dataset);
  if (!classes) return E_FAIL;
  // Only runs where AddPoints has met no points at all, with or without coordinates. The
  // coordinates that the filter finds then belong to points of another survey, and owner_ gets its
  // name.
  if (!pointOf_.empty() || unplaced_.count > 0) return S_OK;
  return common::ForEachClass(classes, voskSurveySOCoordinate, [&](ISurveyClass* each) -> HRESULT {
    com::Ref<IEnumSurveyObject> found;
    com::Ref<ISurveyObject> coordinate, point;
    com::Ref<ISurvey> survey;
    com::String name;
    RETURN_IF_FAILED(each->Search(filter, VARIANT_FALSE, found.Out()));
    // The first coordinate of each class is enough for a name. If several classes have one, the
    // last name stays, and a class without any leaves it untouched.
    RETURN_IF_FAILED(found->Next(coordinate.Out()));
    if (const auto its = coordinate.As<ICoordinate>()) its->get_Point(point.Out());
    if (point) point->get_Survey(survey.Out());
    if (survey) survey->GetName(name.Out());
    if (!name.empty()) owner_ = name.str();
    return S_OK;
  });
}

// Those that have placed its known points. Points of another survey are used with copies of what that has.
static HRESULT AddSources(ISurveyObject* computation, bool onlyElsewhere, ComputationIDs* sources) {
  com::Ref<ISurvey> survey;
  com::Ref<IEnumRel> points;
  int32_t role = -1, own = -1;
  computation->get_Survey(survey.Out());
  computation->get_SurveyID(&own);
  RETURN_IF_FAILED(computation->get_Rels(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out()));
  for (com::Ref<ISurveyObject> point; points->NextRel(point.Out(), &role, nullptr) == S_OK && point;) {
    com::Ref<IEnumSurveyObject> coordinates;
    int32_t placedIn = -1;
    RETURN_IF_FAILED(point->get_SurveyID(&placedIn));
    // Output points are results, not sources. With onlyElsewhere, points of the computation's own
    // survey are skipped too, because the search in CheckComputations finds the computations of
    // that survey anyway.
    if (role >= voskSurveyPointRoleOutput || (onlyElsewhere && placedIn == own)) continue;
    // Decides whose coordinates count. For a computation of survey 5 with a point of survey 8,
    // those of 8 do, unless 5 has a computed one of its own as the current one; then those of 5
    // do.
    if (CurrentOf(point, survey).As<IKVComputedCoordinate>()) placedIn = own;
    RETURN_IF_FAILED(point->get_RelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, coordinates.Out()));
    RETURN_IF_FAILED(common::ForEachFound(coordinates, [&](const com::Ref<ISurveyObject>& coordinate) {
      int32_t its = -1;
      coordinate->get_SurveyID(&its);
      if (its == placedIn) AddMaker(coordinate, sources);
      return S_OK;
    }));
  }
  return S_OK;
}

// Looks for computations that are out of date and whose result would change places that go out. It
// first checks all computations of the exported surveys, then follows the sources of each, step by
// step, into other surveys.
HRESULT ExportCollection::CheckComputations(ISurveyDataset* dataset, ISurveyObjectFilter* filter) {
  com::Ref<IEnumSurvey> surveys;
  com::Ref<ISurveyObjectFilter> all;
  const auto classes = com::Query<ISurveyClassContainer>(dataset);
  if (!classes) return E_FAIL;
  if (pointOf_.empty()) return S_OK;  // nothing goes out
  RETURN_IF_FAILED(filter->get_Surveys(surveys.Out()));
  // The new filter takes over the surveys only. Any other limit of the given filter would hide
  // computations on which the exported points depend.
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &all));
  RETURN_IF_FAILED(all->put_Surveys(surveys));
  // Takes the makers and leaves the member empty for the next dataset. The set of checked ones
  // makes the search end even if computations rest on each other in a circle.
  ComputationIDs sources = std::exchange(makers_, {}), checked;
  const auto check = [&](const com::Ref<ISurveyObject>& object, bool isExported) -> HRESULT {
    int32_t state = 0;
    com::String name;
    const auto computation = object.As<IComputation>();
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(object);
    if (!computation || !checked.emplace(ids.classId, ids.id).second) return S_OK;
    const HRESULT read = computation->CheckState(voskSurveyComputationStateOutOfDate, &state);
    // Only a failure that may pass is handed on, so that the export can be repeated. After others
    // the check goes on, and without the flag in state the computation isn't reported.
    if (common::MayBeReadLater(read)) return read;
    // Sources are collected before the state is looked at, since an up-to-date computation can
    // still rest on one that isn't.
    RETURN_IF_FAILED(AddSources(object, isExported, &sources));
    if (!(state & voskSurveyComputationStateOutOfDate) || !LeavesPlaces(object)) return S_OK;
    // Just the first one is named, the others only raise the count.
    if (outdated_.count++ > 0) return S_OK;
    outdated_.first = common::TitleOf(object);
    com::Ref<ISurvey> survey;  // whose network has to be computed
    if (!isExported) object->get_Survey(survey.Out());
    // The name of the survey is added only for a computation that was reached as a source: T1 of a
    // survey called North is shown as T1 (North).
    if (survey && SUCCEEDED(survey->GetName(name.Out()))) outdated_.first += u" (" + name.str() + u")";
    return S_OK;
  };
  // This has to run before the sources are followed. A computation of an exported survey is then
  // in checked already, and isn't taken for one of elsewhere, with a survey behind its title.
  RETURN_IF_FAILED(common::ForEachClass(classes, voskSurveySOComputation, [&](ISurveyClass* each) -> HRESULT {
    com::Ref<IEnumSurveyObject> found;
    RETURN_IF_FAILED(each->Search(all, VARIANT_FALSE, found.Out()));
    return common::ForEachFound(found, [&](const auto& object) { return check(object, true); });
  }));
  while (!sources.empty()) {  // which may rest on further ones
    com::Ref<ISurveyClass> its;
    com::Ref<ISurveyObject> object;
    // The pair is copied, not bound by reference, as the next line erases the element. The set
    // also grows while it is worked off, because check adds further sources to it.
    const auto [classId, id] = *sources.begin();
    sources.erase(sources.begin());
    if (checked.contains({classId, id})) continue;
    HRESULT read = classes->get_SurveyClassByID(classId, its.Out());
    if (its) read = its->GetSurveyObject(id, object.Out());
    if (common::MayBeReadLater(read)) return read;
    // A class or an object that no longer exists is passed over, as there is nothing to compute.
    if (object) RETURN_IF_FAILED(check(object, false));
  }
  return S_OK;
}

// ---- setups

HRESULT ExportCollection::AddSetups(ISurveyClass* setups, ISurveyObjectFilter* filter,
                                    IHostSpatialReference* reference) {
  com::Ref<IEnumSurveyObject> found;
  ByDate order;
  RETURN_IF_FAILED(setups->Search(filter, VARIANT_FALSE, found.Out()));
  // Stations and targets need the set of points even if AddPoints hasn't run for any class.
  RETURN_IF_FAILED(PreparePoints(reference));
  RETURN_IF_FAILED(setups_.Add(container_, CLSID_KVTacmoSetupDataSet));
  RETURN_IF_FAILED(measurements_.Add(container_, CLSID_KVTacmoMeasurementDataSet));
  RETURN_IF_FAILED(common::ForEachFound(found, [&](const com::Ref<ISurveyObject>& setup) {
    // Setups go out by date and ID, whatever order the search gives. The measurements of each
    // setup are sorted in the same way below.
    Insert<IInstrumentSetup>(setup, &order);
    return S_OK;
  }));
  for (const auto& [key, setup] : order) {
    com::Ref<IEnumRel> related;
    com::Ref<ISurveyObject> measurement;
    ByDate sights;
    std::vector<com::Ref<ISurveyObject>> inOrder;
    RETURN_IF_FAILED(setup->get_Rels(voskSurveySOSimpleMeasurement, kAnyRole, related.Out()));
    if (related) related->Reset();
    while (related && SUCCEEDED(related->NextRel(measurement.Out(), nullptr, nullptr)) && measurement)
      Insert<IPolarMeasurement>(measurement, &sights);
    for (const auto& [date, sight] : sights) inOrder.push_back(sight);
    RETURN_IF_FAILED(AddSetup(setup, inOrder));
  }
  return S_OK;
}

// Copies the point if it isn't there yet, so a station or target goes out even if AddPoints has
// passed it over.
HRESULT ExportCollection::Relate(IDXDataObject* child, ISurveyObject* point, int32_t role) {
  com::Ref<IDXDataObject> data;
  RETURN_IF_FAILED(AddPoint(point, &data));
  return child->AddParentObject(data, role);
}

void ExportCollection::LeaveOut(ISurveyObject* setup, int measurements) {
  com::String name;
  const auto named = com::Query<ITacmoObjectName>(setup);
  // The name is replaced while the count is 0. If setup A is left out with no measurements and
  // then B with 3, the result is B and 3, so the name fits a setup that has lost something.
  if (lost_.count == 0 && named && SUCCEEDED(named->get_Name(name.Out()))) lost_.first = name.str();
  lost_.count += measurements;
}

HRESULT ExportCollection::AddSetup(ISurveyObject* setup,
                                   const std::vector<com::Ref<ISurveyObject>>& measurements) {
  com::Ref<IDXDataObject> data;
  com::Ref<ISurveyObject> station;
  RETURN_IF_FAILED(FindPoint(setup, kStation, &station));
  // The station is looked for before anything is made, so no empty setup is left in its set.
  // Without a station all measurements of the setup are lost, whether or not they have targets.
  if (!station) {
    LeaveOut(setup, static_cast<int>(measurements.size()));
    return S_OK;
  }
  RETURN_IF_FAILED(setups_.NewObject(&data));
  const auto copy = data.As<IInstrumentSetup>();
  const auto source = com::Query<IInstrumentSetup>(setup);
  if (!copy || !source) return E_FAIL;
  RETURN_IF_FAILED(copy->Assign(source));
  RETURN_IF_FAILED(Relate(data, station, kStation));
  for (const com::Ref<ISurveyObject>& measurement : measurements) {
    com::Ref<ISurveyObject> target;
    RETURN_IF_FAILED(FindPoint(measurement, kTarget, &target));
    if (target) {
      RETURN_IF_FAILED(AddMeasurement(measurement, data, station, target));
    } else {
      // A missing target costs only this measurement; the setup and its other measurements go out.
      LeaveOut(setup, 1);
    }
  }
  return S_OK;
}

HRESULT ExportCollection::AddMeasurement(ISurveyObject* measurement, IDXDataObject* setup,
                                         ISurveyObject* station, ISurveyObject* target) {
  com::Ref<IDXDataObject> data;
  RETURN_IF_FAILED(measurements_.NewObject(&data));
  const auto copy = data.As<IPolarMeasurement>();
  const auto source = com::Query<IPolarMeasurement>(measurement);
  if (!copy || !source) return E_FAIL;
  RETURN_IF_FAILED(copy->Assign(source));
  const auto offset = com::Query<ITacmoMeasurementOffset>(measurement);
  // The offset is optional. It is copied only if both the source and the copy support it, and its
  // absence is no failure.
  if (const auto place = data.As<ITacmoMeasurementOffset>(); place && offset)
    RETURN_IF_FAILED(place->Assign(offset));
  RETURN_IF_FAILED(Relate(data, station, kStation));
  RETURN_IF_FAILED(Relate(data, target, kTarget));
  // With this the measurement has three parents: the station in role 1 and the target in role 2,
  // both points, and its setup.
  return data->AddParentObject(setup, kSetup);
}

// ---- features

HRESULT ExportCollection::AddLinkedFeatures(ISurveyDataset* dataset) {
  constexpr double kRoom = 25;  // a linked vertex needn't lie on its point
  com::Ref<IHostEnumFeatureClass> classes;
  VARIANT_BOOL empty = VARIANT_TRUE;
  const auto links = com::Query<IFeatureClassConnectivity>(dataset);
  if (!links) return E_UNEXPECTED;
  // Without points there is nothing that a feature could be linked to. An extent that is null,
  // unreadable or empty is therefore a success.
  if (!extent_ || FAILED(extent_->get_IsEmpty(&empty)) || empty) return S_OK;
  // This widens the member itself, so a second call for the same dataset would search a larger
  // area.
  RETURN_IF_FAILED(extent_->Expand(kRoom, kRoom, VARIANT_FALSE));
  RETURN_IF_FAILED(links->get_RelatedClasses(classes.Out()));
  const auto reference = ReferenceOf(dataset);
  for (com::Ref<IHostFeatureClass> features; classes && classes->Next(features.Out()) == S_OK && features;) {
    int32_t shape = 0;
    if (SUCCEEDED(features->get_ShapeType(&shape)) && shape == hostGeometryPoint)
      RETURN_IF_FAILED(AddFeaturesOf(features, reference));
  }
  return S_OK;
}

// Copies the features near the exported points whose shape carries the ID of one of them. The set
// for the class is made at the first such feature, so a class without any leaves no empty set in
// the container.
HRESULT ExportCollection::AddFeaturesOf(IHostFeatureClass* features, IHostSpatialReference* reference) {
  com::Ref<IHostSpatialFilter> nearby;
  com::Ref<IHostFeatureCursor> found;
  com::Ref<IHostFields> fields;
  com::String shapeField;
  int32_t fieldCount = 0;
  Set set;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialFilter, &nearby));
  features->get_ShapeFieldName(shapeField.Out());
  nearby->putref_Geometry(extent_);
  nearby->put_SpatialRel(hostRelationEnvelopeIntersects);
  nearby->put_GeometryField(shapeField.get());
  nearby->putref_OutputSpatialReference(shapeField.get(), reference);
  if (const HRESULT searched = features->Search(nearby, VARIANT_TRUE, found.Out()); FAILED(searched))
    return common::MayBeReadLater(searched) ? searched : S_OK;  // the area may have no place in its system
  const auto table = com::Query<IHostTable>(features);
  if (!table || FAILED(table->get_Fields(fields.Out())) || FAILED(fields->get_FieldCount(&fieldCount)))
    return S_OK;
  for (;;) {
    com::Ref<IHostFeature> feature;
    com::Ref<IHostGeometry> shape;
    com::Ref<IDXDataObject> data;
    int32_t id = 0;
    RETURN_IF_FAILED(found->NextFeature(feature.Out()));
    if (!feature) return S_OK;
    feature->get_Shape(shape.Out());
    const auto place = shape.As<IHostPoint>();
    // Vertex IDs have to be switched on before the ID is read below. An ID of 0 means that the
    // point isn't linked.
    if (const auto ids = place.As<IHostVertexIdSwitch>()) ids->SetVertexIdsOn(VARIANT_TRUE);
    if (!place || FAILED(place->get_ID(&id)) || id == 0) continue;
    // The search by area only narrows the choice. What decides is the vertex ID, which is the
    // unique ID of the survey point and thus the key of pointOf_.
    const auto point = pointOf_.find(id);
    if (point == pointOf_.end()) continue;
    if (!set.objects) {
      RETURN_IF_FAILED(set.Add(container_, CLSID_SurveyFeatureDataSet));
      if (const auto shapes = set.objects.As<ISurveyFeatureDataSet>())
        shapes->put_ShapeType(hostGeometryPoint);
      set.objects->put_Name(com::String(CodeOf(features)).get());
      // All fields go in before the first object is made, in the order of the table, because the
      // values are copied by index below. Objects that are already there would get 0 and not a
      // missing value in a later field.
      for (int32_t i = 0; i < fieldCount; ++i) {
        com::Ref<IHostField> field;
        if (SUCCEEDED(fields->get_Field(i, field.Out()))) set.objects->AddField(field, nullptr);
      }
    }
    RETURN_IF_FAILED(set.NewObject(&data));
    for (int32_t i = 0; i < fieldCount; ++i) {
      com::Variant value;
      // A value that can't be read or is refused stays missing and doesn't stop the export.
      if (SUCCEEDED(feature->get_Value(i, value.Out()))) data->put_Value(i, value);
    }
    // Here the feature is the parent and the point the child, so a point can hang on several
    // features.
    RETURN_IF_FAILED(point->second->AddParentObject(data, kAnyRole));
  }
}

}  // namespace transferdesk
