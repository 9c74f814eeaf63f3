// Failures that say nothing about what was asked for: the database couldn't be read or written just then.
#pragma once

#include "idl/host_workspace.h"
#include "os/status.h"

namespace common {

inline bool IsOfDatabase(HRESULT failure) {
  switch (failure) {
    case HOST_E_VERSION_BUSY:
    case HRESULT_FROM_WIN32(ERROR_GEN_FAILURE):
    case HRESULT_FROM_WIN32(ERROR_BADDB):
    case E_OUTOFMEMORY:
      return true;
    default:
      return false;
  }
}

// What is damaged stays so, and mustn't keep people from the rest.
inline bool MayBeReadLater(HRESULT failure) {
  return IsOfDatabase(failure) && failure != HRESULT_FROM_WIN32(ERROR_BADDB);
}

}  // namespace common
