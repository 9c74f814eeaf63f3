// The stations of a computation as the survey engine gets them, and what it found out about them.
#pragma once

#include <array>

#include "com/variant.h"
#include "common/values/coordinate_mean.h"
#include "stationwork/computations/computation_parts.h"
#include "stationwork/computations/related_objects.h"
#include "stationwork/computations/station_plan.h"

namespace stationwork {

// A coordinate. All that mean the same one share it.
struct Place {
  com::Ref<ISurveyObject> point;
  com::Ref<ISurveyCoordinate> coordinate;  // null: a known point without one
  common::CoordinateValues before;         // of one that the computation has stored before
  com::Ref<IUnknown> results;
  bool isComputed = false;  // by this computation
  int32_t sight = 0;        // the measurement that it rests on; 0: several
  int32_t pointRole = 0;    // how the computation uses the point

  com::Ref<ISurveyObject> Stored() const { return coordinate.As<ISurveyObject>(); }  // null: not yet
};

struct Sight {
  int32_t id = -1, role = 0, pointRole = 0;  // as in the plan
  int place = -1;
  com::Ref<ISurveyObject> measurement;
  com::Ref<IUnknown> results;
};

struct Station {
  int32_t id = -1, point = -1;  // of the rows
  int32_t pointRole = -1, engineRole = 0;
  int place = -1;
  com::Ref<ISurveyObject> setup;
  com::Variant orientation, deviation;
  std::vector<Sight> sights;
};

struct Stations {
  std::vector<Place> places;
  std::vector<Station> stations;
  // Coordinates of the computation that none of its places has any more: a target that has become the next
  // station. They would pull the point away.
  std::vector<PointCoordinate> leftovers;
  std::set<int32_t> shared;                       // points with coordinates that the computation hasn't made
  std::set<int32_t> given;                        // points to which people have given a place
  std::vector<com::Ref<ISurveyObject>> averaged;  // with its results: places that people have given
  com::Ref<IComputationMethod> method;            // null: not computed by this object
  std::array<com::Variant, 12> figures;           // of the whole; each kind of computation numbers its own
  bool contradict = false;                        // each other, though there are results

  const Place& PlaceOf(const Station& station) const { return places[station.place]; }
  const Place& PlaceOf(const Sight& sight) const { return places[sight.place]; }
};

// With the coordinates that are there: current ones of known points, and what the computation has stored
// before. Failures are thrown.
Stations ReadStations(ComputationParts* parts, ISurveyObject* computation, ComputationKind kind,
                      const std::vector<int32_t>& sequence);

// Gives a place to every point that is to be computed and hasn't got one yet.
void AddNewCoordinates(Stations* stations, ISurveyObject* computation);
com::Ref<IPointSetupContainer> ToEngine(const Stations& stations, ComputationKind kind);

// Results hang on the objects, which other computations use as well. So they are taken off before the engine
// starts, kept here when it has ended, and put back for whoever reads them.
void DropResults(const Stations& stations);
void TakeResults(Stations* stations);
void AddEmptyResults(Stations* stations);  // to be read into

// Lists without heights have 0 for all points. What was computed from those lies elsewhere, and says no more.
bool KnowHeights(const Stations& stations);

// False for a sight that the engine has left out, as a sideshot without a distance.
bool IsUsed(const Sight& sight);

com::Ref<ISurveyCoordinate> WithResults(const Place& place);
com::Ref<ISurveyObject> WithResults(const Sight& sight);

// A coordinate of the survey engine in the units of the survey. Failures are thrown.
com::Ref<ISurveyCoordinate> NewEngineCoordinate(IHostSpatialReference* reference, ISurveyObject* point);
com::Ref<IHostSpatialReference> ReferenceOf(ISurveyObject* object);  // of its survey
std::u16string NameOf(const Place& place);

}  // namespace stationwork
