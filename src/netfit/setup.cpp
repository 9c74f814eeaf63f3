/*
 * Copies the caller's settings, stations and observations into a setup and checks a run made of
 * such data. TakeSettings comes first, because it resets the whole setup and makes the ellipsoid
 * that TakeObservations asks for. The lists get a placeholder at 0, so that numbers count from 1
 * and 0 means no station. CheckInput must pass before station numbers are followed. The setup also
 * keeps pointers to the caller's data, which have to stay valid as long as they are used.
 */
#include "netfit/setup.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace netfit {
namespace {

// A text field is full when it has no zero at its end.
template <size_t N>
std::string TextField(const char (&field)[N]) {
  return std::string(field, strnlen(field, N));
}

// Anything that a coordinate, reading or precision can be.
bool IsReasonable(double value) { return std::fabs(value) <= 1e9; }

// Each element has its own kinds: the first takes directions, azimuths and height differences, the
// second distances, the third zenith angles. Triplets use all three, relations the first two.
// Codes come unchecked from the caller, so unknown numbers end in the default.
bool IsKnownCode(Kind code, int element) {
  switch (code) {
    case Kind::None:
      return true;
    case Kind::Direction:
    case Kind::Azimuth:
    case Kind::HeightDifference:
      return element == 0;
    case Kind::Distance:
      return element == 1;
    case Kind::ZenithAngle:
      return element == 2;
    case Kind::Baseline:
    case Kind::GpsCoordinate:
    case Kind::LocalCoordinate:
      return true;
    case Kind::Relation:
      return element < 2;
    default:
      return false;
  }
}

// The limit is exclusive: 12 allows a relation the sets 0 to 11.
uint16_t SetLimit(Kind code) {
  if (code == Kind::Direction) return kDirectionSets;
  if (code == Kind::Relation) return 12;
  if (code == Kind::Baseline || code == Kind::GpsCoordinate || code == Kind::LocalCoordinate) return 3;
  return kSets;
}

bool CheckSettings(const Run& run) {
  const Settings& s = run.settings;
  // The comparisons below are mostly written as a negated good case, because a NaN fails every
  // comparison and is refused that way.
  auto bad = [&](std::string_view name) { return Error(run, "main", Text::InvalidSetting, name); };
  if (s.dimension < 1 || s.dimension > 3) return bad("nDimension");
  // The phase was cast from the caller's number and can hold a value that is no phase.
  if (s.phase != Phase::Free && s.phase != Phase::Weighted && s.phase != Phase::Constrained)
    return bad("nPhase");
  if (!(s.alpha0 > 0 && s.alpha0 < 1)) return bad("dAlpha0");
  if (!(s.beta > 0 && s.beta < 1)) return bad("dBeta");
  if (!(s.iterationCriterion >= 0)) return bad("dIterationCriterion");
  if (!(s.singularityCriterion >= 0 && s.singularityCriterion < 1)) return bad("dSingularityCriterion");
  if (!(s.varCompTolerance >= 0)) return bad("dVarCompTolerance");
  if (!(s.linearUnitFactor > 0 && IsReasonable(s.linearUnitFactor))) return bad("dLinearUnitFactor");
  for (uint32_t i = 0; i < kSets; ++i) {
    if (!(s.scale[i] > 1e-3 && s.scale[i] < 1e3)) return bad("dScale");
    if (!(std::fabs(s.refraction[i]) < 100)) return bad("dRefraction");
    if (!IsReasonable(s.azOffset[i])) return bad("dAzOffset");
  }
  // Eight entries are copied, but only 1 to 7 are checked.
  for (int i = 1; i <= 7; ++i)
    if (!IsReasonable(s.gpsParam[i]) || !IsReasonable(s.gpsParamSd[i])) return bad("dGpsParam");
  return true;
}

// Most relations need a third station, which the caller's records can't name.
bool LacksThirdStation(const Observation& record) {
  auto needsIt = [&](int element) {
    // Sets 8, 10 and 11 do without a third station. Elements that are switched off don't count.
    return record.IsUsed(element, Kind::Relation) && (record.set[element] < 8 || record.set[element] == 9);
  };
  return record.third == 0 && (needsIt(0) || needsIt(1));
}

}  // namespace

