// register [--remove] LIBRARY...
//
// Writes the classes of component libraries into the registry, or takes them out. The registry is the user's
// own, or the one in the folder that BENCHWISE_REGISTRY names. Ends with 1 when any of the libraries failed.
#include <cstdio>
#include <cstring>

#include "com/server.h"

int main(int count, char** arguments) {
  const bool remove = count > 1 && std::strcmp(arguments[1], "--remove") == 0;
  const int first = remove ? 2 : 1;
  if (first >= count) {
    std::fprintf(stderr, "usage: register [--remove] LIBRARY...\n");
    return 2;
  }
  int status = 0;
  for (int i = first; i < count; ++i) {
    com::Server server;
    HRESULT result = com::LoadServer(os::Path::FromNative(arguments[i]).Absolute(), &server);
    if (SUCCEEDED(result)) result = remove ? server.unregisterServer() : server.registerServer();
    if (FAILED(result)) {
      std::fprintf(stderr, "%s: %s failed with 0x%08X\n", arguments[i], remove ? "removal" : "registration",
                   static_cast<unsigned>(result));
      status = 1;
    }
  }
  return status;
}
