// Tests find the same servers whether one room has been built or all of them.
#pragma once

#include "common/categories.h"

namespace survey_editor {

inline void ForgetServers(const GUID& category) {
  common::CategoryEnumerator servers(category);
  for (CLSID clsid; servers.Next(&clsid);) common::UnregisterClassFromCategory(clsid, category);
}

}  // namespace survey_editor
