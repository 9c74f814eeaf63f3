// A page that edits a package's extension of a survey. It is handed the survey and its extensions.
//
//   class SettingsPage final : public common::SurveyPage<SettingsPage, ISurveyExtensionCOGOPkg> { ... };
#pragma once

#include "common/pages/host_page.h"

namespace common {

template <class Self, class Extension>
class SurveyPage : public HostPage<Self, Extension> {
 public:
  explicit SurveyPage(const ui::PageResources& texts) : HostPage<Self, Extension>(50, texts) {}

  HRESULT SetObjects(uint32_t count, IUnknown** objects) override {
    RETURN_IF_FAILED(this->TakeObjects(count, objects));
    return extension() ? S_OK : E_FAIL;
  }
  HRESULT QueryObject(VARIANT) override { return E_NOTIMPL; }

 protected:
  // Tells what is wrong and puts the focus there.
  virtual HRESULT CheckFields() { return S_OK; }
  com::Ref<Extension> extension() const { return this->shown(); }
  bool MayLeave() override { return !this->dirty() || this->readOnly() || SUCCEEDED(CheckFields()); }
};

}  // namespace common
