#include "os/process.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <link.h>
#include <pwd.h>
#include <signal.h>
#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <climits>
#include <cstdlib>
#include <map>
#include <mutex>
#include <thread>

#include "os/files.h"
#include "os/numbers.h"
#include "os/text.h"

namespace os {
namespace {

constexpr std::size_t kLongestProcessName = 15;  // what the system keeps

uint32_t ExitCode(int outcome) {
  return static_cast<uint32_t>(WIFSIGNALED(outcome) ? 128 + WTERMSIG(outcome) : WEXITSTATUS(outcome));
}

// Children that nobody waits for: asked for at times, so that they don't stay behind as dead entries.
class Unattended {
 public:
  void Add(pid_t process) {
    const std::lock_guard lock(mutex_);
    for (auto& [running, code] : codes_) Ask(running, &code);
    codes_[process] = STILL_ACTIVE;
  }
  std::optional<uint32_t> Code(pid_t process) {
    const std::lock_guard lock(mutex_);
    const auto found = codes_.find(process);
    if (found == codes_.end()) return std::nullopt;
    Ask(process, &found->second);
    return found->second;
  }

 private:
  static void Ask(pid_t process, uint32_t* code) {
    int outcome = 0;
    if (*code == STILL_ACTIVE && ::waitpid(process, &outcome, WNOHANG) != 0) *code = ExitCode(outcome);
  }

