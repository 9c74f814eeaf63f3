// Commands and menu definitions by class id and sub-type: one object each, until the application ends. Those
// that take no sub-type are one object for all.
#pragma once

#include <map>
#include <string>

#include "com/ref.h"
#include "host/export.h"
#include "idl/host_commands.h"

namespace host {

// What a command says of itself. Servers may leave values unwritten and members unbuilt.
HOST_EXPORT std::u16string TextOf(IHostCommand* command, HRESULT (IHostCommand::*text)(BSTR*));
HOST_EXPORT bool IsEnabled(IHostCommand* command);
HOST_EXPORT bool IsChecked(IHostCommand* command);
HOST_EXPORT uint32_t BitmapOf(IHostCommand* command);

struct CommandKey {
  CLSID clsid;
  int32_t subType = 0;
  friend auto operator<=>(const CommandKey&, const CommandKey&) = default;
};

class HOST_EXPORT CommandPool {
 public:
  // `hook` is handed to the commands; it owns the pool.
  explicit CommandPool(IUnknown* hook) : hook_(hook) {}

  // Commands fail for good when they are created before the extensions that they look for. Until this call
  // there are none.
  void Open() { open_ = true; }
  // Created at the first call. A class that can't be created is null, also later.
  com::Ref<IUnknown> Object(const CommandKey& key);
  com::Ref<IHostCommand> Command(const CommandKey& key) { return Object(key).As<IHostCommand>(); }
  // A command of the host itself.
  void Add(const CommandKey& key, com::Ref<IUnknown> command) { objects_[key] = std::move(command); }
  void Close();

 private:
  com::Borrowed<IUnknown> hook_;
  bool open_ = false;
  std::map<CommandKey, com::Ref<IUnknown>> objects_;
};

}  // namespace host
