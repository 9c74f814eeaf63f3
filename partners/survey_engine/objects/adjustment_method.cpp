/*
 * Adjusts setups and sights as one network and writes the outcome back to the input. NetworkInput
 * merges coordinates into points and numbers them anew; the readings are then freed of axis
 * errors, corrected and adjusted, and the results go back through the same numbering. Two pairs of
 * lists are tied by index and must change together: the network's sights with their origins, and
 * its points with their members. ComputeFrom sets the order of the steps and keeps the statistics,
 * from which the getters at the end answer.
 */
#include "survey_engine/objects/adjustment_method.h"

#include <algorithm>
#include <set>

#include "com/answer.h"
#include "os/text.h"
#include "survey_engine/core/weighted_mean.h"
#include "survey_engine/objects/observation_corrections.h"

namespace survey_engine {

namespace {

using Role = NetworkPoint::Role;

// A snapshot of one rejected point for clients. The errors are converted once, at construction, so
// the getters only hand out stored values.
class RejectedCoordinate final : public com::Object<RejectedCoordinate, IRejectedCoordinate> {
 public:
  HRESULT FinalConstruct(ISurveyCoordinate* coordinate, const NetworkResult::RejectedPoint& rejected,
                         const CoordinateUnits& units) {
    coordinate_ = coordinate;
    test_ = rejected.test;
    factor_ = rejected.factor;
    // Dividing by the unit turns the network's value into the client's: 0.012 with a unit of 0.001
    // becomes 12. A missing component leaves its Value unset, which differs from an error of 0.
    if (rejected.east) east_ = *rejected.east / units.planar;
    if (rejected.north) north_ = *rejected.north / units.planar;
    if (rejected.height) height_ = *rejected.height / units.height;
    return S_OK;
  }
  HRESULT get_RejectedCoordinate(ISurveyCoordinate** coordinate) override {
    return coordinate_.CopyTo(coordinate);
  }
  HRESULT get_TestValue(VARIANT* value) override { return test_.Get(value); }
  HRESULT get_TestFactor(VARIANT* value) override { return factor_.Get(value); }
  HRESULT get_EstimatedErrorX(VARIANT* value) override { return east_.Get(value); }
  HRESULT get_EstimatedErrorY(VARIANT* value) override { return north_.Get(value); }
  HRESULT get_EstimatedErrorZ(VARIANT* value) override { return height_.Get(value); }

 private:
  com::Ref<ISurveyCoordinate> coordinate_;
  Value test_, factor_, east_, north_, height_;
};

// The counterpart for one sight. It holds references to setup, measurement and target, so it
// doesn't depend on the Input after construction.
class RejectedMeasurement final : public com::Object<RejectedMeasurement, IRejectedPolarMeasurement> {
 public:
  HRESULT FinalConstruct(IPointSetup* setup, const SightInput& sight, ISurveyCoordinate* target,
                         const NetworkResult::RejectedSight& rejected) {
    setup_ = setup;
    measurement_ = sight.object.As<IPolarMeasurement>();
    target_ = target;
    test_ = rejected.test;
    factor_ = rejected.factor;
    // The sign belongs to the unit here: where hzSign is -1, the client's readings run the other
    // way, and so must the error. The zenith angle is treated alike; a slope distance has no sign
    // to undo.
    if (rejected.hz) hz_ = *rejected.hz / (sight.hzUnit * sight.sight.hzSign);
    if (rejected.zenith) zenith_ = *rejected.zenith / (sight.verticalUnit * sight.sight.zenithSign);
    if (rejected.slope) slope_ = *rejected.slope / sight.slopeUnit;
    return S_OK;
  }
  HRESULT get_PointSetup(IPointSetup** setup) override { return setup_.CopyTo(setup); }
  HRESULT get_TestValue(VARIANT* value) override { return test_.Get(value); }
  HRESULT get_TestFactor(VARIANT* value) override { return factor_.Get(value); }
  HRESULT get_EstimatedErrorHz(VARIANT* value) override { return hz_.Get(value); }
  HRESULT get_EstimatedErrorV(VARIANT* value) override { return zenith_.Get(value); }
  HRESULT get_EstimatedErrorSlope(VARIANT* value) override { return slope_.Get(value); }
  // The target is optional for the caller; the returned HRESULT is that of the measurement alone.
  HRESULT GetRejectedMeasurement(IPolarMeasurement** measurement, ISurveyCoordinate** target) override {
    if (target) target_.CopyTo(target);
    return measurement_.CopyTo(measurement);
  }