  std::mutex mutex_;
  std::map<pid_t, uint32_t> codes_;
};

Unattended& Children() {
  static Unattended children;
  return children;
}

Status Spawn(const Command& command, pid_t* process) {
  constexpr std::string_view kAction = "Can't start";
  const std::string shown = ToUtf8(command.program.text());
  std::string program = command.program.Native();
  if (program.empty()) return Failed(kAction, shown, ENOENT);
  if (program.find('/') != std::string::npos) program = command.program.Absolute().Native();
  std::vector<std::string> texts{program};
  for (const auto& argument : command.arguments) texts.push_back(ToUtf8(argument));
  std::vector<char*> arguments;
  for (std::string& text : texts) arguments.push_back(text.data());
  arguments.push_back(nullptr);

  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  int error = 0;
  if (!command.folder.empty()) {
    error = posix_spawn_file_actions_addchdir_np(&actions, command.folder.Native().c_str());
  }
  if (error == 0 && !command.output.empty()) {
    error = posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, command.output.Native().c_str(),
                                             O_WRONLY | O_CREAT | O_TRUNC, 0600);
  }
  if (error == 0)
    error = posix_spawnp(process, program.c_str(), &actions, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  return error == 0 ? Status() : Failed(kAction, shown, error);
}

// A line of /proc/<id>/status ("State:", "Name:"), without its label; empty when there is none.
std::string StatusLine(const std::string& status, std::string_view label) {
  std::size_t start = status.find(label);
  if (start == std::string::npos) return {};
  start = status.find_first_not_of(" \t", start + label.size());
  return status.substr(start, status.find('\n', start) - start);
}

// What the system tells of a process; empty when it tells nothing.
std::string ProcessStatus(uint32_t processId) {
  std::string status;
  (void)ReadFile(u"/proc/" + Digits(processId) + u"/status", &status);
  return status;
}

// The dead keep their entry until their parent asks for them, and threads have one, too.
bool IsOfLivingProcess(const std::string& status, uint32_t processId) {
  return StatusLine(status, "State:").find_first_of("ZX") != 0 &&
         StatusLine(status, "Tgid:") == std::to_string(processId);
}

std::optional<uint64_t> MemoryLine(const std::string& facts, std::string_view label) {
  const std::string line = StatusLine(facts, label);
  const auto kilobytes = ParseNumber(std::string_view(line).substr(0, line.find(' ')));
  if (!kilobytes) return std::nullopt;
  return static_cast<uint64_t>(*kilobytes) * 1024;
}

}  // namespace

// ---- programs

Status Run(const Command& command, uint32_t milliseconds, uint32_t* exitCode) {
  *exitCode = WAIT_TIMEOUT;
  pid_t process = 0;
  if (Status status = Spawn(command, &process); !status.ok()) return status;
  using namespace std::chrono;
  const auto end = steady_clock::now() + std::chrono::milliseconds(milliseconds);
  int outcome = 0;
  for (auto pause = microseconds(200);; pause = std::min(pause * 2, microseconds(10000))) {
    const pid_t ended = ::waitpid(process, &outcome, milliseconds == kForever ? 0 : WNOHANG);
    if (ended == process) break;
    if (ended < 0 && errno != EINTR) return Failed("Can't wait for", ToUtf8(command.program.text()), errno);
    if (milliseconds == kForever) continue;
    if (steady_clock::now() >= end) {
      Children().Add(process);
      return {};
    }
    std::this_thread::sleep_for(pause);
  }
  *exitCode = ExitCode(outcome);
  return {};
}

Status Start(const Command& command, uint32_t* processId) {
  pid_t process = 0;
  Status status = Spawn(command, &process);
  *processId = static_cast<uint32_t>(process);
  if (status.ok()) Children().Add(process);
  return status;
}

std::optional<uint32_t> ExitCodeOf(uint32_t processId) {
  return Children().Code(static_cast<pid_t>(processId));
}

// ---- processes

uint32_t ProcessId() { return static_cast<uint32_t>(::getpid()); }

std::optional<std::u16string> ProcessName(uint32_t processId) {
  const std::string status = ProcessStatus(processId);
  if (!IsOfLivingProcess(status, processId)) return std::nullopt;
  const std::string name = StatusLine(status, "Name:");
  // The system cuts names at 15 bytes; the program's file tells the rest unless the process renamed itself.
  char file[PATH_MAX];
  const ssize_t length =
      ::readlink(("/proc/" + std::to_string(processId) + "/exe").c_str(), file, sizeof file);
  if (length > 0) {
    const std::string_view path(file, static_cast<std::size_t>(length));
    const std::string_view program = path.substr(path.rfind('/') + 1);
    if (name.size() == kLongestProcessName && program.starts_with(name)) return FromUtf8(program);
  }
  return FromUtf8(name);
}

bool IsProcessAlive(uint32_t processId) {
  if (processId == 0 || processId > INT_MAX) return false;
  if (::kill(static_cast<pid_t>(processId), 0) != 0 && errno == ESRCH) return false;
  // Some systems hide the processes of other users.
  const std::string status = ProcessStatus(processId);
  return status.empty() || IsOfLivingProcess(status, processId);
}

Status SetProcessName(std::u16string_view name) {
  const std::string bytes = ToUtf8(name);
  if (bytes.empty() || bytes.size() > kLongestProcessName)
    return Failed("Can't name the process", bytes, EINVAL);
  return WriteFile(u"/proc/self/comm", bytes, OpenMode::Existing);
}

Path ModulePath(const void* address) {
  Dl_info info{};
  link_map* module = nullptr;
  if (!address || ::dladdr1(address, &info, reinterpret_cast<void**>(&module), RTLD_DL_LINKMAP) == 0)
    return {};
  // The program itself is listed without a name.
  const bool isProgram = !module || !module->l_name || *module->l_name == '\0';
  char file[PATH_MAX];
  return ::realpath(isProgram ? "/proc/self/exe" : module->l_name, file) ? Path::FromNative(file) : Path();
}

// ---- environment

std::optional<std::u16string> Environment(std::u16string_view name) {
  const char* value = std::getenv(ToUtf8(name).c_str());
  return value ? std::optional(FromUtf8(value)) : std::nullopt;
}

void SetEnvironment(std::u16string_view name, std::optional<std::u16string_view> value) {
  if (value) {
    ::setenv(ToUtf8(name).c_str(), ToUtf8(*value).c_str(), 1);
  } else {
    ::unsetenv(ToUtf8(name).c_str());
  }
}

std::u16string ComputerName() {
  char name[HOST_NAME_MAX + 1] = {};
  ::gethostname(name, sizeof name - 1);
  return FromUtf8(name);
}

std::u16string UserName() {
  char buffer[4096];
  passwd entry{};
  passwd* found = nullptr;
  if (::getpwuid_r(::getuid(), &entry, buffer, sizeof buffer, &found) == 0 && found)
    return FromUtf8(found->pw_name);
  return Environment(u"USER").value_or(Digits(::getuid()));
}

SystemFacts GetSystemFacts() {
  SystemFacts facts;
  utsname names{};
  if (::uname(&names) == 0) {
    facts.system = FromUtf8(names.sysname);
    facts.version = FromUtf8(names.release);
    facts.architecture = FromUtf8(names.machine);
  }
  facts.processors = std::max(1u, std::thread::hardware_concurrency());
  std::string memory;
  if (ReadFile(u"/proc/meminfo", &memory).ok()) {
    facts.memory = MemoryLine(memory, "MemTotal:").value_or(0);
    facts.freeMemory = MemoryLine(memory, "MemAvailable:").value_or(0);
  }
  return facts;
}

}  // namespace os
