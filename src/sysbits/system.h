// Checksum, common divisors, keys, where texts come from and the kind of system.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "os/resources.h"
#include "sysbits/export.h"

// CRC-32 of IEEE 802.3, as zip files have it. `previous` continues the one of the bytes before.
SYSBITS_EXPORT uint32_t Vz32Crc(std::span<const uint8_t> bytes, uint32_t previous = 0);
SYSBITS_EXPORT uint32_t Vz32Crc(std::string_view text, uint32_t previous = 0);

// Greatest common divisor after Euclid, with the remainder's sign: negative numbers can give a negative one.
SYSBITS_EXPORT int __Vz32Gcdi(int a, int b);
SYSBITS_EXPORT long __Vz32Gcdl(long a, long b);
SYSBITS_EXPORT double __Vz32Gcdd(double a, double b);
// Least common multiple; 0 when there is no divisor.
SYSBITS_EXPORT int __Vz32Lcmi(int a, int b);
SYSBITS_EXPORT long __Vz32Lcml(long a, long b);
SYSBITS_EXPORT double __Vz32Lcmd(double a, double b);

SYSBITS_EXPORT bool Vz32IsKeyDown(uint32_t key);  // VK_...

// Where this library looks for its texts first: a caller can give them other words. Its own serve for what is
// missing there, and while this is null, as at first. `module` must last.
SYSBITS_EXPORT void Vz32SetResourceHandle(const os::Resources* module);
SYSBITS_EXPORT const os::Resources* Vz32GetResourceHandle();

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

// Tells old systems apart by their version record. The system this runs on is none of them;
// os::GetSystemFacts knows its name and version.
class SYSBITS_EXPORT CVz32SystemVersionInfo {
 public:
  CVz32SystemVersionInfo() = default;
  // `platform`: 0 Win32s, 1 the Windows 95 family, 2 the NT family.
  CVz32SystemVersionInfo(uint32_t platform, uint32_t major, uint32_t minor);

  eOperatingSystem GetOperatingSystem() const { return system_; }
  bool IsUnknownOS() const { return system_ == eOsUnknown; }
  bool IsWin32S() const { return system_ == eOsWin32s; }
  bool IsWin95() const { return system_ == eOsWin95; }
  bool IsWin98() const { return system_ == eOsWin98; }
  bool IsWinME() const { return system_ == eOsWinME; }
  bool IsNT35() const { return system_ == eOsNT35; }
  bool IsNT40() const { return system_ == eOsNT40; }
  bool IsWin2000() const { return system_ == eOsWin2000; }

 private:
  eOperatingSystem system_ = eOsUnknown;
};
