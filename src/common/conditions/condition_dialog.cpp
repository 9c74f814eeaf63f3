/*
 * Wraps the present condition in a definition object, lets a property page edit that, and reads
 * the text back once the user has agreed.
 */
#include "common/conditions/condition_dialog.h"

#include "common/pages/page_dialog.h"

namespace common {

bool AskForCondition(ui::HWND owner, std::u16string_view title, std::u16string_view objectName,
                     const SurveyClasses& classes, com::String* clause) {
  com::Ref<SchemaWhereClauseDef> definition;
  // The list is tested for being empty before its first class is looked at. The definition starts
  // from the present clause, so the user goes on with what he had.
  if (classes.empty() || !classes[0] ||
      FAILED(com::Create(&definition, objectName, classes, clause->view())) ||
      !AskOnPage(owner, title, CLSID_SchemaWhereClausePP, {definition.As<IUnknown>()}))
    return false;
  return SUCCEEDED(definition->get_WhereClause(clause->Out()));
}

}  // namespace common
