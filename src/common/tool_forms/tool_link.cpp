/*
 * Holds what the pages of a tool need from the survey editor. Connect has to succeed first: the
 * other methods use the editor, the units or the naming extension that it sets. Questions answered
 * with a bool count a failed call as no.
 */
#include "common/tool_forms/tool_link.h"

#include "common/identifiers.h"
#include "common/values/spatial_units.h"
#include "idl/fieldstore.h"
#include "idl/host_application.h"

namespace common {

HRESULT ToolLink::Connect(ISurveyEditorToolSite* itsSite, ISurveyEditor* itsEditor) {
  if (!itsSite || !itsEditor) return E_INVALIDARG;
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> extension;
  site = itsSite;
  editor = itsEditor;
  units.SetSurveyEditor(editor);
  RETURN_IF_FAILED(CreateUID(CLSID_MarkcraftSurveyEditorExtension, &clsid));
  // The naming extension is optional: if it isn't found, Connect still succeeds, and
  // CompletesObjects answers false.
  if (const auto extensions = editor.As<ISurveyEditorExtensionManager>())
    extensions->FindExtension(clsid, extension.Out());
  naming = extension.As<IMarkcraftSurveyEditorExtension>();
  return S_OK;
}

bool ToolLink::IsExplorerActive() const {
  const auto explorer = editor.As<ISurveyExplorer>();
  VARIANT_BOOL active = VARIANT_FALSE;
  return explorer && SUCCEEDED(explorer->get_IsActive(&active)) && active;
}

bool ToolLink::CompletesObjects() const {
  VARIANT_BOOL completes = VARIANT_FALSE;
  return naming && SUCCEEDED(naming->get_AutoComplete(&completes)) && completes;
}

com::Ref<IUOMFormat> ToolLink::FormatOf(int32_t kind) {
  com::Ref<IUOMFormat> format;
  units.GetUnitFormat(kind, &format);
  return format;
}

HRESULT ToolLink::FindTarget(com::Ref<ISurvey>* survey, com::Ref<ISurveyDataset>* dataset) const {
  // Reset first, so a failure or a survey in longitudes and latitudes leaves no dataset. The
  // latter still answers S_OK with the survey set: callers must look at the dataset too.
  dataset->Reset();
  RETURN_IF_FAILED(editor->get_TargetSurvey(survey->Out()));
  if (*survey && !IsGeographicDataset(*survey)) (*survey)->get_SurveyDataset(dataset->Out());
  return S_OK;
}

}  // namespace common
