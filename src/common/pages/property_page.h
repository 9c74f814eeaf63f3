// Pages of property dialogs.
//
//   class GeneralPage final : public common::EditablePage<GeneralPage> {
//    public:
//     GeneralPage() : EditablePage({.dialog = IDD_GENERAL, .title = IDS_GENERAL, .helpFile = IDS_HELP}) {}
//     HRESULT Apply() override { ...; SetDirty(false); return S_OK; }
//    private:
//     void Load() override { ... }           from the objects into the controls
//     void ApplyReadOnly() override { ... }
//     void OnCommand(int id, int code) override {
//       if (id == IDC_NAME && code == ui::EN_CHANGE) SetDirty(true);
//     }
//   };
//
// The page is its own dialog; it lives inside the sheet from Activate to Deactivate.
#pragma once

#include <utility>

#include "com/answer.h"
#include "com/object.h"
#include "idl/sheetbox.h"
#include "ui/dialogs/property_page.h"

namespace common {

// `More` are the other interfaces that the page answers.
template <class Self, class... More>
class PropertyPage : public com::Object<Self, IPropertyPage, More...>, public ui::PageDialog {
 public:
  explicit PropertyPage(const ui::PageResources& texts,
                        const os::Resources& resources = os::ModuleResources())
      : ui::PageDialog(texts, resources) {}

  HRESULT SetPageSite(IPropertyPageSite* site) override { return TakeSite(site); }
  HRESULT Activate(ui::HWND parent, const ui::Rect* rect, bool) override { return OpenIn(parent, rect); }
  HRESULT Deactivate() override {
    Destroy();
    return S_OK;
  }
  HRESULT GetPageInfo(PROPPAGEINFO* info) override { return DescribePage(info); }
  HRESULT SetObjects(uint32_t count, IUnknown** objects) override { return TakeObjects(count, objects); }
  HRESULT Show(uint32_t how) override { return ShowPage(how); }
  HRESULT Move(const ui::Rect* rect) override { return MovePage(rect); }
  HRESULT IsPageDirty() override { return dirty() ? S_OK : S_FALSE; }
  HRESULT Help(const char16_t* folder) override { return OpenHelp(folder); }
  HRESULT TranslateAccelerator(const ui::Msg* msg) override { return TranslateKey(msg); }

  void FinalRelease() { Destroy(); }  // its handlers still exist
};

// A page that can be read-only and reads its objects anew when asked to.
template <class Self, class... More>
class EditablePage : public PropertyPage<Self, IPropertyPageEx, More...> {
 public:
  using PropertyPage<Self, IPropertyPageEx, More...>::PropertyPage;

  HRESULT put_ReadOnly(VARIANT_BOOL readOnly) override {
    readOnly_ = readOnly != VARIANT_FALSE;
    if (this->hwnd()) ApplyReadOnly();
    return S_OK;
  }
  HRESULT get_ReadOnly(VARIANT_BOOL* readOnly) override { return com::Answer(readOnly_, readOnly); }
  HRESULT Show(uint32_t how) override {
    stays_ = how == ui::SW_HIDE && this->hwnd() && !MayLeave();
    return stays_ ? S_FALSE : PropertyPage<Self, IPropertyPageEx, More...>::Show(how);
  }
  // A page that isn't open yet loads when it opens. Sheets also refresh one that stays: what has been typed
  // stands nowhere but there.
  HRESULT RefreshPage() override {
    if (std::exchange(stays_, false) || !this->hwnd()) return S_OK;
    return com::Guard([&] {
      Load();
      this->SetDirty(false);
    });
  }

 protected:
  bool readOnly() const { return readOnly_; }
  virtual void Load() {}           // from the objects into the controls
  virtual void ApplyReadOnly() {}  // to the controls
  // False: there is a wrong value, and the user knows it. Its message comes while the value is in sight.
  virtual bool MayLeave() { return true; }

  bool OnInitDialog() override {
    Load();
    this->SetDirty(false);
    ApplyReadOnly();
    return true;
  }

 private:
  bool readOnly_ = false;
  bool stays_ = false;  // refused to be left
};

}  // namespace common
