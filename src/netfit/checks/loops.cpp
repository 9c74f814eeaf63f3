/*
 * Searches each kind of observation for closed loops and has them reported. ComputeLoops collects
 * the station pairs of one kind, hands them to FindLoops and passes the loops to the matching
 * section of a LoopReports shared by all searches. The dimension of the settings decides which
 * kinds take part.
 */
#include "netfit/checks/loops.h"

#include <unordered_set>

#include "netfit/checks/loop_graph.h"
#include "netfit/checks/loop_reports.h"

namespace netfit {
namespace {

using Connections = std::vector<std::pair<uint32_t, uint32_t>>;

template <class Condition>
Connections Select(const Run& run, const Condition& condition) {
  Connections connections;
  // Record 0 is skipped, as in LoopReports. Repeated pairs may stay, since FindLoops accepts them.
  for (size_t i = 1; i < run.observations.size(); ++i)
    if (const Observation& o = run.observations[i]; condition(o)) connections.emplace_back(o.from, o.to);
  return connections;
}

// Pointings in both directions, with a distance that can be used in the plane.
Connections SelectDirections(const Run& run) {
  auto directed = [](uint32_t from, uint32_t to) { return uint64_t{from} << 32 | to; };
  std::unordered_set<uint64_t> directions, distances;
  for (const Observation& o : run.observations) {
    const DistanceUse use = UseOfDistance(o, 2);
    if (use == DistanceUse::Horizontal || use == DistanceUse::Reduced)
      distances.insert(PairKey(o.from, o.to));
    // Both sets must be complete before the selection below, because the opposite pointing may
    // come later in the records.
    if (o.IsUsed(0, Kind::Direction)) directions.insert(directed(o.from, o.to));
  }
  return Select(run, [&](const Observation& o) {
    // A loop needs an angle at its stations, thus pointings from both ends. With 1 to 2, 2 to 1
    // and 2 to 3, only the first two are selected.
    return o.IsUsed(0, Kind::Direction) && o.dimension != 1 && directions.contains(directed(o.to, o.from)) &&
           distances.contains(PairKey(o.from, o.to));
  });
}

}  // namespace

void ComputeLoops(const Run& run, CLoopResultsPtrArray& found) {
  LoopReports reports(run);
  bool any = false;
  auto search = [&](Text step, Text computation, const Connections& connections, const auto& report) {
    run.ShowStep(step);
    const StationLoops loops =
        FindLoops(static_cast<uint32_t>(run.stations.size()) - 1, connections, [&](size_t count, size_t all) {
          if (run.progress && count % 100 == 0)
            run.progress->SetText(Format("%s %5u %s %5u", Text::Loop, count, Text::Of, all));
        });
    // Without loops, neither the second step nor a section heading appears.
    if (loops.empty()) return;
    any = true;
    run.ShowStep(computation);
    report(loops);
  };
  // Dimension 1 leaves out positions and 2 leaves out heights; otherwise both are searched.
  const bool positions = run.settings.dimension != 1, heights = run.settings.dimension != 2;
  if (positions) {
    search(Text::FindBaselineLoops, Text::ComputeBaselineLoops,
           Select(run, [](const Observation& o) { return o.IsUsed(0, Kind::Baseline); }),
           [&](const StationLoops& loops) { reports.Baselines(loops, found); });
    search(Text::FindDirectionLoops, Text::ComputeDirectionLoops, SelectDirections(run),
           [&](const StationLoops& loops) { reports.Directions(loops); });
  }
  if (heights) {
    search(Text::FindHeightLoops, Text::ComputeHeightLoops,
           Select(run, [](const Observation& o) { return o.IsUsed(0, Kind::HeightDifference); }),
           [&](const StationLoops& loops) { reports.HeightDifferences(loops, found); });
    search(Text::FindZenithLoops, Text::ComputeZenithLoops,
           Select(run,
                  [](const Observation& o) {
                    return o.IsUsed(1, Kind::Distance) && o.IsUsed(2, Kind::ZenithAngle) && o.dimension != 2;
                  }),
           [&](const StationLoops& loops) { reports.ZenithAngles(loops); });
  }
  // Printed once, after all searches came back empty.
  if (!any) Print(*run.report, "\n%s\n", Text::NoLoopsFound);
}

}  // namespace netfit
