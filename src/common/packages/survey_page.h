// A page that edits a package's extension of a survey. It is handed the survey and its extensions.
//
//   class SettingsPage final : public common::SurveyPage<SettingsPage, ISurveyExtensionCOGOPkg> { ... };
#pragma once

#include <utility>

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
  // A page with a wrong value stays, so that its message comes while the value is in sight.
  HRESULT Show(uint32_t how) override {
    const bool leaves = how == ui::SW_HIDE && this->hwnd() && this->dirty() && !this->readOnly();
    stays_ = leaves && FAILED(CheckFields());
    return stays_ ? S_FALSE : HostPage<Self, Extension>::Show(how);
  }
  // Wizards refresh a page that stays. What has been typed stands nowhere but here.
  HRESULT RefreshPage() override {
    return std::exchange(stays_, false) ? S_OK : HostPage<Self, Extension>::RefreshPage();
  }

 protected:
  // Tells what is wrong and puts the focus there.
  virtual HRESULT CheckFields() { return S_OK; }
  com::Ref<Extension> extension() const { return this->shown(); }

 private:
  bool stays_ = false;
};

}  // namespace common
