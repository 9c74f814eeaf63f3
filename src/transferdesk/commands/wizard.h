#pragma once

#include <functional>
#include <vector>

#include "com/ref.h"
#include "idl/transferdesk.h"
#include "ui/types.h"

namespace transferdesk {

struct Wizard {
  std::vector<com::Ref<IUnknown>> objects;  // that all pages get, the definition first
  std::vector<CLSID> pages;
  int title;
  ui::HWND owner = 0;              // 0: the active window
  std::function<bool()> onFinish;  // false: the wizard stays open, and the user may try again
};

// Whether the user has finished it makes no difference to the caller: the work is done while it is open.
HRESULT ShowWizard(const Wizard& wizard);

HRESULT NewDefinition(voskTransfercoreType type, com::Ref<IDataExchangeDef>* definition);

}  // namespace transferdesk
