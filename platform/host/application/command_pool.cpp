#include "host/application/command_pool.h"

#include <limits>

#include "com/module.h"

namespace host {

std::u16string TextOf(IHostCommand* command, HRESULT (IHostCommand::*text)(BSTR*)) {
  com::String value;
  return SUCCEEDED((command->*text)(value.Out())) ? value.str() : std::u16string();
}

bool IsEnabled(IHostCommand* command) {
  VARIANT_BOOL enabled = VARIANT_FALSE;
  return SUCCEEDED(command->get_Enabled(&enabled)) && enabled;
}

bool IsChecked(IHostCommand* command) {
  VARIANT_BOOL checked = VARIANT_FALSE;
  return SUCCEEDED(command->get_Checked(&checked)) && checked;
}

uint32_t BitmapOf(IHostCommand* command) {
  uint32_t bitmap = 0;
  return SUCCEEDED(command->get_Bitmap(&bitmap)) ? bitmap : 0;
}

com::Ref<IUnknown> CommandPool::Object(const CommandKey& key) {
  if (const auto known = objects_.find(key); known != objects_.end()) return known->second;
  if (!open_) return nullptr;
  // Most don't ask for their sub-type. The tool in hand is then the button's, however it was found.
  const auto other = objects_.lower_bound({key.clsid, std::numeric_limits<int32_t>::min()});
  if (other != objects_.end() && other->first.clsid == key.clsid && !other->second.As<IHostMenuItemFacet>()) {
    return objects_[key] = other->second;
  }
  com::Ref<IUnknown> object;
  com::CreateObject(key.clsid, &object);
  if (const auto item = object.As<IHostMenuItemFacet>()) item->put_SubType(key.subType);
  // One whose creation fails stays: its own rule disables it.
  if (const auto command = object.As<IHostCommand>()) command->OnCreate(hook_);
  objects_[key] = object;
  return object;
}

void CommandPool::Close() {
  open_ = false;
  objects_.clear();
}

}  // namespace host
