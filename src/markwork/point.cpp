/*
 * Manages the coordinates that a point has in its surveys and derives the point's own place from
 * them. A managing call reads relations and coordinates into a `Run`, changes the plan in memory
 * by `PlanMean` and `PlanCurrent` or by the user's choice, and lets `Apply` write the differences.
 * `ManageCoordinates` then goes on to `PlaceOnMap`, which averages the active current coordinates.
 * Writing stops at the first error with the earlier changes made, so the caller's edit operation
 * has to undo them.
 */
#include "markwork/point.h"

#include <algorithm>
#include <set>

#include "common/objects/survey_objects.h"
#include "common/packages/point_prefix.h"

namespace markwork {

namespace {

constexpr int32_t kAutomatic = voskSurveyKVPointRoleCurrentCoordAutomatic;
constexpr int32_t kFixed = voskSurveyKVPointRoleCurrentCoordFixed;
constexpr int32_t kNotCurrent = voskSurveyKVPointRoleNotCurrentCoord;

// For a role as the database has it. `PlannedCoordinate::IsCurrent` also rules out coordinates
// that the plan deletes.
bool IsCurrent(int32_t role) { return role == kAutomatic || role == kFixed; }

}  // namespace

// What one managing call works on. Index i means the same coordinate in `objects`, `relations` and
// `plan`, but `PlanMean` appends new means to the plan alone. Two coordinates that get their first
// mean leave a plan of 3 beside 2 objects, so check the index before using the other two.
struct Point::Run {
  // The first of the plan's coordinates, as they were.
  std::vector<com::Ref<ISurveyObject>> objects;
  std::vector<Relation> relations;

  CoordinatePlan plan;
  std::set<int32_t> surveys;  // to manage: those that nobody else has locked

