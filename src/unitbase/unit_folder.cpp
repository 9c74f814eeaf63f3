/*
 * Keeps the path of the unit folder in the registry. UnitFolder reads it back, and when the
 * settings key doesn't exist it first has ChooseUnitFolder create the key and pick a folder.
 * ForgetUnitFolder deletes the key, so the next UnitFolder chooses anew.
 */
#include "unitbase/unit_folder.h"

#include "common/registry_values.h"
#include "os/files.h"
#include "os/process.h"

namespace unitbase {

namespace {

constexpr const char16_t* kName = u"Rivera Reruduvuro";
constexpr const char16_t* kFolderPath = u"FolderPath";

os::RegistryKey Settings() { return os::RegistryKey(HKEY_LOCAL_MACHINE, u"Software\\Vosk") / kName; }

os::Path DefaultFolder() {
  const os::RegistryKey host(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Quorin\\Desktop\\8.0");
  const os::Path places[] = {
      common::RegReadString(host, u"InstallDir"),
      os::ModulePath(reinterpret_cast<const void*>(&UnitFolder)).Folder(),
      os::UserDataFolder() / u"benchwise",
  };
  for (const os::Path& place : places) {
    // The order of the places is their rank: a later one is tried when the folder can't be had in
    // those before.
    if (!place.empty() && os::CreateFolders(place / kName).ok()) return place / kName;
  }
  return {};
}

}  // namespace

os::Path UnitFolder() {
  if (!Settings().Exists()) ChooseUnitFolder();
  return common::RegReadString(Settings(), kFolderPath);
}

HRESULT SetUnitFolder(const os::Path& folder) {
  return common::RegWriteString(Settings(), kFolderPath, folder.text()) ? S_OK : E_FAIL;
}

HRESULT ChooseUnitFolder() {
  // Brings the settings key into being even if no folder is found, so UnitFolder doesn't search
  // again on each call.
  if (!(Settings() / u"Bases\\1.0").Create().ok()) return E_FAIL;
  const os::Path folder = DefaultFolder();
  return folder.empty() ? S_OK : SetUnitFolder(folder);
}

HRESULT ForgetUnitFolder() { return Settings().DeleteTree().ok() || !Settings().Exists() ? S_OK : E_FAIL; }

}  // namespace unitbase
