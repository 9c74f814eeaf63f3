// What each library counts for itself: its live objects and the locks that clients hold on it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "com/result.h"

namespace com {

// One per library; the constructor enrols it, so that tests can name the library that still has live objects.
struct ModuleState {
  COM_EXPORT ModuleState();
  COM_EXPORT ~ModuleState();
  int32_t liveObjects = 0;
  int32_t locks = 0;  // references that clients hold on class factories, and their explicit locks
};

__attribute__((visibility("hidden"))) inline ModuleState thisModule;

struct LiveModule {
  std::string file;
  int32_t liveObjects;
};
// Singletons live until com::ReleaseSingletons (module.h).
COM_EXPORT std::vector<LiveModule> ModulesWithLiveObjects();

// Whether the calling thread may touch objects. The first thread that creates one becomes the owner.
COM_EXPORT bool OnOwnerThread();

}  // namespace com
