#include "host/application/extension_list.h"

#include "com/categories.h"
#include "com/module.h"
#include "com/variant.h"
#include "host/application/failure.h"
#include "idl/host_identifier.h"

namespace host {

void ExtensionList::Start(const CATID& category, IUnknown* hook, const Report& report) {
  for (const CLSID& clsid : com::ClassesOf(category)) {
    Member member{clsid, {}};
    if (FAILED(com::CreateObject(clsid, &member.extension))) continue;
    members_.push_back(member);
    if (const auto config = member.extension.As<IHostExtensionConfig>()) {
      const bool off = settings_.Number(com::GuidText(clsid)) == uint32_t{hostExtensionDisabled};
      config->put_State(off ? hostExtensionDisabled : hostExtensionEnabled);
    }
    com::Variant data(hook);
    const HRESULT result = member.extension->Startup(&data);
    if (SUCCEEDED(result)) continue;
    const std::u16string reason = FailureText(result);
    com::String name;
    member.extension->get_Name(name.Out());
    std::erase_if(members_, [&](const Member& other) { return other.extension == member.extension; });
    report((name.empty() ? com::GuidText(clsid) : name.str()) + u": " + reason);
  }
}

void ExtensionList::Shutdown() {
  while (!members_.empty()) {
    const Member last = members_.back();  // it is found until it has ended
    last.extension->Shutdown();
    members_.pop_back();
  }
}

com::Ref<IHostExtension> ExtensionList::Find(const CLSID& clsid) const {
  for (const Member& member : members_) {
    if (member.clsid == clsid) return member.extension;
  }
  return nullptr;
}

HRESULT ExtensionList::SetState(const Member& member, HostExtensionState state) {
  const auto config = member.extension.As<IHostExtensionConfig>();
  if (!config) return E_NOINTERFACE;
  RETURN_IF_FAILED(config->put_State(state));
  return com::ResultOf(settings_.SetNumber(com::GuidText(member.clsid), static_cast<uint32_t>(state)));
}

HRESULT ClassOf(const VARIANT& value, CLSID* clsid) {
  if (value.vt == VT_BSTR) return com::CLSIDFromText(com::View(value.bstrVal), clsid);
  const com::Variant copy(value);
  return ClassOf(copy.Object<IHostIdentifier>(), clsid);
}

HRESULT ClassOf(IHostIdentifier* identifier, CLSID* clsid) {
  if (!identifier) return E_INVALIDARG;
  com::Variant value;
  RETURN_IF_FAILED(identifier->get_Value(value.Out()));
  return com::CLSIDFromText(value.Text(), clsid);
}

}  // namespace host
