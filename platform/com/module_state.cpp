#include "com/module_state.h"

#include <dlfcn.h>

#include <thread>

namespace com {

namespace {

// Lives from the first library's enrolment, so it outlasts the counters of all libraries.
std::vector<ModuleState*>& Modules() {
  static std::vector<ModuleState*> modules;
  return modules;
}

}  // namespace

ModuleState::ModuleState() { Modules().push_back(this); }
ModuleState::~ModuleState() { std::erase(Modules(), this); }

std::vector<LiveModule> ModulesWithLiveObjects() {
  std::vector<LiveModule> live;
  for (const ModuleState* module : Modules()) {
    if (module->liveObjects == 0) continue;
    Dl_info info{};
    dladdr(module, &info);
    live.push_back({info.dli_fname ? info.dli_fname : "?", module->liveObjects});
  }
  return live;
}

bool OnOwnerThread() {
  static const std::thread::id owner = std::this_thread::get_id();
  return std::this_thread::get_id() == owner;
}

}  // namespace com
