#include "os/memory.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "os/file_sharing.h"
#include "os/text.h"

namespace os {
namespace {

std::string SharedName(std::u16string_view name) {
  std::string shared = "/benchwise-" + std::to_string(::getuid()) + "-";
  for (char c : ToUtf8(name)) {
    if (c == '/' || c == '%') {
      shared += c == '/' ? "%2F" : "%25";
    } else {
      shared += c;
    }
  }
  return shared;
}

// Who has shared memory open holds a read lock on it. Whoever gets
// the write lock is alone: the name is left over.
bool RemoveIfUnused(int handle, const std::string& name) {
  if (::flock(handle, LOCK_EX | LOCK_NB) != 0) return false;
  struct stat info {};
  if (::fstat(handle, &info) == 0 && info.st_nlink > 0) ::shm_unlink(name.c_str());
  return true;
}

bool IsLinked(int handle) {
  struct stat info {};
  return ::fstat(handle, &info) == 0 && info.st_nlink > 0;
}

}  // namespace

MappedMemory& MappedMemory::operator=(MappedMemory&& other) noexcept {
  if (this != &other) {
    Close();
    bytes_ = std::exchange(other.bytes_, {});
    handle_ = std::exchange(other.handle_, -1);
    name_ = std::move(other.name_);
  }
  return *this;
}

void MappedMemory::Close() {
  if (!bytes_.empty()) ::munmap(bytes_.data(), bytes_.size());
  bytes_ = {};
  if (handle_ < 0) return;
  RemoveIfUnused(handle_, name_);
  ::close(std::exchange(handle_, -1));
}

Status MappedMemory::Allocate(std::size_t size) {
  Close();
  void* memory = ::mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (memory == MAP_FAILED) return Failed("Can't get memory of", std::to_string(size) + " bytes", errno);
  bytes_ = {static_cast<uint8_t*>(memory), size};
  return {};
}

Status MappedMemory::MapFile(const Path& path, bool writable) {
  Close();
  const std::string name = path.Native();
  const int handle = ::open(name.c_str(), (writable ? O_RDWR : O_RDONLY) | O_CLOEXEC);
  if (handle < 0) return Failed("Can't open", ToUtf8(path.text()), errno);
  struct stat info {};
  ::fstat(handle, &info);
  const auto size = static_cast<std::size_t>(info.st_size);
  void* memory = MAP_FAILED;
  if (size > 0)
    memory = ::mmap(nullptr, size, writable ? PROT_READ | PROT_WRITE : PROT_READ, MAP_SHARED, handle, 0);
  const int error = errno;
  CloseFile(handle);
  if (size == 0) return {ERROR_FILE_INVALID, u"Can't map '" + path.text() + u"': The file is empty"};
  if (memory == MAP_FAILED) return Failed("Can't map", ToUtf8(path.text()), error);
  bytes_ = {static_cast<uint8_t*>(memory), size};
  return {};
}

Status MappedMemory::CreateShared(std::u16string_view name, std::size_t size) {
  constexpr std::string_view kAction = "Can't create the shared memory";
  Close();
  if (name.empty() || size == 0) return Failed(kAction, ToUtf8(name), EINVAL);
  const std::string shared = SharedName(name);
  for (;;) {
    const int handle = ::shm_open(shared.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (handle < 0) {
      const int error = errno;
      const int old = error == EEXIST ? ::shm_open(shared.c_str(), O_RDWR | O_CLOEXEC, 0) : -1;
      const bool unused = old >= 0 && RemoveIfUnused(old, shared);
      if (old >= 0) ::close(old);
      if (unused || (error == EEXIST && old < 0 && errno == ENOENT)) continue;
      Status status = Failed(kAction, ToUtf8(name), error);
      return error == EEXIST ? Status(ERROR_ALREADY_EXISTS, status.message()) : status;
    }
    // Until the size is set, those who open it wait for this lock.
    ::flock(handle, LOCK_EX);
    if (!IsLinked(handle)) {  // taken for a leftover meanwhile
      ::close(handle);
      continue;
    }
    void* memory = MAP_FAILED;
    if (const int error = ::posix_fallocate(handle, 0, static_cast<off_t>(size)); error != 0) {
      errno = error;
    } else {
      memory = ::mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, handle, 0);
    }
    if (memory == MAP_FAILED) {
      const int error = errno;
      ::shm_unlink(shared.c_str());
      ::close(handle);
      return Failed(kAction, ToUtf8(name), error);
    }
    ::flock(handle, LOCK_SH);
    bytes_ = {static_cast<uint8_t*>(memory), size};
    handle_ = handle;
    name_ = shared;
    return {};
  }
}

Status MappedMemory::OpenShared(std::u16string_view name) {
  constexpr std::string_view kAction = "Can't open the shared memory";
  Close();
  const std::string shared = SharedName(name);
  const int handle = ::shm_open(shared.c_str(), O_RDWR | O_CLOEXEC, 0);
  if (handle < 0) return Failed(kAction, ToUtf8(name), errno);
  struct stat info {};
  if (RemoveIfUnused(handle, shared) || ::flock(handle, LOCK_SH) != 0 || !IsLinked(handle) ||
      ::fstat(handle, &info) != 0 || info.st_size == 0) {
    ::close(handle);
    return Failed(kAction, ToUtf8(name), ENOENT);
  }
  const auto size = static_cast<std::size_t>(info.st_size);
  void* memory = ::mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, handle, 0);
  if (memory == MAP_FAILED) {
    const int error = errno;
    ::close(handle);
    return Failed(kAction, ToUtf8(name), error);
  }
  bytes_ = {static_cast<uint8_t*>(memory), size};
  handle_ = handle;
  name_ = shared;
  return {};
}

}  // namespace os
