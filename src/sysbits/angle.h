// Angles in radians, degrees and gon, whole or split into their parts.
//
// A packed angle holds its parts in its decimals: 12.34567 is 12 degrees 34 minutes 56.7 seconds. Packed gon
// (GCCC) are plain decimal gon.
#pragma once

#include <cstdint>
#include <string>

#include "sysbits/export.h"

enum eAngleType : int32_t {
  eAngleRad = 0,
  eAngleDeg = 1,
  eAngleGon = 2,
  // For texts only.
  eAngleDmsSymbols = 3,  // 12° 30' 5.00"
  eAngleDmsSpaces = 4,   // 12 30 5.00
  eAngleDmsColumns = 5,  // columns of equal width
};

class SYSBITS_EXPORT CVz32Angle {
 public:
  CVz32Angle() = default;
  CVz32Angle(double angle, eAngleType unit);
  CVz32Angle(int degrees, int minutes, double seconds) { SetDms(degrees, minutes, seconds); }

  // Whole circles are taken away, the sign stays.
  double Rad() const { return radians_; }
  void Rad(double radians);
  double Deg() const;
  void Deg(double degrees);
  double Gon() const;
  void Gon(double gon);

  // All parts of a negative angle are negative or 0, and are to be set so. `precision`: decimals to which
  // the seconds will be shown; 60 seconds then are a minute. Below 0: no such carry.
  void GetDms(int& degrees, int& minutes, double& seconds, int precision) const;
  void SetDms(int degrees, int minutes, double seconds);

  // The sum is in [0, circle).
  void AddRad(double radians);
  void AddDeg(double degrees);
  void AddGon(double gon);
  void AddDms(int degrees, int minutes, double seconds);

  // `digits` behind the point, of the seconds in the styles that have them. There, a negative number leaves
  // out degrees, and then minutes, that are 0.
  std::u16string AngleToString(eAngleType style, int digits) const;

 private:
  double radians_ = 0;
};

// ---- split angles

// `units` are degrees or gon, `parts` minutes or centigon, `rest` seconds or hundredths of a centigon; none
// of them is negative.
struct Vz32AngleParts {
  int sign = 1;
  int units = 0;
  int parts = 0;
  double rest = 0;
};

// `precision` as above. A result of one number is packed.
SYSBITS_EXPORT void Vz32Deg2DMS(double degrees, Vz32AngleParts* angle, int precision);
SYSBITS_EXPORT void Vz32Rad2DMS(double radians, Vz32AngleParts* angle, int precision);
SYSBITS_EXPORT double Vz32Rad2DMS(double radians, int precision);
SYSBITS_EXPORT void Vz32DMS2DMS(double packed, Vz32AngleParts* angle, int precision);
SYSBITS_EXPORT double Vz32DMS2DMS(Vz32AngleParts angle);  // carries 60 and more seconds and minutes
SYSBITS_EXPORT double Vz32DMS2Deg(const Vz32AngleParts& angle);
SYSBITS_EXPORT double Vz32DMS2Rad(const Vz32AngleParts& angle);
SYSBITS_EXPORT double Vz32DMS2Rad(double packed);

SYSBITS_EXPORT void Vz32Grad2GCCC(double gon, Vz32AngleParts* angle, int precision);
SYSBITS_EXPORT void Vz32Rad2GCCC(double radians, Vz32AngleParts* angle, int precision);
SYSBITS_EXPORT double Vz32Rad2GCCC(double radians, int precision);
SYSBITS_EXPORT void Vz32GCCC2GCCC(double packed, Vz32AngleParts* angle, int precision);
SYSBITS_EXPORT double Vz32GCCC2GCCC(const Vz32AngleParts& angle);
SYSBITS_EXPORT double Vz32GCCC2Grad(const Vz32AngleParts& angle);
SYSBITS_EXPORT double Vz32GCCC2Rad(const Vz32AngleParts& angle);
SYSBITS_EXPORT double Vz32GCCC2Rad(double packed);
