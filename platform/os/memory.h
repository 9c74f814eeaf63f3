// Memory by the page: of this process alone, a file's, or shared by name.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "os/export.h"
#include "os/paths.h"
#include "os/status.h"

namespace os {

class OS_EXPORT MappedMemory {
 public:
  MappedMemory() = default;
  MappedMemory(MappedMemory&& other) noexcept
      : bytes_(std::exchange(other.bytes_, {})),
        handle_(std::exchange(other.handle_, -1)),
        name_(std::move(other.name_)) {}
  MappedMemory& operator=(MappedMemory&& other) noexcept;
  ~MappedMemory() { Close(); }

  Status Allocate(std::size_t size);  // zeros; goes back to the system when closed
  // The whole file; an empty one can't be mapped (ERROR_FILE_INVALID). Writes reach the file.
  Status MapFile(const Path& path, bool writable);
  // Zeroed memory under a name that processes of this user share. Taken names answer ERROR_ALREADY_EXISTS.
  // The name is free again when its creator closes; others keep what they have open.
  Status CreateShared(std::u16string_view name, std::size_t size);
  Status OpenShared(std::u16string_view name);
  void Close();

  std::span<uint8_t> bytes() const { return bytes_; }

 private:
  std::span<uint8_t> bytes_;
  int handle_ = -1;  // of shared memory: its lock tells others that the name is in use
  std::string name_;
};

}  // namespace os
