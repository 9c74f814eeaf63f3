/*
 * Allocates and measures length-prefixed UTF-16 texts, and turns GUIDs into text and back. A
 * text's pointer leads to its first character, with the byte count in the four bytes before it;
 * allocation, freeing and measuring all rely on that layout. GuidText and ParseGuid share one
 * table of digit places.
 */
#include "com/text.h"

#include <cstdlib>
#include <cstring>
#include <random>

namespace com {

// For u"ab" the block has 4 bytes of length, 4 of text and 2 for the closing zero: 10 in all. The
// length leaves out the zero.
BSTR AllocateText(std::u16string_view text) {
  const std::size_t bytes = text.size() * sizeof(char16_t);
  // The prefix has 32 bits, so a longer text can't be described and counts as a failed allocation.
  if (bytes > UINT32_MAX) return nullptr;
  auto* block = static_cast<char*>(std::malloc(sizeof(uint32_t) + bytes + sizeof(char16_t)));
  if (!block) return nullptr;
  const auto length = static_cast<uint32_t>(bytes);
  std::memcpy(block, &length, sizeof length);
  char* start = block + sizeof length;
  // An empty view may have a null pointer, which memcpy must not get even for zero bytes.
  if (bytes) std::memcpy(start, text.data(), bytes);
  std::memset(start + bytes, 0, sizeof(char16_t));
  return reinterpret_cast<BSTR>(start);
}

void FreeText(BSTR text) {
  // The allocation starts four bytes before the text, so only pointers from AllocateText fit here.
  if (text) std::free(reinterpret_cast<char*>(text) - sizeof(uint32_t));
}

// The length comes from the prefix, not from a search for zero, so a text may contain zeros.
std::size_t TextLength(BSTR text) {
  if (!text) return 0;
  uint32_t bytes;
  std::memcpy(&bytes, reinterpret_cast<const char*>(text) - sizeof bytes, sizeof bytes);
  return bytes / sizeof(char16_t);
}

// An empty text goes out as null with S_OK. What *out held before is overwritten, not freed.
HRESULT CopyText(std::u16string_view text, BSTR* out) {
  if (!out) return E_POINTER;
  *out = nullptr;
  if (text.empty()) return S_OK;
  *out = AllocateText(text);
  return *out ? S_OK : E_OUTOFMEMORY;
}

namespace {

constexpr char16_t kDigits[] = u"0123456789ABCDEF";

// Where the hexadecimal digits of a GUID's text stand, byte by byte, in
// "{XXXXXXXX-XXXX-XXXX-XXXX-XXXXXXXXXXXX}".
constexpr int kPlaces[16] = {1, 3, 5, 7, 10, 12, 15, 17, 20, 22, 25, 27, 29, 31, 33, 35};

int DigitValue(char16_t c) {
  if (c >= u'0' && c <= u'9') return c - u'0';
  if (c >= u'a' && c <= u'f') return c - u'a' + 10;
  if (c >= u'A' && c <= u'F') return c - u'A' + 10;
  return -1;
}

}  // namespace

// The three numbers are taken apart from their highest byte down, so the text doesn't depend on
// the machine's byte order: 0x00020400 gives 00 02 04 00. The last eight bytes are used as they
// lie.
std::u16string GuidText(const GUID& guid) {
  uint8_t bytes[16] = {static_cast<uint8_t>(guid.data1 >> 24), static_cast<uint8_t>(guid.data1 >> 16),
                       static_cast<uint8_t>(guid.data1 >> 8),  static_cast<uint8_t>(guid.data1),
                       static_cast<uint8_t>(guid.data2 >> 8),  static_cast<uint8_t>(guid.data2),
                       static_cast<uint8_t>(guid.data3 >> 8),  static_cast<uint8_t>(guid.data3)};
  std::memcpy(bytes + 8, guid.data4, 8);
  std::u16string text = u"{00000000-0000-0000-0000-000000000000}";
  for (int i = 0; i < 16; ++i) {
    text[kPlaces[i]] = kDigits[bytes[i] >> 4];
    text[kPlaces[i] + 1] = kDigits[bytes[i] & 15];
  }
  return text;
}

bool ParseGuid(std::u16string_view text, GUID* guid) {
  // Braces are removed only as a pair; with just one the text has 37 characters and fails the next
  // check.
  if (text.size() == 38 && text.front() == u'{' && text.back() == u'}') text = text.substr(1, 36);
  if (text.size() != 36) return false;
  for (int dash : {8, 13, 18, 23}) {
    if (text[dash] != u'-') return false;
  }
  uint8_t bytes[16];
  for (int i = 0; i < 16; ++i) {
    // The table counts the opening brace, which is gone here, so each place is one less.
    const int high = DigitValue(text[kPlaces[i] - 1]);
    const int low = DigitValue(text[kPlaces[i]]);
    if (high < 0 || low < 0) return false;
    // Bytes are gathered apart from the result, so a faulty digit leaves *guid untouched.
    bytes[i] = static_cast<uint8_t>(high << 4 | low);
  }
  // Without the widening, a first byte of 0x80 or more would be shifted into the sign of an int.
  guid->data1 = uint32_t{bytes[0]} << 24 | uint32_t{bytes[1]} << 16 | uint32_t{bytes[2]} << 8 | bytes[3];
  guid->data2 = static_cast<uint16_t>(bytes[4] << 8 | bytes[5]);
  guid->data3 = static_cast<uint16_t>(bytes[6] << 8 | bytes[7]);
  std::memcpy(guid->data4, bytes + 8, 8);
  return true;
}

GUID NewGuid() {
  std::random_device random;
  GUID guid;
  guid.data1 = random();
  const uint32_t middle = random();
  guid.data2 = static_cast<uint16_t>(middle);
  // The top four bits give way to the version: an upper half of 0xABCD becomes 0x4BCD.
  guid.data3 = static_cast<uint16_t>((middle >> 16 & 0x0FFF) | 0x4000);  // version 4, random
  const uint32_t rest[2] = {random(), random()};
  std::memcpy(guid.data4, rest, 8);
  // The top two bits become 10, the mark of the standard layout, so this byte lies between 0x80
  // and 0xBF.
  guid.data4[0] = static_cast<uint8_t>((guid.data4[0] & 0x3F) | 0x80);
  return guid;
}

}  // namespace com
