// What to tell people about a failed call.
#pragma once

#include <string>

#include "host/export.h"
#include "idl/types.h"

namespace host {

// Takes the description that the component left for the thread; without one the code itself.
HOST_EXPORT std::u16string FailureText(HRESULT result);

}  // namespace host
