/*
 * Collects pages and objects, shows them in a PropertySheet and has the pages apply their changes.
 * Pages and objects are added before DoModal; while it has sheet_ set, adding fails, since the
 * sheet hands the objects to the pages when it opens. The sheet's buttons come back here through
 * Apply, which asks the listeners first and then goes through the dirty pages. The pages report
 * through OnStatusChange, which tells the listeners and updates the sheet's Apply button.
 */
#include "sheetbox/property_dialog.h"

#include "com/answer.h"
#include "com/module.h"
#include "sheetbox/property_sheet.h"
#include "sheetbox/resource_ids.h"

namespace sheetbox {

HRESULT PropertyDialog::AppendPage(GUID clsid, VARIANT_BOOL readOnly) {
  if (sheet_) return E_FAIL;
  com::Ref<IPropertyPage> page;
  RETURN_IF_FAILED(com::CreateObject(clsid, &page));
  // A page without IPropertyPageEx is added all the same, and readOnly has no effect on it.
  if (auto extended = page.As<IPropertyPageEx>()) extended->put_ReadOnly(readOnly);
  return com::Guard([&] {
    pages_.push_back(std::move(page));
    // Keeps titles_ as long as pages_, so that one index serves both; the new title is empty.
    titles_.resize(pages_.size());
  });
}

HRESULT PropertyDialog::AppendPageByProgID(BSTR progId, VARIANT_BOOL readOnly) {
  CLSID clsid;
  com::CLSIDFromText(com::View(progId), &clsid);
  return AppendPage(clsid, readOnly);  // a text that names no class fails there
}

HRESULT PropertyDialog::AddObject(IUnknown* object) {
  if (sheet_) return E_FAIL;
  if (!object) return E_INVALIDARG;
  return com::Guard([&] { objects_.emplace_back(object); });
}

HRESULT PropertyDialog::AddObjectEx(ISpecifyPropertyPages* pages, VARIANT_BOOL readOnly) {
  if (sheet_) return E_FAIL;
  if (!pages) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    std::vector<CLSID> named;
    RETURN_IF_FAILED(pages->GetPages(&named));
    if (named.empty()) return E_INVALIDARG;
    for (const CLSID& clsid : named) RETURN_IF_FAILED(AppendPage(clsid, readOnly));
    // The object joins only when all the pages it names could be created. In the sheet it goes to
    // every page, not just to its own.
    objects_.emplace_back(pages);
    return S_OK;
  });
}

HRESULT PropertyDialog::DoModal(voskSurveyPropertyDlgStyle style, int32_t window, BSTR title,
                                voskSurveyDlgStartupPosition position, int32_t x, int32_t y,
                                VARIANT_BOOL* ok) {
  if (sheet_) return E_FAIL;
  if (!ok) return E_POINTER;
  if (pages_.empty()) return E_FAIL;
  const com::Ref<PropertyDialog> keep(this);  // a page or a listener may let go of the dialog
  const HRESULT result = com::Guard([&]() -> HRESULT {
    const auto given = static_cast<ui::HWND>(window);
    // A window of 0, or one that is gone, makes the active window the owner.
    const ui::HWND owner = ui::IsWindow(given) ? given : ui::GetActiveWindow();
    PropertySheet sheet(*this, {style, owner, std::u16string(com::View(title)), position, x, y});
    sheet_ = &sheet;
    const int32_t answer = sheet.DoModal(owner);
    // Cleared while the sheet still exists: its destructor may yet close the pages, and a page
    // that reports a change then finds no sheet to update.
    sheet_ = nullptr;
    *ok = answer == ui::IDOK ? VARIANT_TRUE : VARIANT_FALSE;
    return answer == -1 ? E_FAIL : S_OK;
  });
  sheet_ = nullptr;  // also when something was thrown
  return result;
}

HRESULT PropertyDialog::RefreshPage(int32_t index) {
  if (!IsPage(index)) return E_INVALIDARG;
  if (auto extended = pages_[index].As<IPropertyPageEx>()) extended->RefreshPage();
  // Refreshing may have changed whether the page is dirty.
  if (sheet_) sheet_->UpdateApplyButton();
  return S_OK;
}

HRESULT PropertyDialog::Apply() {
  if (!sheet_ || !Ask(DISPID_IPropertyDlgEvents_BeforeApplyChanges)) return E_FAIL;
  return ApplyPages();
}

