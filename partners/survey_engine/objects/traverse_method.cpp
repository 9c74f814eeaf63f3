/*
 * Computes a traverse from setups and their sights and hands out the results. ComputeFrom has a
 * TraverseComputation run, write places and residuals to the input and give up its result, then
 * wraps each setup with its orientation in a tacheometry method. A run sorts the sights by their
 * targets, adjusts the stations and afterwards finds where each sight ends. With corrections there
 * are two runs, because they need the places of the first. The getters of numbers read the stored
 * result and answer 0 with S_FALSE for one it lacks.
 */
#include "survey_engine/objects/traverse_method.h"

#include "com/enumeration.h"
#include "survey_engine/objects/containers.h"
#include "survey_engine/objects/observation_corrections.h"

namespace survey_engine {

namespace {

// To be used in the order Run, Write, TakeResult, as the last moves away the result that Write
// reads. The input's setups, stations_, result_.stations and ends_ share one index.
class TraverseComputation {
 public:
  TraverseComputation(Input* input, TraverseAdjustment method, bool sideshots)
      : input_(input), method_(method), sideshots_(sideshots) {
    stationOf_.assign(static_cast<std::size_t>(input->PointCount()), -1);
    // Backwards, so the first setup at a point wins: with setups at points 4, 7, 4, point 4 gets 2
    // and later 0, and point 7 gets 1.
    for (std::size_t i = input->setups.size(); i-- > 0;) {
      const int point = input->setups[i].point;
      if (point >= 0) stationOf_[point] = static_cast<int>(i);
    }
  }

  // Corrections change the sights in the input itself. A second call would correct them again, and
  // the residuals that Write gives refer to the corrected sights.
  void Run(ICorrectionContainer* container) {
    const ObservationCorrections corrections(container);
    RunOnce();
    if (corrections.empty()) return;
    for (std::size_t i = 0; i < input_->setups.size(); ++i) {
      for (std::size_t k = 0; k < input_->setups[i].sights.size(); ++k) {
        // Without an end there is no second place to hand to Apply, so such a sight stays as
        // measured.
        if (ends_[i][k]) {
          corrections.Apply(result_.stations[i].station.place, ends_[i][k]->place,
                            &input_->setups[i].sights[k].sight);
        }
      }
    }
    RunOnce();
  }

  void Write() const {
    for (std::size_t i = 0; i < input_->setups.size(); ++i) {
      const SetupInput& setup = input_->setups[i];
      const TraverseResult::At& at = result_.stations[i];
      // Stations that came with a place keep it; only new ones are written.
      if (stations_[i].isNew) input_->Write(setup.point, {at.station.place, at.station.covariance});
      input_->WriteResults(setup.point, at.east, at.north, at.height);
      for (std::size_t k = 0; k < setup.sights.size(); ++k) {
        const SightInput& sight = setup.sights[k];
        if (IsSideshot(i, sight) && ends_[i][k]) input_->Write(sight.target, *ends_[i][k]);
        input_->WriteResults(sight, OutputOf(i, k));
      }
    }
  }

  TraverseResult TakeResult() { return std::move(result_); }

 private:
  // Callers differ in the roles of their measurements, so the target decides what a sight is.
  enum class Kind { kNothing, kBack, kForward, kKnown, kStation, kSideshot };

  // The order of the tests matters: neighbours in the traverse come before the role, so a sight to
  // the next station is a leg even when its role is orientation.
  Kind KindOf(std::size_t station, const SightInput& sight) const {
    const auto& setups = input_->setups;
    const int target = sight.target;
    if (target < 0 || target == setups[station].point) return Kind::kNothing;
    const bool previous = station > 0 && target == setups[station - 1].point;
    const bool next = station + 1 < setups.size() && target == setups[station + 1].point;
    // There and back again between two points.
    if (previous && next) return sight.sight.slope ? Kind::kForward : Kind::kBack;
    if (previous) return Kind::kBack;
    if (next) return Kind::kForward;
    // Farther stations are known directions when they are known themselves. A new one may hold the place that
    // an earlier run gave it, and no sight places a station but the legs.
    const int other = stationOf_[target];
    if (other >= 0 && (IsNew(other) || sight.role != voskSurveyMeasurementRoleOrientation)) {
      return Kind::kStation;
    }
    if (sight.role != voskSurveyMeasurementRoleOrientation) return Kind::kSideshot;
    // An orientation to a point without a place can't contribute, so it is passed over.
    return input_->PlaceOf(target) ? Kind::kKnown : Kind::kNothing;
  }
  bool IsNew(std::size_t station) const {
    // The first station never counts as new, whatever its role, because there is no leg that leads
    // to it.
    return station > 0 && input_->setups[station].role == voskSurveyTraverseRoleNewPoint;
  }
  bool IsSideshot(std::size_t station, const SightInput& sight) const {
    return KindOf(station, sight) == Kind::kSideshot;
  }

