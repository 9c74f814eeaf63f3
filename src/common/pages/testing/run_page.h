// A page in a sheet of its own, used as a person does.
#pragma once

#include <gtest/gtest.h>

#include "com/module.h"
#include "idl/sheetbox.h"
#include "ui/dialogs/property_page.h"

namespace page_testing {

// What happens in it stands in `ui::Driver::Next` before. Whether it was confirmed.
inline bool RunPage(const CLSID& page, IUnknown* object, const char16_t* title = u"Properties") {
  com::Ref<IPropertyDlg> sheet;
  VARIANT_BOOL ok = VARIANT_FALSE;
  EXPECT_EQ(com::CreateObject(CLSID_PropertyDlg, &sheet), S_OK);
  EXPECT_EQ(sheet->AppendPage(page, VARIANT_FALSE), S_OK);
  EXPECT_EQ(sheet->AddObject(object), S_OK);
  EXPECT_EQ(sheet->DoModal(voskSurveyPropertyDlgSinglePage, 0, com::String(title).get(),
                           voskSurveyDlgStartupCenterScreen, 0, 0, &ok),
            S_OK);
  return ok != VARIANT_FALSE;
}

}  // namespace page_testing
