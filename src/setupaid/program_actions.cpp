#include <dlfcn.h>

#include "os/clock.h"
#include "os/numbers.h"
#include "os/process.h"
#include "os/text.h"
#include "setupaid/actions.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/queue.h"

using setupaid::Text;
using setupaid::Variables;

namespace {

uint32_t lastProgram = 0;
void* keptLibrary = nullptr;

std::vector<std::u16string> Divide(std::u16string_view text) {
  std::vector<std::u16string> arguments;
  bool quoted = false, inside = false;
  for (const char16_t character : text) {
    if (character == u'"') {
      quoted = !quoted;
    } else if (!quoted && os::IsSpace(character)) {
      inside = false;
      continue;
    }
    if (!inside) arguments.emplace_back();
    inside = true;
    if (character != u'"') arguments.back() += character;
  }
  return arguments;
}

int32_t Execute(std::u16string program, std::u16string_view arguments, bool wait) {
  // As on a command line, where a path with blanks needs them.
  if (program.size() > 1 && program.front() == u'"' && program.back() == u'"')
    program = program.substr(1, program.size() - 2);
  if (program.empty()) return 1;
  const os::Command command{program, Divide(arguments), {}};
  uint32_t exitCode = 0;
  const os::Status status =
      wait ? os::Run(command, os::kForever, &exitCode) : os::Start(command, &lastProgram);
  if (status.ok()) return 0;
  ui::MessageBox(0, u"Unable to run " + program + u".  Error status: " + os::Digits(status.code()),
                 u"Install Program");
  return 1;
}

int32_t ExecuteOf(SetupRecord* record, bool wait) {
  const Variables variables(record);
  return Execute(variables.Get(u"DLL_EXEPATH"), variables.Get(u"DLL_ARGS"), wait);
}

int32_t ExecuteShown(const std::u16string& program, const std::u16string& arguments) {
  setupaid::Debug(u"ExecuteProgram: executable: " + program + u", args: " + arguments + u"\n");
  return Execute(program, arguments, false);
}

void* Keep(const os::Path& library) {
  const std::string name = library.Native();
  keptLibrary = name.empty() ? nullptr : ::dlopen(name.c_str(), RTLD_NOW);  // no name would be this program
  return keptLibrary;
}

}  // namespace

int32_t ExecuteProgram(SetupRecord* record) {
  const Variables variables(record);
  return ExecuteShown(variables.Get(u"DLL_EXEPATH"), variables.Get(u"DLL_ARGS"));
}
int32_t ExecuteProgramMSI(const char* program, const char* arguments) {
  return ExecuteShown(Text(program), Text(arguments));
}
int32_t ExecuteProgramMinimized(SetupRecord* record) { return ExecuteOf(record, false); }
int32_t ExecuteProgramMinimizedMSI(const char* program, const char* arguments) {
  return Execute(Text(program), Text(arguments), false);
}
int32_t ExecuteProgramMinimizedWait(SetupRecord* record) { return ExecuteOf(record, true); }
int32_t ExecuteProgramMinimizedWaitMSI(const char* program, const char* arguments) {
  return Execute(Text(program), Text(arguments), true);
}

void ExecuteProgramStatus(SetupRecord* record) {
  constexpr auto kLook = std::chrono::milliseconds(10);
  std::optional<uint32_t> code = os::ExitCodeOf(lastProgram);
  // Installers ask in a loop: each call gives the program a quarter of a second, and their windows a chance.
  for (int i = 0; i < 25 && code == os::STILL_ACTIVE && ui::HandlePendingMessages() == 0; ++i) {
    os::TheClock().Sleep(kLook);
    code = os::ExitCodeOf(lastProgram);
  }
  std::u16string status = u"DONE Unknown";
  if (code) status = code == os::STILL_ACTIVE ? u"WORKING" : u"DONE " + os::Digits(*code);
  Variables(record).Set(u"DLL_EXESTATUS", status);
}

void* InitLoadLibrary(SetupRecord* record) { return Keep(Variables(record).Get(u"DLL_DLLPATH")); }
void* LoadUpdatedDLL(SetupRecord* record) { return Keep(Variables(record).Parameter()); }

int32_t EndLoadLibrary(SetupRecord*) {
  void* library = std::exchange(keptLibrary, nullptr);
  return library && ::dlclose(library) == 0;
}
