// The tool that takes the mouse on the map.
#pragma once

#include "com/ref.h"
#include "host/export.h"
#include "idl/host_commands.h"

namespace host {

class HOST_EXPORT CurrentTool {
 public:
  const com::Ref<IHostFrameworkFacet>& item() const { return item_; }
  const com::Ref<IHostTool>& tool() const { return tool_; }  // null: the plain pointer

  // The old tool is deactivated and may refuse to go (S_FALSE); then the new one is activated by a click.
  // When that fails there is no tool. Null only forgets the old one. An item that is no tool is E_INVALIDARG.
  HRESULT Put(IHostFrameworkFacet* item);
  // Back to the plain pointer; false: the tool stays.
  bool Deactivate();
  // A tool that its own rule has disabled meanwhile must not work on.
  void CheckEnabled();

 private:
  com::Ref<IHostFrameworkFacet> item_;
  com::Ref<IHostTool> tool_;
};

}  // namespace host
