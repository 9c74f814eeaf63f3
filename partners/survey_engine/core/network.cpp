#include "survey_engine/core/network.h"

#include <algorithm>
#include <cstring>

#include "idl/netfit.h"
#include "os/files.h"
#include "os/process.h"
#include "os/text.h"
#include "survey_engine/core/problem.h"

namespace survey_engine {

namespace {

using Role = NetworkPoint::Role;

// A folder that only this run writes to, gone with it.
class RunFolder {
 public:
  RunFolder() {
    static int run = 0;
    // One that a crashed process of the same number left is passed over.
    for (int tries = 0; tries < 100; ++tries) {
      const std::string name = "network-" + std::to_string(os::ProcessId()) + "-" + std::to_string(++run);
      path_ = os::TemporaryFolder() / os::FromAnsi(name);
      if (os::CreateFolder(path_).ok()) return;
    }
    throw Trouble(Problem::kNoFolder);
  }
  ~RunFolder() { (void)os::DeleteFolderTree(path_); }
  RunFolder(const RunFolder&) = delete;
  RunFolder& operator=(const RunFolder&) = delete;
  const os::Path& path() const { return path_; }

 private:
  os::Path path_;
};

constexpr char kMessageFile[] = "net.msg";

// Stations go by their numbers: the kernel takes those of one name for one, and knows 17 characters only.
constexpr char kStationMark = '#';

// "ERROR (where): what" is shown as "what", with the names of the points.
std::string LastMessage(const os::Path& folder, const std::vector<NetworkPoint>& points) {
  std::string text;
  if (!os::ReadFile(folder / os::FromAnsi(kMessageFile), &text).ok()) return {};
  while (!text.empty() && std::strchr("\r\n ", text.back())) text.pop_back();
  text.erase(0, text.find_last_of("\r\n") + 1);
  const std::size_t end = text.starts_with("ERROR (") ? text.find("): ") : std::string::npos;
  if (end != std::string::npos) text.erase(0, end + 3);
  for (std::size_t at = text.find(kStationMark); at != std::string::npos; at = text.find(kStationMark, at)) {
    std::size_t number = 0, next = at + 1;
    for (; next < text.size() && text[next] >= '0' && text[next] <= '9'; ++next) {
      number = number * 10 + static_cast<std::size_t>(text[next] - '0');
    }
    if (number >= points.size()) break;
    text.replace(at, next - at, points[number].name);
    at += points[number].name.size();
  }
  return text;
}

template <std::size_t kSize>
void PutText(char (&field)[kSize], std::string_view text) {
  std::memcpy(field, text.data(), std::min(text.size(), kSize));
}

class Run {
 public:
  explicit Run(const Network& network) : network_(network), projection_(geodesy::Ellipsoid(), 0, 0) {
    FindMiddle();
    spatial_ = !network.planeOnly && HeightsFit();
    PutSettings();
    for (const NetworkPoint& point : network.points) PutStation(point);
    for (const NetworkSight& sight : network.sights) PutObservation(sight);
  }
  ~Run() { Adjora::Release(); }

  std::vector<Place> Approximate() {
    Start();
    std::vector<Place> places;
    for (std::size_t i = 0; i < stations_.size(); ++i) places.push_back(PointOf(i, 1).place);
    return places;
  }

  NetworkResult Adjust() {
    const std::vector<Place> start = Approximate();
    const std::optional<Trouble> trouble = Solve();
    if (trouble || statistics_.nIterations > kUsualIterations) CheckKnownPoints(start);
    if (!trouble) return Result();
    CheckSights(start);
    throw *trouble;
  }

 private:
  void Start() {
    Adjora::Initialize(settings_);
    Adjora::SetStations(stations_.data(), static_cast<unsigned>(stations_.size()));
    Adjora::SetObservations(observations_.data(), static_cast<unsigned>(observations_.size() - 1));
    // From a wrong start an adjustment may "succeed".
    if (!Adjora::COGO(0)) throw Trouble(Problem::kKernel, -1, LastMessage(folder_.path(), network_.points));
    for (std::size_t i = 0; i < stations_.size(); ++i) {
      if (!HasStart(i)) throw Trouble(Problem::kNoPlace, static_cast<int>(i));
    }
  }

  // What the kernel says when it finds no solution.
  std::optional<Trouble> Solve() {
    if (!Adjora::Adjust(statistics_, 0)) {
      return Trouble(Problem::kKernel, -1, LastMessage(folder_.path(), network_.points));
    }
    if (statistics_.dMaxCorrection <= settings_.dIterationCriterion) return std::nullopt;
    return Trouble(Problem::kNotConverging);
  }

