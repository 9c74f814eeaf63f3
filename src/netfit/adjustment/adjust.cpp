/*
 * Solves a network by weighted least squares, iterates until the corrections are small, and
 * follows that with precision and test values. Adjust expects the design matrix and weights to be
 * filled by Linearise; it factorises them, and Iterate then alternates solving with new
 * linearisation. The functions share one Run: Solve leaves residuals in its rows and corrects its
 * unknowns, and weights and normal equations are formed anew for each further step.
 * HoldKnownStations comes after Adjust, whose residuals and variance factor it reuses, and
 * FinishObservations comes last, since it changes the units of the rows.
 */
#include "netfit/adjustment/adjust.h"

#include <algorithm>
#include <cmath>

#include "netfit/adjustment/covariance_file.h"
#include "netfit/adjustment/precision.h"
#include "netfit/adjustment/reliability.h"
#include "netfit/adjustment/variance.h"
#include "netfit/model/design.h"
#include "netfit/model/geometry.h"
#include "netfit/model/observed.h"
#include "netfit/model/relations.h"
#include "netfit/model/weights.h"

namespace netfit {

std::string DescribeSingular(const Run& run, uint32_t number) {
  const Unknown& u = run.unknowns[number];
  auto ofStation = [&](Text text) { return Format("%s %s", text, run.Name(u.station)); };
  auto numbered = [&](Text text) { return Format("%s%u", text, u.index); };
  switch (u.kind) {
    case UnknownKind::Latitude:
    case UnknownKind::Longitude:
      return ofStation(Text::SingularPosition);
    case UnknownKind::Height:
      return ofStation(Text::SingularHeight);
    case UnknownKind::Orientation:
      return ofStation(Text::SingularStation) + " " + numbered(Text::OrientationR);
    case UnknownKind::Scale:
      return numbered(Text::SingularScale);
    case UnknownKind::Refraction:
      return numbered(Text::SingularRefraction);
    case UnknownKind::AzimuthOffset:
      return numbered(Text::SingularAzimuthOffset);
    case UnknownKind::GpsParameter:
      // GPS parameters count from 1: index 1 gives SingularGpsRotationX itself, index 3 the text
      // two places on. The texts must therefore stand in the enumeration in the order of the
      // parameters.
      return std::string(
          LoadText(static_cast<Text>(static_cast<int>(Text::SingularGpsRotationX) + u.index - 1)));
    case UnknownKind::DeflectionEast:
      return ofStation(Text::SingularDeflectionEast);
    case UnknownKind::DeflectionNorth:
      return ofStation(Text::SingularDeflectionNorth);
    case UnknownKind::Rotation:
      return std::string(LoadText(u.index == 1 ? Text::SingularRotationEast : Text::SingularRotationNorth));
    case UnknownKind::LocalParameter:
      break;
  }
  return Format("%s %s %u", Text::SingularityIn, Text::LocalParameters, u.index);
}

namespace {

// The other end of a sight without length, which has no direction to start from; 0: none.
uint32_t StationAtTheSamePlace(const Run& run, uint32_t station) {
  const StationGeometry& at = run.geometry[station];
  for (const Row& row : run.rows) {
    // Rows of other kinds may number something else in `record`, such as a known station, so the
    // kind is tested before the observation is looked up.
    if (row.kind != Kind::Direction && row.kind != Kind::Distance && row.kind != Kind::ZenithAngle) continue;
    const Observation& record = run.observations[row.record];
    if (record.from != station && record.to != station) continue;
    const uint32_t other = record.from == station ? record.to : record.from;
    // Compared exactly and without the height: stations a millimetre apart don't count as one
    // place.
    if (run.geometry[other].lat == at.lat && run.geometry[other].lon == at.lon) return other;
  }
  return 0;
}

bool Factorise(Run& run) {
  const std::vector<uint32_t> singular = FactoriseNormal(run);
  if (singular.empty()) return true;
  Error(run, "sfprodnorm", Text::NormalMatrixSingular);
  const uint32_t station = run.unknowns[singular.front()].station;
  // Unknowns that belong to no station have station 0 and skip the search.
  if (const uint32_t other = station ? StationAtTheSamePlace(run, station) : 0) {
    return Error(run, "findsingular", Text::EqualCoordinates, run.Name(station), run.Name(other));
  }
  return Error(run, "findsingular", DescribeSingular(run, singular.front()));
}

// Corrections of positions come in metres and are divided by a length to give radians: 0.064 m
// over 6,400,000 m adds 1e-8. A scale factor is corrected relatively, so 1.00002 with 1e-5 becomes
// about 1.00003.
void Correct(Run& run, const std::vector<double>& corrections) {
  for (uint32_t i = 1; i <= run.unknowns.Count(); ++i) {
    Unknown& u = run.unknowns[i];
    const StationGeometry& s = run.geometry[u.station];
    if (u.kind == UnknownKind::Latitude)
      u.value += corrections[i] / (s.m + s.h);
    else if (u.kind == UnknownKind::Longitude)
      u.value += corrections[i] / ((s.n + s.h) * s.cosLat);
    else if (u.kind == UnknownKind::Scale)
      u.value *= 1 + corrections[i];
    else
      u.value += corrections[i];
  }
}

// Steps before the first solution. Later ones belong to an iteration, whose number the window shows.
void ShowPreparation(const Run& run, Text step) {
  if (run.iterations == 0) run.ShowStep(step);
}

// One linear step: corrects the unknowns and leaves the residuals in the rows.
std::vector<double> Solve(Run& run) {
  // The normal equations must already be factorised for the present design and weights; only the
  // right-hand side is formed here.
  const std::vector<double> misclosures = run.Residuals();
  const std::vector<double> x =
      run.normal.Solve(MultiplyTransposed(run.design, Multiply(run.weights, misclosures)));
  const std::vector<double> change = Multiply(run.design, x);
  // What the linear model leaves over: a misclosure of 0.012 and a change of 0.010 give a residual
  // of 0.002. Index 0 is a filler.
  for (size_t r = 1; r < run.rows.size(); ++r) run.rows[r].residual = misclosures[r] - change[r];
  Correct(run, x);
  return x;
}

// The largest correction of a coordinate; if that is small enough, but another unknown moved by more than its
// standard deviation, a value above the criterion.
double Convergence(Run& run, const std::vector<double>& corrections, uint32_t& unknown) {
  double largest = 0;
  for (uint32_t i = 1; i <= run.unknowns.Count(); ++i)
    if (IsCoordinate(run.unknowns[i].kind) && !(std::fabs(corrections[i]) <= largest)) {
      largest = std::fabs(corrections[i]);
      unknown = i;
    }
  const double criterion = run.settings.iterationCriterion;
  // Written as a negation so that a NaN is returned here too, for the caller's test of finiteness.
  // Past this line the coordinates have converged, and only then is the inverse computed.
  if (!(largest <= criterion)) return largest;
  run.normal.Invert();
  for (uint32_t i = 1; i <= run.unknowns.Count(); ++i) {
    if (IsCoordinate(run.unknowns[i].kind)) continue;
    double ratio = std::fabs(corrections[i]) / std::sqrt(run.normal.Cofactor(i, i));
    // A rotation may move by up to ten standard deviations before it asks for another step.
    if (run.unknowns[i].kind == UnknownKind::Rotation) ratio *= 0.1;
    if (ratio >= 1) {
      unknown = i;
      // Puts the ratio on the scale of the criterion: with a criterion of 0.0001 m, 1.5 standard
      // deviations return 0.00015, so the caller iterates again.
      return ratio * criterion;
    }
  }
  return largest;
}

bool Iterate(Run& run) {
  const Settings& s = run.settings;
  bool repeat = false;
  // The largest first correction of a round: none may exceed its double. Each round has other weights, so
  // coordinates that fitted the ones before move again.
  double first = 0;
  for (uint32_t round = 0;; ++round) {
    uint32_t unknown = 1;
    run.iterations = 0;
    for (bool isFirst = true;; isFirst = false) {
      // The first step of round 0 solves what Adjust has just factorised. Later steps, and the
      // first of a repeated round, have to linearise at the corrected unknowns.
      if (!isFirst || repeat) {
        ++run.iterations;
        if (run.progress) run.progress->SetText(Format("%s %u", Text::Iteration, run.iterations));
        if (!Linearise(run)) return false;
        // Linearise fills the weights anew, so they are rescaled after it in each step of a
        // repeated round, and before Factorise uses them.
        if (repeat) RescaleWeights(run);
        if (!Factorise(run)) return false;
      }
      run.maxCorrection = Convergence(run, Solve(run), unknown);
      if (isFirst) first = std::max(first, run.maxCorrection);
      const bool coordinate = IsCoordinate(run.unknowns[unknown].kind);
      // With a largest first correction of 0.5 m, a later one of 1.2 m exceeds the double, 1.0 m,
      // and ends the adjustment.
      if (!std::isfinite(run.maxCorrection) || (coordinate && run.maxCorrection > 2 * first))
        return Error(run, "iteradjust", Text::Diverging, run.Name(run.unknowns[unknown].station));
      // The first solution of round 0 isn't counted: a limit of 5 allows six solutions there and
      // five in a repeated round.
      if (run.maxCorrection <= s.iterationCriterion || run.iterations >= s.maxIterations) break;
    }
    // The estimate comes before the test of the limit, so variances are estimated after the last
    // round as well, though no solution follows.
    repeat = s.varCompMode != 0 && EstimateVariances(run) && round < s.maxVarCompIterations;
    if (repeat) continue;
    // Reaching the limit of iterations gives a warning only; the last solution stands and the
    // adjustment goes on.
    if (run.maxCorrection > s.iterationCriterion) {
      const Unknown& u = run.unknowns[unknown];
      if (IsCoordinate(u.kind))
        Warning(run, "iteradjust", Text::IterationExceededForStation, run.Name(u.station));
      else
        Warning(run, "iteradjust", Text::Iteration, Text::ToleranceExceeded);
    }
    return true;
  }
}

// The weighted square sum of the residuals over the redundancy: a sum of 30 with redundancy 20
// gives 1.5. Without redundancy it is 0, which also avoids the division.
double VarianceFactor(const Run& run) {
  if (run.Redundancy() == 0) return 0;
  const std::vector<double> residuals = run.Residuals(), weighted = Multiply(run.weights, residuals);
  double sum = 0;
  for (size_t r = 1; r < residuals.size(); ++r) sum += residuals[r] * weighted[r];
  return sum / run.Redundancy();
}

void ScaleWeights(Run& run, double varianceFactor) {
  for (double& weight : run.weights.val) weight /= varianceFactor;
}

bool IsFullMatrixWanted(const Settings& s) {
  return s.outputFormat == 1 || s.outputFormat == 3 || s.outputFormat == 4;
}

}  // namespace

bool UsesEstimatedFactor(const Run& run) {
  // Reads run.fTest, so Adjust has to set that first. Setting 2 takes the estimated factor
  // regardless of the test, setting 1 only when the test exceeds its critical value.
  if (run.settings.design || run.Redundancy() == 0) return false;
  return run.settings.varianceFactor == 2 || (run.settings.varianceFactor == 1 && run.fTest > run.critical.f);
}

bool Linearise(Run& run) {
  ShowPreparation(run, Text::FillDesign);
  FillDesign(run);
  ShowPreparation(run, Text::FillWeights);
  if (!FillWeights(run, false)) return false;
  if (!run.settings.design) FillObserved(run);
  return true;
}

std::vector<uint32_t> FactoriseNormal(Run& run) {
  ShowPreparation(run, Text::FactorisePattern);
  ShowPreparation(run, Text::FillNormal);
  std::vector<uint32_t> open =
      run.normal.Factorise(run.design, run.weights, run.constraints, run.settings.singularityCriterion);
  // An unknown noted in the run as open counts as singular even if the factorisation itself finds
  // none.
  if (run.openUnknown && open.empty()) return {run.openUnknown};
  return open;
}

bool Adjust(Run& run) {
  const Settings& s = run.settings;
  if (!Factorise(run)) return false;
  if (!s.design) {
    if (!Iterate(run)) return false;
    run.fTest = VarianceFactor(run);
    if (UsesEstimatedFactor(run)) {
      // Residuals that are all zero give a factor of 0, by which the weights couldn't be divided.
      const double factor = std::max(run.fTest, 1e-32);
      // The normal equations are scaled along with the weights, so the two still agree without
      // another factorisation.
      run.normal.Scale(factor);
      ScaleWeights(run, factor);
    }
  }
  const bool own = s.phase != Phase::Constrained;  // else HoldKnownStations tells the precision
  if (own && IsFullMatrixWanted(s) && !WriteFullCovariance(run)) return false;
  run.ShowStep(Text::ComputeInverse);
  run.normal.Invert();
  if (own && s.outputFormat == 2 && !WriteStationCovariances(run)) return false;
  if (own) {
    run.ShowStep(Text::ComputePrecision);
    FindPrecision(run);
  }
  run.ShowStep(Text::ComputeTests);
  return TestObservations(run);
}

bool HoldKnownStations(Run& run) {
  const Settings& s = run.settings;
  run.ShowStep(Text::ComputeConstrained);
  // Solve overwrites the residuals in the rows; this copy keeps those of Adjust, which are put
  // back after the loop.
  const std::vector<Row> weighted = run.rows;
  // The first step goes by the residuals. Known stations that moved by centimetres turn a small network too
  // far for one step.
  for (uint32_t step = 0;; ++step) {
    if (!FillWeights(run, true)) return false;
    RescaleWeights(run);
    // FillWeights has dropped the earlier scaling, so it is repeated in each step, with the factor
    // found by Adjust and not one from these residuals.
    if (UsesEstimatedFactor(run)) ScaleWeights(run, std::max(run.fTest, 1e-32));
    if (!Factorise(run)) return false;
    if (s.design) break;
    uint32_t unknown = 1;
    const double largest = Convergence(run, Solve(run), unknown);
    if (largest <= s.iterationCriterion || step >= s.maxIterations) {
      // The limit of steps ends the loop without a message; the larger correction of both
      // solutions is kept in the run.
      run.maxCorrection = std::max(run.maxCorrection, largest);
      break;
    }
    FillDesign(run);
    FillObserved(run);
  }
  run.rows = weighted;
  if (IsFullMatrixWanted(s) && !WriteFullCovariance(run)) return false;
  run.normal.Invert();
  if (s.outputFormat == 2 && !WriteStationCovariances(run)) return false;
  run.ShowStep(Text::ComputePrecision);
  FindPrecision(run);
  return true;
}

void FinishObservations(Run& run) {
  const bool design = run.settings.design;
  for (uint32_t r = 1; r <= run.Rows(); ++r) {
    Row& row = run.rows[r];
    bool relative = row.kind == Kind::Distance;
    // Outside a design, a length relation in a group below 9 whose observed value is practically 0
    // isn't relative and is finished further down, without multiplying by a length.
    if (row.kind == Kind::Relation && IsLengthRelation(row.group))
      relative = design || std::fabs(row.observed) > 1e-16 || row.group >= 9;
    if (relative) {
      double length = row.computed;
      if (design) {
        // Linearise skips FillObserved for a design, so the length is computed from the geometry
        // now.
        if (row.kind == Kind::Relation) FillRelation(run, row);
        length =
            row.kind == Kind::Relation ? row.computed : LineOf(run, run.observations[row.record]).distance;
      } else {
        // Has to come before `computed` is replaced: 2e-6 times 1500 m gives 0.003 m, and an
        // observed 1500.010 m becomes 1500.007 m.
        row.residual *= row.computed;
        length = row.computed = row.observed - row.residual;
      }
      row.sdAdjusted *= length;
      row.mdb *= length;
      continue;
    }
    if (design || row.kind == Kind::Direction) continue;
    const StationGeometry* s =
        IsMeasured(row.kind) || row.kind == Kind::GpsParameter || row.kind == Kind::InnerConstraint
            ? nullptr
            : &run.geometry[run.known[row.record].station];
    row.computed = row.observed - row.residual;
    // A zenith reading beyond half a circle grows as the zenith angle falls, so its residual is
    // added: 4.7 with a residual of 0.00001 gives 4.70001.
    if (row.kind == Kind::ZenithAngle && row.observed > geodesy::kPi)
      row.computed = row.observed + row.residual;
    // The residual of a known position is in metres, the observed value in radians; the conversion
    // is that of Correct.
    if (row.kind == Kind::KnownLatitude) row.computed = row.observed - row.residual / (s->m + s->h);
    if (row.kind == Kind::KnownLongitude)
      row.computed = row.observed - row.residual / ((s->n + s->h) * s->cosLat);
    if (row.kind == Kind::HeightDifference && run.settings.geoid) {
      const Observation& o = run.observations[row.record];
      // With geoid heights of 43.2 m at the far end and 43.0 m at the near one, 12.500 m becomes
      // 12.300 m.
      row.computed -= run.stations[o.to].geoidHeight - run.stations[o.from].geoidHeight;
    }
  }
}

}  // namespace netfit
