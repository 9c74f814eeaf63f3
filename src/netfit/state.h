// What the kernel knows. `Setup` lives from Initialize to Release and holds
// what the caller handed over. A run copies from it what it changes and builds
// its problem in a `Run` of its own, so that nothing is left for the next.
//
// Stations, observation records, rows and unknowns are numbered from 1, as in the caller's
// records; element 0 of their tables is unused and number 0 means none. Lists of such
// numbers are plain vectors. Angles are radians, lengths metres. The standard deviation of
// unit weight is 1 inside the kernel: the caller's value cancels out of every result.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "geodesy/geodesy.h"
#include "idl/netfit.h"
#include "netfit/algebra/normal.h"
#include "netfit/algebra/sparse.h"
#include "netfit/text.h"

namespace netfit {

// ---- codes

// What an element of a record observes, and what a row of the problem is. The caller's element codes are 1 to
// 7, 9 and 10; rows from 31 on are pseudo-observations.
enum class Kind : uint16_t {
  None = 0,
  Direction = 1,
  Distance = 2,
  ZenithAngle = 3,
  Azimuth = 4,
  HeightDifference = 5,
  Baseline = 6,       // one component of a GPS coordinate difference
  GpsCoordinate = 7,  // one component of a GPS position
  TrigHeight = 8,     // height difference from a distance and its zenith angle
  Relation = 9,       // geometrical condition between stations
  LocalCoordinate = 10,
  KnownLatitude = 31,
  KnownLongitude = 32,
  KnownHeight = 33,
  GpsParameter = 40,
  InnerConstraint = 50,
};
inline bool IsMeasured(Kind kind) { return kind < Kind::KnownLatitude; }

enum class UnknownKind : uint16_t {
  Latitude = 1,   // solved in metres north
  Longitude = 2,  // metres east
  Height = 3,
  Orientation = 4,  // of a station's direction set
  Scale = 5,
  Refraction = 6,
  AzimuthOffset = 7,
  GpsParameter = 8,  // 1 to 3 rotations, 4 scale factor, 5 to 7 translations
  DeflectionEast = 9,
  DeflectionNorth = 10,
  Rotation = 11,        // 1 and 2: tilt of the zenith angles and height differences of the whole network
  LocalParameter = 12,  // of local coordinates: 1 east, 2 north, 3 rotation, 4 scale
};
inline bool IsCoordinate(UnknownKind kind) { return kind <= UnknownKind::Height; }

// Whether a station or an element takes part.
enum class Use : uint16_t {
  Used = 0,
  OffByCaller = 1,
  OffByKernel = 2,
  Free = 4,  // hangs on one observation; computed after the network
};

enum class Phase { Free = 1, Weighted = 3, Constrained = 4 };

inline constexpr uint32_t kSets = 10;            // scale, refraction and azimuth-offset sets
inline constexpr uint32_t kDirectionSets = 100;  // per station

// Two stations in either order, as a key.
inline uint64_t PairKey(uint32_t a, uint32_t b) { return uint64_t{std::min(a, b)} << 32 | std::max(a, b); }

// ---- what the caller hands over

struct Settings {
  std::string title, directory;
  std::string projectFile;  // with the directory; reports add their extension
  std::string messageFile, covarianceFile;
  bool design = false;
  Phase phase = Phase::Free;
  int angleUnit = -1;
  std::string linearUnit = "m", linearUnitName = "meters";
  double linearUnitFactor = 1;
  uint32_t maxIterations = 3;
  double iterationCriterion = 1e-4;
  double singularityCriterion = 1e-6;
  uint32_t dimension = 3;
  uint32_t outputFormat = 0;
  uint32_t varianceFactor = 0;
  uint32_t varCompMode = 0, maxVarCompIterations = 5;
  double varCompTolerance = 0.01;
  bool terrestrialCoords = true, gpsCoords = true, terrestrialObs = true, gpsObs = true;
  bool geoid = false;
  uint32_t gpsCoordType = 0;
  double alpha0 = 0.001, beta = 0.8;
  std::array<double, kSets> scale, refraction, azOffset;
  std::array<bool, kSets> scaleFixed, refractionFixed, azOffsetFixed;
  std::array<double, 8> gpsParam{}, gpsParamSd{};  // 1 to 7
  std::array<uint32_t, 8> gpsParamObserved{};      // 2: with its standard deviation, else fixed; 0: estimated
  bool filterFreeObservations = false;             // set free stations aside and compute them afterwards
  uint32_t rotations = 0;                          // estimate tilts: 0 never, 1 in free networks, 2 always

