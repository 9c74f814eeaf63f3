#include "textport/ascii_converter.h"

#include "com/module.h"
#include "os/files.h"
#include "textport/export_run.h"
#include "textport/import_run.h"

namespace textport {

com::Ref<IAsciiFormatTemplate> AsciiConverter::CurrentTemplate(voskTransfercoreType type) const {
  com::Ref<ISurveyFormatTemplate> current;
  const auto templates = format().As<IFormatTemplateContainer>();
  if (!templates || FAILED(templates->get_CurrentTemplate(type, current.Out()))) return nullptr;
  return current.As<IAsciiFormatTemplate>();
}

HRESULT AsciiConverter::CheckFormat(BSTR Filename, IHostCancelTracker*, VARIANT_BOOL* Ok) {
  if (!Ok) return E_POINTER;
  *Ok = os::FileExists(os::Path(com::View(Filename))) ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT AsciiConverter::Import(BSTR Filename, ISurvey* Survey, IHostCancelTracker* CancelTracker,
                               VARIANT_BOOL UpdateExistingObjects) {
  if (!Survey || !CancelTracker) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IAsciiImportWizardDefinition> definition;
    com::Ref<IDataObjectContainer> container;
    com::String name;
    const auto current = CurrentTemplate(voskSurveyDataImport);
    if (!current) {
      log().Error(u"There is no import template. Create one under Properties.");
      return E_UNEXPECTED;
    }
    if (const HRESULT got = current->get_AsciiImportWizardDefinition(definition.Out());
        FAILED(got) || !definition) {
      return log().Internal(u"Could not retrieve Ascii import definition.", FAILED(got) ? got : E_UNEXPECTED);
    }
    // One for each file: nothing of an earlier import may go into another survey.
    RETURN_IF_FAILED(com::CreateObject(CLSID_DataObjectContainer, &container));
    current.As<ISurveyFormatTemplate>()->get_Name(name.Out());
    ImportRun run(log(), container, name);
    RETURN_IF_FAILED(run.Prepare(definition, Survey, importSettings()));
    RETURN_IF_FAILED(run.Read(os::Path(com::View(Filename)), Survey, CancelTracker));
    const HRESULT merged = common::MergeContainer(container, importSettings(), log(), Survey, nullptr,
                                                  CancelTracker, UpdateExistingObjects);
    return merged == S_OK && !run.complete() ? S_FALSE : merged;
  });
}

HRESULT AsciiConverter::Export(BSTR Filename, IDataObjectContainer* SurveyDataContainer,
                               IHostCancelTracker* CancelTracker) {
  if (com::View(Filename).empty() || !SurveyDataContainer || !CancelTracker) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IAsciiExportDefinition> definition;
    const auto current = CurrentTemplate(voskSurveyDataExport);
    if (!current) return log().Internal(u"No current format template found.", E_FAIL);
    if (const HRESULT got = current->get_AsciiExportDefinition(definition.Out());
        FAILED(got) || !definition) {
      return log().Internal(u"Could not obtain Ascii export definition.", FAILED(got) ? got : E_FAIL);
    }
    ExportRun run(log());
    RETURN_IF_FAILED(run.Prepare(definition, SurveyDataContainer, exportSettings()));
    return run.Write(os::Path(com::View(Filename)), CancelTracker);
  });
}

}  // namespace textport