// A page has failed when it is still dirty afterwards or answers E_UNEXPECTED; any other failure of a page
// that became clean has been settled between the page and the user.
HRESULT PropertyDialog::ApplyPages() {
  // Stops at the first failure, and pages applied before it stay applied. With pages 0 and 2
  // dirty, page 1 is skipped; if page 2 then answers E_UNEXPECTED, the event carries false and 2.
  for (std::size_t i = 0; i < pages_.size(); ++i) {
    if (pages_[i]->IsPageDirty() != S_OK) continue;
    if (pages_[i]->Apply() != E_UNEXPECTED && pages_[i]->IsPageDirty() != S_OK) continue;
    FireNumber<IPropertyDlgEvents>(DISPID_IPropertyDlgEvents_AfterApplyChanges, false,
                                   static_cast<int32_t>(i));
    return E_FAIL;
  }
  FireNumber<IPropertyDlgEvents>(DISPID_IPropertyDlgEvents_AfterApplyChanges, true, int32_t{0});
  return S_OK;
}

// Nobody's answer is consent: most callers don't listen, and a listener may care for other events only.
bool PropertyDialog::Ask(int32_t event) {
  const com::Variant answer = FireNumber<IPropertyDlgEvents>(event);
  // Only a Boolean false refuses; an empty answer or the number 0 lets the action go on.
  return answer.vt != VT_BOOL || answer.boolVal != VARIANT_FALSE;
}

HRESULT PropertyDialog::ErrorMessage(BSTR message) {
  return com::Guard([&] {
    ui::MessageBox(sheet_ ? sheet_->hwnd() : 0, com::View(message), os::Text(IDS_ERROR),
                   ui::MB_ICONEXCLAMATION);
  });
}

HRESULT PropertyDialog::put_PageReadOnly(int32_t index, VARIANT_BOOL readOnly) {
  if (!IsPage(index)) return E_INVALIDARG;
  if (auto page = pages_[index].As<IPropertyPageEx>()) page->put_ReadOnly(readOnly);
  return S_OK;
}

HRESULT PropertyDialog::get_PageReadOnly(int32_t index, VARIANT_BOOL* readOnly) {
  if (!readOnly) return E_POINTER;
  if (!IsPage(index)) return E_INVALIDARG;
  *readOnly = VARIANT_FALSE;
  // A page without IPropertyPageEx leaves the false set above as the answer.
  if (auto page = pages_[index].As<IPropertyPageEx>()) page->get_ReadOnly(readOnly);
  return S_OK;
}

HRESULT PropertyDialog::get_ActivePage(int32_t* index) {
  if (!index) return E_POINTER;
  if (!sheet_) return E_FAIL;
  *index = sheet_->shownPage();
  return S_OK;
}

HRESULT PropertyDialog::put_PageTitle(int32_t index, BSTR title) {
  // The sheet reads the titles once, when it makes its tabs.
  if (sheet_) return E_FAIL;
  if (!IsPage(index)) return E_INVALIDARG;
  return com::Guard([&] { titles_[index] = com::View(title); });
}

HRESULT PropertyDialog::get_Page(int32_t index, IPropertyPage** page) {
  if (!page) return E_POINTER;
  if (!IsPage(index)) return E_INVALIDARG;
  return pages_[index].CopyTo(page);
}

HRESULT PropertyDialog::get_PageCount(int32_t* count) {
  return com::Answer(static_cast<int32_t>(pages_.size()), count);
}

HRESULT PropertyDialog::put_InitialPage(int32_t index) {
  if (sheet_) return E_FAIL;
  // The page must have been added already, and as pages are never removed the index stays valid.
  if (!IsPage(index)) return E_INVALIDARG;
  initialPage_ = index;
  return S_OK;
}

HRESULT PropertyDialog::OnStatusChange(uint32_t) {
  // The number is that of the page on view, which needn't be the one that reports; without a sheet
  // it is -1.
  FireNumber<IPropertyDlgEvents>(DISPID_IPropertyDlgEvents_StatusChanged, sheet_ ? sheet_->shownPage() : -1);
  if (sheet_) sheet_->UpdateApplyButton();
  return S_OK;
}

HRESULT PropertyDialog::GetLocaleID(uint32_t* locale) {
  constexpr uint32_t kUserDefault = 0x0400;
  if (locale) *locale = kUserDefault;
  return E_NOTIMPL;
}

}  // namespace sheetbox
