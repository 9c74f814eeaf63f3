/*
 * Decides who takes part by changing the use marks of stations and records. One function carries
 * the marks of stations over to the records, another goes back from records to stations, and the
 * last sets single-record stations aside. Entry 0 of both lists is a placeholder, so the loops
 * over them start at 1.
 */
#include "netfit/select.h"

#include <algorithm>

namespace netfit {

void DeselectObservations(Run& run) {
  auto isOut = [&](uint32_t station) { return run.stations[station].use != Use::Used; };
  for (size_t i = 1; i < run.observations.size(); ++i) {
    Observation& record = run.observations[i];
    if (!isOut(record.from) && (record.HasOneStation() || !isOut(record.to)) &&
        !(record.IsRelation() && isOut(record.third)) && !(record.HasFourStations() && isOut(record.fourth)))
      continue;
    // Only used elements change, so what the caller switched off keeps that mark.
    for (int k = 0; k < 3; ++k)
      if (record.IsUsed(k)) record.use[k] = Use::OffByKernel;
  }
}

void DeselectStations(Run& run) {
  std::vector<bool> reached(run.stations.size());
  for (size_t i = 1; i < run.observations.size(); ++i) {
    const Observation& record = run.observations[i];
    if (!record.IsUsed()) continue;
    reached[record.from] = true;
    // A record of one station may have 0 here, which marks just the placeholder.
    reached[record.to] = true;
    if (record.IsRelation()) reached[record.third] = true;
    if (record.HasFourStations()) reached[record.fourth] = true;
  }
  for (size_t s = 1; s < run.stations.size(); ++s)
    if (run.stations[s].use == Use::Used && !reached[s]) run.stations[s].use = Use::OffByKernel;
}

void FilterFreeObservations(Run& run) {
  run.freeStations = 0;
  if (run.settings.design) return;
  std::vector<uint32_t> count(run.stations.size()), last(run.stations.size());
  for (uint32_t i = 1; i < run.observations.size(); ++i) {
    const Observation& record = run.observations[i];
    if (!record.IsUsed()) continue;
    auto reach = [&](uint32_t station) {
      ++count[station];
      last[station] = i;
    };
    reach(record.from);
    if (!record.HasOneStation()) reach(record.to);
    // These hold their stations by themselves.
    if (record.Has(0, Kind::Azimuth) || record.HasOneStation() || record.IsRelation()) {
      // Lifts each station of the record to 2 or more, so none can pass for hanging. Third and
      // fourth numbers of 0 land on the placeholder.
      ++count[record.from];
      if (!record.HasOneStation()) ++count[record.to];
      count[record.third] += 2;
      count[record.fourth] += 2;
    }
  }
  for (const Known& known : run.known) count[known.station] += 2;

  std::vector<uint32_t> records;
  for (uint32_t s = 1; s < run.stations.size(); ++s) {
    // Records are counted, not elements: a station seen once by direction and distance has a count
    // of 1 and is set aside.
    if (run.stations[s].use != Use::Used || count[s] != 1) continue;
    run.stations[s].use = Use::Free;
    ++run.freeStations;
    records.push_back(last[s]);
  }
  auto change = [&](uint32_t record, Use from, Use to) {
    for (int k = 0; k < 3; ++k)
      if (run.observations[record].code[k] != Kind::None && run.observations[record].use[k] == from)
        run.observations[record].use[k] = to;
  };
  // A record between two such stations is listed twice; the second pass finds nothing left to
  // change.
  for (uint32_t record : records) change(record, Use::Used, Use::Free);

  // When nothing is left to adjust, the free stations are the network.
  if (std::any_of(run.observations.begin() + 1, run.observations.end(),
                  [](const Observation& o) { return o.IsUsed(); }))
    return;
  for (uint32_t record : records) change(record, Use::Free, Use::Used);
  for (Station& station : run.stations)
    if (station.use == Use::Free) station.use = Use::Used;
  run.freeStations = 0;
}

}  // namespace netfit
