#include "os/installer.h"

#include <map>
#include <mutex>
#include <sstream>

#include "os/files.h"

namespace os {
namespace {

struct Sessions {
  std::mutex mutex;
  uint32_t last = 0;
  std::map<uint32_t, std::map<std::u16string, std::u16string, std::less<>>> properties;
};

Sessions& TheSessions() {
  static Sessions sessions;
  return sessions;
}

// Whether a table of routes has one that is up and leads everywhere: its target in `column` is all zeros.
bool HasDefaultRoute(const Path& table, int targetColumn, int flagsColumn) {
  constexpr unsigned long kUp = 1, kReject = 0x200;
  std::string text;
  if (!ReadFile(table, &text).ok()) return false;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string word;
    bool everywhere = false;
    for (int column = 0; words >> word; ++column) {
      if (column == targetColumn) everywhere = word.find_first_not_of('0') == std::string::npos;
      if (column != flagsColumn || !everywhere) continue;
      if ((std::strtoul(word.c_str(), nullptr, 16) & (kUp | kReject)) == kUp) return true;
    }
  }
  return false;
}

}  // namespace

InstallerSession::InstallerSession() {
  Sessions& sessions = TheSessions();
  const std::lock_guard lock(sessions.mutex);
  number_ = ++sessions.last;
  sessions.properties[number_];
}

InstallerSession::~InstallerSession() {
  Sessions& sessions = TheSessions();
  const std::lock_guard lock(sessions.mutex);
  sessions.properties.erase(number_);
}

bool SetInstallerProperty(uint32_t session, std::u16string_view name, std::u16string_view value) {
  Sessions& sessions = TheSessions();
  const std::lock_guard lock(sessions.mutex);
  const auto found = sessions.properties.find(session);
  if (found == sessions.properties.end()) return false;
  found->second[std::u16string(name)] = value;
  return true;
}

std::u16string InstallerProperty(uint32_t session, std::u16string_view name) {
  Sessions& sessions = TheSessions();
  const std::lock_guard lock(sessions.mutex);
  const auto found = sessions.properties.find(session);
  if (found == sessions.properties.end()) return {};
  const auto property = found->second.find(name);
  return property == found->second.end() ? std::u16string() : property->second;
}

bool IsOnline() {
  return HasDefaultRoute(u"/proc/net/route", 1, 3) || HasDefaultRoute(u"/proc/net/ipv6_route", 0, 8);
}

}  // namespace os
