/*
 * Reads the caller's setups into plain numbers for the computations and writes the results back
 * into the caller's objects. `Read` has to come first: it takes the general deviations and then
 * goes through the setups and their sights, while `PointOf` numbers the coordinates that it meets.
 * These numbers index `points_`, which keeps each coordinate with its units and which the methods
 * that take a point go through. Values are multiplied by the factors of their units on the way in
 * and divided by them on the way out. Failures are thrown, as a `Trouble` with the point's number
 * where the input itself is bad.
 */
#include "survey_engine/objects/input.h"

#include <cmath>
#include <set>

#include "com/variant.h"
#include "common/values/values.h"
#include "survey_engine/core/accuracy.h"
#include "survey_engine/objects/results.h"
#include "survey_engine/values.h"

namespace survey_engine {

namespace {

// Throws when the property can't be read, unlike `Take`, which then keeps what it has.
template <class I>
com::Variant Get(I* object, HRESULT (I::*get)(VARIANT*)) {
  com::Variant value;
  com::ThrowIfFailed((object->*get)(&value));
  return value;
}

// Replaces `deviation` by a property that is one.
template <class I>
void Take(I* object, HRESULT (I::*get)(VARIANT*), double* deviation) {
  com::Variant value;
  double number = 0;
  if (FAILED((object->*get)(&value)) || FAILED(common::ToDouble(value, &number))) return;
  // 0 is a deviation and replaces the one before; negative, infinite and NaN values don't.
  if (std::isfinite(number) && number >= 0) *deviation = number;
}

// Runs first for the deviations of the whole computation and then for those of a measurement, over
// a copy of the first. Each property falls back on its own, so a measurement may set one and
// inherit the rest.
void ReadPrecision(IStdDevPolarMeasurement* from, SightPrecision* precision) {
  using I = IStdDevPolarMeasurement;
  if (!from) return;
  Take(from, &I::get_AbsStdDevHzAngle, &precision->hz);
  Take(from, &I::get_RelStdDevHzAngle, &precision->hzPerDistance);
  Take(from, &I::get_AbsStdDevVAngle, &precision->zenith);
  Take(from, &I::get_RelStdDevVAngle, &precision->zenithPerDistance);
  Take(from, &I::get_AbsStdDevSlopeDistance, &precision->slope);
  Take(from, &I::get_RelStdDevSlopeDistance, &precision->slopePpm);
  Take(from, &I::get_StdDevTgtCentering, &precision->targetCentring);
  Take(from, &I::get_StdDevRodHeight, &precision->rodHeight);
}

void ReadPrecision(IStdDevInstrumentSetup* from, SetupPrecision* precision) {
  if (!from) return;
  Take(from, &IStdDevInstrumentSetup::get_StdDevCentering, &precision->centring);
  Take(from, &IStdDevInstrumentSetup::get_StdDevInstrumentHeight, &precision->instrumentHeight);
}

// Never gives 0, since residuals are divided by it. Without a usable unit, values count as base
// units.
double FactorOf(IUnitbase* unit) {
  double factor = 1;
  return unit && SUCCEEDED(unit->get_BaseUnitsPerUnit(&factor)) && factor != 0 ? factor : 1;
}

// The way back to the caller's unit: 0.01 with a unit of 0.001 becomes 10. A residual is a
// difference, so the unit's origin, which `Number` subtracts, plays no part.
com::Variant InUnit(std::optional<double> value, double unit) {
  return value ? com::Variant(*value / unit) : com::Variant();
}

// What is neither a horizon nor a nadir angle, the unknown type included, is read as a zenith
// angle.
ZenithKind KindOf(voskSurveyVAngleType type) {
  return type == voskSurveyVAngleHorizon ? ZenithKind::kHorizon
         : type == voskSurveyVAngleNadir ? ZenithKind::kNadir
                                         : ZenithKind::kZenith;
}

}  // namespace

void Input::Read(IPointSetupContainer* container, IStdDevPolarMeasurement* sightDeviations,
                 IStdDevInstrumentSetup* setupDeviations) {
  int32_t count = 0;
  if (container) com::ThrowIfFailed(container->get_Count(&count));
  // Without a container the count is still 0, so the loop below can use `container` untested.
  if (count == 0) throw Trouble(Problem::kNoSetups);
  // Has to happen before the setups are read, because these start from copies of the general
  // deviations.
  ReadPrecision(sightDeviations, &sightPrecision_);
  ReadPrecision(setupDeviations, &setupPrecision_);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IPointSetup> setup;
    com::ThrowIfFailed(container->get_PointSetup(i, setup.Out()));
    ReadSetup(setup);
  }
}