  // A sight to another point than it says can take many. Once solved, it is the first of those rejected.
  static constexpr uint32_t kUsualIterations = 20, kMostIterations = 100;

  static constexpr std::size_t kMostSuspects = 50;  // each takes a run of its own

  static constexpr double kNoLatitude = 1;  // nothing in a network lies there

  static bool IsKnown(const NetworkPoint& point) {
    return point.role == Role::kFixed || point.role == Role::kPositionFixed;
  }
  static bool HasKnownHeight(const NetworkPoint& point) {
    return (point.role == Role::kFixed || point.role == Role::kHeightFixed) && point.place.height;
  }

  void FindMiddle() {
    int known = 0, heights = 0;
    double height = 0;
    for (const NetworkPoint& point : network_.points) {
      if (IsKnown(point)) {
        middle_.east += point.place.east;
        middle_.north += point.place.north;
        ++known;
      }
      if (HasKnownHeight(point)) {
        height += *point.place.height;
        ++heights;
      }
    }
    if (known == 0) throw Trouble(Problem::kNoPlace, network_.points.empty() ? -1 : 0);
    middle_.east /= known;
    middle_.north /= known;
    if (heights > 0) middle_.height = network_.level.value_or(height / heights);
  }

  bool HeightsFit() {
    if (!middle_.height) return false;
    for (const NetworkSight& entry : network_.sights) {
      if (entry.sight.zenith && (!entry.instrumentHeight || !entry.sight.rodHeight)) return false;
    }
    return AssumeHeights();
  }

  // Directions alone, as instruments store them for the backsight, lead to no heights. Points that hang on
  // them get none, and take none from the others: for the kernel, one of them lies at the height of the
  // middle. It holds a single height in free networks, so there all others must hang together.
  bool AssumeHeights() {
    const bool isFree = network_.datum == Network::Datum::kFree;
    std::vector<bool> reached;
    for (const NetworkPoint& point : network_.points) reached.push_back(HasKnownHeight(point));
    if (isFree) {
      const auto first = std::ranges::find_if(network_.sights, [&](const NetworkSight& entry) {
        return entry.sight.zenith && (reached[entry.from] || reached[entry.to]);
      });
      if (first == network_.sights.end()) return false;
      reached.assign(reached.size(), false);
      reached[first->from] = true;
    }
    Spread(&reached);
    hasHeight_ = reached;
    for (std::size_t i = 0; i < reached.size(); ++i) {
      isAssumed_.push_back(!reached[i]);
      reached[i] = true;
      if (isAssumed_[i] && Spread(&reached) && isFree) return false;
    }
    return true;
  }

  // Along sights with zenith angles. Whether there were any to other points.
  bool Spread(std::vector<bool>* reached) const {
    bool hasGrown = false;
    for (bool isGrowing = true; isGrowing;) {
      isGrowing = false;
      for (const NetworkSight& entry : network_.sights) {
        if (!entry.sight.zenith || (*reached)[entry.from] == (*reached)[entry.to]) continue;
        (*reached)[entry.from] = (*reached)[entry.to] = true;
        isGrowing = hasGrown = true;
      }
    }
    return hasGrown;
  }

  bool HasHeight(std::size_t point) const { return spatial_ && hasHeight_[point]; }

  void PutSettings() {
    Adjora::_SETTINGS& s = settings_;
    bool lossy = false;
    const std::string folder = os::ToAnsi(folder_.path().text(), &lossy);
    if (lossy || folder.size() >= sizeof s.szDirectory) throw Trouble(Problem::kNoFolder);
    PutText(s.szDirectory, folder);
    PutText(s.szProjectFile, "net");
    PutText(s.szMessageFile, kMessageFile);
    PutText(s.szCovarianceFile, "net.var");
    PutText(s.szLinearUnit, "m");
    s.dLinearUnitFactor = 1;
    s.nPhase = static_cast<uint32_t>(network_.datum);
    s.nDimension = spatial_ ? 3 : 2;
    s.nMaxIterations = kMostIterations;
    s.dIterationCriterion = s.dSingularityCriterion = 1e-6;
    s.bTerrestrialCoords = s.bGpsCoords = s.bTerrestrialObs = s.bGpsObs = 1;
    s.dSigma = 1;
    s.dAlpha0 = network_.alpha;
    s.dBeta = network_.beta;
    s.nEllipsoid = geodesy::kWgs84;
    for (int set = 0; set < 10; ++set) {
      s.dScale[set] = 1;
      s.dRefraction[set] = kRefraction;
      s.nScaleFixed[set] = s.nRefractionFixed[set] = s.nAzOffsetFixed[set] = 1;
    }
  }

