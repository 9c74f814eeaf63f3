// What every test binary does around each case, without being asked (benchwise_test links it in): the case
// gets a registry of its own, copied from the build's, in which all built servers are registered, an empty
// folder, and a user who writes as in the United States. At its end the singletons are released, and the case
// fails when a library still has live objects.
#pragma once

#include "os/paths.h"

namespace com::testing {

// The case's own folder, for workspaces and files; gone after the case.
const os::Path& CaseFolder();

}  // namespace com::testing