// Gives the same number for the same object, whichever of its interfaces comes in, as COM compares
// identity by the IUnknown pointer. The raw address can serve as the key because `points_` keeps
// the object alive.
int Input::PointOf(ISurveyCoordinate* coordinate) {
  // -1 stands for a missing coordinate. `PlaceOf` and `NameOf` accept it; `HeightOf`, `AccuracyOf`
  // and the writers use it as an index and need a real point.
  if (!coordinate) return -1;
  // The count before the insertion is the index that the point gets below: the first coordinate is
  // 0, the second 1, and the first one met again is still 0.
  const auto [found, isNew] = numbers_.emplace(com::Query<IUnknown>(coordinate).get(), PointCount());
  if (!isNew) return found->second;
  com::Ref<IHostSpatialReference> reference;
  com::ThrowIfFailed(coordinate->get_SpatialReference(reference.Out()));
  // Coordinates that share a reference object share its units, which are asked for once.
  const auto [units, isNewReference] = units_.try_emplace(reference);
  if (isNewReference) units->second = survey_engine::UnitsOf(reference);
  points_.push_back({coordinate, units->second});
  // Thrown after the point has been added, as the message looks up its name by that index.
  if (units->second.geographic) throw Trouble(Problem::kGeographic, PointCount() - 1);
  return found->second;
}

void Input::ReadSetup(IPointSetup* object) {
  SetupInput setup{.object = object};
  setup.station.precision = setupPrecision_;
  com::Ref<ISurveyCoordinate> coordinate;
  com::Ref<IInstrumentSetup> instrument;
  com::Ref<IMeasurementContainer> measurements;
  com::ThrowIfFailed(object->GetCoordinate(coordinate.Out(), &setup.role));
  com::ThrowIfFailed(object->GetSetup(instrument.Out(), nullptr));
  com::ThrowIfFailed(object->get_Measurements(measurements.Out()));
  // Comes before the instrument's height, so that a bad height can be reported with its point.
  setup.point = PointOf(coordinate);
  if (instrument) {
    ReadPrecision(instrument.As<IStdDevInstrumentSetup>(), &setup.station.precision);
    const auto units = instrument.As<IInstrumentSetupUnitDef>();
    const auto unit = UnitOf(units.get(), &IInstrumentSetupUnitDef::get_InstrumentHeightUnit);
    setup.station.instrumentHeight =
        Number(Get(instrument.get(), &IInstrumentSetup::get_InstrumentHeight), unit, setup.point);
  }

  int32_t count = 0;
  if (measurements) com::ThrowIfFailed(measurements->get_Count(&count));
  // Raw addresses do as keys because each sight keeps its measurement alive in `object`.
  std::unordered_map<IUnknown*, std::size_t> seen;
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IUnknown> measurement;
    com::Ref<ISurveyCoordinate> target;
    int32_t role = 0, targetRole = 0;
    com::ThrowIfFailed(measurements->GetMeasurement(i, measurement.Out(), &role));
    com::ThrowIfFailed(measurements->GetTargetCoordinate(i, target.Out(), &targetRole));
    const int point = PointOf(target);
    // A measurement listed twice is one sight, read once. Entries with A, B and A give two sights,
    // and A ends up with the role and target of the third entry.
    const auto [known, isNew] = seen.emplace(com::Query<IUnknown>(measurement).get(), setup.sights.size());
    if (isNew) {
      const auto polar = measurement.As<IPolarMeasurement>();
      // Any other kind of measurement ends the whole computation and isn't silently left out.
      if (!polar) throw com::Failure(E_NOTIMPL);
      setup.sights.push_back(ReadSight(polar, point));
    }
    SightInput& sight = setup.sights[known->second];
    sight.object = measurement;
    sight.role = role;
    sight.target = point;
    sight.targetRole = targetRole;
  }
  // Needs the final roles and targets of all sights, so it can't run inside the loop.
  TurnSecondFaces(&setup.sights);
  setups.push_back(std::move(setup));
}