  // Orientations show measured minus adjusted, legs adjusted minus measured.
  SightOutput OutputOf(std::size_t station, std::size_t sight) const {
    if (!ends_[station][sight]) return {};
    const SightInput& input = input_->setups[station].sights[sight];
    const TraverseResult::At& at = result_.stations[station];
    const Residuals r = Compare(at.station, at.orientation.value, input.sight, ends_[station][sight]->place);
    SightOutput output = {.hz = r.hz, .slope = r.slope, .horizontal = r.horizontal, .height = r.height};
    if (input.role == voskSurveyMeasurementRoleOrientation) return output;
    // Compare's values are passed on unchanged for orientations and change sign for all other
    // sights: 0.003 becomes -0.003. Empty values stay empty.
    for (auto* value : {&output.hz, &output.slope, &output.horizontal, &output.height}) {
      if (*value) **value = -**value;
    }
    return output;
  }

  // Builds everything anew, so the second run sees the corrected sights and none of the first
  // run's ends.
  void RunOnce() {
    stations_.clear();
    for (std::size_t i = 0; i < input_->setups.size(); ++i) stations_.push_back(StationOf(i));
    try {
      result_ = ComputeTraverse(stations_, method_);
    } catch (Trouble& trouble) {
      // ComputeTraverse names a station by index, while the outside needs its point. EndOf is
      // called outside the try because its Trouble already carries the point and would be
      // translated twice.
      if (trouble.point >= 0) trouble.point = input_->setups[trouble.point].point;
      throw;
    }
    ends_.clear();
    for (std::size_t i = 0; i < input_->setups.size(); ++i) {
      auto& ends = ends_.emplace_back();
      for (const SightInput& sight : input_->setups[i].sights) ends.push_back(EndOf(i, sight));
    }
  }

  TraverseStation StationOf(std::size_t i) const {
    const SetupInput& setup = input_->setups[i];
    // The station gets pointers to the sights, so the input's vectors mustn't grow or move while
    // stations_ is in use.
    TraverseStation station{.station = setup.station};
    station.point = setup.point;
    station.isNew = IsNew(i);
    const auto place = station.isNew ? std::nullopt : input_->PlaceOf(setup.point);
    station.isPlaced = place.has_value();
    if (place) station.station.place = *place;
    for (const SightInput& sight : setup.sights) {
      switch (KindOf(i, sight)) {
        case Kind::kBack:
          station.back.push_back(&sight.sight);
          break;
        case Kind::kForward:
          station.forward.push_back(&sight.sight);
          break;
        case Kind::kKnown:
          station.known.push_back({&sight.sight, *input_->PlaceOf(sight.target), sight.target});
          break;
        // Sights to farther stations, sideshots and unusable ones take no part in the adjustment.
        default:
          break;
      }
    }
    return station;
  }

  // Where a sight ends after the adjustment.
  std::optional<Target> EndOf(std::size_t i, const SightInput& sight) const {
    const auto& stations = result_.stations;
    switch (KindOf(i, sight)) {
      case Kind::kBack:
        // KindOf gives kBack only with a station before and kForward only with one after, so both
        // indexes exist.
        return Target{.place = stations[i - 1].station.place};
      case Kind::kForward:
        return Target{.place = stations[i + 1].station.place};
      case Kind::kKnown:
        return Target{.place = *input_->PlaceOf(sight.target)};
      case Kind::kStation:
        // A point occupied more than once gives the place of its first setup.
        return Target{.place = stations[stationOf_[sight.target]].station.place};
      case Kind::kSideshot:
        break;
      default:
        return std::nullopt;
    }
    if (!sideshots_ || !sight.sight.Locates()) return std::nullopt;
    // Thrown only when a sideshot needs the orientation; with sideshots switched off, a station
    // without one isn't stopped here.
    if (!stations[i].isOriented) throw Trouble(Problem::kNoBackSight, input_->setups[i].point);
    return Locate(stations[i].station, stations[i].orientation, sight.sight);
  }

