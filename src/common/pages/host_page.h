// A property page that the host's sheets show for objects of one kind.
//
//   class DisplayPage final : public common::HostPage<DisplayPage, ISurveyLayer> {
//    public:
//     DisplayPage() : HostPage(50, {.dialog = IDD_DISPLAY, ...}) {}      50: its place among the pages
#pragma once

#include "com/answer.h"
#include "com/variant.h"
#include "common/pages/property_page.h"
#include "idl/host_application.h"

namespace common {

template <class Self, class Shown, class... More>
class HostPage : public EditablePage<Self, IHostPropertyPageExt, More...> {
 public:
  HostPage(int32_t priority, const ui::PageResources& texts)
      : EditablePage<Self, IHostPropertyPageExt, More...>(texts), priority_(priority) {}

  HRESULT get_Priority(int32_t* Priority) override { return com::Answer(priority_, Priority); }
  HRESULT Applies(VARIANT Objects, VARIANT_BOOL* Applies) override {
    if (!Applies) return E_POINTER;
    if (Objects.vt != (VT_ARRAY | VT_UNKNOWN)) return E_INVALIDARG;
    *Applies = VARIANT_FALSE;
    for (IUnknown* object : com::ArrayItems<IUnknown*>(Objects, VT_UNKNOWN)) {
      if (AppliesTo(object)) *Applies = VARIANT_TRUE;
    }
    return S_OK;
  }
  HRESULT CreateCompatibleObject(VARIANT, VARIANT*) override { return E_NOTIMPL; }
  // The page's own objects are changed, whatever it is given.
  HRESULT QueryObject(VARIANT Object) override {
    return Object.vt == VT_UNKNOWN ? this->Apply() : E_INVALIDARG;
  }
  HRESULT get_HelpFile(int32_t, BSTR* HelpFile) override { return com::Answer(nullptr, HelpFile); }
  HRESULT get_HelpContextID(int32_t ControlID, int32_t* HelpContextID) override {
    return com::Answer(ControlID, HelpContextID);
  }
  HRESULT Cancel() override { return S_OK; }

 protected:
  virtual bool AppliesTo(IUnknown* object) { return static_cast<bool>(com::Query<Shown>(object)); }
  com::Ref<Shown> shown() const { return this->template FirstObject<Shown>(); }
  // A right click on a control explains it.
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    using Base = EditablePage<Self, IHostPropertyPageExt, More...>;
    if (message != ui::WM_CONTEXTMENU) return Base::OnMessage(message, wParam, lParam);
    const auto clicked = static_cast<ui::HWND>(wParam);
    if (clicked != this->hwnd()) ui::OpenControlHelp(this->hwnd(), clicked, this->HelpFile());
    return 0;
  }

 private:
  int32_t priority_;
};

}  // namespace common
