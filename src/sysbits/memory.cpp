#include "sysbits/memory.h"

#include <cerrno>
#include <exception>

using sysbits::Tell;

uint8_t* CVz32Memory::Open(std::size_t size, std::size_t globalLimit, Vz32Error* error) {
  constexpr std::size_t kGlobalLimit = 0x80000;
  Tell({}, error);
  if (size == 0 || Address()) return nullptr;
  if (size <= (globalLimit ? globalLimit : kGlobalLimit)) {
    try {
      global_.resize(size);
    } catch (const std::exception&) {
      Tell(os::Failed("Can't get memory of", std::to_string(size) + " bytes", ENOMEM), error);
    }
  } else {
    Tell(pages_.Allocate(size), error);
  }
  return Address();
}

void CVz32Memory::Close() {
  global_ = {};
  pages_.Close();
}

uint8_t* CVz32MmFile::Open(eOpenmode mode, const os::Path& name, Vz32Error* error) {
  Tell({}, error);
  if (file_.is_open() || (mode != eOpenRead && mode != eOpenReadWrite)) return nullptr;
  const bool writes = mode == eOpenReadWrite;
  os::File file;
  if (!Tell(file.Open(name, writes ? os::Access::ReadWrite : os::Access::Read, os::OpenMode::Existing,
                      writes ? os::Share::Nothing : os::Share::Read),
            error)) {
    return nullptr;
  }
  if (file.Size() == 0) {
    if (error) error->text = u"Cannot create filemapping for files with size 0";
    return nullptr;
  }
  if (!Tell(memory_.MapFile(name, writes), error)) return nullptr;
  file_ = std::move(file);
  return memory_.bytes().data();
}

void CVz32MmFile::Close() {
  memory_.Close();
  file_.Close();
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
