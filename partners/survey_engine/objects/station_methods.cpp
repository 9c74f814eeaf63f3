/*
 * Computes a station from its sights: tacheometry only orients a known place, while free station
 * and resection find the place as well. They share StationComputation, which sorts the sights,
 * runs a solving function that the method supplies, locates new points and writes the results.
 * With corrections it solves twice, since these need both ends of each sight. Results are written
 * only after solving has succeeded; a thrown Trouble or Failure ends the method before that.
 */
#include "survey_engine/objects/station_methods.h"

#include "common/values/filled_text.h"
#include "os/text.h"
#include "survey_engine/objects/observation_corrections.h"

namespace survey_engine {

namespace {

using Solve = std::function<StationFit(const Station& station, std::span<const KnownSight> sights,
                                       std::span<const KnownHeight> benchmarks)>;

// One setup with the sights that orient it and those that lead to new points.
class StationComputation {
 public:
  StationComputation(Input* input, bool sideshots) : input_(input), sideshots_(sideshots) {
    // These methods work on one station; none or several are refused before setup() takes the
    // first.
    if (input->setups.size() != 1) throw com::Failure(E_INVALIDARG);
    if (setup().point < 0) throw Trouble(Problem::kNoStationPosition);
    places_.resize(setup().sights.size());
    heights_.resize(places_.size());
    for (std::size_t i = 0; i < places_.size(); ++i) {
      const SightInput& sight = setup().sights[i];
      // Sideshots get no known place here, even if their point already has coordinates: those may
      // come from an earlier run.
      if (sight.role != voskSurveyMeasurementRoleOrientation || sight.target < 0) continue;
      places_[i] = input->PlaceOf(sight.target);
      // A target has either a place or a height alone in these lists, not both; the latter serves
      // as a benchmark.
      if (!places_[i]) heights_[i] = input->HeightOf(sight.target);
    }
  }

  SetupInput& setup() { return input_->setups[0]; }

  void Run(ICorrectionContainer* container, const Solve& solve) {
    const ObservationCorrections corrections(container);
    RunOnce(solve);
    if (corrections.empty()) return;
    for (std::size_t i = 0; i < places_.size(); ++i) {
      const auto to = targets_[i] ? std::optional(targets_[i]->place) : places_[i];
      // Changes the sights in the input itself, so that the second run and the residuals in Write
      // both see corrected values. A second pass through this loop would add the corrections
      // twice.
      if (to) corrections.Apply(fit_.station.place, *to, &setup().sights[i].sight);
    }
    RunOnce(solve);
  }

  void Write() {
    for (std::size_t i = 0; i < places_.size(); ++i) {
      const SightInput& sight = setup().sights[i];
      SightOutput output;
      if (const auto to = targets_[i] ? std::optional(targets_[i]->place) : places_[i]) {
        const Residuals r = Compare(fit_.station, fit_.orientation.value, sight.sight, *to);
        output = {.hz = r.hz, .slope = r.slope, .horizontal = r.horizontal, .height = r.height};
      } else if (const auto rise = HeightDifference(fit_.station, sight.sight);
                 rise && heights_[i] && fit_.station.place.height) {
        // Measured minus known: a rise of 2.5 from a station at 100 to a benchmark at 102.4 gives
        // 0.1.
        output.height = *rise - (*heights_[i] - *fit_.station.place.height);
      }
      if (targets_[i]) input_->Write(sight.target, *targets_[i]);
      input_->WriteResults(sight, output);
    }
  }

  const StationFit& fit() const { return fit_; }
  // Sights without a place are not passed to `solve`, so its indices differ from those of the
  // setup: if sight 1 is left out, known 1 is sight 2.
  int TargetOf(int known) const { return numbers_[known]; }  // the point of a sight that was given to `solve`

