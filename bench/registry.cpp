// Reading a value in a registry of 20,000 classes, as a multiple of one of 200; asking whether anything
// changed; and a program's first look at the registry.
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "os/files.h"
#include "os/numbers.h"
#include "os/registry.h"

namespace {

// Times registry reads among 200 and then 20,000 classes, the writes in between, a watch asked for
// changes, and the first look after the folder is set. main points the registry at a temporary
// folder, and the later steps build on the classes that earlier ones stored. The shared timer
// returns the lowest average of its rounds, which lessens the effect of delays from elsewhere in
// the system.
template <class Work>
double BestMicroseconds(int times, int repeats, Work work) {
  double best = 1e9;
  for (int i = 0; i < times; ++i) {
    const auto start = std::chrono::steady_clock::now();
    for (int k = 0; k < repeats; ++k) work(k);
    const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
    best = std::min(best, time.count() / repeats);
  }
  return best;
}

os::RegistryKey Class(int number) {
  return os::RegistryKey(HKEY_CLASSES_ROOT, u"CLSID\\{" + os::Digits(number) + u"}");
}

double ReadTime(int classes) {
  // 7919 shares no factor with 200 or 20,000, so the reads jump about: a round among 20,000
  // classes reads 1,000 different ones.
  return BestMicroseconds(20, 1000, [&](int k) { Class(k * 7919 % classes).Text(); });
}

}  // namespace

int main() {
  os::Path folder;
  // The file is deleted at once to leave a free name for the folder.
  if (!os::CreateTemporaryFile(u"bench-", &folder).ok() || !os::DeleteFile(folder).ok()) return 1;
  os::SetRegistryFolder(folder.Native());
  const auto fill = [](int from, int to) {
    for (int i = from; i < to; ++i) (void)Class(i).SetText({}, u"A class of the bench");
  };
  fill(0, 200);
  const double few = ReadTime(200);
  // One round, since a second would overwrite classes instead of adding them; k ends at 19,799 and
  // so the classes at 19,999.
  const double write =
      BestMicroseconds(1, 19800, [](int k) { (void)Class(200 + k).SetText({}, u"A class"); });
  const double many = ReadTime(20000);
  os::RegistryWatch watch(os::RegistryKey(HKEY_CLASSES_ROOT, u"CLSID"));
  const double look = BestMicroseconds(20, 1000, [&](int) { watch.Changed(); });
  const double load = BestMicroseconds(5, 1, [&](int) {
    os::SetRegistryFolder(folder.Native());
    Class(0).Exists();
  });
  std::printf("registry read: %.2f us; with 100 times the classes %.1f times that\n", few, many / few);
  std::printf("registry write: %.1f us; asking for changes: %.2f us; first look at 20,000 classes: %.1f ms\n",
              write, look, load / 1000);
  return os::DeleteFolderTree(folder).ok() ? 0 : 1;
}
