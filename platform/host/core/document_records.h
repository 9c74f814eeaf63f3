// The file of a map document: records that can each be skipped, so that what a program doesn't know or can't
// read is kept and saved again.
//
//   document   "BWMD" | u16 version | records to the end of the file
//   record     u16 kind | 16 bytes class or zero | u32 length | data
//
// Numbers are little-endian.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "host/export.h"
#include "idl/types.h"

namespace host {

inline constexpr uint16_t kDocumentVersion = 1;

enum class RecordKind : uint16_t {
  kSettings = 1,         // u8 relative paths
  kMap = 2,              // name, reference, extent, scales; the layers that follow are in it
  kLayer = 3,            // the class and its stream
  kExtension = 4,        // the same
  kEditor = 5,           // snapping
  kEditorExtension = 6,  // as kExtension
};

struct DocumentRecord {
  RecordKind kind;
  GUID clsid;
  std::vector<uint8_t> data;
  friend bool operator==(const DocumentRecord&, const DocumentRecord&) = default;
};

struct DocumentRecords {
  uint16_t version = kDocumentVersion;  // of the program that wrote the file
  std::vector<DocumentRecord> records;
  bool cutShort = false;  // the file ends within a record; those before it are whole
};

HOST_EXPORT std::vector<uint8_t> WriteDocument(std::span<const DocumentRecord> records);
HOST_EXPORT std::optional<DocumentRecords> ReadDocument(
    std::span<const uint8_t> file);  // none: not a document

}  // namespace host