 private:
  void RunOnce(const Solve& solve) {
    std::vector<KnownSight> known;
    std::vector<KnownHeight> benchmarks;
    numbers_.clear();
    for (std::size_t i = 0; i < places_.size(); ++i) {
      if (heights_[i]) benchmarks.push_back({&setup().sights[i].sight, *heights_[i]});
      if (!places_[i]) continue;
      known.push_back({&setup().sights[i].sight, *places_[i], setup().sights[i].target});
      numbers_.push_back(setup().sights[i].target);
    }
    setup().station.name = os::ToUtf8(input_->NameOf(setup().point));
    try {
      fit_ = solve(setup().station, known, benchmarks);
    } catch (Trouble& trouble) {
      // Problems are put down to the station, except a misplaced one, which keeps the point it
      // came with. Caught by reference, the change survives the rethrow.
      if (trouble.problem != Problem::kMisplaced) trouble.point = setup().point;
      throw;
    }
    // Emptied on each run and, without sideshots, left so; Run and Write rely on an entry for each
    // sight.
    targets_.assign(places_.size(), std::nullopt);
    for (std::size_t i = 0; sideshots_ && i < places_.size(); ++i) {
      const SightInput& sight = setup().sights[i];
      if (sight.role != voskSurveyMeasurementRoleSideshot || sight.target < 0) continue;
      if (sight.sight.Locates()) targets_[i] = Locate(fit_.station, fit_.orientation, sight.sight);
    }
  }

  Input* input_;
  bool sideshots_;
  std::vector<std::optional<Place>> places_;    // known targets, by sight
  std::vector<std::optional<double>> heights_;  // of those without a place
  std::vector<std::optional<Target>> targets_;  // new ones
  std::vector<int> numbers_;
  StationFit fit_;
};

}  // namespace

HRESULT TacheometryMethod::ComputeFrom(Input* input) {
  StationComputation computation(input, true);
  const Place place = input->KnownPlaceOf(computation.setup().point, Problem::kNoStationPosition);
  computation.Run(corrections_, [&](const Station& station, std::span<const KnownSight> sights, auto) {
    StationFit fit{.station = station};
    // The station of the setup comes without its place, and each run starts from it again.
    fit.station.place = place;
    const auto orientation = Orient(fit.station, sights);
    if (!orientation) throw Trouble(Problem::kNoOrientation);
    fit.orientation = *orientation;
    return fit;
  });
  computation.Write();
  SetOrientation(computation.fit().orientation);
  return S_OK;
}

template <class Self, class Interface>
HRESULT PlaceMethod<Self, Interface>::ComputePlace(Input* input, bool withDistances) {
  StationComputation computation(input, sideshots_);
  computation.Run(this->corrections_, [&](const Station& station, auto sights, auto benchmarks) {
    // Points that one station has placed lie aside together, and look better than they are: none counts as
    // more exact than all are on average.
    std::vector<double> deviations;
    double mean = 0;
    for (const KnownSight& sight : sights) {
      const Covariance known = input->AccuracyOf(sight.point);
      deviations.push_back(std::sqrt((known.ee + known.nn) / 2));
      mean += deviations.back() / static_cast<double>(sights.size());
    }
    // Deviations of 0, 3 and 6 mm have a mean of 3 and become 3, 3 and 6.
    for (double& deviation : deviations) deviation = std::max(deviation, mean);
    return FitStation(station, sights, withDistances, benchmarks, deviations);
  });
  const StationFit& fit = computation.fit();
  input->Write(computation.setup().point, {fit.station.place, fit.station.covariance});
  computation.Write();
  orientation_ = OrientationValues(fit.orientation);
  // Outliers are reported after place, residuals and orientation have been stored, so these are
  // there along with the message.
  if (fit.outliers.empty()) return S_OK;
  std::vector<int> outliers;
  for (const int sight : fit.outliers) outliers.push_back(computation.TargetOf(sight));
  std::u16string told =
      common::FilledText(fit.areOutliersFound ? IDS_OUTLIERS : IDS_CONTRADICTORY, {input->NamesOf(outliers)});
  if (withDistances && !fit.areOutliersFound) told += u' ' + os::Text(IDS_DOUBTFUL_DISTANCES);
  if (fit.fitsOrdinaryControl) told += u' ' + os::Text(IDS_ORDINARY_CONTROL);
  return ReportProblem(Self::kClass, E_SCOMP_OUTLIERSDETECTED, told);
}

// Offers no second solution: the place is set to null, the two VARIANTs are left untouched, and
// S_FALSE tells this without being a failure.
HRESULT FreeStationMethod::GetSecondSolution(ISurveyCoordinate** place, VARIANT*, VARIANT*) {
  if (place) *place = nullptr;
  return S_FALSE;
}

HRESULT FreeStationMethod::ComputeFrom(Input* input) { return ComputePlace(input, true); }

// Differs from the free station only in leaving distances out of the fit.
HRESULT ResectionMethod::ComputeFrom(Input* input) { return ComputePlace(input, false); }

}  // namespace survey_engine