void TakeSettings(Setup& setup, Adjora::_SETTINGS& from) {
  setup = Setup{};
  setup.callerSettings = &from;
  Settings& s = setup.settings;
  s.title = TextField(from.szTitle);
  s.directory = TextField(from.szDirectory);
  // Turning the backslashes first lets one test find either ending: C:\work becomes C:/work/. An
  // empty directory stays empty, and the file names are then used as given.
  std::replace(s.directory.begin(), s.directory.end(), '\\', '/');
  if (!s.directory.empty() && s.directory.back() != '/') s.directory += '/';
  s.projectFile = s.directory + TextField(from.szProjectFile);
  s.messageFile = s.directory + TextField(from.szMessageFile);
  s.covarianceFile = s.directory + TextField(from.szCovarianceFile);
  s.design = from.bDesign != 0;
  // The caller's 2 is stored as 4; other numbers pass unchanged and are left to CheckSettings.
  s.phase = static_cast<Phase>(from.nPhase == 2 ? 4 : from.nPhase);
  s.angleUnit = static_cast<int>(from.nAngleUnit);
  s.linearUnit = TextField(from.szLinearUnit);
  s.linearUnitName = TextField(from.szLinearUnitName);
  s.linearUnitFactor = from.dLinearUnitFactor;
  // A damaged record must not keep the machine busy for days.
  s.maxIterations = std::min(uint32_t{from.nMaxIterations}, 1000u);
  s.iterationCriterion = from.dIterationCriterion;
  s.singularityCriterion = from.dSingularityCriterion;
  s.dimension = from.nDimension;
  s.outputFormat = from.nOutputFormat;
  s.varianceFactor = from.nVarianceFactor;
  s.varCompMode = from.nVarCompMode;
  s.maxVarCompIterations = std::min(uint32_t{from.nMaxVarCompIterations}, 1000u);
  s.varCompTolerance = from.dVarCompTolerance;
  s.terrestrialCoords = from.bTerrestrialCoords != 0;
  s.gpsCoords = from.bGpsCoords != 0;
  s.terrestrialObs = from.bTerrestrialObs != 0;
  s.gpsObs = from.bGpsObs != 0;
  s.geoid = from.bGeoid != 0;
  s.gpsCoordType = from.nGpsCoordType;
  s.alpha0 = from.dAlpha0;
  s.beta = from.dBeta;
  for (uint32_t i = 0; i < kSets; ++i) {
    s.scale[i] = from.dScale[i];
    s.refraction[i] = from.dRefraction[i];
    s.azOffset[i] = from.dAzOffset[i];
    s.scaleFixed[i] = from.nScaleFixed[i] != 0;
    s.refractionFixed[i] = from.nRefractionFixed[i] != 0;
    s.azOffsetFixed[i] = from.nAzOffsetFixed[i] != 0;
  }
  for (int i = 0; i < 8; ++i) {
    s.gpsParam[i] = from.dGpsParam[i];
    s.gpsParamSd[i] = from.dGpsParamSd[i];
    s.gpsParamObserved[i] = from.nGpsParamObserved[i];
  }
  setup.ellipsoid =
      geodesy::Ellipsoid(static_cast<int>(from.nEllipsoid), from.dSemiMajor, from.dInvFlattening);
}

void TakeStations(Setup& setup, Adjora::_STATION* stations, unsigned count) {
  // A null pointer counts as an empty list, whatever the count says.
  if (!stations) count = 0;
  setup.callerStations = stations;
  setup.stations.assign(1, {});
  setup.stations.reserve(size_t{count} + 1);
  setup.known.assign(1, {});
  setup.heightKind = 8;
  bool geographic = false;
  for (uint32_t i = 0; i < count; ++i) {
    const Adjora::_STATION& from = stations[i];
    // A station with neither bit set takes over the kind of the one before it: 1, 0, 2, 0 give
    // geographic twice, then twice not.
    if (from.nCoordKind & 3) geographic = from.nCoordKind & 1;
    Station station;
    station.use = from.nSelect & 1 ? Use::OffByCaller : Use::Used;
    station.name = TextField(from.szName);
    station.geographic = geographic;
    station.lat = from.dX;
    station.lon = from.dY;
    station.h = from.dH;
    setup.stations.push_back(std::move(station));
    if (from.nType != 8) continue;

    // One kind of height holds for the whole setup; the last known station that names one decides,
    // and without any it stays 8.
    if (from.nKnownFlags & 12) setup.heightKind = from.nKnownFlags & 12;
    Known known;
    // The caller's array starts at 0, the station numbers at 1.
    known.station = i + 1;
    // 10 stands for a known height, 11 for a known position and 12 for both.
    const bool position = from.nKnown == 11 || from.nKnown == 12,
               height = from.nKnown == 10 || from.nKnown == 12;
    known.known = {position, position, height};
    // These places are the diagonal of a symmetric matrix stored as its upper triangle, row by
    // row.
    const double variance[3] = {from.dCov[0], from.dCov[3], from.dCov[5]};
    for (int k = 0; k < 3; ++k)
      if (known.known[k]) known.sd[k] = std::sqrt(variance[k]) * from.dSdFactor;
    setup.known.push_back(known);
  }
}