// A vertical angle doesn't tell the second face when it is missing, 0 since it wasn't read, or level as typed
// with horizontal distances. But no target lies in two opposite directions. Sideshots to one point have a
// coordinate each, so its name tells that they belong together.
void Input::TurnSecondFaces(std::vector<SightInput>* sights) const {
  const auto isSideshot = [](const SightInput& input) {
    return input.role == voskSurveyMeasurementRoleSideshot;
  };
  // The lower the rank, the surer the direction: 0 when the vertical angle shows the face, 1 for
  // other sights, 2 for sideshots whose angle doesn't show it.
  const auto rankOf = [&](const SightInput& input) {
    const std::optional<double>& zenith = input.sight.zenith;
    // sin(2z) is 0 where z is 0 or a multiple of 90 degrees, so it catches unread and level angles
    // at once. At 80 degrees it is about 0.34, which tells the face.
    const bool tellsFace = zenith && std::abs(std::sin(2 * *zenith)) > 1e-6;
    return tellsFace ? 0 : isSideshot(input) ? 2 : 1;
  };
  std::unordered_map<std::u16string, int> named;
  std::unordered_map<int, double> directions;  // by target
  // One pass for each rank, because a sight that is sure of its face may stand behind one that
  // isn't and still has to provide the direction for comparison.
  for (const int rank : {0, 1, 2}) {
    for (SightInput& input : *sights) {
      std::optional<double>& hz = input.sight.hz;
      if (input.target < 0 || !hz || rankOf(input) != rank) continue;
      const std::u16string name = isSideshot(input) ? NameOf(input.target) : std::u16string();
      // The first sideshot of a name lends its target to the others: targets 7 and 9, both named
      // P1, are compared as 7. Sights without a usable name go by their own target.
      const int target = name.empty() ? input.target : named.emplace(name, input.target).first->second;
      // `emplace` keeps a direction that is already there, so later sights are compared with the
      // first one and not with each other.
      const double first = directions.emplace(target, *hz).first->second;
      if (!AreOpposite(*hz, first)) continue;
      // With the first direction at 30 degrees and this one at 210, adding 180 gives 390, which is
      // 30 again.
      hz = FullCircle(*hz + geodesy::kPi);
      input.sight.isTurned = true;
    }
  }
}

// A value in its unit; nothing when it is missing.
std::optional<double> Input::Number(const VARIANT& value, IUnitbase* unit, int point) const {
  if (common::IsMissing(value)) return std::nullopt;
  double number = 0, origin = 0;
  if (FAILED(common::ToDouble(value, &number))) throw Trouble(Problem::kBadValue, point);
  // A unit that can't tell its origin leaves 0. Otherwise the origin goes before the factor: 120
  // with origin 100 and factor 0.5 is (120 - 100) * 0.5 = 10.
  if (unit) unit->get_ValueAtBaseOrigin(&origin);
  number = (number - origin) * FactorOf(unit);
  // Negated so that NaN, for which each comparison is false, is refused as well.
  if (!(std::abs(number) <= kLargestValue)) throw Trouble(Problem::kBadValue, point);
  return number;
}

// Turns one measurement into a sight in base units. `target` only names the point when a value is
// bad; `ReadSetup` stores the target itself, since a later entry may change it.
SightInput Input::ReadSight(IPolarMeasurement* measurement, int target) {
  using Units = IPolarMeasurementUnitDef;
  const auto units = com::Query<Units>(measurement);
  const auto hzUnit = UnitOf(units.get(), &Units::get_HzAngleUnit);
  const auto verticalUnit = UnitOf(units.get(), &Units::get_VAngleUnit);
  const auto slopeUnit = UnitOf(units.get(), &Units::get_SlopeDistanceUnit);
  const auto rodHeightUnit = UnitOf(units.get(), &Units::get_RodHeightUnit);
  // The factors travel with the sight because `WriteResults` gives the residuals back in the
  // measurement's own units.
  SightInput input{.hzUnit = FactorOf(hzUnit),
                   .verticalUnit = FactorOf(verticalUnit),
                   .slopeUnit = FactorOf(slopeUnit),
                   .rodHeightUnit = FactorOf(rodHeightUnit)};

  const auto number = [&](auto* object, auto get, IUnitbase* unit) {
    return Number(Get(object, get), unit, target);
  };
  Reading reading;
  reading.hz = number(measurement, &IPolarMeasurement::get_HzAngle, hzUnit);
  reading.vertical = number(measurement, &IPolarMeasurement::get_VAngle, verticalUnit);
  reading.slope = number(measurement, &IPolarMeasurement::get_SlopeDistance, slopeUnit);
  reading.rodHeight = number(measurement, &IPolarMeasurement::get_RodHeight, rodHeightUnit);
  // A negative distance is an error, whereas 0 is dropped by the next line and a missing one
  // passes both.
  if (reading.slope && *reading.slope < 0) throw Trouble(Problem::kBadValue, target);
  if (reading.slope == 0.0) reading.slope.reset();  // instruments write it where none was measured
  // Offsets are optional, and a missing one counts as 0. They are read in the unit of the slope
  // distance.
  if (const auto offsets = com::Query<IPolarMeasurementOffsets>(measurement)) {
    using I = IPolarMeasurementOffsets;
    reading.right = number(offsets.get(), &I::get_OffsetRight, slopeUnit).value_or(0);
    reading.along = number(offsets.get(), &I::get_OffsetAlong, slopeUnit).value_or(0);
    reading.up = number(offsets.get(), &I::get_OffsetUp, slopeUnit).value_or(0);
  }
  voskSurveyHzAngleType hzType = voskSurveyHzAngleUnknown;
  voskSurveyVAngleType verticalType = voskSurveyVAngleUnknown;
  com::ThrowIfFailed(measurement->get_HzAngleType(&hzType));
  com::ThrowIfFailed(measurement->get_VAngleType(&verticalType));
  reading.counterClockwise = hzType == voskSurveyHzAngleCounterClockwise;
  reading.kind = KindOf(verticalType);

  // A copy, so that the deviations of this measurement don't reach the next one.
  SightPrecision precision = sightPrecision_;
  ReadPrecision(com::Query<IStdDevPolarMeasurement>(measurement), &precision);
  input.sight = ToSight(reading, precision);
  return input;
}

