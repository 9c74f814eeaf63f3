/*
 * Converts angles between radians, degrees and gon, splits them into units, parts and a rest, and
 * joins these again. Split takes a decimal angle and Unpack a packed one; both bound the input,
 * keep the sign apart and end in Carry, while Join goes back. CVz32Angle holds radians only and
 * converts on the way in and out. The free functions combine the helpers with base 60 or 100,
 * except that a packed gon value is simply multiplied.
 */
#include "sysbits/angle.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "os/numbers.h"
#include "os/text.h"

namespace {

constexpr double kCircle = 2 * std::numbers::pi;
constexpr double kRadPerDeg = kCircle / 360;
constexpr double kRadPerGon = kCircle / 400;

// fmod keeps the sign of its input, so a negative rest gets a circle added: -90 degrees become
// 270.
double Folded(double radians) {
  const double rest = std::fmod(radians, kCircle);
  return rest < 0 ? rest + kCircle : rest;
}

// Makes a whole part of a rest that would be shown as one. `base`: 60 or 100.
void Carry(Vz32AngleParts* angle, int base, int precision) {
  // With base 60 and precision 1, a rest of 59.96 would be shown as 60.0, so it becomes 0 and a
  // part is added; 59.94 stays as it is. The factor just below 1 lets a sum count that misses the
  // base by a rounding error.
  if (precision < 0 || angle->rest + 0.5 * std::pow(10, -precision) < base * (1 - 2e-16)) return;
  angle->rest = 0;
  // A full count of parts moves on into the units: 12 59 59.96 becomes 13 0 0.
  if (++angle->parts < base) return;
  angle->parts = 0;
  ++angle->units;
}

// Units are whole numbers; what is no number counts as 0.
double Bounded(double value) {
  // Keeps the later casts to int defined. clamp wouldn't catch NaN, so that is handled first.
  constexpr double kMost = std::numeric_limits<int>::max();
  return std::isnan(value) ? 0 : std::clamp(value, -kMost, kMost);
}

Vz32AngleParts Split(double value, int base, int precision) {
  value = Bounded(value);
  // The sign has its own field because -0.5 has 0 units, which can't carry one.
  Vz32AngleParts angle{.sign = value < 0 ? -1 : 1};
  const double size = std::abs(value);
  angle.units = static_cast<int>(size);
  // 12.5125 with base 60: 0.5125 * 60 = 30.75 gives 30 parts, and 0.75 * 60 = 45 is the rest.
  const double parts = (size - angle.units) * base;
  angle.parts = static_cast<int>(parts);
  angle.rest = std::max(0.0, (parts - angle.parts) * base);
  Carry(&angle, base, precision);
  return angle;
}

Vz32AngleParts Unpack(double packed, int base, int precision) {
  constexpr double kLostBits = 5e-7;  // 12.34 is a little less than that
  packed = Bounded(packed);
  Vz32AngleParts angle{.sign = packed < 0 ? -1 : 1};
  const double size = std::abs(packed);
  angle.units = static_cast<int>(size);
  // Two decimals hold the parts whatever the base is. Without the small addition 12.34 would give
  // 33 parts and a rest of 100; with it there are 34, and the rest, slightly below 0, is raised to
  // 0.
  angle.parts = static_cast<int>((size - angle.units) * 100 + kLostBits);
  angle.rest = std::max(0.0, (size - (angle.parts * 0.01 + angle.units)) * 10000);
  Carry(&angle, base, precision);
  return angle;
}

double Join(const Vz32AngleParts& angle, double base) {
  // The base chooses the result: 12 34 56.7 gives about 12.5824 degrees with 60, and the packed
  // 12.34567 with 100.
  const double size = std::abs(angle.units) + angle.parts / base + std::max(0.0, angle.rest) / (base * base);
  return angle.sign < 0 ? -size : size;
}

std::u16string Fixed(double value, int decimals) {
  return os::FromUtf8(os::FixedNumberText(value, decimals));
}
std::u16string Wide(std::u16string text, int width) {
  const auto full = static_cast<std::size_t>(width);
  return text.size() < full ? std::u16string(full - text.size(), u' ') + text : text;
}

}  // namespace

CVz32Angle::CVz32Angle(double angle, eAngleType unit) {
  if (unit == eAngleDeg) {
    Deg(angle);
  } else if (unit == eAngleGon) {
    Gon(angle);
  } else {
    // Any other unit, the text styles included, is read as radians.
    Rad(angle);
  }
}

void CVz32Angle::Rad(double radians) { radians_ = std::fmod(radians, kCircle); }
double CVz32Angle::Deg() const { return radians_ / kRadPerDeg; }
// Whole circles go before the conversion, where fmod is exact: 720 degrees give exactly 0.
void CVz32Angle::Deg(double degrees) { radians_ = std::fmod(degrees, 360) * kRadPerDeg; }
double CVz32Angle::Gon() const { return radians_ / kRadPerGon; }
void CVz32Angle::Gon(double gon) { radians_ = std::fmod(gon, 400) * kRadPerGon; }

void CVz32Angle::GetDms(int& degrees, int& minutes, double& seconds, int precision) const {
  const Vz32AngleParts angle = Split(Deg(), 60, precision);
  degrees = angle.sign * angle.units;
  minutes = angle.sign * angle.parts;
  seconds = angle.sign * angle.rest;
}