  void PutStation(const NetworkPoint& point) {
    Adjora::_STATION station{};
    PutText(station.szName, kStationMark + std::to_string(stations_.size()));
    station.nType = 1;
    station.nCoordKind = 1;
    station.dSdFactor = 1;
    const auto known = [&](uint32_t parts, uint32_t flags) {
      station.nType = 8;
      station.nKnown = parts;
      station.nKnownFlags = flags;
    };
    if (IsKnown(point)) {
      const geodesy::Geographic at =
          projection_.FromPlane({point.place.east - middle_.east, point.place.north - middle_.north});
      station.dX = at.lat;
      station.dY = at.lon;
      known(11, 3);
    }
    const bool isAssumed = spatial_ && isAssumed_[stations_.size()];
    if (isAssumed || (spatial_ && HasKnownHeight(point))) {
      station.dH = isAssumed ? 0 : *point.place.height - *middle_.height;
      if (IsKnown(point)) {
        known(12, 11);
      } else {
        known(10, 8);
        station.dX = kNoLatitude;
      }
    }
    const Covariance& c = point.covariance;
    const double northFirst[] = {c.nn, c.en, c.nh, c.ee, c.eh, isAssumed ? 1 : c.hh};
    std::copy(std::begin(northFirst), std::end(northFirst), station.dCov);
    stations_.push_back(station);
  }

  void PutObservation(const NetworkSight& entry) {
    const Sight& sight = entry.sight;
    Adjora::_OBSERVATION o{};
    o.nCode1 = 1;
    o.nCode2 = 2;
    o.nCode3 = 3;
    o.nOff1 = !sight.hz;
    o.nOff2 = !sight.slope;
    o.nOff3 = !sight.zenith || (!spatial_ && !sight.slope);  // in the plane it only reduces the distance
    o.nSet1 = static_cast<uint16_t>(entry.set);
    o.nFrom = static_cast<uint32_t>(entry.from + 1);
    o.nTo = static_cast<uint32_t>(entry.to + 1);
    if (spatial_ && sight.zenith) {
      o.dInstrHeight = *entry.instrumentHeight;
      o.dTargetHeight = *sight.rodHeight;
    }
    o.dValue1 = sight.hz.value_or(0);
    o.dValue3 = sight.zenith.value_or(0);
    o.dValue2 = sight.slope.value_or(0);
    if (sight.slope && sight.horizontalCorrection != 0) {
      // The kernel reduces by itself, so the correction goes into both values; the height difference stays.
      const double horizontal = *sight.slope * std::sin(*sight.zenith) + sight.horizontalCorrection;
      const double rise = *sight.slope * std::cos(*sight.zenith);
      o.dValue2 = std::hypot(horizontal, rise);
      o.dValue3 = std::atan2(horizontal, rise);
    }
    const SightPrecision& p = sight.precision;
    const double deviations[] = {p.hz,     p.hzPerDistance,    p.slope, p.slopePpm * 1e-6,
                                 p.zenith, p.zenithPerDistance};
    std::copy(std::begin(deviations), std::end(deviations), o.dSd);
    o.dCentring[0] = entry.setup.centring;
    o.dCentring[1] = entry.setup.instrumentHeight;
    o.dCentring[2] = p.targetCentring;
    o.dCentring[3] = p.rodHeight;
    observations_.push_back(o);
  }

  bool HasStart(std::size_t i) const {
    if (stations_[i].nType == 1) return stations_[i].nKnown == 8;
    return stations_[i].dX != kNoLatitude;
  }

  static constexpr double kTolerance = 2;  // metres, as of the approximate places

  // How far a sight contradicts approximate places; nothing for those that lead to no place.
  static std::optional<double> ErrorOf(const NetworkSight& entry, const std::vector<Place>& places) {
    const auto reduced = entry.sight.Reduce();
    if (!reduced) return std::nullopt;
    const Place &from = places[entry.from], &to = places[entry.to];
    const double error = std::abs(reduced->distance - Distance(from, to));
    if (!from.height || !to.height) return error;
    const double rise = reduced->rise + *entry.instrumentHeight - *entry.sight.rodHeight;
    return std::max(error, std::abs(*from.height + rise - *to.height));
  }

