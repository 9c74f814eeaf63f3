// What to tell people about a failed call.
#pragma once

#include <string>
#include <string_view>

#include "host/export.h"
#include "idl/types.h"
#include "os/status.h"

namespace host {

// Takes the description that the component left for the thread; without one the code itself.
HOST_EXPORT std::u16string FailureText(HRESULT result);

// Leaves a description for the thread, and returns the result.
HOST_EXPORT HRESULT Fail(HRESULT result, std::u16string_view description);
// The same with what the status tells, when it is a failure.
HOST_EXPORT HRESULT ResultOf(const os::Status& status);

}  // namespace host
