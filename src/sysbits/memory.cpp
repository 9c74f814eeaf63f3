#include "sysbits/memory.h"

#include <cerrno>
#include <cstdlib>

using sysbits::Tell;

void CVz32Memory::Free::operator()(uint8_t* block) const { std::free(block); }

uint8_t* CVz32Memory::Open(std::size_t size, Vz32Error* error) {
  Tell({}, error);
  if (size == 0 || block_) return nullptr;
  block_.reset(static_cast<uint8_t*>(std::calloc(size, 1)));
  if (!block_) {
    Tell(os::Failed("Can't get memory of", std::to_string(size) + " bytes", ENOMEM), error);
    return nullptr;
  }
  size_ = size;
  return block_.get();
}

void CVz32Memory::Close() {
  block_.reset();
  size_ = 0;
}

uint8_t* CVz32MmFile::Open(eOpenmode mode, const os::Path& name, Vz32Error* error) {
  Tell({}, error);
  if (memory_.bytes().data() || (mode != eOpenRead && mode != eOpenReadWrite)) return nullptr;
  return Tell(memory_.MapFile(name, mode == eOpenReadWrite), error) ? memory_.bytes().data() : nullptr;
}

uint8_t* CVz32SharedMemory::Create(std::u16string_view name, std::size_t size, Vz32Error* error) {
  Tell({}, error);
  if (memory_.bytes().data() || size == 0) return nullptr;
  const os::Status status = memory_.CreateShared(name, size);
  if (status.code() == ERROR_ALREADY_EXISTS) return nullptr;
  return Tell(status, error) ? memory_.bytes().data() : nullptr;
}

uint8_t* CVz32SharedMemory::Open(std::u16string_view name, Vz32Error* error) {
  Tell({}, error);
  if (memory_.bytes().data()) return nullptr;
  return Tell(memory_.OpenShared(name), error) ? memory_.bytes().data() : nullptr;
}

bool CVz32SharedMemory::Exist(std::u16string_view name) { return os::MappedMemory().OpenShared(name).ok(); }