// Gives an empty text for -1, for a point that has no name to ask for and when asking fails, since
// it is used while a trouble is being reported.
std::u16string Input::NameOf(int point) const {
  com::String name;
  const auto info = com::Query<ISurveyPointInfo>(point >= 0 ? points_[point].coordinate.get() : nullptr);
  return info && SUCCEEDED(info->get_Name(name.Out())) ? name.str() : std::u16string();
}

// Points 2, 5 and 2 give the names of 2 and 5. Numbers are compared and not names, so two points
// of the same name list it twice.
std::u16string Input::NamesOf(const std::vector<int>& points) const {
  std::u16string names;
  std::set<int> named;
  for (const int point : points) {
    if (!named.insert(point).second) continue;
    if (!names.empty()) names += u", ";
    names += NameOf(point);
  }
  return names;
}

std::optional<Place> Input::PlaceOf(int point) const {
  Place place;
  return point >= 0 && ReadPlaceOf(point, &place) ? std::optional(place) : std::nullopt;
}

// The result isn't needed: a point may have a height without a position, and `place` then carries
// it all the same. A damaged value still throws.
std::optional<double> Input::HeightOf(int point) const {
  Place place;
  ReadPlaceOf(point, &place);
  return place.height;
}

bool Input::ReadPlaceOf(int point, Place* place) const {
  const HRESULT read = ReadPlace(points_[point].coordinate, points_[point].units, place);
  if (FAILED(read)) throw Trouble(Problem::kBadValue, point);
  return read == S_OK;
}

// The caller chooses the problem, so that the message fits what the position was needed for.
Place Input::KnownPlaceOf(int point, Problem problem) const {
  const auto place = PlaceOf(point);
  if (!place) throw Trouble(problem, point);
  return *place;
}

// A coordinate keeps its deviation m0 and cofactors q; the covariance is m0 * m0 * q, brought to
// metres. With m0 = 0.01, Qxx = 4 and units of a metre, ee is 0.0001 * 4 = 0.0004, a deviation of
// 0.02 m.
Covariance Input::AccuracyOf(int point) const {
  using I = IStdDevSurveyCoordinate;
  const auto& [coordinate, units] = points_[point];
  Accuracy accuracy;
  const auto read = [&, from = static_cast<I*>(coordinate.get())](HRESULT (I::*get)(VARIANT*)) {
    double number = 0;
    return SUCCEEDED(common::ToDouble(Get(from, get), &number)) && std::isfinite(number)
               ? std::optional(number)
               : std::nullopt;
  };
  accuracy.m0 = read(&I::get_M0);
  accuracy.qxx = read(&I::get_Qxx);
  accuracy.qxy = read(&I::get_Qxy);
  accuracy.qyy = read(&I::get_Qyy);
  accuracy.qxz = read(&I::get_Qxz);
  accuracy.qyz = read(&I::get_Qyz);
  accuracy.qzz = read(&I::get_Qzz);
  Covariance c;
  const double m0 = accuracy.m0.value_or(0);
  const double planar = m0 * units.planar, height = m0 * units.height;
  if (accuracy.Position()) {
    c.ee = planar * planar * *accuracy.qxx;
    c.nn = planar * planar * *accuracy.qyy;
    c.en = planar * planar * accuracy.qxy.value_or(0);
  }
  if (accuracy.Height()) {
    c.hh = height * height * *accuracy.qzz;
    // The mixed terms need both parts, and take one planar and one height factor each.
    if (accuracy.Position()) {
      c.eh = planar * height * accuracy.qxz.value_or(0);
      c.nh = planar * height * accuracy.qyz.value_or(0);
    }
  }
  return c;
}

