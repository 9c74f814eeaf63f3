// A dialog in which the user edits a text of several lines.
#pragma once

#include "com/object.h"
#include "idl/sheetbox.h"

namespace sheetbox {

class EditDialog final : public com::Object<EditDialog, IEditDlg> {
 public:
  HRESULT DoModal(int32_t window, BSTR title, voskSurveyDlgStartupPosition position, int32_t x, int32_t y,
                  BSTR text, BSTR* editedText, VARIANT_BOOL* ok) override;

 private:
  bool shown_ = false;
};

}  // namespace sheetbox
