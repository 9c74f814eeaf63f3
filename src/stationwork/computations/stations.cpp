/*
 * Turns the plan of a computation into objects of the survey engine and carries results between
 * those and the Stations structure. ReadStations builds places, stations and sights and finds the
 * coordinates that are already stored. AddNewCoordinates then fills the computed places that lack
 * one, and ToEngine hands everything over. Stations and sights refer to places by index, so a
 * coordinate that the engine changes is seen by all that share it. Results are held apart from the
 * objects until WithResults hangs them back.
 */
#include "stationwork/computations/stations.h"

#include <tuple>

#include "com/module.h"
#include "idl/markwork.h"

namespace stationwork {

namespace {

// Failure is thrown, so callers use the object without a test.
template <class I>
com::Ref<I> NewEngineObject(const CLSID& clsid) {
  com::Ref<I> object;
  com::ThrowIfFailed(com::CreateObject(clsid, &object));
  return object;
}

// Numbers the places as they are first asked for.
class Places {
 public:
  Places(Stations* stations, ComputationParts* parts, bool isNetwork)
      : stations_(stations), parts_(parts), isNetwork_(isNetwork) {}

  // All sights to a known point share one place, hence the fixed 0 for the sight.
  int Known(int32_t point) { return Add(point, false, 0); }
  // A network has one coordinate for a point, other computations one for each sight that leads there.
  int Computed(int32_t point, int32_t sight) { return Add(point, true, isNetwork_ ? 0 : sight); }

  // Has to run after all places have been numbered: it looks them up by key, and an own coordinate
  // that finds no place counts as a leftover.
  void FindCoordinates(ISurveyObject* computation) {
    std::set<int32_t> points;  // also those that only switched-off sights lead to
    for (const auto& [id, point] : parts_->Model().points()) points.insert(id);
    const common::SurveyObjectIDs own = common::GetSurveyObjectIDs(computation);
    int32_t survey = -1;
    com::ThrowIfFailed(computation->get_SurveyID(&survey));
    for (const CoordinateOfPoint& found : stationwork::FindCoordinates(computation, points)) {
      // The ID alone isn't enough, since objects of different classes may have the same one.
      const bool isOwn = found.owner == own.id && found.ownerClass == own.classId;
      if (!isOwn && found.survey == survey) stations_->shared.insert(found.point);
      const bool isGiven = found.survey == survey && common::IsGivenInMean(found.coordinate);
      if (isGiven) stations_->given.insert(found.point);
      if (isGiven && !found.isCurrent) stations_->averaged.push_back(found.coordinate);
      // What others have stored is of use only if it is the point's current coordinate in this
      // survey. The computation's own ones go on regardless.
      if (!isOwn && (!found.isCurrent || found.survey != survey)) continue;
      // The key must be made up as in Add. The creation role of an own coordinate is matched with
      // the sight that it rests on: for point 7 seen by sight 12 that is {7, true, 12}, in a
      // network {7, true, 0}. A coordinate of somebody else is looked up as {7, false, 0}.
      const auto number = numbers_.find({found.point, isOwn, isOwn && !isNetwork_ ? found.creationRole : 0});
      if (number != numbers_.end()) {
        stations_->places[number->second].coordinate = found.coordinate.As<ISurveyCoordinate>();
      } else if (isOwn) {
        stations_->leftovers.push_back({parts_->ObjectOf(PartKind::kPoint, found.point), found.coordinate});
      }
    }
  }

 private:
  // The next number is the present size of the list, so number and index agree. Point 5 gets 0,
  // point 8 gets 1, and asking for 5 again with the same key gives 0 and adds nothing. A point
  // that the model lacks makes at() throw.
  int Add(int32_t point, bool isComputed, int32_t sight) {
    const auto [entry, isNew] =
        numbers_.try_emplace({point, isComputed, sight}, static_cast<int>(stations_->places.size()));
    if (isNew) {
      stations_->places.push_back({.point = parts_->ObjectOf(PartKind::kPoint, point),
                                   .isComputed = isComputed,
                                   .sight = sight,
                                   .pointRole = parts_->Model().points().at(point).role});
    }
    return entry->second;
  }