// The reverse of `ReadPlace` and `AccuracyOf`: what is written here is read back by them as the
// same position and covariance, up to rounding.
void Input::Write(int point, const Target& target) const {
  const auto& [coordinate, units] = points_[point];
  const auto& [place, c] = target;
  const auto put = [](HRESULT result) { com::ThrowIfFailed(result); };
  put(coordinate->put_Easting(com::Variant(place.east / units.planar)));
  put(coordinate->put_Northing(com::Variant(place.north / units.planar)));
  // A missing height is written as Null, so that no old one stays beside the new position.
  put(coordinate->put_Height(place.height ? com::Variant(*place.height / units.height)
                                          : com::Variant::Null()));

  // M0 is the position's deviation, so that coordinates can be ranked by it.
  const double variance = c.ee + c.nn, height = units.planar / units.height;
  // The variance is the divisor in `q`, so without a positive and finite one there are no
  // cofactors, not even for the height.
  const bool known = variance > 0 && std::isfinite(variance), knownHeight = known && place.height.has_value();
  // In metres, ee = 0.0003 and nn = 0.0001 give a variance of 0.0004, M0 = 0.02, Qxx = 0.75 and
  // Qyy = 0.25. `AccuracyOf` gets 0.0004 * 0.75 = 0.0003 back.
  const auto q = [&](bool isKnown, double covariance) {
    return common::NumberOrNull(isKnown ? std::optional(covariance / variance) : std::nullopt);
  };
  put(coordinate->put_M0(
      common::NumberOrNull(known ? std::optional(std::sqrt(variance) / units.planar) : std::nullopt)));
  put(coordinate->put_Qxx(q(known, c.ee)));
  put(coordinate->put_Qxy(q(known, c.en)));
  put(coordinate->put_Qyy(q(known, c.nn)));
  // M0 is in planar units, but `AccuracyOf` multiplies it by the height factor for heights. The
  // ratio of the units makes up for that, once in the mixed terms and squared in Qzz.
  put(coordinate->put_Qxz(q(knownHeight, c.eh * height)));
  put(coordinate->put_Qyz(q(knownHeight, c.nh * height)));
  put(coordinate->put_Qzz(q(knownHeight, c.hh * height * height)));
}

void Input::WriteResults(int point, std::optional<double> east, std::optional<double> north,
                         std::optional<double> height) const {
  const auto& [coordinate, units] = points_[point];
  const auto holder = coordinate.As<ISurveyResults>();
  // An object that can't carry results is passed over without an error.
  if (!holder) return;
  com::Ref<SurveyCoordinateResults> results;
  // A new object for each computation, so results that a caller still holds from an earlier one
  // don't change.
  com::ThrowIfFailed(com::Create(&results));
  results->put_ResidualEasting(InUnit(east, units.planar));
  results->put_ResidualNorthing(InUnit(north, units.planar));
  results->put_ResidualHeight(InUnit(height, units.height));
  com::ThrowIfFailed(holder->putref_Results(results->Unknown()));
}

void Input::WriteResults(const SightInput& input, const SightOutput& output) const {
  const auto holder = input.object.As<ISurveyResults>();
  if (!holder) return;
  com::Ref<PolarMeasurementResults> results;
  com::ThrowIfFailed(com::Create(&results));
  // On the instrument an angle may run the other way.
  const double hzUnit = input.hzUnit * input.sight.hzSign,
               zenithUnit = input.verticalUnit * input.sight.zenithSign;
  // The unit contains the sign: with a factor of 1 and a sign of -1, a residual of 0.002 is
  // written as -0.002.
  results->put_ResidualHzAngle(InUnit(output.hz, hzUnit));
  results->put_ResidualVAngle(InUnit(output.zenith, zenithUnit));
  results->put_ResidualSlopeDistance(InUnit(output.slope, input.slopeUnit));
  results->put_ResidualHorizontalDist(InUnit(output.horizontal, input.slopeUnit));
  // No unit is read for height differences, so they go out in that of the rod height, as
  // horizontal distances do in that of the slope distance.
  results->put_ResidualHeightDiff(InUnit(output.height, input.rodHeightUnit));
  // A test value has no unit, so the sign alone is applied.
  results->put_WTestHzAngle(InUnit(output.hzTest, input.sight.hzSign));
  results->put_WTestVAngle(InUnit(output.zenithTest, input.sight.zenithSign));
  results->put_WTestSlopeDistance(InUnit(output.slopeTest, 1));
  com::ThrowIfFailed(holder->putref_Results(results->Unknown()));
}

}  // namespace survey_engine