  // A coordinate that was there before; a new mean has neighbours.
  ISurveyObject* ObjectIn(int32_t survey) const {
    // Finds the first entry of the survey. New means stand at the end, behind the coordinates they
    // were made from, so the index is one that `objects` has. The survey must occur in the plan,
    // or the index would lie past the end.
    const auto found = std::ranges::find(plan, survey, &PlannedCoordinate::survey);
    return objects[found - plan.begin()];
  }
};

HRESULT Point::FinalConstruct() {
  // The base goes first: `part_`, which the next line asks for the relations, belongs to it.
  RETURN_IF_FAILED(PositionObject::FinalConstruct());
  return part_.Query(&relations_);
}

// ---- its place on the map

HRESULT Point::PointID(int32_t* ObjID, int32_t* ClassID) {
  // A point answers with the IDs of its own row, where a `Coordinate` passes the question on to
  // its row.
  if (!ObjID || !ClassID) return E_POINTER;
  RETURN_IF_FAILED(row_->get_ID(ObjID));
  return row_->get_SurveyClassID(ClassID);
}

HRESULT Point::get_SpatialReference(IHostSpatialReference** SpatialReference) {
  if (!SpatialReference) return E_POINTER;
  *SpatialReference = nullptr;
  com::Ref<ISurvey> survey;
  RETURN_IF_FAILED(row_->get_Survey(survey.Out()));
  // The point's numbers are in the reference of its survey. `CreateGeometry` uses that of the
  // class only as a default target.
  const auto place = survey.As<IHostSpatialDataset>();
  return place ? place->get_SpatialReference(SpatialReference) : E_FAIL;
}

// A point that has lost its position stays where it was drawn: features hold on to it there.
HRESULT Point::CreateGeometry(IHostSpatialReference* GraphicsSpatialReference, IHostGeometry** NewGeometry,
                              voskSurveyCreateGeometryType* CreationType) {
  if (!NewGeometry || !CreationType) return E_POINTER;
  *NewGeometry = nullptr;
  *CreationType = voskSurveyCreateGeometryKeepExisting;
  com::Ref<IHostSpatialReference> own, target(GraphicsSpatialReference);
  if (!target) {
    com::Ref<ISurveyClass> surveyClass;
    RETURN_IF_FAILED(row_->get_SurveyClass(surveyClass.Out()));
    const auto place = surveyClass.As<IHostSpatialDataset>();
    if (!place) return E_FAIL;
    RETURN_IF_FAILED(place->get_SpatialReference(target.Out()));
  }
  com::Variant easting, northing;
  double x = 0, y = 0;
  com::Ref<IHostPoint> place;
  RETURN_IF_FAILED(get_Easting(&easting));
  RETURN_IF_FAILED(get_Northing(&northing));
  // Success without a geometry: the creation type is still "keep existing". A point with only a
  // height ends here too.
  if (common::IsMissing(easting) || common::IsMissing(northing)) return S_OK;
  RETURN_IF_FAILED(common::ToDouble(easting, &x));
  RETURN_IF_FAILED(common::ToDouble(northing, &y));
  RETURN_IF_FAILED(get_SpatialReference(own.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &place));
  // Must come before `Project`, which converts from the reference that the geometry carries.
  RETURN_IF_FAILED(place->put_SpatialReference(own));
  RETURN_IF_FAILED(place->PutCoords(x, y));
  RETURN_IF_FAILED(place->Project(target));
  *CreationType = voskSurveyCreateGeometryCreateNew;
  return com::Ref<IHostGeometry>(place).CopyTo(NewGeometry);
}

// ---- its names

HRESULT Point::put_Name(BSTR Name) {
  return row_->put_Value(voskSurveyKVPointName, com::Variant(com::View(Name)));
}

HRESULT Point::get_Name(BSTR* Name) {
  if (!Name) return E_POINTER;
  *Name = nullptr;
  com::Variant name;
  RETURN_IF_FAILED(row_->get_Value(voskSurveyKVPointName, &name));
  // A missing name is no error: the caller gets a null BSTR, which by COM convention reads as
  // empty text.
  if (common::IsMissing(name)) return S_OK;
  RETURN_IF_FAILED(name.ChangeType(VT_BSTR));
  return com::CopyText(name.Text(), Name);
}

HRESULT Point::get_ObjectName(BSTR* ObjectName) {
  if (!ObjectName) return E_POINTER;
  *ObjectName = nullptr;
  com::Ref<ISurvey> survey;
  com::String prefix, name;
  if (FAILED(row_->get_Survey(survey.Out())) || !survey) return E_UNEXPECTED;
  RETURN_IF_FAILED(common::GetPointPrefix(survey, &prefix));
  RETURN_IF_FAILED(get_Name(name.Out()));
  // Joining the texts allocates and may throw, and no exception may leave a COM method. Prefix P12
  // and name 1001 give P12.1001.
  return com::Guard([&] { return com::CopyText(prefix.str() + u'.' + name.str(), ObjectName); });
}

// ---- relations to coordinates

HRESULT Point::ReadRelations(std::vector<Relation>* relations) {
  com::Ref<IEnumRelData> data;
  RETURN_IF_FAILED(relations_->get_ModRelsData(voskSurveySOCoordinate, voskSurveyAllRoles, data.Out()));
  // Compares with S_OK because S_FALSE, the usual end of an enumeration, also counts as success. A
  // null enumerator means that there are no relations.
  for (Relation next;
       data && data->NextRelData(&next.objectId, &next.classId, &next.role, &next.active) == S_OK;) {
    relations->push_back(next);
  }
  return S_OK;
}

HRESULT Point::AddCoordinate(IKVCoordinate* Coord) {
  return com::Guard([&]() -> HRESULT {
    const auto coordinate = com::Query<ISurveyObject>(Coord);
    std::vector<Relation> relations;
    if (!coordinate) return E_INVALIDARG;
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(coordinate);
    RETURN_IF_FAILED(ReadRelations(&relations));
    for (const Relation& relation : relations) {
      // Both IDs have to match, since objects of two classes may have the same number.
      if (relation.objectId == ids.id && relation.classId == ids.classId) return E_INVALIDARG;
    }
    // Added as active but not current. No plan runs here, so the choice waits for
    // `ManageCoordinates` or `SetAutomaticCurrentCoordinate`.
    return relations_->AddRel(coordinate, kNotCurrent, VARIANT_TRUE);
  });
}

// The relation first: the other way round the database would store the point in the middle of it.
HRESULT Point::DeleteCoordinate(IKVCoordinate* Coord) {
  const auto coordinate = com::Query<ISurveyObject>(Coord);
  int32_t id = -1, classId = -1;
  if (!coordinate) return E_INVALIDARG;
  RETURN_IF_FAILED(coordinate->get_ID(&id));
  RETURN_IF_FAILED(coordinate->get_SurveyClassID(&classId));
  // In all roles, so it doesn't matter whether the coordinate was current. No successor is chosen
  // here.
  RETURN_IF_FAILED(relations_->RemoveRel(id, classId, voskSurveyAllRoles));
  RETURN_IF_FAILED(coordinate->Delete());
  return row_->Store();
}

// Returns the first current coordinate in `survey`. The survey is known only to the coordinate
// object, so the role is checked first to avoid fetching the others. Finding none is S_OK with a
// null `coordinate`, which is what callers must test. `any` counts the coordinates of all surveys,
// not just this one.
HRESULT Point::FindCurrent(ISurvey* survey, Relation* current, com::Ref<ISurveyObject>* coordinate,
                           bool* any) {
  return com::Guard([&]() -> HRESULT {
    int32_t id = -1;
    std::vector<Relation> relations;
    RETURN_IF_FAILED(survey->get_ID(&id));
    RETURN_IF_FAILED(ReadRelations(&relations));
    *any = !relations.empty();
    for (const Relation& relation : relations) {
      if (!IsCurrent(relation.role)) continue;
      int32_t surveyId = -1;
      RETURN_IF_FAILED(relations_->get_ModRelObject(relation.objectId, relation.classId, coordinate->Out()));
      if (!*coordinate) continue;
      RETURN_IF_FAILED((*coordinate)->get_SurveyID(&surveyId));
      if (surveyId != id) continue;
      *current = relation;
      return S_OK;
    }
    // The last one fetched may lie in another survey. Without the reset, callers would take it for
    // the one they asked for.
    coordinate->Reset();
    return S_OK;
  });
}

HRESULT Point::GetCurrentCoordinate(ISurvey* Survey, IKVCoordinate** Coord, VARIANT_BOOL* IsFixed) {
  if (!Coord || !IsFixed) return E_POINTER;
  *Coord = nullptr;
  if (!Survey) return E_INVALIDARG;
  Relation current;
  com::Ref<ISurveyObject> coordinate;
  bool any = false;
  RETURN_IF_FAILED(FindCurrent(Survey, &current, &coordinate, &any));
  // No coordinates at all is a valid answer, S_OK with null. Having some but no current one in
  // this survey is an error. `IsFixed` is written only when one is found.
  if (!coordinate) return any ? E_INVALIDARG : S_OK;
  *IsFixed = current.role == kFixed ? VARIANT_TRUE : VARIANT_FALSE;
  return coordinate->QueryInterface(IKVCoordinate::iid, reinterpret_cast<void**>(Coord));
}

// Several may be current there: one from each of two colleagues. The map uses the survey as before.
HRESULT Point::SetFixedCurrentCoordinate(IKVCoordinate* Coord) {
  return com::Guard([&]() -> HRESULT {
    const auto coordinate = com::Query<ISurveyObject>(Coord);
    Run run;
    if (!coordinate) return E_INVALIDARG;
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(coordinate);
    RETURN_IF_FAILED(ReadRun(nullptr, &run));
    const auto own = std::ranges::find_if(run.relations, [&](const Relation& relation) {
      return relation.objectId == ids.id && relation.classId == ids.classId;
    });
    if (own == run.relations.end()) return E_INVALIDARG;
    // No mean has been planned, so relations and plan have the same length and order.
    PlannedCoordinate& fixed = run.plan[own - run.relations.begin()];
    // Has to be read before the loop, which also resets the role of `fixed` if it was current.
    const bool wasCurrent = fixed.IsCurrent();
    for (PlannedCoordinate& other : run.plan) {
      if (other.survey != fixed.survey || !other.IsCurrent()) continue;
      // The new choice inherits the map setting. If A was current and inactive and B gets fixed, B
      // is inactive too.
      if (!wasCurrent) fixed.active = other.active;
      other.role = kNotCurrent;
    }
    fixed.role = kFixed;
    return Apply(&run);
  });
}

HRESULT Point::SetAutomaticCurrentCoordinate(ISurvey* Survey) {
  return com::Guard([&]() -> HRESULT {
    Relation current;
    com::Ref<ISurveyObject> coordinate;
    bool any = false;
    if (Survey) RETURN_IF_FAILED(FindCurrent(Survey, &current, &coordinate, &any));
    if (coordinate) {
      // A present choice stays, and only its role changes from fixed to automatic. A better
      // coordinate takes its place at the next managing run, not here.
      return current.role == kFixed
                 ? relations_->ModifyRelRole(current.objectId, current.classId, kFixed, kAutomatic)
                 : S_OK;
    }
    Run run;
    RETURN_IF_FAILED(ReadRun(Survey, &run));
    // Without `PlanMean` before it: the choice is among the coordinates and means as they are
    // stored.
    for (const int32_t survey : run.surveys) PlanCurrent(&run.plan, survey);
    return Apply(&run);
  });
}

HRESULT Point::put_UseForGIS(ISurvey* Survey, VARIANT_BOOL UseForGIS) {
  if (!Survey) return E_INVALIDARG;
  Relation current;
  com::Ref<ISurveyObject> coordinate;
  bool any = false;
  RETURN_IF_FAILED(FindCurrent(Survey, &current, &coordinate, &any));
  if (!coordinate) {
    RETURN_IF_FAILED(SetAutomaticCurrentCoordinate(Survey));
    // Looks again, since the call above may have chosen one. It chooses none in a survey that is
    // locked, and then the setting has nothing to go on.
    RETURN_IF_FAILED(FindCurrent(Survey, &current, &coordinate, &any));
  }
  if (!coordinate) return E_INVALIDARG;
  // Compares as truth values, because a caller may pass 1 where VARIANT_TRUE is -1. An unchanged
  // setting writes nothing.
  if ((current.active != VARIANT_FALSE) == (UseForGIS != VARIANT_FALSE)) return S_OK;
  return relations_->ModifyRelActive(current.objectId, current.classId, current.role, UseForGIS);
}

HRESULT Point::get_UseForGIS(ISurvey* Survey, VARIANT_BOOL* UseForGIS) {
  if (!UseForGIS) return E_POINTER;
  if (!Survey) return E_INVALIDARG;
  Relation current;
  com::Ref<ISurveyObject> coordinate;
  bool any = false;
  // Without a current coordinate here the answer is true if the point has any coordinates, as a
  // first choice starts out active, and false if it has none.
  RETURN_IF_FAILED(FindCurrent(Survey, &current, &coordinate, &any));
  *UseForGIS = coordinate ? current.active : any ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

// ---- managing

// `survey` null: all surveys. E_INVALIDARG: the point has no coordinate in this survey.
HRESULT Point::ReadRun(ISurvey* survey, Run* run) {
  // The coordinates of all surveys enter the plan even when one survey is asked for, because
  // `PlaceOnMap` averages across surveys. Only `surveys` is narrowed to `only`.
  int32_t only = -1;
  std::set<int32_t> seen;
  com::Ref<IEnumRel> relations;
  if (survey) RETURN_IF_FAILED(survey->get_ID(&only));
  RETURN_IF_FAILED(relations_->get_ModRels(voskSurveySOCoordinate, voskSurveyAllRoles, relations.Out()));
  com::Ref<ISurveyObject> next;
  Relation its;
  std::vector<std::pair<com::Ref<ISurveyObject>, Relation>> related;
  // A null object ends this loop, since the success test alone would also let S_FALSE through.
  while (relations && SUCCEEDED(relations->NextRel(next.Out(), &its.role, &its.active)) && next) {
    RETURN_IF_FAILED(next->get_ID(&its.objectId));
    RETURN_IF_FAILED(next->get_SurveyClassID(&its.classId));
    related.emplace_back(next, its);
  }
  // The last digit of a mean depends on their order, which changes when they are stored.
  std::ranges::stable_sort(related, {}, [](const auto& one) { return one.second.objectId; });
  for (const auto& [object, relation] : related) {
    PlannedCoordinate planned{.role = relation.role, .active = relation.active != VARIANT_FALSE};
    const auto coordinate = object.As<IKVCoordinate>();
    com::Variant included;
    if (!coordinate) return E_FAIL;
    RETURN_IF_FAILED(object->get_SurveyID(&planned.survey));
    RETURN_IF_FAILED(coordinate->get_SubType(&planned.kind));
    RETURN_IF_FAILED(common::ReadCoordinate(coordinate, &planned.values));
    RETURN_IF_FAILED(object->get_Value(voskSurveyKVCoordinateIncludeInMean, &included));
    // Only a true boolean counts. Null, or a number stored in another type, leaves the coordinate
    // out of the mean.
    planned.included = included.vt == VT_I2 && included.iVal == VARIANT_TRUE;
    // The insertion stands first so that `seen` gets every survey, which the last line relies on.
    // It succeeds once per survey, so the lock is asked of one coordinate for each.
    if (seen.insert(planned.survey).second && (!survey || planned.survey == only)) {
      // Starts as locked, so a question that fails keeps the survey out of the run.
      VARIANT_BOOL locked = VARIANT_TRUE;
      if (SUCCEEDED(object->IsLocked(&locked)) && !locked) run->surveys.insert(planned.survey);
    }
    run->plan.push_back(planned);
    run->objects.push_back(object);
    run->relations.push_back(relation);
  }
  // A point without coordinates gives an empty run and S_OK if no survey was named.
  return survey && !seen.contains(only) ? E_INVALIDARG : S_OK;
}

// Takes class and survey from a neighbour, since the point itself may lie in another survey. The
// new object is neither stored nor related yet; `Apply` does both once the values are in.
HRESULT Point::CreateMean(const Run& run, const PlannedCoordinate& planned, com::Ref<ISurveyObject>* mean) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurvey> survey;
  com::Ref<ICoordinate> created;
  ISurveyObject* const neighbour = run.ObjectIn(planned.survey);
  RETURN_IF_FAILED(neighbour->get_SurveyClass(surveyClass.Out()));
  RETURN_IF_FAILED(neighbour->get_Survey(survey.Out()));
  const auto coordinates = surveyClass.As<ICoordinateClass>();
  if (!coordinates) return E_FAIL;
  RETURN_IF_FAILED(coordinates->NewCoordinate(survey, created.Out()));
  // This makes it a mean.
  RETURN_IF_FAILED(created->put_Value(voskSurveyKVCoordinateCreationRole, com::Variant(int32_t{-2})));
  *mean = created;
  return S_OK;
}

// Computations see by the age of its current coordinate in their survey that a point lies elsewhere now. So
// the coordinate is as new as the choice. One that the point isn't stored with yet is new anyway, and must
// not be newer than the computation that has made it.
HRESULT Point::RenewChosen(ISurveyObject* coordinate) {
  const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(coordinate);
  com::Variant included;
  com::Ref<ISurveyObject> stored;
  if (FAILED(row_->get_RelObject(ids.id, ids.classId, stored.Out()))) return S_OK;
  RETURN_IF_FAILED(coordinate->get_Value(voskSurveyKVCoordinateIncludeInMean, &included));
  // Puts back the value just read. The content stays the same, but the store that follows gives
  // the coordinate a new age.
  RETURN_IF_FAILED(coordinate->put_Value(voskSurveyKVCoordinateIncludeInMean, included));
  return coordinate->Store();
}

// Writes only what differs from the relations as read, so a coordinate with the same state, role
// and flag costs nothing. Entries past the end of `objects` are new means, and their branch must
// leave the round before `relations` is indexed.
HRESULT Point::Apply(Run* run) {
  using State = PlannedCoordinate::State;
  for (std::size_t i = 0; i < run->plan.size(); ++i) {
    const PlannedCoordinate& planned = run->plan[i];
    const VARIANT_BOOL active = planned.active ? VARIANT_TRUE : VARIANT_FALSE;
    com::Ref<ISurveyObject> object;
    if (planned.state == State::kNew) {
      RETURN_IF_FAILED(CreateMean(*run, planned, &object));
    } else {
      object = run->objects[i];
    }
    if (planned.state == State::kNew || planned.state == State::kRewritten) {
      const auto mean = object.As<IKVCoordinate>();
      if (!mean) return E_FAIL;
      RETURN_IF_FAILED(common::WriteCoordinate(planned.values, com::Variant::Null(), mean));
      // Before the relation is added, so that it leads to a stored mean.
      RETURN_IF_FAILED(object->Store());
    }
    if (planned.state == State::kNew) {
      RETURN_IF_FAILED(relations_->AddRel(object, planned.role, active));
      continue;
    }
    const Relation& was = run->relations[i];
    if (planned.state == State::kDeleted) {
      // The relation goes before the object, as in `DeleteCoordinate`.
      RETURN_IF_FAILED(relations_->RemoveRel(was.objectId, was.classId, was.role));
      RETURN_IF_FAILED(object->Delete());
      continue;
    }
    if (planned.role != was.role) {
      RETURN_IF_FAILED(relations_->ModifyRelRole(was.objectId, was.classId, was.role, planned.role));
      // Only a step from not current to current renews. Fixing the one that was automatic leaves
      // the point where it is, so its computations stay valid.
      if (!IsCurrent(was.role) && planned.IsCurrent()) RETURN_IF_FAILED(RenewChosen(object));
    }
    if (planned.active != (was.active != VARIANT_FALSE)) {
      // Uses the planned role, not the old one, because the relation may have been given it just
      // above.
      RETURN_IF_FAILED(relations_->ModifyRelActive(was.objectId, was.classId, planned.role, active));
    }
  }
  return S_OK;
}

// Into the point's own reference.
HRESULT Point::ProjectPlanned(const Run& run, const PlannedCoordinate& planned,
                              common::CoordinateValues* values) {
  com::Ref<IHostSpatialReference> from, to;
  // Any coordinate of the same survey will do for the reference. A new mean has no object of its
  // own in the run.
  const auto coordinate = com::Query<ICoordinate>(run.ObjectIn(planned.survey));
  if (!coordinate) return E_FAIL;
  *values = planned.values;
  RETURN_IF_FAILED(coordinate->get_SpatialReference(from.Out()));
  RETURN_IF_FAILED(get_SpatialReference(to.Out()));
  return common::ProjectCoordinate(from, to, values);
}

HRESULT Point::PlaceOnMap(const Run& run) {
  common::WeightedMean mean(common::FullTurnOf(Unknown()));
  int32_t age = 0;
  // If the point's age can't be read, it counts as outdated and gets written.
  bool any = false, isNewer = FAILED(row_->get_LatestModified(&age));  // than what is stored of the point
  for (std::size_t i = 0; i < run.plan.size(); ++i) {
    const PlannedCoordinate& planned = run.plan[i];
    int32_t changed = 0;
    if (!planned.IsCurrent()) continue;
    if (i < run.objects.size()) run.objects[i]->get_LatestModified(&changed);
    // Comes before the test for `active`, so a change to a current coordinate counts even when the
    // map doesn't use it. With the point at 100, a coordinate at 100 isn't newer and one at 105
    // is.
    isNewer = isNewer || i >= run.objects.size() || changed > age;
    if (!planned.active) continue;
    common::CoordinateValues values;
    RETURN_IF_FAILED(ProjectPlanned(run, planned, &values));
    mean.Add(values);
    any = true;
  }
  // A point is as new as its coordinates, but not newer without need: that makes all computations from it out
  // of date.
  common::CoordinateValues before;
  // The age alone isn't enough: switching a coordinate off with `put_UseForGIS` makes none newer,
  // yet the mean comes out different and must be written.
  if (!isNewer && SUCCEEDED(common::ReadCoordinate(this, &before)) && before == mean.Result()) return S_OK;
  // Sets the values on this object without storing it, which is left to the caller.
  return common::WriteCoordinate(mean.Result(), any ? com::Variant::Null() : com::Variant(), this);
}

// Null manages all surveys that aren't locked. Take a survey with two included coordinates, the
// first current and automatic: `PlanMean` appends a mean, `PlanCurrent` makes it current in place
// of the first, and `Apply` creates it and changes both roles.
HRESULT Point::ManageCoordinates(ISurvey* Survey) {
  return com::Guard([&]() -> HRESULT {
    Run run;
    int32_t survey = -1, own = -1;
    VARIANT_BOOL locked = VARIANT_TRUE;
    RETURN_IF_FAILED(ReadRun(Survey, &run));
    for (const int32_t each : run.surveys) {
      // The mean is planned first, so that `PlanCurrent` can choose a new one and passes over one
      // to be deleted.
      PlanMean(&run.plan, each, common::FullTurnOf(run.ObjectIn(each)));
      PlanCurrent(&run.plan, each);
    }
    RETURN_IF_FAILED(Apply(&run));
    RETURN_IF_FAILED(row_->get_SurveyID(&own));
    if (Survey) RETURN_IF_FAILED(Survey->get_ID(&survey));
    // Managing another survey than the point's own leaves the point's place alone.
    if (Survey && survey != own) return S_OK;
    // Others may add coordinates to a locked point, which stays where it is.
    return SUCCEEDED(row_->IsLocked(&locked)) && !locked ? PlaceOnMap(run) : S_OK;
  });
}

// Asks the same plan, and stores nothing.
HRESULT Point::AutomaticGISCoordinate(VARIANT_BOOL* Automatic) {
  if (!Automatic) return E_POINTER;
  *Automatic = VARIANT_FALSE;
  return com::Guard([&]() -> HRESULT {
    Run run;
    RETURN_IF_FAILED(ReadRun(nullptr, &run));
    // The same two steps as in `ManageCoordinates`, but the run is dropped without `Apply`.
    for (const int32_t survey : run.surveys) {
      PlanMean(&run.plan, survey, common::FullTurnOf(run.ObjectIn(survey)));
      PlanCurrent(&run.plan, survey);
    }
    for (const PlannedCoordinate& planned : run.plan) {
      common::CoordinateValues values;
      // A mean that is only planned counts as well, since the numbers come from the plan. A
      // current coordinate with just a height doesn't.
      if (!planned.IsCurrent() || !planned.values.easting || !planned.values.northing) continue;
      // The projected values aren't used. What matters is that the projection works, and its
      // failure is returned.
      RETURN_IF_FAILED(ProjectPlanned(run, planned, &values));
      *Automatic = VARIANT_TRUE;
    }
    return S_OK;
  });
}

}  // namespace markwork