  Settings() {
    scale.fill(1);
    refraction.fill(0.13);
    azOffset.fill(0);
    scaleFixed.fill(true);
    refractionFixed.fill(true);
    azOffsetFixed.fill(true);
  }
};

struct Station {
  Use use = Use::Used;
  std::string name;
  bool geographic = true;
  double lat = 0, lon = 0, h = 0;  // h above the geoid; above the ellipsoid during a run with geoid heights
  double geoidHeight = 0;
  double deflectionEast = 0, deflectionNorth = 0;
  bool deflectionsFixed = true;
};

struct Known {
  uint32_t station = 0;
  std::array<bool, 3> known{};  // latitude, longitude, height
  std::array<double, 3> sd{};
  std::array<bool, 3> datum{};  // held fixed in a free network
};

// The components of one pointing, or one relation between stations.
struct Observation {
  std::array<Use, 3> use{Use::OffByCaller, Use::OffByCaller, Use::OffByCaller};
  std::array<Kind, 3> code{};
  std::array<uint16_t, 3>
      set{};  // direction set; scale, refraction or azimuth-offset set; relation code; component
  uint32_t from = 0, to = 0, third = 0, fourth = 0;
  double instrumentHeight = 0, targetHeight = 0;
  std::array<double, 3> value{};
  std::array<double, 6> sd{};
  uint16_t dimension = 0;  // it is meant for: 1 height only, 2 position only, 3
  double centring = 0, instrumentHeightSd = 0, targetCentring = 0, targetHeightSd = 0;
  uint32_t group = 0;  // of variance components

  // Elements are 0 to 2 here.
  bool Has(int element, Kind kind) const { return code[element] == kind; }
  bool IsUsed(int element) const { return code[element] != Kind::None && use[element] == Use::Used; }
  bool IsUsed(int element, Kind kind) const { return Has(element, kind) && use[element] == Use::Used; }
  bool IsUsed() const { return IsUsed(0) || IsUsed(1) || IsUsed(2); }

  bool IsTotalStation() const {
    return Has(0, Kind::Direction) || Has(1, Kind::Distance) || Has(2, Kind::ZenithAngle);
  }
  bool IsRelation() const { return Has(0, Kind::Relation) || Has(1, Kind::Relation); }
  bool IsLocalCoordinate() const { return Has(0, Kind::LocalCoordinate) || Has(2, Kind::LocalCoordinate); }
  bool HasOneStation() const { return Has(0, Kind::GpsCoordinate) || IsLocalCoordinate(); }
  bool HasFourStations() const {
    return (Has(0, Kind::Relation) && (set[0] == 1 || set[0] == 6)) ||
           (Has(1, Kind::Relation) && set[1] == 2);
  }
};

// How a distance is used in a network of this dimension.
enum class DistanceUse : uint32_t {
  None = 0,
  Horizontal = 1,
  Spatial = 2,
  Reduced = 3,  // to the horizontal, with the zenith angle of its record
  TrigHeight = 8,
};
DistanceUse UseOfDistance(const Observation& record, uint32_t networkDimension);

struct Setup {
  Settings settings;
  geodesy::Ellipsoid ellipsoid;
  std::vector<Station> stations{1};
  std::vector<Known> known{1};
  std::vector<Observation> observations{1};
  uint32_t heightKind = 8;  // bits that tell the caller the kind of its heights

  // The caller's records, for the results.
  Adjora::_SETTINGS* callerSettings = nullptr;
  Adjora::_STATION* callerStations = nullptr;
  Adjora::_OBSERVATION* callerObservations = nullptr;
};

// ---- the problem of one run

// One scalar observation: a row of the design matrix, with its results. Distances, and relations that are
// distances, are adjusted as relative changes; the results are metric once the run is finished.
struct Row {
  // Of a known coordinate: number in `known`. GPS parameter: its number. Inner constraint: its number with
  // element 0, or the known station whose direction (element 1) or distance (2) from the first one is held.
  uint32_t record = 0;
  uint16_t element = 0;  // 1 to 3
  Kind kind = Kind::None;
  uint16_t group = 0;  // set number; component 0 to 2 of GPS and local coordinates; relation code
  DistanceUse reduction = DistanceUse::None;
  bool correlated = false;  // GPS difference with a full covariance matrix

  double observed = 0, computed = 0;
  double residual = 0;  // observed minus computed, after the solution minus adjusted
  double sd = 0;        // before the adjustment
  double sdAdjusted = 0;
  double redundancy = 0;  // percent
  double mdb = 0;         // minimal detectable bias
  double biasToNoise2 = 0;
  double w = 0;  // test value
};

struct Unknown {
  uint32_t station = 0;  // 0 for those of the whole network
  UnknownKind kind{};
  uint16_t index = 0;  // set or parameter number
  double value = 0;    // current, then adjusted
  double sd = 0;       // metres for latitude and longitude
};

// The unknowns in elimination order: station by station its coordinates, deflections and orientations, then
// the parameters of the network.
class Unknowns {
 public:
  uint32_t Count() const { return static_cast<uint32_t>(list_.size()) - 1; }
  Unknown& operator[](uint32_t i) { return list_[i]; }
  const Unknown& operator[](uint32_t i) const { return list_[i]; }

  uint32_t Add(uint32_t station, UnknownKind kind, uint16_t index, double value);
  // 0 when there is none.
  uint32_t Find(uint32_t station, UnknownKind kind, uint16_t index = 0) const;

