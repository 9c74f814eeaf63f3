// Blocks of memory: one's own, a file's, and shared by name. Each gives back what it holds at its end.
#pragma once

#include <cstdint>
#include <memory>

#include "os/memory.h"
#include "sysbits/error.h"
#include "sysbits/export.h"

// Null from an Open or Create: refused without a code (already open, nothing to hold, name taken), or failed
// with one.

class SYSBITS_EXPORT CVz32Memory {
 public:
  uint8_t* Open(std::size_t size, Vz32Error* error = nullptr);  // zeros
  void Close();
  std::size_t Size() const { return size_; }
  uint8_t* Address() const { return block_.get(); }

 private:
  struct Free {
    void operator()(uint8_t* block) const;
  };
  std::unique_ptr<uint8_t, Free> block_;
  std::size_t size_ = 0;
};

enum eOpenmode : int32_t { eOpenRead = 1, eOpenReadWrite = 2 };

class SYSBITS_EXPORT CVz32MmFile {
 public:
  uint8_t* Open(eOpenmode mode, const os::Path& name, Vz32Error* error = nullptr);  // writes reach the file
  void Close() { memory_.Close(); }
  uint64_t Size() const { return memory_.bytes().size(); }

 private:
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
