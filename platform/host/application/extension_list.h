// The extensions of one category, running from the application's start to its end.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "com/ref.h"
#include "host/export.h"
#include "idl/host_application.h"
#include "os/registry.h"

namespace host {

class HOST_EXPORT ExtensionList {
 public:
  struct Member {
    CLSID clsid;
    com::Ref<IHostExtension> extension;
  };
  using Report = std::function<void(const std::u16string& message)>;

  // `settings` keeps which extensions the user has switched off.
  explicit ExtensionList(os::RegistryKey settings) : settings_(std::move(settings)) {}

  // Starts the classes of the category in the order of their ids. Each is listed before its own start, since
  // what starts with it looks for it. One that fails is reported and left out.
  void Start(const CATID& category, IUnknown* hook, const Report& report);
  void Shutdown();  // the last one first

  const std::vector<Member>& members() const { return members_; }
  com::Ref<IHostExtension> Find(const CLSID& clsid) const;
  // Kept for the next start.
  HRESULT SetState(const Member& member, HostExtensionState state);

 private:
  os::RegistryKey settings_;
  std::vector<Member> members_;
};

// The class that a VT_BSTR value names, or an object with such a value (IHostIdentifier).
HOST_EXPORT HRESULT ClassOf(const VARIANT& value, CLSID* clsid);
HOST_EXPORT HRESULT ClassOf(IHostIdentifier* identifier, CLSID* clsid);

}  // namespace host
