#pragma once

#include "common/pages/property_page.h"

namespace unitpages {

// Shows a base, the quantity that units measure. It never edits anything.
class BaseGeneralPage final : public common::EditablePage<BaseGeneralPage> {
 public:
  BaseGeneralPage();
  HRESULT Apply() override { return S_OK; }
  HRESULT put_ReadOnly(VARIANT_BOOL) override { return S_OK; }
  HRESULT get_ReadOnly(VARIANT_BOOL* ReadOnly) override;

 private:
  void Load() override;
};

}  // namespace unitpages
