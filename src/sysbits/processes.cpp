#include "sysbits/processes.h"

#include "os/files.h"

using sysbits::Tell;

int32_t Vz32WinExecWait32(const os::Command& command, uint32_t milliseconds, uint32_t* processId,
                          Vz32Error* error) {
  uint32_t id = 0, code = 1;
  const os::Status status =
      milliseconds == 0 ? os::Start(command, &id) : os::Run(command, milliseconds, &code);
  if (processId) *processId = id;
  return Tell(status, error) ? static_cast<int32_t>(code) : -1;
}

int32_t Vz32WinExecWait16(const os::Command& command, uint32_t milliseconds, uint32_t* processId,
                          Vz32Error* error) {
  return Vz32WinExecWait32(command, milliseconds, processId, error);
}

os::Path Vz32TempDirectory() {
  for (const char16_t* name : {u"TMP", u"TEMP"}) {
    if (const auto folder = os::Environment(name); folder && !folder->empty()) {
      os::SetEnvironment(u"TMP", *folder);
      return *folder;
    }
  }
  const os::Path folder = os::TemporaryFolder();
  os::SetEnvironment(u"TMP", folder.text());
  os::SetEnvironment(u"TEMP", folder.text());
  return folder;
}

os::Path Vz32TempFilename(const os::Path& folder, std::u16string_view prefix) {
  os::Path file;
  const os::Path preferred = os::Environment(u"TMP").value_or(u"");
  const os::Path place = os::FolderExists(preferred) ? preferred : folder;
  const auto status = os::CreateTemporaryFile(prefix, &file, place.empty() ? Vz32TempDirectory() : place);
  return status.ok() ? file : os::Path();
}
