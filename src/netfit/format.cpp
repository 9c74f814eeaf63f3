/*
 * Formats lengths, angles, positions and observation codes for fixed columns. Internal values are
 * metres and radians; the run's settings choose the unit shown. Values too large for a column are
 * limited first, because a printf width is only a minimum and would push later columns aside.
 */
#include "netfit/format.h"

#include <algorithm>
#include <cmath>

namespace netfit {
namespace {

using geodesy::kPi;

// Degrees, minutes and seconds, the sign at the degrees.
std::string DmsText(double angle, int degreeWidth, int secondWidth, int secondDecimals) {
  const geodesy::Dms dms = geodesy::RadToDms(angle, secondDecimals);
  // The sign is written separately, since an integer 0 can't carry it: minus half a degree must
  // read -0 30.
  const std::string degrees = Format("%s%d", dms.negative ? "-" : "", dms.degrees);
  return Format("%*s %02d %0*.*f", degreeWidth, degrees, dms.minutes, secondWidth, secondDecimals,
                dms.seconds);
}

}  // namespace

double FitWidth(double value, int width, int decimals) {
  // Leaves room for the decimal point and a minus sign. Width 8 with 2 decimals gives 10^4 - 0.01,
  // so the lowest text is -9999.99, exactly 8 characters.
  const double limit = std::pow(10.0, width - decimals - 2) - std::pow(10.0, -decimals);
  return std::clamp(value, -limit, limit);
}

std::string LengthText(const Run& run, double metres, int width, int decimals) {
  const double value = metres / run.settings.linearUnitFactor;
  return Format("%*.*f", width, decimals, FitWidth(value, width, decimals));
}

std::string AngleText(const Run& run, double radians, int width) {
  const int unit = run.settings.angleUnit;
  if (unit == 2) {
    // Minutes and seconds with their blanks take 8 characters, which leaves width - 8 for the
    // degrees.
    const double limit = std::pow(10.0, width - 9) * kPi / 180;
    return DmsText(std::clamp(radians, -limit, limit), width - 8, 4, 1);
  }
  if (unit != 0 && unit != 1) return {};
  const double value = unit == 0 ? geodesy::RadToGon(radians) : geodesy::RadToDeg(radians);
  return Format("%*.*f", width, 5, FitWidth(value, width, 5));
}

std::string_view AngleUnit(const Run& run) {
  switch (run.settings.angleUnit) {
    case 0:
      return LoadText(Text::Gon);
    case 1:
      return LoadText(Text::Degrees);
    case 2:
      return LoadText(Text::DegreesMinutesSeconds);
    default:
      return {};
  }
}

std::string LatitudeText(double latitude) {
  return DmsText(std::fabs(latitude), 3, 8, 5) + Format(" %s", latitude < 0 ? Text::S : Text::N);
}

std::string LongitudeText(double longitude) {
  // Brings any longitude to within half a circle of Greenwich: 350 degrees becomes -10 and is
  // written as 10 W.
  const double east = std::remainder(longitude, 2 * kPi);
  // Exactly minus half a circle counts as east, so the antimeridian has one notation.
  return DmsText(std::fabs(east), 3, 8, 5) + Format(" %s", east < 0 && east > -kPi ? Text::W : Text::E);
}

std::string ObservationCode(const Run& run, Kind kind, uint16_t set) {
  // Letter and set number, for sets below the limit; others give a warning and an empty code.
  auto numbered = [&](std::string_view letter, uint16_t limit) {
    if (set < limit) return Format("%s%u", letter, set);
    Warning(run, "obsstring", Text::InvalidCode, Format("%s%u", letter, set));
    return std::string();
  };
  // Here the set is a position in the list, so the order of the codes matters. Past its end the
  // code is empty.
  auto listed = [&](std::initializer_list<std::string_view> codes) {
    return set < codes.size() ? std::string(codes.begin()[set]) : std::string();
  };
  switch (kind) {
    case Kind::None:
      return "  ";
    case Kind::Direction:
      return numbered("R", kDirectionSets);
    case Kind::Distance:
      return numbered("S", kSets);
    case Kind::ZenithAngle:
      return numbered("Z", kSets);
    case Kind::Azimuth:
      return numbered("A", kSets);
    case Kind::HeightDifference:
      return "DH";
    case Kind::Baseline:
      return listed({"DX", "DY", "DZ"});
    case Kind::GpsCoordinate:
      return listed({"X ", "Y ", "Z "});
    case Kind::TrigHeight:
      return "TH";
    case Kind::Relation:
      return listed({"AN", "PA", "LL", "PL", "CL", "PD", "AL", "CH", "EQ", "DD", "", "TD"});
    case Kind::LocalCoordinate:
      return listed({"E ", "N ", "H "});
    default:
      Warning(run, "obsstring", Text::InvalidCode, static_cast<uint16_t>(kind), set);
      return {};
  }
}

int NameWidth(const Run& run) {
  // Short names still get a column of 13 characters.
  size_t width = 13;
  for (const Station& station : run.stations) width = std::max(width, station.name.size());
  return static_cast<int>(width);
}

std::string_view EllipsoidName(const Run& run) {
  // Relies on the names following Text::UserDefined in the order of the ellipsoid's type numbers.
  return LoadText(static_cast<Text>(static_cast<int>(Text::UserDefined) + run.ellipsoid.Type()));
}

}  // namespace netfit
