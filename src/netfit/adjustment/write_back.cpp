/*
 * Copies what an adjustment found from the run into the records the caller handed over.
 * WriteResults fills the statistics first, then stations and observations, and the settings unless
 * the run is a design; a design yields precision but no residuals, w-tests or new coordinates.
 * WriteApproximations hands over coordinates only, and also puts them into the set-up. Stations
 * count from 1 inside the run and from 0 in the caller's array, hence the s - 1.
 */
#include "netfit/adjustment/write_back.h"

#include <algorithm>
#include <cmath>

#include "netfit/adjustment/precision.h"

namespace netfit {
namespace {

void WriteStations(const Run& run) {
  for (uint32_t s = 1; s < run.stations.size(); ++s) {
    if (run.stations[s].use != Use::Used && run.stations[s].use != Use::Free) continue;
    const StationResult& result = run.results[s];
    Adjora::_STATION& out = run.setup.callerStations[s - 1];
    const auto& c = result.cov;
    // Elements 2 and 3 change places, which turns a triangle of the symmetric matrix packed by
    // rows into the same triangle packed by columns.
    const double cov[6] = {c[0], c[1], c[3], c[2], c[4], c[5]};
    for (int i = 0; i < 6; ++i) out.dCov[i] = cov[i];
    out.dSdFactor = 1;
    out.dEllA = result.ellipse.a;
    out.dEllB = result.ellipse.b;
    out.dEllPhi = result.ellipse.bearing;
    out.dSdH = result.ellipse.sdHeight;
    if (run.settings.design) continue;

    out.nType = 7;
    // Clears the four lowest flags and keeps the others; below, only what was computed is set
    // again. 0x1F becomes 0x10, and 0x13 once there is a position.
    out.nKnownFlags &= ~15u;
    if (result.hasPosition) {
      out.dX = result.lat;
      out.dY = result.lon;
      out.nKnownFlags |= 3;
    }
    if (result.hasHeight) {
      out.dH = result.h;
      out.nKnownFlags |= run.setup.heightKind;
    }
    // 2 for a position, 1 for a height, 3 for both; without either the old number stays.
    if (result.hasPosition || result.hasHeight)
      out.nKnown = (result.hasPosition ? 2u : 0u) + (result.hasHeight ? 1u : 0u);
    if (result.hasPosition && result.hasHeight) {
      // Whichever of the two is 0 takes the other's value; two zeros stay.
      if (out.nAux2 == 0) out.nAux2 = out.nAux1;
      if (out.nAux1 == 0) out.nAux1 = out.nAux2;
    }
  }
}

void WriteObservations(const Run& run) {
  const bool design = run.settings.design;
  size_t triplet = 0;
  for (uint32_t r = 1; r <= run.measuredRows; ++r) {
    const Row& row = run.rows[r];
    const bool gps = row.kind == Kind::Baseline || row.kind == Kind::GpsCoordinate;
    if (row.kind == Kind::Relation || row.kind == Kind::LocalCoordinate) continue;
    const Observation& record = run.observations[row.record];
    // The two views of a record have the same size and no padding.
    auto& out = reinterpret_cast<Adjora::_OBSERVATION_RESULT&>(run.setup.callerObservations[row.record]);
    // Each row fills one slot of its record: GPS rows by their place in the triplet, others by
    // element, so element 2 goes to slot 1.
    const int k = gps ? row.group : row.element - 1;
    out.nRedundancy[k] = static_cast<int32_t>(std::lround(row.redundancy));
    out.dMdb[k] = row.mdb;
    // The absolute value keeps a square that came out slightly negative from giving NaN.
    out.dBiasToNoise[k] = std::sqrt(std::fabs(row.biasToNoise2));
    out.dResidual[k] = design ? 0 : row.residual;
    out.fWTest[k] = design ? 0 : static_cast<float>(row.w);
    const Connection* connection = FindConnection(run, record.from, record.to);
    const Ellipse relative = connection && row.kind != Kind::GpsCoordinate ? connection->relative : Ellipse{};
    out.dRelative[0] = relative.a;
    out.dRelative[1] = relative.b;
    out.dRelative[2] = relative.bearing;
    out.dRelative[3] = relative.sdHeight;
    if (!gps) out.dTTest = 0;
    // A triplet has one test, written at its row with group 0. The tests must be stored in the
    // order in which those rows occur.
    if (gps && row.group == 0) out.dTTest = design ? 0 : run.tripletTests[triplet++].value;
  }
}

template <class Entry>
struct Candidate {
  double value;
  Entry entry;
};

// The ten largest, in order; the rest of the list is marked empty.
template <class Entry>
void WriteLargest(std::vector<Candidate<Entry>> found, Entry (&list)[10]) {
  // Stable, so equal values keep the order in which they were found.
  std::stable_sort(found.begin(), found.end(),
                   [](const auto& a, const auto& b) { return a.value > b.value; });
  for (size_t i = 0; i < 10; ++i) list[i] = i < found.size() ? found[i].entry : Entry{};
}

uint32_t CodeOf(const Observation& record, int element) {
  // Code 4 with set 2 gives 42; a set above 9 would run into the code.
  return 10 * static_cast<uint32_t>(record.code[element]) + record.set[element];
}

void WriteRejected(const Run& run, Adjora::_STATISTICS& out) {
  const CriticalValues& critical = run.critical;
  std::vector<Candidate<Adjora::_REJECTED_TEST>> observations, coordinates, antennas;
  std::vector<Candidate<Adjora::_REJECTED_GROUP>> stations, triplets;
  for (uint32_t r = 1; r <= run.Rows(); ++r) {
    const Row& row = run.rows[r];
    const double value = std::fabs(row.w);
    // Written this way round, the condition also drops a NaN.
    if (!(value > critical.w)) continue;
    Adjora::_REJECTED_TEST entry{};
    entry.dTest = row.w;
    entry.dFactor = value / critical.w;
    // Scales mdb by w over the root of lambda0: mdb 20, w 5 and lambda0 16 give 25. The sign
    // follows w.
    entry.dError = row.mdb * row.w / std::sqrt(critical.lambda0);
    if (IsMeasured(row.kind)) {
      entry.nNumber = row.record;
      entry.nCode = CodeOf(run.observations[row.record], row.element - 1);
      observations.push_back({value, entry});
    } else if (row.kind <= Kind::KnownHeight) {
      // Relies on the order of Kind: unmeasured kinds up to KnownHeight have their station in
      // run.known, while those after it get no entry.
      entry.nNumber = run.known[row.record].station;
      entry.nCode = row.element - 1u;
      coordinates.push_back({value, entry});
    }
  }
  auto addGroup = [](auto& list, uint32_t number, uint32_t code, const GroupTest& test, double limit) {
    if (!(test.value > limit)) return;
    // The test value is quadratic, so the factor is a root: 12 against a limit of 3 gives 2.
    // Sorting goes by the ratio, here 4, because the limits for two and three dimensions differ.
    Adjora::_REJECTED_GROUP entry{number, code, test.value, std::sqrt(test.value / limit), {}};
    for (int i = 0; i < 3; ++i) entry.dError[i] = test.error[i];
    list.push_back({test.value / limit, entry});
  };
  for (const GroupTest& test : run.knownTests)
    if (test.dimension >= 2)
      addGroup(stations, test.number, test.dimension, test, test.dimension == 3 ? critical.t3 : critical.t2);
  for (size_t i = 0; i < run.tripletTests.size(); ++i) {
    const TripletTest& parts = run.tripletComponents[i];
    const uint32_t record = run.rows[parts.row].record, code = CodeOf(run.observations[record], 0);
    addGroup(triplets, record, code, run.tripletTests[i], critical.t3);
    const double up = std::fabs(parts.w[2]);
    // A third component that fails while the first two pass points to the antenna height rather
    // than to the whole triplet.
    if (std::fabs(parts.w[0]) < critical.w && std::fabs(parts.w[1]) < critical.w && up >= critical.w)
      antennas.push_back({up, {record, code, parts.w[2], up / critical.w, parts.error[2]}});
  }
  WriteLargest(std::move(coordinates), out.knownCoordinates);
  WriteLargest(std::move(stations), out.knownStations);
  WriteLargest(std::move(observations), out.observations);
  WriteLargest(std::move(triplets), out.gpsTriplets);
  WriteLargest(std::move(antennas), out.antennaHeights);
}

void WriteStatistics(const Run& run, Adjora::_STATISTICS& out) {
  out.nUnknowns = run.unknowns.Count();
  out.nCoordinates =
      run.Count(UnknownKind::Latitude) + run.Count(UnknownKind::Longitude) + run.Count(UnknownKind::Height);
  out.nOrientations = run.Count(UnknownKind::Orientation);
  out.nScales = run.Count(UnknownKind::Scale);
  out.nRefractions = run.Count(UnknownKind::Refraction);
  out.nAzOffsets = run.Count(UnknownKind::AzimuthOffset);
  out.nGpsParams = run.Count(UnknownKind::GpsParameter);
  out.nAddParams = run.Count(UnknownKind::Rotation);
  // Counts all rows, known coordinates and constraints included, not only the measured ones.
  out.nObservations = run.Rows();
  out.nDirections = run.Count(Kind::Direction);
  out.nDistances = run.Count(Kind::Distance);
  out.nZenithAngles = run.Count(Kind::ZenithAngle);
  out.nAzimuths = run.Count(Kind::Azimuth);
  out.nHeightDifferences = run.Count(Kind::HeightDifference);
  out.nGpsDifferences = run.Count(Kind::Baseline);
  out.nGpsCoordinates = run.Count(Kind::GpsCoordinate);
  out.nKnownCoordinates = run.Count(Kind::KnownLatitude) + run.Count(Kind::KnownLongitude) +
                          run.Count(Kind::KnownHeight) + run.Count(Kind::InnerConstraint);
  out.nGpsParamsObserved = run.Count(Kind::GpsParameter);
  out.nDegreesOfFreedom = run.Redundancy();
  out.nIterations = run.iterations;
  out.dMaxCorrection = run.maxCorrection;
  out.dConfidenceF = run.critical.confidenceF;
  out.dConfidence2 = run.critical.confidence2;
  out.dConfidence3 = run.critical.confidence3;
  out.dLambda0 = run.critical.lambda0;
  out.dCriticalW = run.critical.w;
  out.dCriticalT2 = run.critical.t2;
  out.dCriticalT3 = run.critical.t3;
  out.dCriticalF = run.critical.f;
  out.dFTest = run.fTest;
  // In a design run the lists of rejected tests stay as the caller had them.
  if (!run.settings.design) WriteRejected(run, out);
}

void WriteSettings(const Run& run, Adjora::_SETTINGS& out) {
  for (uint32_t i = 1; i <= run.unknowns.Count(); ++i) {
    const Unknown& u = run.unknowns[i];
    // The index picks the slot, so settings that weren't unknowns keep the value the caller gave.
    if (u.kind == UnknownKind::Scale) out.dScale[u.index] = u.value;
    if (u.kind == UnknownKind::Refraction) out.dRefraction[u.index] = u.value;
    if (u.kind == UnknownKind::AzimuthOffset) out.dAzOffset[u.index] = u.value;
    if (u.kind == UnknownKind::GpsParameter) {
      out.dGpsParam[u.index] = u.value;
      out.dGpsParamSd[u.index] = u.sd;
    }
  }
}

}  // namespace

void WriteResults(const Run& run, Adjora::_STATISTICS& statistics) {
  // Filled on a copy, so that running out of memory leaves the caller's statistics untouched.
  Adjora::_STATISTICS found = statistics;
  WriteStatistics(run, found);  // needs memory; what follows can't fail
  statistics = found;
  WriteStations(run);
  WriteObservations(run);
  if (!run.settings.design) WriteSettings(run, *run.setup.callerSettings);
}

void WriteApproximations(const Run& run, Setup& setup) {
  std::vector<bool> known(run.stations.size());
  for (const Known& k : run.known) known[k.station] = true;
  for (uint32_t s = 1; s < run.stations.size(); ++s) {
    const Station& station = run.stations[s];
    Adjora::_STATION& out = setup.callerStations[s - 1];
    // A known station keeps its given position only if both flags are there; with just one of
    // them, both coordinates are replaced. For the height, either of the two flags in 12 is
    // enough.
    if (!known[s] || (out.nKnownFlags & 3) != 3) {
      out.dX = station.lat;
      out.dY = station.lon;
    }
    if (!known[s] || (out.nKnownFlags & 12) == 0) out.dH = station.h;
    const uint32_t dimension = run.settings.dimension;
    // With dimension 1 no position is needed and with dimension 2 no height; otherwise both must
    // be found.
    const bool found =
        (dimension == 1 || run.results[s].hasPosition) && (dimension == 2 || run.results[s].hasHeight);
    if (!known[s]) {
      out.nType = 1;
      out.nKnown = found ? 8 : 0;
    }
    // The set-up takes the run's coordinates for known stations too. They are latitude and
    // longitude now, which the flag records.
    setup.stations[s].lat = station.lat;
    setup.stations[s].lon = station.lon;
    setup.stations[s].h = station.h;
    setup.stations[s].geographic = true;
  }
}

}  // namespace netfit
