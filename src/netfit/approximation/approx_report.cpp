/*
 * Writes the .re3 text report on a run's approximate coordinates. After the banner come the
 * stations that lack a position or a height, then the similarity results: either what kept the
 * transformations from being made, or a table of the differences at the known stations. OpenReport
 * has to succeed first, since the helpers print through run.report.
 */
#include "netfit/approximation/approx_report.h"

#include <algorithm>

#include "netfit/format.h"
#include "netfit/report.h"

namespace netfit {
namespace {

void WriteNotComputed(const Run& run, const std::vector<Approximate>& stations) {
  const uint32_t dimension = run.settings.dimension;
  bool begun = false;
  for (uint32_t s = 1; s < stations.size(); ++s) {
    if (run.stations[s].use == Use::OffByCaller) continue;
    // Dimension 1 needs heights alone, 2 positions alone, 3 both: in a 2D run a station with a
    // position but no height is complete and isn't listed.
    const bool position = !stations[s].hasPosition && dimension != 1;
    const bool height = !stations[s].hasHeight && dimension != 2;
    if (!position && !height) continue;
    // The heading waits for the first gap, so a complete network gets neither heading nor list.
    if (!begun) Print(*run.report, "\n%s\n\n", Text::NotComputedStations);
    begun = true;
    Print(*run.report, "%16s  %18s  %6s  %s\n", run.Name(s),
          position ? Format("%s %s", Text::Latitude, Text::Longitude) : "",
          height ? LoadText(Text::Height) : "", Text::NotComputed);
  }
}

void WriteNoTransformation(const Run& run, const std::vector<Approximate>& stations) {
  int positions = 0, heights = 0;
  for (const Known& k : run.known) {
    if (run.stations[k.station].use != Use::Used) continue;
    // A station counts when both coordinates are known and a position was computed; a latitude
    // alone adds 0.
    positions += k.known[0] && k.known[1] && stations[k.station].hasPosition;
    heights += k.known[2] && stations[k.station].hasHeight;
  }
  // With enough stations the line says that the transformation wasn't computed, else what is
  // lacking. One position and one height in 3D give one line of each sort.
  auto write = [&](bool enough, Text notEnough, Text transformation) {
    Print(*run.report, "%s\n",
          enough ? Format("%s %s", transformation, Text::NotComputed) : std::string(LoadText(notEnough)));
  };
  if (run.settings.dimension != 1)
    write(positions >= 2, Text::NotEnoughKnownCoordinates, Text::SimilarityToKnownCoordinates);
  if (run.settings.dimension != 2)
    write(heights >= 1, Text::NotEnoughKnownHeights, Text::SimilarityToKnownHeights);
}

void WriteDifferences(const Run& run, const KnownStationFit& fit) {
  constexpr char kRow[] = "%16s  %11s %5s  %11s %5s  %11s %5s\n";
  const std::string unit = "(" + run.settings.linearUnit + ")";
  Print(*run.report, kRow, Text::Station, Text::DiffLatitude, "", Text::DiffLongitude, "", Text::DiffHeight,
        "");
  Print(*run.report, kRow, "", unit, "", unit, "", unit, "");
  for (const auto& [station, difference] : fit.differences) {
    auto mark = [&, s = station](const std::vector<uint32_t>& used) {
      return std::find(used.begin(), used.end(), s) != used.end() ? std::string_view()
                                                                  : LoadText(Text::NotUsedShort);
    };
    std::string north, east, height;
    // A missing difference leaves its cell and mark blank, so it can't be taken for a zero.
    if (difference.plane) {
      north = LengthText(run, difference.plane->y, 11);
      east = LengthText(run, difference.plane->x, 11);
    }
    if (difference.height) height = LengthText(run, *difference.height, 11);
    const std::string_view positionMark = difference.plane ? mark(fit.positions) : "";
    Print(*run.report, kRow, run.Name(station), north, positionMark, east, positionMark, height,
          difference.height ? mark(fit.heights) : "");
  }
}

}  // namespace

bool WriteApproximationReport(Run& run, const KnownStationFit& fit,
                              const std::vector<Approximate>& stations) {
  if (!OpenReport(run, ".re3")) return false;
  WriteBanner(run, Text::ApproxTitle, Text::ApproxBanner1, Text::ApproxBanner2, Text::ApproxBanner3);
  Print(*run.report, "%uD %s %s %s %s\n", run.settings.dimension, Text::ApproxComputation, Text::On,
        EllipsoidName(run), Text::Ellipsoid);
  WriteNotComputed(run, stations);
  Print(*run.report, "\n%s\n\n", Text::SimilarityResults);
  // One height is enough for a shift, but one position can't fix a rotation.
  if (fit.positions.size() < 2 && fit.heights.empty())
    WriteNoTransformation(run, stations);
  else
    WriteDifferences(run, fit);
  return FinishReport(run);
}

}  // namespace netfit
