/*
 * Shows one property page in a modal dialog for the given objects and tells whether the user
 * confirmed it.
 */
#include "common/pages/page_dialog.h"

#include "com/module.h"
#include "com/text.h"

namespace common {

bool AskOnPage(ui::HWND owner, std::u16string_view title, const CLSID& page,
               std::initializer_list<IUnknown*> objects, voskSurveyPropertyDlgStyle style) {
  com::Ref<IPropertyDlg> dialog;
  VARIANT_BOOL confirmed = VARIANT_FALSE;
  if (FAILED(com::CreateObject(CLSID_PropertyDlg, &dialog))) return false;
  for (IUnknown* object : objects) dialog->AddObject(object);
  // Each step runs only if the one before succeeded. A failure gives false, just as cancelling
  // does.
  return SUCCEEDED(dialog->AppendPage(page, VARIANT_FALSE)) &&
         SUCCEEDED(dialog->DoModal(style, static_cast<int32_t>(owner), com::String(title).get(),
                                   voskSurveyDlgStartupCascaded, 0, 0, &confirmed)) &&
         confirmed;
}

}  // namespace common
