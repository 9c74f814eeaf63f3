/*
 * Puts the steps of each run in order and stops at the first required one that fails. A Run starts
 * from a Setup, with heights raised to the ellipsoid if a geoid is used. BuildProblem, shared by
 * the adjustment and the input check, turns records into rows, unknowns and critical values. The
 * loops need no rows and skip it. After an adjustment, FinishStations copies the unknowns into the
 * results and lowers the heights again.
 */
#include "netfit/drivers.h"

#include "netfit/adjustment/adjust.h"
#include "netfit/adjustment/free_observations.h"
#include "netfit/adjustment/statistics.h"
#include "netfit/adjustment/variance.h"
#include "netfit/approximation/approx.h"
#include "netfit/checks/input_check.h"
#include "netfit/checks/loops.h"
#include "netfit/model/ordering.h"
#include "netfit/model/prepare.h"
#include "netfit/model/relations.h"
#include "netfit/model/rows.h"
#include "netfit/model/weights.h"
#include "netfit/report.h"
#include "netfit/select.h"
#include "netfit/setup.h"

namespace netfit {
namespace {

// From the records to the algebraic problem, the critical values of its tests included.
bool BuildProblem(Run& run) {
  PrepareRelations(run);
  DeselectObservations(run);
  DeselectStations(run);
  // Filtering comes before BuildRows, so that the rows are built from what is left.
  if (run.settings.filterFreeObservations) FilterFreeObservations(run);
  BuildRows(run);
  OrderStations(run);
  if (!PrepareData(run)) return false;
  // The redundancy is asked for only after rows and unknowns have been prepared.
  run.critical = FindCriticalValues(run.settings, run.Redundancy());
  return true;
}

// Results are coordinates of every station with an unknown; heights above the geoid again.
void FinishStations(Run& run) {
  // Results that exist already are kept and only overwritten where a station has unknowns.
  if (run.results.empty()) run.results.resize(run.stations.size());
  for (uint32_t s : run.active) {
    const StationGeometry& g = run.geometry[s];
    StationResult& result = run.results[s];
    // Index 0 means that there is no such unknown. A position needs both of its unknowns.
    result.hasPosition = g.latitude && g.longitude;
    result.hasHeight = g.height != 0;
    if (result.hasPosition) {
      result.lat = run.unknowns[g.latitude].value;
      result.lon = run.unknowns[g.longitude].value;
    }
    if (result.hasHeight) result.h = run.unknowns[g.height].value;
  }
  // Undoes what the constructor of Run added: a height of 50 with a geoid height of 43 was used as
  // 93 and becomes 50 again. Doing this twice would lower the stations twice.
  if (!run.settings.geoid) return;
  for (size_t s = 1; s < run.stations.size(); ++s) {
    run.stations[s].h -= run.stations[s].geoidHeight;
    if (run.results[s].hasHeight) run.results[s].h -= run.stations[s].geoidHeight;
  }
}

// For runs that can't go on with a network ClassifyNetwork refuses; the message is written here.
bool RequireConfiguration(Run& run) {
  return ClassifyNetwork(run) ? true : Error(run, "main", Text::IllegalAdjustmentMode);
}

void ShowProgram(const Run& run, Text title) {
  // A run may have no progress display.
  if (run.progress) run.progress->SetText(Format("%s  %s %s", title, Text::Version, kVersion));
}

}  // namespace

Run::Run(const Setup& from, std::string name)
    : setup(from),
      settings(from.settings),
      ellipsoid(from.ellipsoid),
      prefix(std::move(name)),
      stations(from.stations),
      known(from.known),
      observations(from.observations) {
  // The computation works with ellipsoidal heights throughout, so the geoid height is added once,
  // at the start.
  if (settings.geoid)
    for (Station& station : stations) station.h += station.geoidHeight;
}

std::vector<double> Run::Residuals() const {
  std::vector<double> residuals;
  // Takes every entry of the rows, so a residual has the same index as its row.
  for (const Row& row : rows) residuals.push_back(row.residual);
  return residuals;
}

// Approximate coordinates and, except in a design, observations must pass CheckInput before
// anything is built.
bool RunAdjustment(Run& run) {
  if (!CheckInput(run, true, !run.settings.design)) return false;
  ClassifyNetwork(run);
  if (!BuildProblem(run) || !Linearise(run)) return false;
  SetUpVarianceGroups(run);
  if (!Adjust(run)) return false;
  // Known stations are held in a further step, in the constrained phase only.
  if (run.settings.phase == Phase::Constrained && !HoldKnownStations(run)) return false;
  FinishObservations(run);
  if (run.freeStations) AdjustFreeObservations(run);
  // Last, because it takes the geoid heights off the stations, while earlier steps count on
  // ellipsoidal ones.
  FinishStations(run);
  return true;
}

bool RunInputCheck(Run& run) {
  ShowProgram(run, Text::CheckTitle);
  // The whole problem is set up before the report is opened, so a failure up to here leaves no new
  // report.
  if (!CheckInput(run, true, !run.settings.design) || !RequireConfiguration(run) || !BuildProblem(run) ||
      !Linearise(run) || !FillWeights(run, true))
    return false;
  if (!OpenReport(run, ".di3")) return false;
  WriteBanner(run, Text::CheckTitle, Text::CheckBanner1, Text::CheckBanner2, Text::CheckBanner3);
  WriteSummary(run);
  CheckConfiguration(run);
  // A design has no readings to compare; its configuration and coinciding stations are still
  // checked.
  if (!run.settings.design) {
    run.ShowStep(Text::CheckObservations);
    CheckObservations(run);
    CheckAgainstApproximations(run);
    CheckIdenticalObservations(run);
  }
  run.ShowStep(Text::CheckCoinciding);
  // A pure height network is left out, as its stations have no positions to compare.
  if (run.settings.dimension != 1) CheckCoincidingStations(run);
  run.ShowStep(Text::EndOfProgram);
  return FinishReport(run);
}

bool RunApproximations(Run& run) {
  if (!CheckInput(run, false, true)) return false;
  ClassifyNetwork(run);
  return ComputeApproximations(run);
}

bool RunLoops(Run& run, CLoopResultsPtrArray& found) {
  ShowProgram(run, Text::LoopsTitle);
  if (!CheckInput(run, true, true) || !RequireConfiguration(run)) return false;
  DeselectObservations(run);
  // No rows are built here, so a fixed 2 takes the place of the redundancy that BuildProblem
  // passes.
  run.critical = FindCriticalValues(run.settings, 2);
  if (!OpenReport(run, ".vu3")) return false;
  WriteBanner(run, Text::LoopsTitle, Text::LoopsBanner1, Text::LoopsBanner2, Text::LoopsBanner3);
  WriteLoopSettings(run);
  ComputeLoops(run, found);
  run.ShowStep(Text::EndOfProgram);
  return FinishReport(run);
}

}  // namespace netfit
