/*
 * Runs the checks that precede an adjustment, each writing a titled section to the report, with a
 * line that says so when nothing was found. The configuration check factorises the normal
 * equations and hands the open unknowns to ListDefects. Two checks collect suspect rows in an
 * ObservationTable; the last two do without one, grouping records by equal keys and sorting
 * stations into a grid.
 */
#include "netfit/checks/input_check.h"

#include <array>
#include <bit>
#include <cmath>
#include <map>

#include "netfit/adjustment/adjust.h"
#include "netfit/checks/defects.h"
#include "netfit/checks/repeated.h"
#include "netfit/format.h"
#include "netfit/model/relations.h"

namespace netfit {
namespace {

void WriteHead(const Run& run, Text title) { Print(*run.report, "\n%s\n\n", title); }

void WriteCriticalValue(const Run& run, double factor) {
  Print(*run.report, "%s %4.1f %s %4.2f\n", Text::CriticalValueIs, factor, Text::TimesCriticalValueOf,
        run.critical.w);
}

}  // namespace

void CheckConfiguration(Run& run) {
  const std::vector<uint32_t> open = FactoriseNormal(run);
  WriteHead(run, Text::ConfigurationDefects);
  std::string criterion = Format("%.1E", run.settings.singularityCriterion);  // "1.0E-06", shown as 1.0e-006
  criterion[3] = 'e';
  // Pads the exponent to three digits: index 5 lies just behind its sign, and "1.0e-06" with 7
  // characters gets 8 - 7 = 1 zero. The minimum keeps the unsigned difference from wrapping round
  // when the text is longer than 8.
  criterion.insert(5, 8 - std::min<size_t>(criterion.size(), 8), '0');
  Print(*run.report, "%s %s\n", Text::SingularityCriterion, criterion);
  run.ShowStep(Text::CheckConfiguration);
  if (open.empty())
    Print(*run.report, "%s\n", Text::NoDefects);
  else
    ListDefects(run, open);
}

void CheckObservations(const Run& run) {
  WriteHead(run, Text::CheckOfObservations);
  WriteCriticalValue(run, 1);
  ObservationTable table(run);
  CheckRepeatedObservations(run, table);
  if (table.IsEmpty()) Print(*run.report, "%s\n", Text::NoSuspectObservations);
}

// Approximate coordinates are rough: half a misclosure must exceed ten times what the w-test would bear.
void CheckAgainstApproximations(const Run& run) {
  constexpr double kFactor = 10;
  WriteHead(run, Text::CheckAgainstApproximations);
  WriteCriticalValue(run, kFactor);
  ObservationTable table(run);
  for (uint32_t r = 1; r <= run.measuredRows; ++r) {
    const Row& row = run.rows[r];
    const bool relation = row.kind == Kind::Relation;
    if (row.kind == Kind::GpsCoordinate || row.kind == Kind::LocalCoordinate ||
        (row.kind == Kind::ZenithAngle && run.settings.dimension != 3) ||
        (relation && (row.group == 5 || row.group == 8 || row.group == 9)))
      continue;
    // The residual of these rows is relative and becomes a length by the computed value: 0.00001
    // at 2000 gives 0.02.
    const bool relative = row.kind == Kind::Distance || (relation && IsLengthRelation(row.group));
    const double misclosure = relative ? row.residual * row.computed : row.residual;
    // With a critical value of 3 and an sd of 0.01 the limit is 10 * 3 * 0.01 = 0.3, so a
    // misclosure must exceed 0.6. The negated comparison passes over a NaN as well.
    if (!(std::fabs(misclosure) / 2 > kFactor * run.critical.w * std::max(row.sd, 1e-32))) continue;
    if (table.IsEmpty()) {
      table.Begin();
      Print(*run.report, "\n");
    }
    table.Add(r, misclosure);
  }
  if (table.IsEmpty()) Print(*run.report, "%s\n", Text::NoSuspectObservations);
}

// ---- identical observations

namespace {

// What two records must have in common to be the same
// observation twice; empty for kinds that aren't compared.
std::vector<uint64_t> Identity(const Observation& o) {
  // One bit for each kind in use: direction and distance give 1 + 2 = 3. The sum stays below 8, so
  // that the numbers 8 to 10 further down can't be mistaken for it.
  uint64_t kind = (o.IsUsed(0, Kind::Direction) ? 1 : 0) + (o.IsUsed(1, Kind::Distance) ? 2 : 0) +
                  (o.IsUsed(2, Kind::ZenithAngle) ? 4 : 0);
  std::vector<double> values;
  if (kind != 0) {
    values = {o.value[0], o.value[1], o.value[2], o.instrumentHeight, o.targetHeight};
  } else if (o.IsUsed(0, Kind::Azimuth)) {
    kind = 8;
    values = {o.value[0], o.instrumentHeight, o.targetHeight};
  } else if (o.IsUsed(0, Kind::HeightDifference)) {
    kind = 9;
    values = {o.value[0], o.sd[0]};
  } else if (o.IsUsed(0, Kind::Baseline)) {
    kind = 10;
    values = {o.value[0], o.value[1], o.value[2]};
  } else {
    return {};
  }
  std::vector<uint64_t> key{kind, o.from, o.to};
  // Bits are compared, not numbers: only exactly equal values match, and the keys keep a strict
  // order in the map even if a value is NaN.
  for (double value : values) key.push_back(std::bit_cast<uint64_t>(value));
  return key;
}

void WriteIdentical(const Run& run, uint32_t number, int nameWidth) {
  const Observation& o = run.observations[number];
  Print(*run.report, "%-6u%*s %*s", number, nameWidth, run.Name(o.from), nameWidth, run.Name(o.to));
  for (int k = 0; k < 3; ++k) {
    const bool angle = o.Has(k, Kind::Direction) || o.Has(k, Kind::ZenithAngle) || o.Has(k, Kind::Azimuth);
    if (o.IsUsed(k))
      Print(*run.report, " %3s %13s", ObservationCode(run, o, k),
            angle ? AngleText(run, o.value[k], 13) : LengthText(run, o.value[k], 13));
    else if (k == 1 && o.IsUsed(0, Kind::HeightDifference))  // the length of the levelling
      Print(*run.report, " %3s %13s", "", LengthText(run, o.sd[0], 13, 0));
    else
      Print(*run.report, " %3s %13s", "", "");
  }
  Print(*run.report, "\n");
}

}  // namespace

void CheckIdenticalObservations(const Run& run) {
  WriteHead(run, Text::IdenticalObservations);
  std::map<std::vector<uint64_t>, std::vector<uint32_t>> groups;
  for (uint32_t i = 1; i < run.observations.size(); ++i)
    if (std::vector<uint64_t> key = Identity(run.observations[i]); !key.empty())
      groups[std::move(key)].push_back(i);
  // The groups are ordered by the bits of their keys, which means nothing to a reader; this map
  // orders them by their lowest record number. It points into `groups`, which mustn't change from
  // here on.
  std::map<uint32_t, const std::vector<uint32_t>*> byFirst;
  for (const auto& [key, records] : groups)
    if (records.size() > 1) byFirst[records[0]] = &records;
  if (byFirst.empty()) {
    Print(*run.report, "%s\n", Text::NoSuspectObservations);
    return;
  }
  const int width = NameWidth(run);
  Print(*run.report, "\n%-6s%*s %*s", Text::Record, width, Text::Station, width, Text::Target);
  for (int k = 0; k < 3; ++k) Print(*run.report, " %3s %13s", "", Text::Reading);
  Print(*run.report, "\n");
  for (const auto& [first, records] : byFirst) {
    for (uint32_t i : *records) WriteIdentical(run, i, width);
    Print(*run.report, "\n");
  }
}

// ---- coinciding stations

void CheckCoincidingStations(const Run& run) {
  constexpr double kDistance = 2;
  constexpr uint32_t kMostPairs = 1000;  // more come from missing coordinates
  WriteHead(run, Text::CoincidingStations);
  Print(*run.report, "%s %3.1f %s\n", Text::MinimumStationDistance, kDistance / run.settings.linearUnitFactor,
        run.settings.linearUnit);

  // Stations in the cells of a grid: only neighbours can be close enough.
  using Cell = std::array<int64_t, 3>;
  std::map<Cell, std::vector<uint32_t>> cells;
  std::vector<geodesy::Xyz> places(run.stations.size());
  auto cellOf = [&](const geodesy::Xyz& p) {
    // A cell is as wide as the limit, so that points closer than that lie at most one cell apart
    // on each axis: x = 0.9 falls in cell 0, x = 2.8 in cell 1.
    return Cell{std::llround(p.x / kDistance), std::llround(p.y / kDistance), std::llround(p.z / kDistance)};
  };
  // Also when nobody observed it: perhaps it was, under another name.
  auto takesPart = [&](uint32_t s) { return run.setup.stations[s].use == Use::Used; };
  // Stations enter their cells in ascending order, which the binary search below relies on.
  for (uint32_t s = 1; s < run.stations.size(); ++s) {
    if (!takesPart(s)) continue;
    places[s] = run.ellipsoid.ToXyz({run.stations[s].lat, run.stations[s].lon, run.stations[s].h});
    cells[cellOf(places[s])].push_back(s);
  }
  uint32_t pairs = 0;
  for (uint32_t i = 1; i < run.stations.size(); ++i) {
    if (!takesPart(i)) continue;
    std::map<uint32_t, double> close;
    const Cell cell = cellOf(places[i]);
    for (int k = 0; k < 27; ++k) {
      // The digits of k in base 3, less one, are the steps along the axes: 13 is the cell itself,
      // 14 gives (1, 0, 0).
      const auto found = cells.find({cell[0] + k % 3 - 1, cell[1] + k / 3 % 3 - 1, cell[2] + k / 9 - 1});
      if (found == cells.end()) continue;
      // Begins behind station i, so that it isn't compared with itself and each pair is found
      // once.
      for (auto j = std::upper_bound(found->second.begin(), found->second.end(), i); j != found->second.end();
           ++j) {
        const geodesy::Xyz &p = places[i], &q = places[*j];
        const double d = std::hypot(p.x - q.x, p.y - q.y, p.z - q.z);
        if (d < kDistance) close[*j] = d;
      }
    }
    for (const auto& [j, d] : close) {
      if (pairs == 0) Print(*run.report, "\n%16s  %16s  %16s\n\n", Text::Station, Text::Station, Text::Dist);
      // Pair 1001 isn't written any more; it ends the check with a note that more follow.
      if (++pairs > kMostPairs) {
        Print(*run.report, "%16s\n", Text::MoreFollow);
        return;
      }
      Print(*run.report, "%16s  %16s  %s %s\n", run.Name(i), run.Name(j), LengthText(run, d, 16, 2),
            run.settings.linearUnit);
    }
  }
  if (pairs == 0) Print(*run.report, "%s\n", Text::NoCoincidingStations);
}

}  // namespace netfit
