// What installations need of the system: texts that their steps hand on by name, and whether there is a
// network.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "os/export.h"

namespace os {

// An installation under way. Its number goes to the steps; 0 is none.
class OS_EXPORT InstallerSession {
 public:
  InstallerSession();
  ~InstallerSession();
  InstallerSession(const InstallerSession&) = delete;
  InstallerSession& operator=(const InstallerSession&) = delete;
  uint32_t number() const { return number_; }

 private:
  uint32_t number_;
};

// Names are told apart by case. A property that was never set is empty. False: there is no such session.
OS_EXPORT bool SetInstallerProperty(uint32_t session, std::u16string_view name, std::u16string_view value);
OS_EXPORT std::u16string InstallerProperty(uint32_t session, std::u16string_view name);

OS_EXPORT bool IsOnline();  // there is a way to the Internet; nothing is sent

}  // namespace os
