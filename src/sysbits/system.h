// Checksum, common divisors, keys and the kind of system.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <span>
#include <string_view>

#include "sysbits/export.h"

// CRC-32 of IEEE 802.3, as zip files have it. `previous` continues the one of the bytes before.
SYSBITS_EXPORT uint32_t Vz32Crc(std::span<const uint8_t> bytes, uint32_t previous = 0);
SYSBITS_EXPORT uint32_t Vz32Crc(std::string_view text, uint32_t previous = 0);

// Euclid's algorithm with the remainder's sign: negative numbers can give a negative divisor.
template <class T>
constexpr T Vz32Gcd(T a, T b) {
  while (b != 0) {
    const T rest = a % b;
    a = b;
    b = rest;
  }
  return a;
}
inline double Vz32Gcd(double a, double b) {
  while (b > std::numeric_limits<double>::epsilon()) {
    const double rest = std::fmod(a, b);
    a = b;
    b = rest;
  }
  return a;
}
// 0 when there is none.
template <class T>
constexpr T Vz32Lcm(T a, T b) {
  const T divisor = Vz32Gcd(a, b);
  return divisor == 0 ? 0 : a / divisor * b;
}

SYSBITS_EXPORT bool Vz32IsKeyDown(uint32_t key);  // VK_...

enum eOperatingSystem : int32_t {
  eOsUnknown = 0,
  eOsWin32s = 1,
  eOsWin95 = 2,
  eOsWin98 = 3,
  eOsWinME = 4,
  eOsNT35 = 5,
  eOsNT40 = 6,
  eOsWin2000 = 7,
};

// Tells old systems apart. This one is none of them; os::GetSystemFacts knows its name and version.
class CVz32SystemVersionInfo {
 public:
  eOperatingSystem GetOperatingSystem() const { return eOsUnknown; }
};
