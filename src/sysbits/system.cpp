/*
 * Computes CRC-32 checksums, common divisors and multiples, and sorts old version records into
 * kinds of system. The integer functions share the two templates, and the checksum of a text goes
 * through the one for bytes. The only state that changes is the module pointer: it is atomic, so
 * threads may set and read it at once, but what it points to isn't owned here.
 */
#include "sysbits/system.h"

#include <array>
#include <atomic>
#include <cmath>
#include <limits>
#include <type_traits>

#include "ui/windows/queue.h"

namespace {

constexpr std::array<uint32_t, 256> kTable = [] {
  std::array<uint32_t, 256> table{};
  for (uint32_t i = 0; i < table.size(); ++i) {
    uint32_t value = i;
    // Each round shifts out the lowest bit and folds in the polynomial when that bit was 1.
    for (int bit = 0; bit < 8; ++bit) value = value >> 1 ^ (value & 1 ? 0xEDB88320 : 0);
    table[i] = value;
  }
  return table;
}();

std::atomic<const os::Resources*> resourceModule = nullptr;

template <class T>
T Gcd(T a, T b) {
  while (b != 0) {
    const T rest = b == -1 ? 0 : a % b;  // the lowest number can't be divided by -1
    a = b;
    b = rest;
  }
  return a;
}

template <class T>
T Lcm(T a, T b) {
  using Bits = std::make_unsigned_t<T>;  // a multiple too large for T wraps around
  const T divisor = Gcd(a, b);
  if (divisor == 0) return 0;
  // For the lowest number a / -1 would overflow, so the sign is turned in unsigned arithmetic.
  // Lcm(4, -6) has divisor -2 and part -2, which gives 12.
  const Bits part = divisor == -1 ? -static_cast<Bits>(a) : static_cast<Bits>(a / divisor);
  return static_cast<T>(part * static_cast<Bits>(b));
}

eOperatingSystem Classify(uint32_t platform, uint32_t major, uint32_t minor) {
  switch (platform) {
    case 0:
      return eOsWin32s;
    case 1:
      // Minor 90 and up has to be tested first: 4.90 is ME, 4.10 then falls to 98 and 4.0 to 95.
      if (major > 4 || (major == 4 && minor >= 90)) return eOsWinME;
      return major == 4 && minor > 0 ? eOsWin98 : eOsWin95;
    case 2:
      if (major < 4) return eOsNT35;
      return major == 4 ? eOsNT40 : major == 5 ? eOsWin2000 : eOsUnknown;
    default:
      return eOsUnknown;
  }
}

}  // namespace

uint32_t Vz32Crc(std::span<const uint8_t> bytes, uint32_t previous) {
  // Turning the bits back restores the register as the previous call left it, so the CRC of two
  // parts equals that of the whole.
  uint32_t crc = ~previous;
  for (const uint8_t byte : bytes) crc = crc >> 8 ^ kTable[(crc ^ byte) & 0xFF];
  return ~crc;
}

uint32_t Vz32Crc(std::string_view text, uint32_t previous) {
  return Vz32Crc({reinterpret_cast<const uint8_t*>(text.data()), text.size()}, previous);
}

bool Vz32IsKeyDown(uint32_t key) { return ui::GetKeyState(key) < 0; }

int __Vz32Gcdi(int a, int b) { return Gcd(a, b); }
long __Vz32Gcdl(long a, long b) { return Gcd(a, b); }
double __Vz32Gcdd(double a, double b) {
  // A rest of at most epsilon counts as 0, or rounding errors would be taken for divisors.
  while (b > std::numeric_limits<double>::epsilon()) {
    const double rest = std::fmod(a, b);
    a = b;
    b = rest;
  }
  return a;
}
int __Vz32Lcmi(int a, int b) { return Lcm(a, b); }
long __Vz32Lcml(long a, long b) { return Lcm(a, b); }
double __Vz32Lcmd(double a, double b) {
  const double divisor = __Vz32Gcdd(a, b);
  return divisor == 0 ? 0 : a * b / divisor;
}

void Vz32SetResourceHandle(const os::Resources* module) { resourceModule = module; }
const os::Resources* Vz32GetResourceHandle() { return resourceModule; }

CVz32SystemVersionInfo::CVz32SystemVersionInfo(uint32_t platform, uint32_t major, uint32_t minor)
    : system_(Classify(platform, major, minor)) {}
