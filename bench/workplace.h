// For benchmarks that aren't test cases: a folder with a registry of its own, objects, and failures that end
// the program.
#pragma once

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <initializer_list>
#include <string>

#include "com/module.h"
#include "com/server.h"
#include "os/registry.h"

namespace bench {

inline void Check(HRESULT result) {
  if (SUCCEEDED(result)) return;
  std::fprintf(stderr, "failed: %08x\n", static_cast<unsigned>(result));
  std::exit(1);
}

template <class I>
com::Ref<I> New(const CLSID& clsid) {
  com::Ref<I> object;
  Check(com::CreateObject(clsid, &object));
  return object;
}

// Empty at first, gone at the end. The libraries lie beside the program.
class Workplace {
 public:
  explicit Workplace(std::initializer_list<const char*> libraries)
      : folder_(std::filesystem::temp_directory_path() / ("benchwise-bench-" + std::to_string(getpid()))) {
    std::filesystem::create_directories(folder_);
    os::SetRegistryFolder(folder_);
    const auto programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    for (const char* library : libraries) {
      com::Server server;
      Check(com::LoadServer(os::Path::FromNative((programs / library).native()), &server));
      Check(server.registerServer());
    }
  }
  ~Workplace() {
    std::error_code ignored;
    std::filesystem::remove_all(folder_, ignored);
  }
  Workplace(const Workplace&) = delete;
  Workplace& operator=(const Workplace&) = delete;

  std::filesystem::path operator/(const char* name) const { return folder_ / name; }

 private:
  std::filesystem::path folder_;
};

}  // namespace bench
