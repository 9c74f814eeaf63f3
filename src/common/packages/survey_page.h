// A page that edits a package's extension of a survey. It is handed the survey and its extensions.
//
//   class SettingsPage final : public common::SurveyPage<SettingsPage, ISurveyExtensionCOGOPkg> { ... };
#pragma once

#include "com/variant.h"
#include "idl/host_application.h"
#include "ui/dialogs/property_page.h"

namespace common {

template <class Self, class Extension>
class SurveyPage : public ui::EditablePage<Self, IHostPropertyPageExt> {
 public:
  using ui::EditablePage<Self, IHostPropertyPageExt>::EditablePage;

  HRESULT SetObjects(uint32_t count, IUnknown** objects) override {
    RETURN_IF_FAILED(this->TakeObjects(count, objects));
    return extension() ? S_OK : E_FAIL;
  }

  HRESULT get_Priority(int32_t* Priority) override { return Priority ? (*Priority = 50, S_OK) : E_POINTER; }
  HRESULT Applies(VARIANT Objects, VARIANT_BOOL* Applies) override {
    if (!Applies) return E_POINTER;
    if (Objects.vt != (VT_ARRAY | VT_UNKNOWN)) return E_INVALIDARG;
    *Applies = VARIANT_FALSE;
    for (IUnknown* object : com::ArrayItems<IUnknown*>(Objects, VT_UNKNOWN)) {
      if (com::Query<Extension>(object)) *Applies = VARIANT_TRUE;
    }
    return S_OK;
  }
  HRESULT CreateCompatibleObject(VARIANT, VARIANT*) override { return E_NOTIMPL; }
  HRESULT QueryObject(VARIANT) override { return E_NOTIMPL; }
  HRESULT get_HelpFile(int32_t, BSTR* HelpFile) override {
    return HelpFile ? (*HelpFile = nullptr, S_OK) : E_POINTER;
  }
  HRESULT get_HelpContextID(int32_t ControlID, int32_t* HelpContextID) override {
    return HelpContextID ? (*HelpContextID = ControlID, S_OK) : E_POINTER;
  }
  HRESULT Cancel() override { return S_OK; }

 protected:
  com::Ref<Extension> extension() const { return this->template FirstObject<Extension>(); }
};

}  // namespace common