void CVz32Angle::SetDms(int degrees, int minutes, double seconds) {
  // The parts are simply added, so mixed signs work against each other: -12, 30, 0 is -11.5
  // degrees.
  Deg(degrees + minutes / 60.0 + seconds / 3600);
}

// Folds the sum, not the addend, so adding 0 already turns a stored -90 degrees into 270.
void CVz32Angle::AddRad(double radians) { radians_ = Folded(radians_ + radians); }
void CVz32Angle::AddDeg(double degrees) { AddRad(std::fmod(degrees, 360) * kRadPerDeg); }
void CVz32Angle::AddGon(double gon) { AddRad(std::fmod(gon, 400) * kRadPerGon); }
void CVz32Angle::AddDms(int degrees, int minutes, double seconds) {
  AddDeg(degrees + minutes / 60.0 + seconds / 3600);
}

std::u16string CVz32Angle::AngleToString(eAngleType style, int digits) const {
  const int decimals = std::abs(digits);
  switch (style) {
    case eAngleRad:
      return Fixed(radians_, std::max(digits, 0));
    case eAngleDeg:
      return Fixed(Deg(), std::max(digits, 0));
    case eAngleGon:
      return Fixed(Gon(), std::max(digits, 0));
    case eAngleDmsSymbols:
    case eAngleDmsSpaces:
    case eAngleDmsColumns:
      break;
    default:
      return {};
  }
  // Never a negative precision here, so the carry takes place: 29.9999999 degrees with two
  // decimals read 30 0 0.00.
  const Vz32AngleParts angle = Split(Deg(), 60, decimals);
  const bool symbols = style == eAngleDmsSymbols, columns = style == eAngleDmsColumns;
  const bool showsUnits = digits >= 0 || angle.units != 0;
  // Minutes of 0 are left out only together with the degrees; 1 0 5 keeps them.
  const bool showsParts = showsUnits || angle.parts != 0;
  std::u16string text;
  if (showsUnits) text += Wide(os::Digits(angle.units), columns ? 3 : 0) + (symbols ? u"° " : u" ");
  if (showsParts) text += Wide(os::Digits(angle.parts), columns ? 2 : 0) + (symbols ? u"' " : u" ");
  // Two digits, the point and the decimals make up the column.
  text += Wide(Fixed(angle.rest, decimals), columns ? decimals + 3 : 0);
  if (symbols) text += u'"';
  return angle.sign < 0 ? u"-" + text : text;
}

void Vz32Deg2DMS(double degrees, Vz32AngleParts* angle, int precision) {
  *angle = Split(degrees, 60, precision);
}
void Vz32Rad2DMS(double radians, Vz32AngleParts* angle, int precision) {
  *angle = Split(radians / kRadPerDeg, 60, precision);
}
double Vz32Rad2DMS(double radians, int precision) {
  // `precision` only decides on the carry; the seconds in the result are not rounded. Whole
  // circles stay.
  return Vz32DMS2DMS(Split(radians / kRadPerDeg, 60, precision));
}
void Vz32DMS2DMS(double packed, Vz32AngleParts* angle, int precision) {
  *angle = Unpack(packed, 60, precision);
}
double Vz32DMS2DMS(Vz32AngleParts angle) {
  const double seconds = std::max(0.0, angle.rest);
  // 12 59 75: 75 seconds make it 60 minutes, which become one degree, so the result is 13.0015.
  const int minutes = angle.parts + static_cast<int>(seconds / 60);
  angle.units = std::abs(angle.units) + minutes / 60;
  angle.parts = minutes % 60;
  angle.rest = std::fmod(seconds, 60);
  return Join(angle, 100);
}
double Vz32DMS2Deg(const Vz32AngleParts& angle) { return Join(angle, 60); }
double Vz32DMS2Rad(const Vz32AngleParts& angle) { return Join(angle, 60) * kRadPerDeg; }
// The value is calculated with and not shown, so nothing is carried.
double Vz32DMS2Rad(double packed) { return Vz32DMS2Rad(Unpack(packed, 60, -1)); }

void Vz32Grad2GCCC(double gon, Vz32AngleParts* angle, int precision) { *angle = Split(gon, 100, precision); }
void Vz32Rad2GCCC(double radians, Vz32AngleParts* angle, int precision) {
  *angle = Split(radians / kRadPerGon, 100, precision);
}
double Vz32Rad2GCCC(double radians, int precision) {
  return Vz32GCCC2GCCC(Split(radians / kRadPerGon, 100, precision));
}
void Vz32GCCC2GCCC(double packed, Vz32AngleParts* angle, int precision) {
  *angle = Unpack(packed, 100, precision);
}
double Vz32GCCC2GCCC(const Vz32AngleParts& angle) { return Join(angle, 100); }
// Hundredths of hundredths are plain decimals: 50 25 50 is 50.255 gon.
double Vz32GCCC2Grad(const Vz32AngleParts& angle) { return Join(angle, 100); }
double Vz32GCCC2Rad(const Vz32AngleParts& angle) { return Join(angle, 100) * kRadPerGon; }
double Vz32GCCC2Rad(double packed) { return packed * kRadPerGon; }
