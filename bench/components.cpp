// What components cost: creating objects by class id against plain `new`, asking for interfaces, and looking
// categories up while nothing changes.
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>

#include "com/module.h"
#include "com/server.h"
#include "hubkit/memory_stream.h"
#include "os/registry.h"

namespace {

// Nanoseconds of one call: the best of several rounds.
template <class Action>
double Cost(int calls, Action action) {
  // The best time starts at a second per call, in nanoseconds, and the first round replaces it as
  // long as a call is quicker than that.
  double best = 1e9;
  // Interruptions by other programs only ever lengthen a round, so the shortest of the seven is
  // closest to the true cost.
  for (int round = 0; round < 7; ++round) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < calls; ++i) action();
    const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
    best = std::min(best, time.count() / calls);
  }
  return best;
}

// The range excludes its end, so calls for 0 to 20 and 20 to 2000 meet without a gap or a class
// counted twice. Each number becomes the first part of a class id, and only the key of its
// categories is created, with nothing beneath it.
void AddClasses(int from, int to) {
  for (int i = from; i < to; ++i) {
    const GUID clsid{.data1 = static_cast<uint32_t>(i), .data2 = 0xBE};
    (void)os::RegistryKey(HKEY_CLASSES_ROOT, u"CLSID\\" + com::GuidText(clsid) + u"\\Implemented Categories")
        .Create();
  }
}

}  // namespace

int main() {
  const auto folder =
      std::filesystem::temp_directory_path() / ("benchwise-bench-" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  // This comes before the library registers itself, so that its entries go to the temporary folder
  // that is removed at the end.
  os::SetRegistryFolder(folder);
  com::Server hubkit;
  // The library is looked for beside the running program, so the current directory doesn't matter.
  const auto library = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "Hubkit.so";
  if (FAILED(com::LoadServer(os::Path::FromNative(library.native()), &hubkit)) ||
      FAILED(hubkit.registerServer())) {
    return 1;
  }

  // Release gives back the reference that a new object starts with, so the time includes
  // destroying it.
  const double plain = Cost(200000, [] { (new hubkit::MemoryStream)->Release(); });
  com::Ref<IMemStream> stream;
  const double activated = Cost(200000, [&] { com::CreateObject(CLSID_MemStream, &stream); });
  std::printf("create by class id     %5.1f times new (%.0f ns, %.0f ns)\n", activated / plain, activated,
              plain);

  com::Ref<ISupportErrorInfo> last;
  std::printf("QueryInterface         %5.1f ns with Release\n",
              Cost(2000000, [&] { stream->QueryInterface(ISupportErrorInfo::iid, last.OutVoid()); }));

  com::Ref<IComponentCategoryCache> cache;
  if (FAILED(com::CreateObject(CLSID_ComponentCategoryCache, &cache))) return 1;
  cache->AddCategory(CATID_Programmable);
  auto lookUp = [&] { cache->Refresh(); };
  AddClasses(0, 20);
  const double few = Cost(20000, lookUp);
  // 1,980 classes join the first 20, which makes 2,000. The category itself stays the same, so a
  // look-up that doesn't depend on the number of classes gives a ratio near 1.
  AddClasses(20, 2000);
  const double many = Cost(20000, lookUp);
  std::printf("category look-up       %5.1f times as long with 100 times the classes (%.0f ns)\n", many / few,
              many);

  std::filesystem::remove_all(folder);
  return 0;
}
