#include <algorithm>
#include <cstdio>

#include "com/server.h"
#include "os/files.h"
#include "os/installer.h"
#include "os/numbers.h"
#include "os/registry.h"
#include "os/text.h"
#include "setupaid/actions.h"

using setupaid::Variables;

namespace {

constexpr int64_t kMegabyte = 1 << 20;

std::optional<os::RegistryValue> ReadValue(std::u16string_view place) {
  constexpr RegistryRoot kRoots[] = {HKEY_CLASSES_ROOT, HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE, HKEY_USERS};
  int32_t root = 2;
  const std::size_t comma = place.find(u',');
  if (comma != place.npos) {
    if (const auto number = os::ParseInteger(place.substr(0, comma))) {
      root = *number;
      place.remove_prefix(comma + 1);
    }
  }
  const std::size_t name = place.rfind(u'\\');
  if (root < 0 || root > 3 || name == place.npos) return {};
  return os::RegistryKey(kRoots[root], place.substr(0, name)).Value(place.substr(name + 1));
}

// The data up to its first zero.
std::u16string AsText(const os::RegistryValue& value) {
  const bool text = value.kind == REG_SZ || value.kind == REG_EXPAND_SZ || value.kind == REG_MULTI_SZ;
  std::u16string result;
  if (!text) {
    const std::string bytes(value.data.begin(), std::find(value.data.begin(), value.data.end(), 0));
    return os::FromAnsi(bytes);
  }
  for (std::size_t i = 0; i + 1 < value.data.size(); i += 2) {
    const auto character = static_cast<char16_t>(value.data[i] | value.data[i + 1] << 8);
    if (character == 0) break;
    result += character;
  }
  return result;
}

std::optional<std::u16string> ReadText(std::u16string_view place) {
  const auto value = ReadValue(place);
  return value ? std::optional(AsText(*value)) : std::nullopt;
}

int64_t SizeOfRegistry(const os::Path& systemFolder) {
  int64_t total = 0;
  for (const char16_t* name : {u"System.Alt", u"AppEvent.Evt", u"SecEvent.Evt", u"SysEvent.Evt", u"default",
                               u"SAM", u"SECURITY", u"system", u"userdiff", u"software"}) {
    os::FileInfo info;
    if (os::GetFileInfo(systemFolder / u"config" / name, &info).ok())
      total += static_cast<int64_t>(info.size);
  }
  return total;
}

const char16_t* RaiseLimit(const os::Path& systemFolder, int32_t megabytes) {
  const os::RegistryKey key(HKEY_LOCAL_MACHINE, u"SYSTEM\\CurrentControlSet\\Control");
  const int64_t total = SizeOfRegistry(systemFolder), room = megabytes * kMegabyte;
  const auto stored = key.Number(u"RegistrySizeLimit");
  const int64_t limit = stored ? *stored : total;
  if (limit == 0) return u"Something went wrong";
  if (limit - total >= room) return u"Already enough room";
  const int64_t raised = ((room + total - limit) / kMegabyte + limit / kMegabyte + 2) * kMegabyte;
  const auto number = static_cast<uint32_t>(std::min<int64_t>(raised, UINT32_MAX));
  return key.SetNumber(u"RegistrySizeLimit", number).ok() ? u"OK" : u"The limit can't be written";
}

os::RegistryKey Service(std::u16string_view folder, std::u16string_view name) {
  return os::RegistryKey(HKEY_LOCAL_MACHINE, u"SYSTEM\\CurrentControlSet\\Services") / folder / name;
}

}  // namespace

int32_t RegKeyExists(SetupRecord* record) { return ReadValue(Variables(record).Parameter()).has_value(); }

int32_t RegKeyExistsMSI(const char* value) { return ReadValue(setupaid::Text(value)).has_value(); }

int32_t RegKeyGetString(SetupRecord* record) {
  Variables variables(record);
  const auto text = ReadText(variables.Parameter());
  return variables.Set(u"REGSTRINGVAL", text.value_or(u"NOT_SET")) && text;
}