  Stations* stations_;
  ComputationParts* parts_;
  bool isNetwork_;
  std::map<std::tuple<int32_t, bool, int32_t>, int> numbers_;
};

// The meaning of this number depends on the method: an adjustment wants the role of the point, a
// traverse gets none, and a single setup is told the role of the measurement again.
int32_t TargetRoleOf(const Sight& sight, ComputationKind kind) {
  return kind == ComputationKind::kAdjustment ? EngineRoleOf(sight.pointRole)
         : kind == ComputationKind::kTraverse ? -1
                                              : sight.role;
}

// Null if the object doesn't hold results or has none at present.
com::Ref<IUnknown> ResultsOf(IUnknown* object) {
  com::Ref<IUnknown> results;
  if (const auto holder = com::Query<ISurveyResults>(object)) holder->get_Results(results.Out());
  return results;
}

// Null takes the results off. An object that can't hold any is passed over.
void PutResults(IUnknown* object, IUnknown* results) {
  if (const auto holder = com::Query<ISurveyResults>(object)) holder->putref_Results(results);
}

}  // namespace

Stations ReadStations(ComputationParts* parts, ISurveyObject* computation, ComputationKind kind,
                      const std::vector<int32_t>& sequence) {
  Stations read;
  Places places(&read, parts, kind == ComputationKind::kAdjustment);
  const std::vector<StationPlan> plan = PlanStations(parts->Model(), kind, sequence);
  // All stations come before the first sight, because a leg takes over the place of its neighbour,
  // which may be the next station.
  for (const StationPlan& from : plan) {
    read.stations.push_back(
        {.id = from.setup,
         .point = from.point,
         .pointRole = from.pointRole,
         .engineRole = from.engineRole,
         .place = from.isComputed ? places.Computed(from.point, 0) : places.Known(from.point),
         .setup = parts->ObjectOf(PartKind::kSetup, from.setup)});
  }
  for (std::size_t i = 0; i < plan.size(); ++i) {
    for (const SightPlan& sight : plan[i].sights) {
      // An adjustment goes by the point, so one fixed only in height or position is known too.
      // Elsewhere only targets that orient the station are known, and every sideshot gets a
      // computed place of its own.
      const bool isKnown = kind == ComputationKind::kAdjustment
                               ? sight.pointRole != voskSurveyComputationRoleNewPoint
                               : sight.role == voskSurveyMeasurementRoleOrientation;
      read.stations[i].sights.push_back({.id = sight.sight,
                                         .role = sight.role,
                                         .pointRole = sight.pointRole,
                                         .place = sight.neighbour >= 0 ? read.stations[sight.neighbour].place
                                                  : isKnown            ? places.Known(sight.target)
                                                            : places.Computed(sight.target, sight.sight),
                                         .measurement = parts->ObjectOf(PartKind::kSight, sight.sight)});
    }
  }
  places.FindCoordinates(computation);
  return read;
}

// Throws E_UNEXPECTED if the survey is no spatial dataset.
com::Ref<IHostSpatialReference> ReferenceOf(ISurveyObject* object) {
  com::Ref<ISurvey> survey;
  com::Ref<IHostSpatialReference> reference;
  com::ThrowIfFailed(object->get_Survey(survey.Out()));
  const auto dataset = survey.As<IHostSpatialDataset>();
  if (!dataset) throw com::Failure(E_UNEXPECTED);
  com::ThrowIfFailed(dataset->get_SpatialReference(reference.Out()));
  return reference;
}

std::u16string NameOf(const Place& place) {
  com::String name;
  if (const auto point = place.point.As<IKVPoint>()) point->get_Name(name.Out());
  return name.str();
}

// A name that can't be read is left out, but one that can't be written is a failure.
com::Ref<ISurveyCoordinate> NewEngineCoordinate(IHostSpatialReference* reference, ISurveyObject* point) {
  const auto coordinate = NewEngineObject<ISurveyCoordinate>(CLSID_SurveyCoordinate);
  com::ThrowIfFailed(coordinate.As<ISurveyCoordinateUnitDefEdit>()->putref_SpatialReference(reference));
  com::String name;
  if (const auto named = com::Query<IKVPoint>(point); named && SUCCEEDED(named->get_Name(name.Out()))) {
    com::ThrowIfFailed(coordinate.As<ISurveyPointInfoEdit>()->put_Name(name.get()));
  }
  return coordinate;
}

void AddNewCoordinates(Stations* stations, ISurveyObject* computation) {
  const com::Ref<IHostSpatialReference> reference = ReferenceOf(computation);
  for (Place& place : stations->places) {
    if (!place.isComputed) continue;
    // The values of a stored coordinate are noted now, because the engine gets that very object to
    // write into. If they can't be read, before is left empty rather than stopping the
    // computation.
    if (!place.coordinate) {
      place.coordinate = NewEngineCoordinate(reference, place.point);
    } else if (FAILED(common::ReadCoordinate(place.coordinate, &place.before))) {
      place.before = {};
    }
  }
}

com::Ref<IPointSetupContainer> ToEngine(const Stations& stations, ComputationKind kind) {
  const auto setups = NewEngineObject<IPointSetupContainer>(CLSID_PointSetupContainer);
  // The engine writes into coordinates of new stations, known points or not. Legs lead there, other sights to
  // the known place.
  std::map<int, com::Ref<ISurveyCoordinate>> passed;
  // A pass of its own, since a leg may lead to a station that comes later and must already find
  // the substitute there.
  for (const Station& station : stations.stations) {
    const Place& place = stations.PlaceOf(station);
    if (kind == ComputationKind::kTraverse && station.engineRole == voskSurveyTraverseRoleNewPoint &&
        !place.isComputed) {
      passed[station.place] = NewEngineCoordinate(ReferenceOf(station.setup), place.point);
    }
  }
  // The same place can thus give two coordinates: the substitute for the station and the legs to
  // it, the known one for a sight that only orients. Without a substitute both get the one of the
  // place.
  const auto coordinateAt = [&](int place, bool asStation) {
    const auto found = asStation ? passed.find(place) : passed.end();
    return found == passed.end() ? stations.places[place].coordinate : found->second;
  };
  for (const Station& station : stations.stations) {
    const auto measurements = NewEngineObject<IMeasurementContainer>(CLSID_MeasurementContainer);
    for (const Sight& sight : station.sights) {
      const bool isLeg = sight.role == voskSurveyMeasurementRoleNetwork;
      com::ThrowIfFailed(measurements->Insert(-1, sight.measurement, sight.role,
                                              coordinateAt(sight.place, isLeg), TargetRoleOf(sight, kind)));
    }
    const auto setup = NewEngineObject<IPointSetup>(CLSID_PointSetup);
    // An empty one has at least a name, for the engine's complaint.
    com::Ref<ISurveyCoordinate> coordinate = coordinateAt(station.place, true);
    if (!coordinate) {
      coordinate = NewEngineCoordinate(ReferenceOf(station.setup), stations.PlaceOf(station).point);
    }
    com::ThrowIfFailed(setup->SetSetup(station.setup.As<IInstrumentSetup>(), 0));
    com::ThrowIfFailed(setup->SetCoordinate(coordinate, station.engineRole));
    com::ThrowIfFailed(setup->put_Measurements(measurements));
    com::ThrowIfFailed(setups->Insert(-1, setup));
  }
  return setups;
}

// Takes results off the objects only; those kept in places and sights stay.
void DropResults(const Stations& stations) {
  for (const Place& place : stations.places) PutResults(place.coordinate, nullptr);
  for (const Station& station : stations.stations) {
    for (const Sight& sight : station.sights) PutResults(sight.measurement, nullptr);
  }
}

// Readers stop at a measurement without any.
void TakeResults(Stations* stations) {
  for (Place& place : stations->places) place.results = ResultsOf(place.coordinate);
  for (Station& station : stations->stations) {
    for (Sight& sight : station.sights) {
      sight.results = ResultsOf(sight.measurement);
      // This one is kept with the sight alone; the measurement gets it when WithResults is called.
      if (!sight.results) sight.results = NewEngineObject<IUnknown>(CLSID_PolarMeasurementResults);
    }
  }
}

// Replaces whatever results were kept. A place without a coordinate gets none, as there is nothing
// they could hang on.
void AddEmptyResults(Stations* stations) {
  for (Place& place : stations->places) {
    if (place.coordinate) place.results = NewEngineObject<IUnknown>(CLSID_SurveyCoordinateResults);
  }
  for (Station& station : stations->stations) {
    for (Sight& sight : station.sights) {
      sight.results = NewEngineObject<IUnknown>(CLSID_PolarMeasurementResults);
    }
  }
}

// One given height other than 0 settles it: with 0 and 312.4, both given, heights are known. If
// 312.4 was not given by people, the 0 decides and the answer is false. Points that have no height
// at all don't count as zero, so a survey with only those gives true.
bool KnowHeights(const Stations& stations) {
  bool anyAtZero = false;
  for (const Place& place : stations.places) {
    common::CoordinateValues values;
    if (place.isComputed || !place.coordinate || FAILED(common::ReadCoordinate(place.coordinate, &values)))
      continue;
    const bool isGiven = stations.given.contains(common::GetSurveyObjectIDs(place.point).id);
    if (isGiven && values.height.value_or(0) != 0) return true;
    anyAtZero |= values.height == 0;
  }
  return !anyAtZero;
}

// The residual of the direction serves as the sign: it is a double only if the engine, or the
// archive, has put one there.
bool IsUsed(const Sight& sight) {
  com::Variant residual;
  const auto residuals = sight.results.As<IResidualPolarMeasurement>();
  return residuals && SUCCEEDED(residuals->get_ResidualHzAngle(residual.Out())) && residual.vt == VT_R8;
}

// Returns the object itself, not a copy, so the results stay on it until others are put there or
// DropResults takes them off.
com::Ref<ISurveyCoordinate> WithResults(const Place& place) {
  PutResults(place.coordinate, place.results);
  return place.coordinate;
}

com::Ref<ISurveyObject> WithResults(const Sight& sight) {
  PutResults(sight.measurement, sight.results);
  return sight.measurement;
}

}  // namespace stationwork
