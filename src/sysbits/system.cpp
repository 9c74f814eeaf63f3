#include "sysbits/system.h"

#include <array>

#include "ui/queue.h"

namespace {

constexpr std::array<uint32_t, 256> kTable = [] {
  std::array<uint32_t, 256> table{};
  for (uint32_t i = 0; i < table.size(); ++i) {
    uint32_t value = i;
    for (int bit = 0; bit < 8; ++bit) value = value >> 1 ^ (value & 1 ? 0xEDB88320 : 0);
    table[i] = value;
  }
  return table;
}();

}  // namespace

uint32_t Vz32Crc(std::span<const uint8_t> bytes, uint32_t previous) {
  uint32_t crc = ~previous;
  for (const uint8_t byte : bytes) crc = crc >> 8 ^ kTable[(crc ^ byte) & 0xFF];
  return ~crc;
}

uint32_t Vz32Crc(std::string_view text, uint32_t previous) {
  return Vz32Crc({reinterpret_cast<const uint8_t*>(text.data()), text.size()}, previous);
}

bool Vz32IsKeyDown(uint32_t key) { return ui::GetKeyState(key) < 0; }