int32_t RegKeyGetStringMSI(uint32_t session) {
  const auto text = ReadText(os::InstallerProperty(session, u"REGSTRINGVALQUERY"));
  return os::SetInstallerProperty(session, u"REGSTRINGVAL", text.value_or(u"NOT_SET")) && text;
}

int32_t BumpMaxRegSize(SetupRecord* record) {
  const Variables variables(record);
  return BumpMaxRegSizeMSI(os::ToAnsi(variables.Get(u"SYS32")).c_str(),
                           os::ParseInteger(variables.Parameter()).value_or(0));
}

int32_t BumpMaxRegSizeMSI(const char* systemFolder, int32_t megabytes) {
  const std::u16string folder = setupaid::Text(systemFolder);
  const int32_t room = std::clamp(megabytes, 1, 50);
  return setupaid::Debug(u"BumpMaxRegSizeMSI: SYS32: " + folder + u", " + os::Digits(room) +
                         u", return code: " + RaiseLimit(folder, room) + u"\n");
}

void RegisterEventLog(SetupRecord* record) {
  Variables variables(record);
  variables.ClearError();
  const os::RegistryKey key = Service(u"EventLog\\Application", variables.Get(u"INSTANCE"));
  if (variables.Get(u"INSTANCE").empty() || !key.Create().ok()) {
    variables.Fail(u"Error opening/creating key");
  } else if (!key.SetNumber(u"TypesSupported", 7).ok()) {
    variables.Fail(u"Error setting TypesSupported value");
  } else if (!key.SetText(u"EventMessageFile", variables.Get(u"TAVRIXLOC"), REG_EXPAND_SZ).ok()) {
    variables.Fail(u"Error setting EventMessageFile value");
  }
}

void DependsOn(SetupRecord* record) {
  Variables variables(record);
  variables.ClearError();
  std::vector<std::u16string> services;
  for (const char16_t* name : {u"DEPENDS_ON", u"DEPENDS_ON2"}) {
    if (auto service = variables.Get(name); !service.empty()) services.push_back(std::move(service));
  }
  const os::RegistryKey key = Service({}, variables.Get(u"INSTANCE"));
  if (variables.Get(u"INSTANCE").empty() || !key.Create().ok()) {
    variables.Fail(u"Error opening/creating key");
  } else if (!key.SetTexts(u"DependOnService", services).ok() || !key.SetTexts(u"DependOnGroup", {}).ok()) {
    variables.Fail(u"Error setting DependOnService value");
  }
}

void String2Hex(SetupRecord* record) {
  Variables variables(record);
  std::string text;
  for (const char character : os::ToAnsi(variables.Get(u"DEPENDS_ON"))) {
    char code[12];
    std::snprintf(code, sizeof code, "%x ", static_cast<unsigned>(static_cast<int>(character)));
    text += code;
  }
  variables.Set(u"HEX_STRING", os::FromUtf8(text));
}

int32_t RegisterDll(SetupRecord* record) {
  Variables variables(record);
  const os::Path path = variables.Parameter();
  com::Server server;
  const HRESULT loaded = com::LoadServer(path, &server);
  const char16_t* reason = nullptr;
  if (loaded == com::kEntryPointNotFound) {
    reason = u"The DLL/OCX does not have a DllRegisterServer entrypoint.";
  } else if (FAILED(loaded)) {
    if (path.Stem() == u"Digitizer") return 0;  // an option that not every installation has
    reason = u"System is out of memory, executable file is corrupt, or relocations are invalid.";
  } else if (FAILED(server.registerServer())) {
    reason = u"Unable to register the DLL/OCX. The DllRegisterServer call failed.";
  }
  if (!reason) return 0;
  variables.Set(u"ERRORMESSAGE", u"File: " + path.text() + u"\n" + reason + u"\n\n");
  return 1;
}
