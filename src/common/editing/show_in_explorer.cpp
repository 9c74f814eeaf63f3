/*
 * Gives the user the chance to keep what was typed in the explorer's form before another result
 * set takes its place.
 */
#include "common/editing/show_in_explorer.h"

#include "com/ref.h"
#include "com/text.h"
#include "idl/survey_editor_private.h"

namespace common {

bool MayLeaveForm(ISurveyEditor* editor) {
  VARIANT_BOOL leaves = VARIANT_TRUE;
  const auto form = com::Query<IExplorerForm>(editor);
  // Without a form there is nothing to ask; a question that fails counts as a no.
  return !form || (SUCCEEDED(form->AskToLeave(&leaves)) && leaves);
}

HRESULT ShowInExplorer(ISurveyEditor* editor, std::u16string_view name, IResultSetDef* definition,
                       voskSurveyResultSetViewMode mode) {
  const auto explorer = com::Query<ISurveyExplorer>(editor);
  if (!explorer) return E_FAIL;
  // Staying is the user's choice and no error to show.
  if (!MayLeaveForm(editor)) return S_OK;
  RETURN_IF_FAILED(editor->NewResultSet(com::String(name).get(), definition, mode, nullptr));
  return explorer->Open();
}

}  // namespace common
