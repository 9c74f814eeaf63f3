/*
 * Supplies the limits of queries from the registry and writes the defaults on registration. Each
 * setting pairs a value's name with its fallback; reading and registering share the same pairs, so
 * the default that is written is also the one that reading falls back on.
 */
#include "fieldstore/queries/settings.h"

#include "common/registry_values.h"

namespace fieldstore {

namespace {

struct Setting {
  std::u16string_view name;
  int32_t fallback;
};
constexpr Setting kMaxQueryLength{u"Maximal SQL Query String Length", -1};
constexpr Setting kMaxInList{u"Maximal number of IDs (Tokens) in IN clause", 500};
// The others are registered, but have no effect.
constexpr Setting kAll[] = {kMaxQueryLength,
                            {u"IDSet Max Cache Size", -1},
                            {u"IDSet Max ID Length", 11},
                            {u"IDSet Max Memory Available", 128},
                            {u"SQL to Search Equivalence Factor", 10},
                            kMaxInList};

os::RegistryKey Key() {
  return os::RegistryKey(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Benchwise\\Fieldstore");
}

int32_t Read(const Setting& setting) {
  int32_t value = 0;
  common::RegReadDWORD(Key(), setting.name, setting.fallback, &value);
  return value;
}

}  // namespace

const Settings& GetSettings() {
  // The first call fills the local static, even if several threads arrive at once; later calls
  // don't touch the registry.
  static const Settings settings = [] {
    Settings read;
    read.maxQueryLength = Read(kMaxQueryLength);
    read.maxInListIDs = Read(kMaxInList);
    return read;
  }();
  return settings;
}

int32_t RegisterSettings() {
  const os::RegistryKey key = Key();
  for (const Setting& setting : kAll) {
    int32_t value;
    // Only a value that can't be read is written, so one that was set by hand survives another
    // registration.
    if (!common::RegReadDWORD(key, setting.name, setting.fallback, &value))
      common::RegWriteDWORD(key, setting.name, setting.fallback);
  }
  return S_OK;
}

}  // namespace fieldstore
