// Programs, the machine and its user.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "os/export.h"
#include "os/paths.h"
#include "os/status.h"

namespace os {

inline constexpr uint32_t kForever = UINT32_MAX;

// ---- programs

struct Command {
  Path program;                           // without a separator: looked up in PATH
  std::vector<std::u16string> arguments;  // handed over one by one, never through a shell
  Path folder = {};                       // to start in; empty: the current one
  Path output = {};                       // the file for what it prints; empty: where this program prints
};

// Starts and waits up to `milliseconds` for its end. Running on after that is no failure: `exitCode` is then
// WAIT_TIMEOUT (258). A program ended by signal N has exit code 128 + N.
OS_EXPORT Status Run(const Command& command, uint32_t milliseconds, uint32_t* exitCode);
OS_EXPORT Status Start(const Command& command, uint32_t* processId);  // doesn't wait
// Of a program that Start started: STILL_ACTIVE (259) or its exit code. No value: none has this id.
inline constexpr uint32_t STILL_ACTIVE = 259;
OS_EXPORT std::optional<uint32_t> ExitCodeOf(uint32_t processId);

// ---- processes

OS_EXPORT uint32_t ProcessId();
// Module name of a living process ("Corvane.exe"), no value when there is none with this id or it is not
// known. Which of the two, IsProcessAlive tells.
OS_EXPORT std::optional<std::u16string> ProcessName(uint32_t processId);
OS_EXPORT bool IsProcessAlive(uint32_t processId);  // one that can't be looked up counts as alive
// Hosts name themselves, so that others recognise them by it: up to 15 bytes.
OS_EXPORT Status SetProcessName(std::u16string_view name);

// File that holds `address`, a function or constant of a loaded library or the program.
OS_EXPORT Path ModulePath(const void* address);

// ---- environment

OS_EXPORT std::optional<std::u16string> Environment(std::u16string_view name);
OS_EXPORT void SetEnvironment(std::u16string_view name, std::optional<std::u16string_view> value);

OS_EXPORT std::u16string ComputerName();
OS_EXPORT std::u16string UserName();

struct SystemFacts {
  std::u16string system;        // "Linux"
  std::u16string version;       // "6.1.0"
  std::u16string architecture;  // "x86_64"
  uint32_t processors = 1;
  uint64_t memory = 0;      // bytes
  uint64_t freeMemory = 0;  // bytes that programs can still get
};
OS_EXPORT SystemFacts GetSystemFacts();

}  // namespace os
