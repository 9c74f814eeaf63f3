#include "common/conditions/condition_dialog.h"

#include "com/module.h"
#include "common/where_clause.h"
#include "idl/sheetbox.h"

namespace common {

bool AskForCondition(ui::HWND owner, std::u16string_view title, std::u16string_view objectName,
                     ISurveyClass* surveyClass, com::String* clause) {
  com::Ref<SchemaWhereClauseDef> definition;
  com::Ref<IPropertyDlg> dialog;
  VARIANT_BOOL confirmed = VARIANT_FALSE;
  if (!surveyClass || FAILED(com::Create(&definition, objectName, surveyClass, clause->view())) ||
      FAILED(com::CreateObject(CLSID_PropertyDlg, &dialog)))
    return false;
  dialog->AddObject(definition.As<IUnknown>());
  if (FAILED(dialog->AppendPage(CLSID_SchemaWhereClausePP, VARIANT_FALSE)) ||
      FAILED(dialog->DoModal(voskSurveyPropertyDlgSinglePage, static_cast<int32_t>(owner),
                             com::String(title).get(), voskSurveyDlgStartupCascaded, 0, 0, &confirmed)) ||
      !confirmed)
    return false;
  return SUCCEEDED(definition->get_WhereClause(clause->Out()));
}

}  // namespace common