  // How many sights agree with approximate places and how many contradict them: at each point, and in all.
  struct Votes {
    std::vector<int> agreeing, against;
    int allAgainst = 0;
  };
  Votes Ask(const std::vector<Place>& places) const {
    Votes votes{std::vector<int>(places.size()), std::vector<int>(places.size())};
    for (const NetworkSight& entry : network_.sights) {
      const std::optional<double> error = ErrorOf(entry, places);
      if (!error) continue;
      const bool isAgainst = *error > kTolerance;
      votes.allAgainst += isAgainst;
      for (const int point : {entry.from, entry.to}) ++(isAgainst ? votes.against : votes.agreeing)[point];
    }
    return votes;
  }

  // Throws when one is misplaced. It keeps the adjustment from a solution, or has its tests blame others.
  // Approximate places follow the known points that agree, so only its sights contradict them.
  void CheckKnownPoints(const std::vector<Place>& places) const {
    const Votes votes = Ask(places);
    std::vector<int> misplaced;
    int agreeing = 0;
    for (std::size_t i = 0; i < places.size(); ++i) {
      if (network_.points[i].role == Role::kNew) continue;
      if (votes.agreeing[i] > votes.against[i]) ++agreeing;
      if (votes.agreeing[i] < votes.against[i] && votes.against[i] == votes.allAgainst) {
        misplaced.push_back(static_cast<int>(i));
      }
    }
    if (agreeing >= 2 && misplaced.size() == 1) throw Trouble(Problem::kMisplaced, misplaced[0]);
  }

  // Throws when one is wrong: the only one without which the others fit. Approximate places may follow it: it
  // is then at the point where most others contradict them.
  void CheckSights(const std::vector<Place>& places) const {
    const Votes votes = Ask(places);
    const int most = *std::ranges::max_element(votes.against);
    std::vector<std::size_t> suspects;
    for (std::size_t i = 0; i < network_.sights.size(); ++i) {
      const NetworkSight& entry = network_.sights[i];
      if (std::max(votes.against[entry.from], votes.against[entry.to]) == most) suspects.push_back(i);
    }
    if (suspects.size() > kMostSuspects) return;
    const NetworkSight* wrong = nullptr;
    for (const std::size_t suspect : suspects) {
      const NetworkSight& its = network_.sights[suspect];
      const auto isSame = [&](const NetworkSight& entry) {
        return entry.from == its.from && entry.to == its.to;
      };
      Network others = network_;
      others.sights.erase(others.sights.begin() + static_cast<std::ptrdiff_t>(suspect));
      bool fit = Fit(others);
      // A wrong name stands in both faces.
      if (!fit && std::erase_if(others.sights, isSame) > 0) fit = Fit(others);
      if (!fit) continue;
      if (wrong && !isSame(*wrong)) return;
      wrong = &its;
    }
    if (wrong) throw Trouble(Problem::kWrongSight, wrong->from, std::vector<int>{wrong->to});
  }

  // With errors of up to a hundred times the stated accuracy: else a small slip would hide a large one.
  static bool Fit(const Network& network) {
    try {
      Run run(network);
      if (run.Ask(run.Approximate()).allAgainst > 0) return false;  // most end here: adjustments take long
      return !run.Solve() && run.statistics_.nDegreesOfFreedom > 0 && run.statistics_.dFTest < Square(100);
    } catch (const Trouble&) {
      return false;  // they don't lead to all points
    }
  }

  NetworkResult Result() const {
    NetworkResult result{.hasHeights = spatial_};
    result.modelTest = statistics_.dFTest;
    result.criticalModel = statistics_.dCriticalF;
    result.critical2D = statistics_.dCriticalT2;
    result.critical3D = statistics_.dCriticalT3;
    result.criticalW = statistics_.dCriticalW;
    result.alpha2D = 1 - statistics_.dConfidence2;
    result.alpha3D = 1 - statistics_.dConfidence3;
    result.redundancy = static_cast<int>(statistics_.nDegreesOfFreedom);
    result.coordinates = static_cast<int>(statistics_.nCoordinates);
    result.orientations = static_cast<int>(statistics_.nOrientations);
    result.directions = static_cast<int>(statistics_.nDirections);
    result.zenithAngles = static_cast<int>(statistics_.nZenithAngles);
    result.distances = static_cast<int>(statistics_.nDistances);
    for (std::size_t i = 0; i < stations_.size(); ++i) result.points.push_back(PointOf(i, result.Factor()));
    for (std::size_t i = 0; i < network_.sights.size(); ++i) result.sights.push_back(SightResult(i));
    AddRejected(&result);
    return result;
  }