  Input* input_;
  const TraverseAdjustment method_;
  const bool sideshots_;
  std::vector<int> stationOf_;  // the first one at each point; -1: none
  std::vector<TraverseStation> stations_;
  TraverseResult result_;
  std::vector<std::vector<std::optional<Target>>> ends_;  // by setup and sight
};

}  // namespace

HRESULT TraverseMethod::ComputeFrom(Input* input) {
  // Checked before the cast to TraverseAdjustment, which would let any number through.
  if (method_ < voskSurveyTraverseMisclosureOnly || method_ > voskSurveyTraverseLeastSquaresAdjustement) {
    return E_INVALIDARG;
  }
  TraverseComputation computation(input, static_cast<TraverseAdjustment>(method_), sideshots_);
  computation.Run(corrections_);
  computation.Write();
  TraverseResult result = computation.TakeResult();
  for (std::size_t i = 0; i < input->setups.size(); ++i) {
    // Each setup gets a tacheometry method of its own, with a container for that one setup, so its
    // orientation can be read as from a single station.
    com::Ref<TacheometryMethod> setup;
    com::Ref<PointSetupContainer> container;
    RETURN_IF_FAILED(com::Create(&setup));
    RETURN_IF_FAILED(com::Create(&container));
    RETURN_IF_FAILED(container->Insert(-1, input->setups[i].object));
    setup->put_PointSetupContainer(container);
    setup->SetOrientation(result.stations[i].orientation);
    setupResults_.push_back(setup);
  }
  // Stored last, so a failure while the setup objects are made doesn't leave this result behind.
  result_ = std::move(result);
  return S_OK;
}

// Two cases end alike, with 0 and S_FALSE: nothing computed yet, and a result without this number.
// For the second, read returns an empty optional.
template <class Read>
HRESULT TraverseMethod::Get(double* value, Read read) const {
  if (!value) return E_POINTER;
  const std::optional<double> found = result_ ? std::optional<double>(read(*result_)) : std::nullopt;
  *value = found.value_or(0);
  return found ? S_OK : S_FALSE;
}

template <class Read>
HRESULT TraverseMethod::GetMisclosure(double* value, Read read) const {
  return Get(value, [&](const TraverseResult& result) -> std::optional<double> {
    return result.misclosure ? std::optional<double>(read(*result.misclosure)) : std::nullopt;
  });
}

using Misclosure = TraverseResult::Misclosure;

HRESULT TraverseMethod::get_AbsoluteSumEasting(double* value) {
  return Get(value, [](const TraverseResult& result) { return result.sumEast; });
}

HRESULT TraverseMethod::get_AbsoluteSumNorthing(double* value) {
  return Get(value, [](const TraverseResult& result) { return result.sumNorth; });
}

HRESULT TraverseMethod::get_TotalSideLength(double* value) {
  return Get(value, [](const TraverseResult& result) { return result.length; });
}

HRESULT TraverseMethod::get_MisclosureEast(double* value) {
  return GetMisclosure(value, [](const Misclosure& f) { return f.east; });
}

HRESULT TraverseMethod::get_MisclosureNorth(double* value) {
  return GetMisclosure(value, [](const Misclosure& f) { return f.north; });
}

HRESULT TraverseMethod::get_MisclosureHeight(double* value) {
  return GetMisclosure(value, [](const Misclosure& f) { return f.height; });
}

HRESULT TraverseMethod::get_MisclosureDistance(double* value) {
  // The length of the misclosure in the plane: east 0.03 and north 0.04 give 0.05.
  return GetMisclosure(value, [](const Misclosure& f) { return std::hypot(f.east, f.north); });
}

HRESULT TraverseMethod::get_MisclosureDirection(double* value) {
  return Get(value, [](const TraverseResult& result) {
    // The size of the closing angle without its sign.
    return result.closingAngle ? std::optional(std::abs(*result.closingAngle)) : std::nullopt;
  });
}

HRESULT TraverseMethod::get_MisclosureAlong(double* value) {
  return GetMisclosure(value, [](const Misclosure& f) { return f.along; });
}

HRESULT TraverseMethod::get_MisclosureTransverse(double* value) {
  return GetMisclosure(value, [](const Misclosure& f) { return f.across; });
}

HRESULT TraverseMethod::get_MisclosureRatio(double* value) {
  // Fetched here because the reader below sees only the misclosure. A misclosure of 0.05 over a
  // length of 500 gives 0.0001; a length of 0 gives S_FALSE instead of a division by zero.
  const double length = result_ ? result_->length : 0;
  return GetMisclosure(value, [&](const Misclosure& f) {
    return length > 0 ? std::optional(std::hypot(f.east, f.north) / length) : std::nullopt;
  });
}

HRESULT TraverseMethod::get_AdjustedArea(double* value) {
  return Get(value, [](const TraverseResult& result) { return result.area; });
}

// Unlike the numbers, this fails outright while there is no result, with *results already null so
// that the caller has nothing to release.
HRESULT TraverseMethod::get_SetupResults(IEnumTacheometryMethod** results) {
  if (!results) return E_POINTER;
  *results = nullptr;
  if (!result_) return E_FAIL;
  com::Ref<com::EnumerationOf<IEnumTacheometryMethod, ITacheometryMethod>> enumeration;
  RETURN_IF_FAILED(com::Create(&enumeration, setupResults_));
  return enumeration.CopyTo(results);
}

}  // namespace survey_engine
