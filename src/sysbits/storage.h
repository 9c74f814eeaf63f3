// Structured storage: named storages and streams in one file (storage_file.h tells its form).
//
//   Vz32Storage file = Vz32OleCreateStgFile(u"layout.dat");
//   com::Ref<IStream> stream = Vz32OleCreateStream(file, u"Columns");
//   common::WriteObjectToStream(stream, true, columns);
//
// What is open is open once only. The file closes with the last storage and stream of it.
#pragma once

#include <memory>
#include <vector>

#include "com/stream.h"
#include "os/paths.h"
#include "sysbits/error.h"
#include "sysbits/export.h"

namespace sysbits {
class OpenElement;
}

using Vz32Storage = std::shared_ptr<sysbits::OpenElement>;  // null: there is none

struct Vz32Element {
  enum Type : uint32_t { Any = 0, Storage = 1, Stream = 2 };
  std::u16string name;
  Type type = Any;
  uint64_t size = 0;  // of a stream
};

// Null when they fail. Creating takes the place of what has the name. `element`, which may be null, receives
// what was opened.
SYSBITS_EXPORT Vz32Storage Vz32OleOpenStgFile(bool forOutput, const os::Path& path,
                                              Vz32Error* error = nullptr);
SYSBITS_EXPORT Vz32Storage Vz32OleCreateStgFile(const os::Path& path, Vz32Error* error = nullptr);
SYSBITS_EXPORT Vz32Storage Vz32OleOpenStorage(bool forOutput, const Vz32Storage& parent,
                                              std::u16string_view name, Vz32Element* element = nullptr,
                                              Vz32Error* error = nullptr);
SYSBITS_EXPORT Vz32Storage Vz32OleCreateStorage(const Vz32Storage& parent, std::u16string_view name,
                                                Vz32Element* element = nullptr, Vz32Error* error = nullptr);
SYSBITS_EXPORT com::Ref<IStream> Vz32OleOpenStream(bool forOutput, const Vz32Storage& parent,
                                                   std::u16string_view name, Vz32Element* element = nullptr,
                                                   Vz32Error* error = nullptr);
SYSBITS_EXPORT com::Ref<IStream> Vz32OleCreateStream(const Vz32Storage& parent, std::u16string_view name,
                                                     Vz32Element* element = nullptr,
                                                     Vz32Error* error = nullptr);

SYSBITS_EXPORT bool Vz32OleWriteStream(IStream* stream, const void* bytes, uint32_t count,
                                       Vz32Error* error = nullptr);
// A stream that ends earlier is no failure.
SYSBITS_EXPORT bool Vz32OleReadStream(IStream* stream, void* bytes, uint32_t count,
                                      Vz32Error* error = nullptr);

SYSBITS_EXPORT bool Vz32OleDeleteElement(const Vz32Storage& parent, std::u16string_view name,
                                         Vz32Error* error = nullptr);
// Case counts. Not finding it is no failure with a code.
SYSBITS_EXPORT bool Vz32OleFindElement(const Vz32Storage& parent, std::u16string_view name,
                                       Vz32Element::Type type, Vz32Element* element,
                                       Vz32Error* error = nullptr);

// What a storage held when it was asked.
class SYSBITS_EXPORT CVz32OleEnumElements {
 public:
  bool EnumElements(const Vz32Storage& storage, Vz32Error* error = nullptr);
  void FreeElements() { elements_.clear(); }
  int Size() const { return static_cast<int>(elements_.size()); }
  const Vz32Element& GetAt(int index) const { return elements_.at(static_cast<std::size_t>(index)); }

 private:
  std::vector<Vz32Element> elements_;
};

SYSBITS_EXPORT std::u16string Vz32OleCLSIDAsString(const CLSID& clsid);
