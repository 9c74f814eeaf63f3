// A row of the explorer's lists for classes without one of their own: all fields that can be read as text.
// Computations whose class has no field for a name are called as in the tree.
#pragma once

#include "com/object.h"
#include "com/text.h"
#include "com/variant.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace survey_editor {

// A column's ID is the index of its field.
class SimpleRow final : public com::Object<SimpleRow, ISurveyExplorerListRow> {
 public:
  HRESULT GetColumns(ISurveyClass* Class, IEnumSurveyExplorerListColumn** Columns,
                     VARIANT_BOOL* CanHandle) override;
  HRESULT Init(BSTR ObjectName, ISurveyObject* Object) override;
  HRESULT GetText(ISurveyExplorerListColumn* Column, BSTR* Text) override;
  HRESULT GetValue(ISurveyExplorerListColumn* Column, VARIANT* Value) override;

 private:
  HRESULT GetName(BSTR* name) const;

  com::Ref<ISurveyObject> object_;
};

}  // namespace survey_editor
