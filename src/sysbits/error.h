// Why a function of this library failed. It answers its failure value in any case; who wants to know more
// passes one of these. Code 0 after a failure: the arguments were refused, the system wasn't asked.
#pragma once

#include <string>

#include "os/status.h"

struct Vz32Error {
  uint32_t code = 0;  // Win32
  std::u16string text;
};

namespace sysbits {

// Whether `status` is good; `error` may be null.
inline bool Tell(const os::Status& status, Vz32Error* error) {
  if (error) *error = {status.code(), status.message()};
  return status.ok();
}

}  // namespace sysbits
