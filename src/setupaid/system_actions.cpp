#include <algorithm>
#include <cstring>

#include "os/clock.h"
#include "os/numbers.h"
#include "os/process.h"
#include "os/registry.h"
#include "os/text.h"
#include "setupaid/actions.h"
#include "setupaid/architecture.h"
#include "ui/drawing/look.h"
#include "ui/windows/presenter.h"
#include "ui/windows/queue.h"
#include "ui/windows/window.h"

using setupaid::Variables;

namespace {

std::u16string Stripped(std::u16string path, std::u16string_view strip) {
  constexpr std::u16string_view kSeparators = u"\\/";
  const std::size_t first = path.find_first_of(kSeparators);
  const char16_t separator = first == path.npos ? u'\\' : path[first];
  if (!path.empty() && kSeparators.find(path.back()) != kSeparators.npos) path.pop_back();
  const std::size_t last = path.find_last_of(kSeparators);
  if (last != path.npos && os::EqualNoCase(std::u16string_view(path).substr(last + 1), strip)) {
    path.resize(last);
  }
  return path += separator;
}

// Folders of the host's earlier versions.
bool IsOutdated(std::u16string_view folder) {
  static constexpr std::u16string_view kOld[] = {
      u"\\haldenexe71\\bin", u"\\haldenexe72\\bin", u"\\haldenexe80\\bin", u"\\haldenexe81\\bin",
      u"\\haldenexe82\\bin", u"\\haldenexe83\\bin", u"\\haldenexe9x\\bin", u"\\quorin\\lib",
      u"\\quorin\\bin",      u"\\haldenexe71\\lib", u"\\haldenexe72\\lib", u"\\haldenexe80\\lib",
      u"\\haldenexe81\\lib", u"\\haldenexe82\\lib", u"\\haldenexe83\\lib", u"\\haldenexe9x\\lib"};
  const std::u16string lower = os::Lower(folder);
  return std::any_of(std::begin(kOld), std::end(kOld),
                     [&](std::u16string_view old) { return lower.find(old) != lower.npos; });
}

std::u16string WithoutOutdated(std::u16string_view folders) {
  std::u16string kept;
  while (!folders.empty()) {
    const std::u16string_view folder = folders.substr(0, folders.find(u';'));
    folders.remove_prefix(std::min(folder.size() + 1, folders.size()));
    if (folder.empty() || IsOutdated(folder)) continue;
    if (!kept.empty()) kept += u';';
    kept += folder;
  }
  return kept;
}

// False: there is no search path in this key.
bool CleanPath(const os::RegistryKey& key) {
  const auto value = key.Value(u"Path");
  const auto text = key.Text(u"Path");
  if (!value || !text) return false;
  (void)key.SetText(u"Path", WithoutOutdated(*text), value->kind);  // left alone where nobody may write
  return true;
}

}  // namespace

std::u16string_view setupaid::Architecture() {
  const std::u16string machine = os::GetSystemFacts().architecture;
  if (machine == u"x86_64" || (machine.starts_with(u'i') && machine.ends_with(u"86"))) return u"Intel";
  if (machine.starts_with(u"mips")) return u"Mips";
  if (machine.starts_with(u"alpha")) return u"Alpha";
  return machine.starts_with(u"ppc") ? u"PowerPC" : u"Unknown";
}

// Installers show no window of ours, so the desktop picture has nothing to do with their screen.
void GetResolution(SetupRecord* record) {
  const ui::Size screen = ui::FindScreenSize().value_or(
      ui::Size{ui::GetSystemMetrics(ui::SM_CXSCREEN), ui::GetSystemMetrics(ui::SM_CYSCREEN)});
  Variables(record).Set(u"RESOLUTION", os::Digits(screen.cx) + u" x " + os::Digits(screen.cy));
}

void GetArchitecture(SetupRecord* record) {
  Variables(record).Set(u"ARCHITECTURE", setupaid::Architecture());
}

void PhysicalMemory(SetupRecord* record) {
  Variables(record).Set(u"PHYSMEM", os::Digits(static_cast<int64_t>(os::GetSystemFacts().memory >> 20) + 1));
}

void RandomNumberInRange(SetupRecord* record) {
  Variables variables(record);
  const auto now = os::TheClock().Now().time_since_epoch();
  const auto millisecond = std::chrono::duration_cast<std::chrono::milliseconds>(now).count() % 1000;
  const int32_t range = os::ParseInteger(variables.Parameter()).value_or(0);
  int64_t number = 1;
  if (range > 0 && millisecond > 0) {
    const int64_t width = 1000 / range;
    const int64_t found = width > 0 ? (millisecond + width - 1) / width : 1;
    if (found <= range) number = found;
  }
  variables.Set(u"RANDOM", os::Digits(number));
}

void ChangeANDtoPercent26(SetupRecord* record) {
  constexpr std::string_view kEncoded = "!\"#$&'()+,/:;<=>?[]\\^`{}|~", kDigits = "0123456789ABCDEF";
  Variables variables(record);
  std::string text;
  for (const char character : os::ToAnsi(variables.Parameter())) {
    if (kEncoded.find(character) == kEncoded.npos) {
      text += character;
    } else {
      text += {'%', kDigits[static_cast<std::size_t>(character) / 16],
               kDigits[static_cast<std::size_t>(character) % 16]};
    }
  }
  variables.Set(u"PERCENT26", os::FromAnsi(text));
}

void DupStripStringPath(SetupRecord* record) {
  Variables variables(record);
  variables.Set(u"STRIPPATH", Stripped(variables.Parameter(), variables.Get(u"STRIPSTRING")));
}

int32_t DupStripStringPathMSI(char* path, const char* strip) {
  const std::string stripped = os::ToAnsi(Stripped(setupaid::Text(path), setupaid::Text(strip)));
  std::memcpy(path, stripped.c_str(), stripped.size() + 1);
  return static_cast<int32_t>(stripped.size() + 1);
}

int32_t WMSettingChange(SetupRecord*) { return WMSettingChangeMSI(); }

int32_t WMSettingChangeMSI() {
  static constexpr char16_t kWhat[] = u"Environment";
  return static_cast<int32_t>(
      ui::SendMessage(ui::HWND_BROADCAST, ui::WM_WININICHANGE, 0, reinterpret_cast<ui::LPARAM>(kWhat)));
}

int32_t CleanMyPaths(SetupRecord*) {
  const os::RegistryKey machine(HKEY_LOCAL_MACHINE,
                                u"SYSTEM\\CurrentControlSet\\Control\\Session Manager\\Environment");
  const os::RegistryKey user(HKEY_CURRENT_USER, u"Environment");
  if (const auto status = machine.Check(); !status.ok()) return static_cast<int32_t>(status.code());
  if (!CleanPath(machine)) return 0;
  if (const auto status = user.Check(); !status.ok()) return static_cast<int32_t>(status.code());
  CleanPath(user);
  return 0;
}