 private:
  com::Ref<IPointSetup> setup_;
  com::Ref<IPolarMeasurement> measurement_;
  com::Ref<ISurveyCoordinate> target_;
  Value test_, factor_, hz_, zenith_, slope_;
};

// Any role that isn't one of the three fixed ones, unknown numbers included, makes a new point.
Role RoleOf(int32_t role) {
  switch (role) {
    case voskSurveyAdjustmentRolePointFixed:
      return Role::kFixed;
    case voskSurveyAdjustmentRolePointHeightFixed:
      return Role::kHeightFixed;
    case voskSurveyAdjustmentRolePointPosFixed:
      return Role::kPositionFixed;
    default:
      return Role::kNew;
  }
}

// The input as a network. Several coordinates may belong to one point: the same object, or objects for the
// same stored point.
class NetworkInput {
 public:
  // Points are numbered as setups and sights mention them, and places are read only when all roles
  // are known, since a later sight may still declare a point fixed. Trouble thrown from here names
  // points of the input, not of the network.
  NetworkInput(Input* input, Network::Datum datum) : input_(input) {
    network.datum = datum;
    numbers_.assign(static_cast<std::size_t>(input->PointCount()), -1);
    std::map<int, int> setsOf;
    for (const SetupInput& setup : input->setups) {
      if (setup.point < 0) throw Trouble(Problem::kNoStationPosition);
      // Sets count the setups on one network point: its first setup is set 0, its second set 1.
      // Setups on different coordinates of the same stored point share this count.
      const int from = AddPoint(setup.point, setup.role), set = setsOf[from]++;
      if (set > 99) throw Trouble(Problem::kTooManySetups, setup.point);  // the kernel's limit
      const bool hasDistances = std::ranges::any_of(
          setup.sights, [](const SightInput& sight) { return sight.sight.slope.has_value(); });
      for (const SightInput& sight : setup.sights) {
        if (sight.target < 0) continue;
        // The target joins the network even if its sight is dropped below, so its coordinate still
        // has a member entry when results are written.
        const int to = AddPoint(sight.target, sight.targetRole);
        Sight used = sight.sight;
        // Beside others, a sight without one is meant for its direction, as to a spire: its rod is that of
        // the sight before.
        if (hasDistances && !used.slope && RoleOf(sight.targetRole) != Role::kNew) used.zenith.reset();
        // Two coordinates of one stored point give to == from, a sight without length. A distance
        // alone, with neither direction nor zenith angle, is dropped as well.
        if (to == from || (!used.hz && !used.zenith)) continue;
        network.sights.push_back({.from = from,
                                  .to = to,
                                  .set = set,
                                  .sight = used,
                                  .instrumentHeight = setup.station.instrumentHeight,
                                  .setup = setup.station.precision});
        // Must follow each push to network.sights: rejected sights and residuals find their way
        // back by this index.
        sights.push_back({&setup, &sight});
      }
    }
    for (std::size_t i = 0; i < network.points.size(); ++i) ReadPoint(static_cast<int>(i));
    if (datum == Network::Datum::kFree) LeaveOutLooseEnds();
  }

  struct Origin {
    const SetupInput* setup;
    const SightInput* sight;
  };
  Network network;
  std::vector<Origin> sights;             // of the network's sights
  std::vector<std::vector<int>> members;  // of the network's points: the coordinates, as points of the input
  std::set<int> known;                    // coordinates that nothing is written to

 private:
  // Returns the network number for a point of the input, making it on first mention. Later calls
  // for the same point only bring in the role.
  int AddPoint(int point, int32_t role) {
    int& number = numbers_[point];
    if (number < 0) {
      int32_t objectId = -1, classId = -1;
      const bool stored = SUCCEEDED(input_->CoordinateOf(point)->PointID(&objectId, &classId)) &&
                          objectId >= 0 && classId >= 0;
      const int next = static_cast<int>(members.size());
      // emplace keeps an existing entry, so a stored point met before returns its old number, and
      // only a number equal to next is new. With 4 points so far, next is 4; a coordinate for
      // stored point 2 gets 2 and makes no fifth point. Coordinates that aren't stored are never
      // merged.
      number = stored ? stored_.emplace(std::pair(objectId, classId), next).first->second : next;
      if (number == next) {
        members.emplace_back();
        network.points.emplace_back();
      }
      members[number].push_back(point);
    }
    // Who says that a point is known is right; its place is that coordinate's.
    NetworkPoint& entry = network.points[number];
    // The first fixed role wins; later ones don't replace it. The swap brings its coordinate to
    // the front of the members, where ReadPoint takes name, place and accuracy from.
    if (entry.role == Role::kNew && RoleOf(role) != Role::kNew) {
      entry.role = RoleOf(role);
      auto& coordinates = members[number];
      std::iter_swap(coordinates.begin(), std::find(coordinates.begin(), coordinates.end(), point));
    }
    // Kept per coordinate, not per point: beside a known coordinate, another one of the same point
    // that is only ever used as new still gets the adjusted place.
    if (RoleOf(role) != Role::kNew) known.insert(point);
    return number;
  }