void TakeObservations(Setup& setup, Adjora::_OBSERVATION* observations, unsigned count) {
  if (!observations) count = 0;
  setup.callerObservations = observations;
  setup.observations.assign(1, {});
  setup.observations.reserve(size_t{count} + 1);
  bool terrestrial = false, gps = false;
  for (uint32_t i = 1; i <= count; ++i) {
    const Adjora::_OBSERVATION& from = observations[i];
    Observation record;
    const uint16_t off[3] = {from.nOff1, from.nOff2, from.nOff3};
    for (int k = 0; k < 3; ++k) record.use[k] = off[k] == 0 ? Use::Used : Use::OffByCaller;
    // The codes are taken over unchecked; CheckInput sorts out those that don't fit their element.
    record.code = {Kind{from.nCode1}, Kind{from.nCode2}, Kind{from.nCode3}};
    record.set = {from.nSet1, from.nSet2, from.nSet3};
    record.from = from.nFrom;
    record.to = from.nTo;
    record.instrumentHeight = from.dInstrHeight;
    record.targetHeight = from.dTargetHeight;
    record.value = {from.dValue1, from.dValue2, from.dValue3};
    for (int k = 0; k < 6; ++k) record.sd[k] = from.dSd[k];
    record.dimension = from.nTsDim;
    record.centring = from.dCentring[0];
    record.instrumentHeightSd = from.dCentring[1];
    record.targetCentring = from.dCentring[2];
    record.targetHeightSd = from.dCentring[3];
    record.group = from.nGroup;

    // Only records with a direction, distance or zenith angle take part.
    if (!record.IsTotalStation()) record.use = {Use::OffByCaller, Use::OffByCaller, Use::OffByCaller};
    if (record.Has(1, Kind::Distance)) record.dimension = 3;
    (record.IsUsed(0, Kind::Baseline) || record.IsUsed(0, Kind::GpsCoordinate) ? gps : terrestrial) = true;
    setup.observations.push_back(record);
  }
  // What the records show replaces the flags that TakeSettings copied. Of the two coordinate flags
  // only one is replaced: the terrestrial one from kWgs72 on, the GPS one for the ellipsoids
  // before it. The other keeps the caller's value.
  Settings& s = setup.settings;
  s.terrestrialObs = terrestrial;
  s.gpsObs = gps;
  (setup.ellipsoid.Type() >= geodesy::kWgs72 ? s.terrestrialCoords : s.gpsCoords) =
      setup.ellipsoid.Type() >= geodesy::kWgs72 ? terrestrial : gps;
}

// Stops with a message at the first used item that is wrong, but repairs unused ones in place, so
// that later loops can read them without asking. Coordinates of stations that aren't known are
// checked only with needsCoordinates, and readings only with needsReadings.
bool CheckInput(Run& run, bool needsCoordinates, bool needsReadings) {
  if (!CheckSettings(run)) return false;
  const uint32_t stations = static_cast<uint32_t>(run.stations.size()) - 1;
  // The placeholder counts in the size, so less than 2 means no observation.
  if (stations == 0 || run.observations.size() < 2) return Error(run, "main", Text::NothingHandedOver);

  std::vector<bool> known(stations + 1);
  for (size_t i = 1; i < run.known.size(); ++i) {
    known[run.known[i].station] = true;
    for (double sd : run.known[i].sd)
      if (!IsReasonable(sd) && run.stations[run.known[i].station].use == Use::Used)
        return Error(run, "main", Text::NotANumber, Text::Station, run.known[i].station,
                     run.Name(run.known[i].station));
  }
  for (uint32_t i = 1; i <= stations; ++i) {
    const Station& s = run.stations[i];
    if (s.use != Use::Used || (!needsCoordinates && !known[i])) continue;
    if (!s.geographic) return Error(run, "main", Text::NotGeographic, Text::Station, i, s.name);
    // Angles are in radians. The margin lets a pole pass that rounding has put slightly beyond pi
    // / 2; the bound on the longitude is loose and mainly keeps out nonsense and NaN.
    if (!(std::fabs(s.lat) <= geodesy::kPi / 2 + 1e-9) || !(std::fabs(s.lon) <= 100) || !IsReasonable(s.h))
      return Error(run, "main", Text::NotANumber, Text::Station, i, s.name);
  }

  for (uint32_t i = 1; i < run.observations.size(); ++i) {
    Observation& record = run.observations[i];
    if (!record.IsUsed()) {  // whatever it holds: nobody may follow it
      // 0 leads to the placeholder, which exists in the station list, so an index made from it
      // stays in range.
      if (record.from > stations) record.from = 0;
      if (record.to > stations) record.to = 0;
    } else if (record.from == 0 || record.from > stations || record.to > stations ||
               (record.to == 0 && !record.HasOneStation()) || LacksThirdStation(record)) {
      return Error(run, "main", Text::InvalidStationNumber, Text::Record, i);
    }
    for (int k = 0; k < 3; ++k) {
      const bool fits = IsKnownCode(record.code[k], k), inRange = record.set[k] < SetLimit(record.code[k]);
      // An element that is switched off may hold anything; a wrong code becomes None and a wrong
      // set 0 instead of ending the run.
      if (!record.IsUsed(k)) {
        if (!fits) record.code[k] = Kind::None;
        if (!inRange) record.set[k] = 0;
        continue;
      }
      if (!fits)
        return Error(run, "main", Text::InvalidCode, static_cast<uint16_t>(record.code[k]), Text::In,
                     Text::Record, i);
      if (!inRange) return Error(run, "main", Text::InvalidSetNumber, Text::Record, i);
      const double value = record.value[k];
      // A distance must also be above zero, as a reading of 0 or less can't belong to two
      // different stations.
      if (needsReadings && (!IsReasonable(value) || (record.code[k] == Kind::Distance && value <= 0)))
        return Error(run, "main", Text::NotANumber, Text::Record, i);
    }
    // Heights and precisions belong to the whole record, so one used element is enough to have
    // them checked.
    if (!record.IsUsed()) continue;
    bool numbers = IsReasonable(record.instrumentHeight) && IsReasonable(record.targetHeight) &&
                   IsReasonable(record.centring) && IsReasonable(record.instrumentHeightSd) &&
                   IsReasonable(record.targetCentring) && IsReasonable(record.targetHeightSd);
    for (double sd : record.sd) numbers = numbers && IsReasonable(sd);
    if (!numbers) return Error(run, "main", Text::NotANumber, Text::Record, i);
  }
  return true;
}

