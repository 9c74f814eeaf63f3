// The property dialog: pages that edit the same objects, as a wizard, with tabs or alone.
//
// Pages and objects are added first; DoModal shows them in a PropertySheet. Whoever follows the events can
// refuse to apply or to finish.
#pragma once

#include <vector>

#include "com/events.h"
#include "com/object.h"
#include "com/text.h"
#include "idl/sheetbox.h"
#include "ui/dialogs/property_page.h"

namespace sheetbox {

class PropertySheet;

struct IPropertyDlgEvents : IDispatch {
  using Base = IDispatch;
  static constexpr GUID iid = DIID_IPropertyDlgEvents;
};

class PropertyDialog final : public com::Object<PropertyDialog, IPropertyDlg, IPropertyPageSite,
                                                com::EventSource<IPropertyDlgEvents>> {
 public:
  HRESULT AppendPage(GUID clsid, VARIANT_BOOL readOnly) override;
  HRESULT AppendPageByProgID(BSTR progId, VARIANT_BOOL readOnly) override;
  HRESULT AddObject(IUnknown* object) override;
  HRESULT AddObjectEx(ISpecifyPropertyPages* pages, VARIANT_BOOL readOnly) override;
  HRESULT DoModal(voskSurveyPropertyDlgStyle style, int32_t window, BSTR title,
                  voskSurveyDlgStartupPosition position, int32_t x, int32_t y, VARIANT_BOOL* ok) override;
  HRESULT RefreshPage(int32_t index) override;
  HRESULT Apply() override;
  HRESULT ErrorMessage(BSTR message) override;
  HRESULT EnableControl(voskSurveyPropertyDlgControl, VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT put_PageReadOnly(int32_t index, VARIANT_BOOL readOnly) override;
  HRESULT get_PageReadOnly(int32_t index, VARIANT_BOOL* readOnly) override;
  HRESULT get_ActivePage(int32_t* index) override;
  HRESULT put_PageTitle(int32_t index, BSTR title) override;
  HRESULT get_Page(int32_t index, IPropertyPage** page) override;
  HRESULT get_PageCount(int32_t* count) override;
  HRESULT put_InitialPage(int32_t index) override;

  // The site of all pages.
  HRESULT OnStatusChange(uint32_t flags) override;
  HRESULT GetLocaleID(uint32_t* locale) override;
  HRESULT GetPageContainer(IUnknown**) override { return E_NOTIMPL; }
  HRESULT TranslateAccelerator(const ui::Msg*) override { return E_NOTIMPL; }

  // For the sheet.
  const std::vector<com::Ref<IPropertyPage>>& pages() const { return pages_; }
  const std::vector<com::Ref<IUnknown>>& objects() const { return objects_; }
  const std::u16string& PageTitle(std::size_t index) const { return titles_[index]; }
  int initialPage() const { return initialPage_; }
  bool MayFinish() { return Ask(DISPID_IPropertyDlgEvents_Finish); }

 private:
  bool IsPage(int32_t index) const { return index >= 0 && index < std::ssize(pages_); }
  bool Ask(int32_t event);
  HRESULT ApplyPages();

  std::vector<com::Ref<IPropertyPage>> pages_;
  std::vector<std::u16string> titles_;  // of the tabs; empty: the page's own
  std::vector<com::Ref<IUnknown>> objects_;
  int initialPage_ = 0;
  PropertySheet* sheet_ = nullptr;  // while it is shown
};

}  // namespace sheetbox