  // Relies on members[number] not being empty, which AddPoint ensures by adding the coordinate
  // along with the point.
  void ReadPoint(int number) {
    NetworkPoint& point = network.points[number];
    const int first = members[number].front();
    point.name = os::ToUtf8(input_->NameOf(first));
    if (point.role == Role::kNew) return;
    // Only the height is given here. The position stays unset by this method, as it is wanted from
    // the adjustment.
    if (point.role == Role::kHeightFixed) {
      point.place.height = input_->HeightOf(first);
    } else {
      point.place = input_->KnownPlaceOf(first, Problem::kNoStationPosition);
    }
    if (network.datum == Network::Datum::kWeighted) point.covariance = input_->AccuracyOf(first);
  }

  // Free networks find known points anew. One that a single station sees, without a distance, can't be found,
  // and says nothing about the others. Where these are fewer than two, only a direction to it can turn the
  // network: the known points are held at their places then.
  void LeaveOutLooseEnds() {
    // Sets of stations, not counts of sights: ten sights from one station still fix no position,
    // while directions from two do.
    std::vector<std::set<int>> seenFrom(network.points.size());
    std::vector<bool> isHeld(network.points.size());
    for (const NetworkSight& sight : network.sights) {
      seenFrom[sight.to].insert(sight.from);
      isHeld[sight.from] = true;
      if (sight.sight.slope) isHeld[sight.to] = true;
    }
    // Only points known in position count. With two or more of them found, the free datum stays
    // and the loose sights go; with fewer, every sight stays and the datum changes.
    int found = 0;
    for (std::size_t i = 0; i < network.points.size(); ++i) {
      const Role role = network.points[i].role;
      if (seenFrom[i].size() > 1) isHeld[i] = true;
      if (isHeld[i] && (role == Role::kFixed || role == Role::kPositionFixed)) ++found;
    }
    if (found < 2) {
      network.datum = Network::Datum::kFixed;
      return;
    }
    // From the back, so that an erased entry doesn't shift those still to be visited. Both lists
    // lose the same index. New points keep their sights, however few they have.
    for (std::size_t i = network.sights.size(); i-- > 0;) {
      const int to = network.sights[i].to;
      if (isHeld[to] || network.points[to].role == Role::kNew) continue;
      network.sights.erase(network.sights.begin() + static_cast<std::ptrdiff_t>(i));
      sights.erase(sights.begin() + static_cast<std::ptrdiff_t>(i));
    }
  }

