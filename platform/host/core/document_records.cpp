/*
 * Turns records into the bytes of a document and back. Both directions run front to back, so the
 * Put and Take calls must keep the same order and types. Reading passes on any version and kind as
 * found, and a file that breaks off still gives the records before the break.
 */
#include "host/core/document_records.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace host {

namespace {

constexpr std::array<uint8_t, 4> kMagic = {'B', 'W', 'M', 'D'};
constexpr std::size_t kRecordHead = sizeof(uint16_t) + sizeof(GUID) + sizeof(uint32_t);

template <class T>
void Put(std::vector<uint8_t>& file, const T& value) {
  const auto* bytes = reinterpret_cast<const uint8_t*>(&value);
  file.insert(file.end(), bytes, bytes + sizeof(T));
}

// The caller makes sure that sizeof(T) bytes are left. Copying is needed because a value may start
// at any address, aligned or not.
template <class T>
T Take(std::span<const uint8_t>& rest) {
  T value;
  std::memcpy(&value, rest.data(), sizeof(T));
  rest = rest.subspan(sizeof(T));
  return value;
}

}  // namespace

std::vector<uint8_t> WriteDocument(std::span<const DocumentRecord> records) {
  std::vector<uint8_t> file(kMagic.begin(), kMagic.end());
  Put(file, kDocumentVersion);
  for (const DocumentRecord& record : records) {
    Put(file, record.kind);
    Put(file, record.clsid);
    Put(file, static_cast<uint32_t>(record.data.size()));
    file.insert(file.end(), record.data.begin(), record.data.end());
  }
  return file;
}

std::optional<DocumentRecords> ReadDocument(std::span<const uint8_t> file) {
  if (file.size() < kMagic.size() + sizeof(uint16_t) ||
      !std::equal(kMagic.begin(), kMagic.end(), file.begin()))
    return std::nullopt;
  std::span<const uint8_t> rest = file.subspan(kMagic.size());
  DocumentRecords document;
  document.version = Take<uint16_t>(rest);
  while (!rest.empty()) {
    if (rest.size() < kRecordHead) {
      document.cutShort = true;
      break;
    }
    // Braces evaluate from left to right, so the kind is taken before the class.
    DocumentRecord record{Take<RecordKind>(rest), Take<GUID>(rest), {}};
    const auto length = Take<uint32_t>(rest);
    // After the 22 bytes of the head, a length of 10 with 9 bytes left ends here, and this record
    // is dropped.
    if (length > rest.size()) {
      document.cutShort = true;
      break;
    }
    record.data.assign(rest.begin(), rest.begin() + length);
    rest = rest.subspan(length);
    document.records.push_back(std::move(record));
  }
  return document;
}

}  // namespace host
