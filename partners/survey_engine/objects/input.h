// What a computation is given, as plain values, and the way back. Angles are radians, lengths metres; each
// measurement and each coordinate gets its results in its own units.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "com/ref.h"
#include "idl/survey_engine.h"
#include "idl/unitbase.h"
#include "survey_engine/core/network.h"
#include "survey_engine/core/problem.h"
#include "survey_engine/objects/coordinate_units.h"

namespace survey_engine {

struct SightInput {
  com::Ref<IUnknown> object;
  int32_t role = 0;
  int target = -1;  // a point of the input; -1: it leads to no coordinate
  int32_t targetRole = 0;
  Sight sight;
  // Metres or radians per unit.
  double hzUnit = 1, verticalUnit = 1, slopeUnit = 1, rodHeightUnit = 1;
};

struct SetupInput {
  com::Ref<IPointSetup> object;
  int point = -1;
  int32_t role = 0;
  Station station;  // without its place
  std::vector<SightInput> sights;
};

// Results of a sight in the way they are shown. All are empty when nothing was computed for it.
struct SightOutput {
  std::optional<double> hz, zenith, slope, horizontal, height;
  std::optional<double> hzTest, zenithTest, slopeTest;
};

class Input {
 public:
  // Reads setups and measurements; the deviations are for those that have none of their own. Measurements
  // that come twice in a setup count once, with their last target.
  void Read(IPointSetupContainer* setups, IStdDevPolarMeasurement* sightDeviations,
            IStdDevInstrumentSetup* setupDeviations);

  std::vector<SetupInput> setups;

  // Points are numbered by the identity of their coordinates.
  int PointCount() const { return static_cast<int>(points_.size()); }
  ISurveyCoordinate* CoordinateOf(int point) const { return points_[point].coordinate; }
  const CoordinateUnits& UnitsOf(int point) const { return points_[point].units; }
  std::u16string NameOf(int point) const;
  std::u16string NamesOf(const std::vector<int>& points) const;  // each once
  // Read when somebody wants it: new points may hold what an earlier run left. Nothing without easting or
  // northing.
  std::optional<Place> PlaceOf(int point) const;
  std::optional<double> HeightOf(int point) const;       // also without a place
  Place KnownPlaceOf(int point, Problem problem) const;  // throws the problem
  Covariance AccuracyOf(int point) const;

  // The results go into the caller's objects, after all has been computed. Failures are thrown.
  void Write(int point, const Target& target) const;
  void WriteResults(int point, std::optional<double> east, std::optional<double> north,
                    std::optional<double> height) const;
  void WriteResults(const SightInput& sight, const SightOutput& output) const;

 private:
  struct Point {
    com::Ref<ISurveyCoordinate> coordinate;
    CoordinateUnits units;
  };

  int PointOf(ISurveyCoordinate* coordinate);
  bool ReadPlaceOf(int point, Place* place) const;
  void ReadSetup(IPointSetup* object);
  void TurnSecondFaces(std::vector<SightInput>* sights) const;
  SightInput ReadSight(IPolarMeasurement* measurement, int target);
  std::optional<double> Number(const VARIANT& value, IUnitbase* unit, int point) const;

  std::vector<Point> points_;
  std::unordered_map<IUnknown*, int> numbers_;
  std::map<com::Ref<IHostSpatialReference>, CoordinateUnits> units_;
  SightPrecision sightPrecision_;
  SetupPrecision setupPrecision_;
};

}  // namespace survey_engine