  Target PointOf(std::size_t i, double factor) const {
    const Adjora::_STATION& station = stations_[i];
    const geodesy::PlanePoint at = projection_.ToPlane(station.dX, station.dY);
    Target target{.place = {middle_.east + at.x, middle_.north + at.y, std::nullopt}};
    Covariance& c = target.covariance;
    c.nn = station.dCov[0] * factor;
    c.en = station.dCov[1] * factor;
    c.ee = station.dCov[3] * factor;
    if (HasHeight(i)) {
      target.place.height = station.dH + *middle_.height;
      c.nh = station.dCov[2] * factor;
      c.eh = station.dCov[4] * factor;
      c.hh = station.dCov[5] * factor;
    }
    return target;
  }

  // Elements that weren't used hold what the observation left there. A test of 0: nothing else checks it.
  NetworkResult::OfSight SightResult(std::size_t i) const {
    const Sight& sight = network_.sights[i].sight;
    Adjora::_OBSERVATION_RESULT record;
    std::memcpy(&record, &observations_[i + 1], sizeof record);
    NetworkResult::OfSight result;
    const auto test = [](float w) { return w != 0 ? std::optional<double>(-w) : std::nullopt; };
    if (sight.hz) {
      result.hz = -record.dResidual[0];
      result.hzTest = test(record.fWTest[0]);
    }
    if (sight.slope) {
      result.slope = -record.dResidual[1];
      result.slopeTest = test(record.fWTest[1]);
    }
    if (spatial_ && sight.zenith) {
      result.zenith = -record.dResidual[2];
      result.zenithTest = test(record.fWTest[2]);
    }
    return result;
  }

  void AddRejected(NetworkResult* result) const {
    for (const Adjora::_REJECTED_TEST& entry : statistics_.observations) {
      if (entry.nNumber == 0) break;
      const int number = static_cast<int>(entry.nNumber) - 1;
      auto at = std::find_if(result->rejectedSights.begin(), result->rejectedSights.end(),
                             [&](const auto& rejected) { return rejected.sight == number; });
      if (at == result->rejectedSights.end()) {
        at = result->rejectedSights.insert(at,
                                           {.sight = number, .test = entry.dTest, .factor = entry.dFactor});
      }
      std::optional<double>* const error[] = {&at->hz, &at->slope, &at->zenith};
      const uint32_t code = entry.nCode / 10;
      if (code >= 1 && code <= 3) *error[code - 1] = +entry.dError;
    }
    for (const Adjora::_REJECTED_GROUP& entry : statistics_.knownStations) {
      if (entry.nNumber == 0) break;
      NetworkResult::RejectedPoint point{static_cast<int>(entry.nNumber) - 1, entry.dTest, entry.dFactor};
      point.north = +entry.dError[0];
      point.east = +entry.dError[1];
      if (entry.nCode == 3 && HasHeight(entry.nNumber - 1)) point.height = +entry.dError[2];
      result->rejectedPoints.push_back(point);
    }
    for (const Adjora::_REJECTED_TEST& entry : statistics_.knownCoordinates) {
      if (entry.nNumber == 0) break;
      const int number = static_cast<int>(entry.nNumber) - 1;
      const bool isListed = std::any_of(result->rejectedPoints.begin(), result->rejectedPoints.end(),
                                        [&](const auto& rejected) { return rejected.point == number; });
      if (entry.nCode != 2 || isListed || !HasHeight(entry.nNumber - 1)) continue;
      NetworkResult::RejectedPoint point{number, entry.dTest, entry.dFactor};
      point.height = +entry.dError;
      result->rejectedPoints.push_back(point);
    }
  }

  const Network& network_;
  const geodesy::Stereographic projection_;
  RunFolder folder_;
  Place middle_;
  bool spatial_ = false;
  std::vector<bool> hasHeight_, isAssumed_;  // of the points; only where `spatial_` is set
  Adjora::_SETTINGS settings_{};
  Adjora::_STATISTICS statistics_{};
  std::vector<Adjora::_STATION> stations_;
  std::vector<Adjora::_OBSERVATION> observations_{1};  // element 0 isn't the kernel's
};

}  // namespace

NetworkResult Adjust(const Network& network) { return Run(network).Adjust(); }

std::vector<Place> Approximate(const Network& network) { return Run(network).Approximate(); }

}  // namespace survey_engine