 private:
  static uint64_t Key(uint32_t station, UnknownKind kind, uint16_t index) {
    return uint64_t{station} << 32 | uint64_t{static_cast<uint16_t>(kind)} << 16 | index;
  }
  std::vector<Unknown> list_{1};
  std::unordered_map<uint64_t, uint32_t> numbers_;
};

// Where a station stands now and how the ellipsoid is curved there.
struct StationGeometry {
  double lat = 0, lon = 0, h = 0;
  double sinLat = 0, cosLat = 1, sinLon = 0, cosLon = 1;
  double n = 0, m = 0;                               // radii of curvature: prime vertical, meridian
  uint32_t latitude = 0, longitude = 0, height = 0;  // its unknowns
};

struct Ellipse {
  double a = 0, b = 0, bearing = 0;  // from north to east, -pi/2 to pi/2
  double criterion = 0;              // radius of the criterion circle
  double sdHeight = 0;
};

struct StationResult {
  bool hasPosition = false, hasHeight = false;
  double lat = 0, lon = 0, h = 0;
  std::array<double, 6> cov{};  // nn, ne, ee, nu, eu, uu
  Ellipse ellipse;
};

struct Connection {
  uint32_t from = 0, to = 0;
  Ellipse relative;
};

// Test of two or three coordinates together: a known station or a GPS triplet.
struct GroupTest {
  uint32_t number = 0;  // station, or first row of the triplet
  uint32_t dimension = 0;
  double value = 0;
  std::array<double, 3> error{};  // estimated
};

// The components of a GPS triplet's test in its horizon: north, east, up.
struct TripletTest {
  uint32_t row = 0;
  std::array<double, 3> w{}, mdb{}, error{};
};

struct VarianceGroup {
  uint32_t key = 0;   // the caller's group, 0 for all
  uint32_t kind = 0;  // 50 terrestrial, 60 GPS, else a Kind; 35 known coordinates and constraints
  double estimate = 0, redundancy = 0;
  double factor = 1;  // of the variances so far
};

struct CriticalValues {
  double lambda0 = 0, w = 0;
  double t2 = 0, t3 = 0, f = 0;
  double confidence2 = 0, confidence3 = 0, confidenceF = 0;  // 1 - significance level
};

struct Run {
  Run(const Setup& setup, std::string prefix);

  const Setup& setup;
  const Settings& settings;
  geodesy::Ellipsoid ellipsoid;

  // Who hears of it. `prefix` names the run in every message line.
  std::string prefix;
  std::unique_ptr<Sink> messages, report;
  std::string reportFile;
  std::unique_ptr<Progress> progress;  // none without a window

  // Copies, as far as this run uses them.
  std::vector<Station> stations;
  std::vector<Known> known;
  std::vector<Observation> observations;
  uint32_t freeStations = 0;

  uint32_t configuration = 0;  // 1 to 9, see ClassifyNetwork
  int surface = 0;  // results are 0 latitude, longitude, height; 1 earth-centred; 2 grid coordinates
  bool innerConstraints = false;  // a free network without any usable known coordinate
  uint32_t openUnknown = 0;       // a coordinate, when no known one holds the network as a whole

  std::vector<uint32_t> active;       // stations in elimination order
  std::vector<uint32_t> activeKnown;  // numbers in `known`
  std::vector<Row> rows{1};
  uint32_t measuredRows = 0;  // pseudo-observations follow
  Unknowns unknowns;
  std::array<uint32_t, 51> rowCount{};      // by Kind
  std::array<uint32_t, 13> unknownCount{};  // by UnknownKind

  uint32_t Rows() const { return static_cast<uint32_t>(rows.size()) - 1; }
  uint32_t Count(Kind kind) const { return rowCount[static_cast<size_t>(kind)]; }
  uint32_t Count(UnknownKind kind) const { return unknownCount[static_cast<size_t>(kind)]; }
  // Measured rows and known coordinates beyond what the unknowns need.
  uint32_t Redundancy() const { return Rows() - unknowns.Count(); }

  std::vector<StationGeometry> geometry;
  std::optional<geodesy::Stereographic> localPlane;  // of local coordinates, centred on the network
  Sparse design;                                     // by rows
  Sparse constraints;  // the inner constraints of a free network; their rows in `design` are empty
  Sparse weights;      // by rows, symmetric, both halves stored
  NormalSystem normal;

  uint32_t iterations = 0;
  double maxCorrection = 0;
  CriticalValues critical;
  double fTest = 0;  // estimated variance factor
  std::vector<StationResult> results;
  std::vector<Connection> connections;
  std::unordered_map<uint64_t, size_t> connectionNumbers;  // by their stations, see FindConnection
  std::vector<GroupTest> knownTests;                       // by number in `known`
  std::vector<GroupTest> tripletTests;
  std::vector<TripletTest> tripletComponents;
  std::vector<VarianceGroup> varianceGroups;
  std::unordered_map<uint64_t, size_t> varianceGroupNumbers;  // by key and kind

  std::vector<double> Residuals() const;  // by row

  const std::string& Name(uint32_t station) const { return stations[station].name; }
  void ShowStep(Text step) const {
    if (progress) progress->SetText(LoadText(step));
  }
};

}  // namespace netfit
