// A loaded library that offers classes, by its entry points.
#pragma once

#include "com/result.h"
#include "os/paths.h"

namespace com {

inline constexpr HRESULT kModuleNotFound = HRESULT_FROM_WIN32(126);
inline constexpr HRESULT kEntryPointNotFound = HRESULT_FROM_WIN32(127);

struct Server {
  HRESULT (*getClassObject)(const CLSID& clsid, const GUID& iid, void** object) = nullptr;
  HRESULT (*canUnloadNow)() = nullptr;
  HRESULT (*registerServer)() = nullptr;
  HRESULT (*unregisterServer)() = nullptr;
};

// Loads the library, which stays until the process ends. What is wrong with one that can't be loaded goes to
// the error output: callers usually pass over such classes in silence.
COM_EXPORT HRESULT LoadServer(const os::Path& path, Server* server);

}  // namespace com
