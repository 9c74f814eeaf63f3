#include "host/application/current_tool.h"

#include "com/result.h"
#include "host/application/command_pool.h"

namespace host {

HRESULT CurrentTool::Put(IHostFrameworkFacet* item) {
  if (!item) {
    item_.Reset();
    tool_.Reset();
    return S_OK;
  }
  const com::Ref<IHostFrameworkFacet> next(item);
  com::Ref<IHostCommand> command;
  RETURN_IF_FAILED(next->get_Command(command.Out()));
  const auto tool = command.As<IHostTool>();
  if (!tool) return E_INVALIDARG;
  if (!Deactivate()) return S_FALSE;
  item_ = next;
  tool_ = tool;
  const HRESULT result = com::Guard([&] { return command->OnClick(); });
  if (FAILED(result) && tool_ == tool) Put(nullptr);
  return result;
}

bool CurrentTool::Deactivate() {
  const com::Ref<IHostTool> tool = tool_;
  if (!tool) return true;
  VARIANT_BOOL complete = VARIANT_TRUE;
  tool->Deactivate(&complete);
  if (!complete) return false;
  if (tool_ == tool) Put(nullptr);  // it may have chosen another one
  return true;
}

void CurrentTool::CheckEnabled() {
  const auto command = tool_.As<IHostCommand>();
  if (command && !IsEnabled(command)) Deactivate();
}

}  // namespace host