// Goes through all records and reports each clash before it returns false, where CheckInput stops
// at the first. It looks up station names, so the numbers must have been checked.
bool CheckStationsDiffer(const Run& run, std::string_view routine) {
  bool differ = true;
  for (uint32_t i = 1; i < run.observations.size(); ++i) {
    const Observation& record = run.observations[i];
    if (!record.IsUsed()) continue;
    auto same = [&](uint32_t station) {
      // Error returns false, and nothing sets differ back to true.
      differ = Error(run, routine, Text::IdenticalStations, Format("%u,", i), run.Name(station));
    };
    if (!record.HasOneStation() && record.from == record.to) same(record.from);
    if (!record.IsRelation()) continue;
    const uint32_t third = record.third, fourth = record.fourth;
    // A relation of set 8 needs no third station, so its number isn't compared.
    if (record.set[0] != 8 && (third == record.from || third == record.to)) same(third);
    if (record.HasFourStations() && (fourth == record.from || fourth == record.to || fourth == third))
      same(fourth);
  }
  return differ;
}

// Chooses the configuration from the ellipsoid and from which coordinates and observations there
// are; a combination without a number leaves 0 and returns false. With both kinds of coordinates
// and both kinds of observations, an ellipsoid from kWgs72 on gives 6 and an earlier one 4. It may
// replace the ellipsoid, so it has to come before anything computed on it.
bool ClassifyNetwork(Run& run) {
  const Settings& s = run.settings;
  const bool wgs = run.ellipsoid.Type() >= geodesy::kWgs72;
  run.configuration = 0;
  // Surface 1 needs three dimensions and coordinate type 1; terrestrial coordinates on an
  // ellipsoid before kWgs72 set it back to 0 below.
  run.surface = s.gpsCoordType == 1 && s.dimension == 3 ? 1 : 0;
  if (s.terrestrialCoords) {
    if (wgs) {
      if (s.gpsCoords && s.terrestrialObs) run.configuration = s.gpsObs ? 6 : 3;
    } else {
      if (!s.gpsCoords && s.terrestrialObs && !s.gpsObs) run.configuration = 1;
      // This can't overwrite the 1 from the line before, which requires that there are no GPS
      // coordinates.
      if (s.gpsCoords && s.gpsObs) run.configuration = s.terrestrialObs ? 4 : 7;
      run.surface = 0;
    }
  } else if (s.gpsCoords && !s.terrestrialObs && s.gpsObs) {
    run.configuration = 9;
    if (!wgs) run.ellipsoid = geodesy::Ellipsoid(geodesy::kWgs84);  // GPS alone is computed in its own system
  }
  return run.configuration != 0;
}

}  // namespace netfit
