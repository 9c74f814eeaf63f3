#pragma once

#include "com/object.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace linecraft {

// A measurement in the survey explorer's lists: what was measured stands in the same four columns for all
// kinds, and "--" where a kind has nothing.
class MeasurementRow final : public com::Object<MeasurementRow, ISurveyExplorerListRow> {
 public:
  HRESULT GetColumns(ISurveyClass* Class, IEnumSurveyExplorerListColumn** Columns,
                     VARIANT_BOOL* CanHandle) override;
  HRESULT Init(BSTR ObjectName, ISurveyObject* Object) override;
  HRESULT GetText(ISurveyExplorerListColumn* Column, BSTR* Text) override;
  HRESULT GetValue(ISurveyExplorerListColumn* Column, VARIANT* Value) override;

 private:
  enum class Cell { kValue, kNothing, kEmpty };
  HRESULT Find(ISurveyExplorerListColumn* column, Cell* cell, int32_t* field) const;

  com::Ref<ISurveyObject> object_;
  bool isComposite_ = false;
};

}  // namespace linecraft
