/*
 * Loads a component library from an absolute path and collects its four entry points. LoadServer
 * succeeds only when all four come from that library itself, which FindOwn checks one by one. When
 * one is missing, the others stay filled in and the library stays loaded.
 */
#include "com/server.h"

#include <dlfcn.h>
#include <link.h>

#include <cstdio>

namespace com {

namespace {

// dlsym also looks into the libraries that `library` needs, and some of these offer classes too.
template <class Function>
void FindOwn(void* library, const char* name, Function** function) {
  void* symbol = dlsym(library, name);
  link_map* map = nullptr;
  Dl_info info{};
  if (!symbol || dlinfo(library, RTLD_DI_LINKMAP, &map) != 0 || !dladdr(symbol, &info)) return;
  // Two addresses in the same library share its load base; a symbol from a dependency has another,
  // and the pointer stays null.
  if (info.dli_fbase == reinterpret_cast<void*>(map->l_addr)) *function = reinterpret_cast<Function*>(symbol);
}

}  // namespace

HRESULT LoadServer(const os::Path& path, Server* server) {
  const std::string name = path.Native();
  if (!path.IsAbsolute() || name.empty()) return kModuleNotFound;  // never one that the search path finds
  // RTLD_NOW makes unresolved symbols fail here instead of at a later call; RTLD_NODELETE keeps
  // the entry points valid without holding the handle.
  void* library = dlopen(name.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
  if (!library) {
    std::fprintf(stderr, "Can't load a component library: %s\n", dlerror());
    return kModuleNotFound;
  }
  *server = {};
  FindOwn(library, "DllGetClassObject", &server->getClassObject);
  FindOwn(library, "DllCanUnloadNow", &server->canUnloadNow);
  FindOwn(library, "DllRegisterServer", &server->registerServer);
  FindOwn(library, "DllUnregisterServer", &server->unregisterServer);
  return server->getClassObject && server->canUnloadNow && server->registerServer && server->unregisterServer
             ? S_OK
             : kEntryPointNotFound;
}

}  // namespace com
