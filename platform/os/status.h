// Outcome of a call to the system: 0, or a Win32 error number with a sentence that names what failed.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "os/export.h"

inline constexpr uint32_t ERROR_SUCCESS = 0;
inline constexpr uint32_t ERROR_FILE_NOT_FOUND = 2;
inline constexpr uint32_t ERROR_PATH_NOT_FOUND = 3;
inline constexpr uint32_t ERROR_TOO_MANY_OPEN_FILES = 4;
inline constexpr uint32_t ERROR_ACCESS_DENIED = 5;
inline constexpr uint32_t ERROR_INVALID_HANDLE = 6;
inline constexpr uint32_t ERROR_NOT_ENOUGH_MEMORY = 8;
inline constexpr uint32_t ERROR_INVALID_DRIVE = 15;
inline constexpr uint32_t ERROR_NOT_SAME_DEVICE = 17;
inline constexpr uint32_t ERROR_NO_MORE_FILES = 18;
inline constexpr uint32_t ERROR_WRITE_PROTECT = 19;
inline constexpr uint32_t ERROR_GEN_FAILURE = 31;
inline constexpr uint32_t ERROR_SHARING_VIOLATION = 32;
inline constexpr uint32_t ERROR_HANDLE_EOF = 38;
inline constexpr uint32_t ERROR_FILE_EXISTS = 80;
inline constexpr uint32_t ERROR_INVALID_PARAMETER = 87;
inline constexpr uint32_t ERROR_DISK_FULL = 112;
inline constexpr uint32_t ERROR_INVALID_NAME = 123;
inline constexpr uint32_t ERROR_DIR_NOT_EMPTY = 145;
inline constexpr uint32_t ERROR_ALREADY_EXISTS = 183;
inline constexpr uint32_t ERROR_BAD_EXE_FORMAT = 193;
inline constexpr uint32_t ERROR_FILENAME_EXCED_RANGE = 206;
inline constexpr uint32_t ERROR_MORE_DATA = 234;
inline constexpr uint32_t WAIT_TIMEOUT = 258;
inline constexpr uint32_t ERROR_NO_MORE_ITEMS = 259;
inline constexpr uint32_t ERROR_DIRECTORY = 267;
inline constexpr uint32_t ERROR_FILE_INVALID = 1006;
inline constexpr uint32_t ERROR_BADDB = 1009;
inline constexpr uint32_t ERROR_KEY_HAS_CHILDREN = 1020;

namespace os {

class [[nodiscard]] Status {
 public:
  Status() = default;
  Status(uint32_t code, std::u16string message) : code_(code), message_(std::move(message)) {}

  bool ok() const { return code_ == ERROR_SUCCESS; }
  uint32_t code() const { return code_; }  // HRESULT_FROM_WIN32 takes it
  const std::u16string& message() const { return message_; }

 private:
  uint32_t code_ = ERROR_SUCCESS;
  std::u16string message_;
};

// The Win32 number that says the same as an errno.
OS_EXPORT uint32_t CodeOfErrno(int error);

// "Can't open '/tmp/a.txt': No such file or directory", with the code of `error`.
OS_EXPORT Status Failed(std::string_view action, std::string_view name, int error);

}  // namespace os