  Input* input_;
  std::vector<int> numbers_;  // of the input's points in the network
  std::map<std::pair<int32_t, int32_t>, int> stored_;
};

// For an even count this is the upper of the two middle values: of 1, 2, 4, 9 it gives 4. The list
// must not be empty. It is taken by value because nth_element reorders it.
double MedianOf(std::vector<double> values) {
  const auto middle = values.begin() + std::ssize(values) / 2;
  std::ranges::nth_element(values, middle);
  return *middle;
}

// What an instrument's axes are off shows with the other sign in its second face, in each reading of a
// station. It is taken out, or the tests find it instead of single readings that are wrong.
void LevelFaces(std::vector<NetworkSight>* sights) {
  struct Axes {
    std::vector<double> turned, tilted;
  };
  // Axis errors are kept per setup, since an instrument set up again on the same point may have
  // others.
  std::map<std::pair<int, int>, Axes> stations;  // by point and set
  std::map<std::tuple<int, int, int>, const Sight*> first;
  for (const auto& [from, to, set, sight, height, setup] : *sights) {
    // Each sight is compared with the first one to its target in the same set. That one meets
    // itself, has the same sign and is passed over. The pointers hold because the list isn't
    // resized here.
    const Sight* other = first.try_emplace({from, set, to}, &sight).first->second;
    if (!sight.hz || !other->hz || !sight.zenith || !other->zenith || sight.zenithSign == other->zenithSign)
      continue;
    Axes& axes = stations[{from, set}];
    // Half the difference of the faces is the error. If sign 1 reads a zenith angle of 1.5002 and
    // sign -1 reads 1.4998, tilted is -1 * (1.4998 - 1.5002) / 2 = 0.0002, and both become 1.5000
    // below. An error of the line of sight grows in the direction by 1 / sin(zenith), so the sine
    // brings steep and level sights to one measure.
    axes.turned.push_back(sight.zenithSign * Difference(*sight.hz - *other->hz) / 2 *
                          std::sin(*sight.zenith));
    axes.tilted.push_back(sight.zenithSign * (*sight.zenith - *other->zenith) / 2);
  }
  std::map<std::pair<int, int>, std::pair<double, double>> medians;
  for (const auto& [station, axes] : stations) {
    if (axes.turned.size() > 2)  // one may be wrong
      medians[station] = {MedianOf(axes.turned), MedianOf(axes.tilted)};
  }
  for (auto& [from, to, set, sight, height, setup] : *sights) {
    const auto median = medians.find({from, set});
    if (median == medians.end()) continue;
    const auto& [turned, tilted] = median->second;
    // The direction goes first, while the zenith angle is still the one read, as when turned was
    // found. Without a zenith angle the sight counts as level, with a sine of 1.
    if (sight.hz) *sight.hz -= sight.zenithSign * turned / std::sin(sight.zenith.value_or(geodesy::kPi / 2));
    if (sight.zenith) *sight.zenith -= sight.zenithSign * tilted;
  }
}

// Corrections need both ends of the sights; approximate places will do. Distances come down from the survey's
// mean height, that of its stations: hundreds of details around one, or a hut far above, don't change it.
void Correct(Network* network, ICorrectionContainer* container) {
  const ObservationCorrections corrections(container);
  if (corrections.empty()) return;
  const std::vector<Place> places = Approximate(*network);
  std::set<int> stations;
  WeightedMean height;
  for (NetworkSight& sight : network->sights) {
    const Place& from = places[sight.from];
    corrections.Apply(from, places[sight.to], &sight.sight);
    // Stations count only if a horizontal correction applies to one of their sights, and then
    // once. Heights of 400 and 420 give a level of 410, even with 300 sights from the first and
    // one from the second. The variance of 1 makes it a plain mean.
    if (sight.sight.horizontalCorrection == 0 || !from.height) continue;
    if (stations.insert(sight.from).second) height.Add(*from.height, 1);
  }
  if (!height.isEmpty()) network->level = height.value();
}

// Lists without heights have 0 for all points. So has control on the floor of a building, where it fits.
bool HaveHeights(const Network& network) {
  const auto isKnown = [](const NetworkPoint& point) {
    return point.role != Role::kNew && point.place.height;
  };
  const auto isReal = [&](const NetworkPoint& point) { return isKnown(point) && *point.place.height != 0; };
  // One known height other than 0 settles it, and so does having no known height at all. Only when
  // all known heights are 0 is a trial adjustment needed: a rejected sight or Trouble then means
  // that the zeros aren't heights.
  if (std::ranges::any_of(network.points, isReal) || std::ranges::none_of(network.points, isKnown))
    return true;
  try {
    return Adjust(network).rejectedSights.empty();
  } catch (const Trouble&) {
    return false;
  }
}

// Residuals of horizontal distance and height difference follow from those of slope and zenith
// angle by the differentials of s sin z and s cos z. For s = 100, z = 90 degrees, residuals of
// 0.002 in slope and 0.0001 in angle give 0.002 horizontally and -0.01 in height. A result with a
// slope needs a sight with both slope and zenith angle.
SightOutput OutputOf(const NetworkResult::OfSight& result, const Sight& sight) {
  SightOutput output{.hz = result.hz, .zenith = result.zenith, .slope = result.slope};
  output.hzTest = result.hzTest;
  output.zenithTest = result.zenithTest;
  output.slopeTest = result.slopeTest;
  if (!result.slope) return output;
  const double sine = std::sin(*sight.zenith), cosine = std::cos(*sight.zenith);
  const double turned = result.zenith.value_or(0) * *sight.slope;
  output.horizontal = *result.slope * sine + cosine * turned;
  if (result.zenith) output.height = *result.slope * cosine - sine * turned;
  return output;
}

// Clients give percent, the network takes fractions: 5 becomes 0.05. Both 0 and 100, and anything
// without a number, fall back to the default. MakeStatistics multiplies by 100 on the way back.
double PercentOr(const Value& value, double otherwise) {
  const auto percent = value.Number();
  return percent && *percent > 0 && *percent < 100 ? *percent / 100 : otherwise;
}

Value Count(int count) {
  Value value;
  value.Put(com::Variant(static_cast<int32_t>(count)));
  return value;
}

// For an unknown method the datum stays unset, so the caller must not use it after false.
bool DatumOf(voskSurveyAdjustmentComputationMethod method, Network::Datum* datum) {
  switch (method) {
    case voskSurveyAdjCompFreeNetwork:
      *datum = Network::Datum::kFree;
      return true;
    case voskSurveyAdjCompAbsolutlyConstraint:
      *datum = Network::Datum::kFixed;
      return true;
    case voskSurveyAdjCompWeightedConstraint:
      *datum = Network::Datum::kWeighted;
      return true;
    default:
      return false;
  }
}

// Fills a separate object and doesn't write to the input. A rejected point is reported through the
// front member, the coordinate its place was read from if it is known.
HRESULT MakeStatistics(const NetworkInput& origin, const NetworkResult& result, Input* input,
                       AdjustmentStatistics* statistics) {
  statistics->modelTest = result.modelTest;
  statistics->redundancy = Count(result.redundancy);
  statistics->alpha1D = 100 * origin.network.alpha;
  statistics->alpha2D = 100 * result.alpha2D;
  statistics->alpha3D = 100 * result.alpha3D;
  statistics->critical[voskSurveyAdjustmentModelTest] = result.criticalModel;
  statistics->critical[voskSurveyAdjustmentTTest2D] = result.critical2D;
  statistics->critical[voskSurveyAdjustmentTTest3D] = result.critical3D;
  statistics->critical[voskSurveyAdjustmentWTest] = result.criticalW;
  statistics->unknowns[voskSurveyAdjUnknownCoordinates] = Count(result.coordinates);
  statistics->unknowns[voskSurveyAdjUnknownOrientations] = Count(result.orientations);
  statistics->observations[voskSurveyAdjObsHzAngle] = Count(result.directions);
  statistics->observations[voskSurveyAdjObsVAngle] = Count(result.zenithAngles);
  statistics->observations[voskSurveyAdjObsDistance] = Count(result.distances);
  for (const auto& rejected : result.rejectedPoints) {
    const int point = origin.members[rejected.point].front();
    com::Ref<RejectedCoordinate> coordinate;
    RETURN_IF_FAILED(com::Create(&coordinate, input->CoordinateOf(point), rejected, input->UnitsOf(point)));
    statistics->coordinates.push_back(coordinate);
  }
  for (const auto& rejected : result.rejectedSights) {
    const auto& [setup, sight] = origin.sights[rejected.sight];
    com::Ref<RejectedMeasurement> measurement;
    RETURN_IF_FAILED(
        com::Create(&measurement, setup->object.get(), *sight, input->CoordinateOf(sight->target), rejected));
    statistics->measurements.push_back(measurement);
  }
  return S_OK;
}

// New points get their places; known ones keep theirs and are told how far the adjustment would move them.
void WritePoints(const NetworkInput& origin, const NetworkResult& result, Input* input) {
  for (std::size_t i = 0; i < origin.network.points.size(); ++i) {
    const Target& target = result.points[i];
    const NetworkPoint& point = origin.network.points[i];
    for (const int member : origin.members[i]) {
      if (!origin.known.contains(member)) {
        input->Write(member, target);
        input->WriteResults(member, {}, {}, {});
        continue;
      }
      // Differences refer to the place the point entered the network with. A point fixed only in
      // height has no known position to compare with, so east and north stay empty.
      std::optional<double> east, north, height;
      if (point.role != Role::kHeightFixed) {
        east = target.place.east - point.place.east;
        north = target.place.north - point.place.north;
      }
      if (point.place.height && target.place.height) height = *target.place.height - *point.place.height;
      input->WriteResults(member, east, north, height);
    }
  }
}

// A reading and its residual make the adjusted one, so the residual has what was `levelled`, too.
void WriteSights(const NetworkInput& origin, const std::vector<NetworkSight>& levelled,
                 const NetworkResult& result, Input* input) {
  // Every sight first gets an empty output, because those that didn't enter the network aren't
  // reached by the second loop.
  for (const SetupInput& setup : input->setups) {
    for (const SightInput& sight : setup.sights) input->WriteResults(sight, {});
  }
  for (std::size_t i = 0; i < origin.sights.size(); ++i) {
    const SightInput& sight = *origin.sights[i].sight;
    NetworkResult::OfSight residuals = result.sights[i];
    // A zenith angle read as 1.5002, levelled to 1.5000 and adjusted by 0.0001 gets 0.0001 +
    // 1.5000 - 1.5002 = -0.0001, which leads from the reading to the adjusted 1.5001.
    if (residuals.hz) *residuals.hz += *levelled[i].sight.hz - *sight.sight.hz;
    if (residuals.zenith) *residuals.zenith += *levelled[i].sight.zenith - *sight.sight.zenith;
    input->WriteResults(sight, OutputOf(residuals, origin.network.sights[i].sight));
  }
}

}  // namespace

// Levelling precedes the corrections, and the plane-only choice follows them, as its trial
// adjustment needs the final observations. An unknown method returns E_INVALIDARG before the input
// is touched; Trouble is passed on to the caller.
HRESULT AdjustmentMethod::ComputeFrom(Input* input) {
  Network::Datum datum;
  if (!DatumOf(method_, &datum)) return E_INVALIDARG;
  NetworkInput origin(input, datum);
  Network& network = origin.network;
  network.alpha = PercentOr(alpha_, network.alpha);
  network.beta = PercentOr(beta_, network.beta);
  NetworkResult result;
  std::vector<NetworkSight> levelled;
  try {
    LevelFaces(&network.sights);
    // Copied between the two steps, so that the residuals later take in the levelling but not the
    // corrections.
    levelled = network.sights;
    Correct(&network, corrections_);
    network.planeOnly = !HaveHeights(network);
    result = Adjust(network);
  } catch (Trouble& trouble) {
    // Within the try, Trouble carries network numbers, and the caller knows only those of the
    // input. The constructor stands outside because its numbers are already the input's and would
    // be translated wrongly.
    if (trouble.point >= 0) trouble.point = origin.members[trouble.point].front();
    for (int& target : trouble.targets) target = origin.members[target].front();
    throw;
  }
  AdjustmentStatistics statistics;
  // This step can fail, so it comes before the writing: the input then gets no results, and
  // statistics_ keeps its former content.
  RETURN_IF_FAILED(MakeStatistics(origin, result, input, &statistics));
  WritePoints(origin, result, input);
  WriteSights(origin, levelled, result, input);
  statistics_ = std::move(statistics);
  return S_OK;
}

HRESULT AdjustmentMethod::get_NumRejectedCoordinates(int32_t* count) {
  return com::Answer(static_cast<int32_t>(statistics_.coordinates.size()), count);
}

// Indices start at 0: with three rejected coordinates, 0 to 2 are valid. The caller's pointer is
// cleared before the index is checked, so it is null after E_INVALIDARG.
HRESULT AdjustmentMethod::get_RejectedCoordinate(int32_t index, IRejectedCoordinate** coordinate) {
  if (!coordinate) return E_POINTER;
  *coordinate = nullptr;
  const auto& all = statistics_.coordinates;
  return index >= 0 && index < static_cast<int32_t>(all.size()) ? all[index].CopyTo(coordinate)
                                                                : E_INVALIDARG;
}

HRESULT AdjustmentMethod::get_NumRejectedMeasurements(int32_t* count) {
  return com::Answer(static_cast<int32_t>(statistics_.measurements.size()), count);
}

// Follows the same rules as RejectedCoordinate, but hands the object out as IUnknown; a client
// queries it for the interface it wants.
HRESULT AdjustmentMethod::get_RejectedMeasurement(int32_t index, IUnknown** measurement) {
  if (!measurement) return E_POINTER;
  *measurement = nullptr;
  const auto& all = statistics_.measurements;
  return index >= 0 && index < static_cast<int32_t>(all.size()) ? all[index].CopyTo(measurement)
                                                                : E_INVALIDARG;
}

}  // namespace survey_engine
