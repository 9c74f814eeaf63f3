// Blocks of memory: one's own, a file's, and shared by name. Each gives back what it holds at its end.
#pragma once

#include <cstdint>
#include <vector>

#include "os/files.h"
#include "os/memory.h"
#include "sysbits/error.h"
#include "sysbits/export.h"

// Null from an Open or Create: refused without a code (already open, nothing to hold, name taken), or failed
// with one.

class SYSBITS_EXPORT CVz32Memory {
 public:
  // Zeros. A block above `globalLimit` (0: half a megabyte) doesn't come from the heap but in pages of its
  // own, which are the system's again after Close.
  uint8_t* Open(std::size_t size, std::size_t globalLimit = 0, Vz32Error* error = nullptr);
  void Close();
  std::size_t Size() const { return global_.size() + pages_.bytes().size(); }
  uint8_t* Address() { return global_.empty() ? pages_.bytes().data() : global_.data(); }

 private:
  // One of them at most.
  std::vector<uint8_t> global_;
  os::MappedMemory pages_;
};

enum eOpenmode : int32_t { eOpenRead = 1, eOpenReadWrite = 2 };

class SYSBITS_EXPORT CVz32MmFile {
 public:
  // Writes reach the file. Until Close others can read it at most, and not even that when this one writes.
  uint8_t* Open(eOpenmode mode, const os::Path& name, Vz32Error* error = nullptr);
  void Close();
  uint64_t Size() const { return memory_.bytes().size(); }

 private:
  os::File file_;  // keeps others out
  os::MappedMemory memory_;
};

class SYSBITS_EXPORT CVz32SharedMemory {
 public:
  uint8_t* Create(std::u16string_view name, std::size_t size, Vz32Error* error = nullptr);  // zeros
  uint8_t* Open(std::u16string_view name, Vz32Error* error = nullptr);
  static bool Exist(std::u16string_view name);
  void Close() { memory_.Close(); }
  std::size_t Size() const { return memory_.bytes().size(); }
  operator uint8_t*() const { return memory_.bytes().data(); }

 private:
  os::MappedMemory memory_;
};
