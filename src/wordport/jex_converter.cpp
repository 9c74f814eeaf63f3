/*
 * Joins the converter's settings with the runs that do the work. Import reads the file into a
 * container of its own and merges this into the survey after the whole file was read. Export takes
 * the width from the current template, lets the operation code handler work on the container and
 * then writes the file. Both need a handler and stop early when there is none.
 */
#include "wordport/jex_converter.h"

#include "com/module.h"
#include "common/field_files/merge.h"
#include "wordport/export_run.h"
#include "wordport/import_run.h"

namespace wordport {

HRESULT JexConverter::SetUnit(voskSurveyUOMType Type, IUnitbase* Unitbase, int32_t Precision) {
  // Heights aren't taken here, although the format's list of units has rows for them.
  const bool known =
      Type == voskSurveyUOMLength || Type == voskSurveyUOMAngle || Type == voskSurveyUOMPCSCoordinate;
  if (!known || !Unitbase) return E_INVALIDARG;
  // Must follow the check for null. Metres with 3 decimals pass, for example, and with 6 they
  // don't.
  if (!FindUnitDigit(Unitbase, Precision)) return E_FAIL;
  return FieldFileConverter::SetUnit(Type, Unitbase, Precision);
}

com::Ref<IOperationCodeHandler> JexConverter::CurrentHandler() const {
  com::Ref<IOperationCodeHandler> handler;
  format().As<IOperationCodeHandlerContainer>()->get_CurrentOperationCodeHandler(handler.Out());
  if (!handler) log().Error(u"No operation code handler is installed.");
  return handler;
}

HRESULT JexConverter::Import(BSTR Filename, ISurvey* Survey, IHostCancelTracker* CancelTracker,
                             VARIANT_BOOL UpdateExistingObjects) {
  if (!Survey || !CancelTracker || com::View(Filename).empty()) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const auto handler = CurrentHandler();
    com::Ref<IDataObjectContainer> container;
    if (!handler) return E_UNEXPECTED;
    // One for each file: nothing of an earlier import may go into another survey.
    RETURN_IF_FAILED(com::CreateObject(CLSID_DataObjectContainer, &container));
    ImportRun run(log(), container, importSettings(), Survey);
    RETURN_IF_FAILED(run.Read(os::Path(com::View(Filename)), CancelTracker));
    const HRESULT merged = common::MergeContainer(container, importSettings(), log(), Survey, handler,
                                                  CancelTracker, UpdateExistingObjects);
    // S_FALSE tells that something in the file was left out or changed, which the log names. It
    // replaces a plain S_OK and no other result, so a failed merge isn't hidden.
    return merged == S_OK && !run.complete() ? S_FALSE : merged;
  });
}

HRESULT JexConverter::Export(BSTR Filename, IDataObjectContainer* SurveyDataContainer,
                             IHostCancelTracker* CancelTracker) {
  if (!SurveyDataContainer || !CancelTracker) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const auto handler = CurrentHandler();
    com::Ref<ISurveyFormatTemplate> current;
    if (!handler) return E_UNEXPECTED;
    // The result isn't kept, as the check of format below catches a missing template.
    format().As<IFormatTemplateContainer>()->get_CurrentTemplate(voskSurveyDataExport, current.Out());
    const auto format = current.As<IJEXFormatTemplate>();
    if (!format) return log().Internal(u"No current format template found.", E_UNEXPECTED);
    voskSurveyJEXFormatTemplateType type = voskSurveyJEXFormat16;
    RETURN_IF_FAILED(format->get_FormatType(&type));

    ExportRun run(log(), SurveyDataContainer, type == voskSurveyJEXFormat8 ? 8 : 16);
    // Comes before the handler, which isn't called when this fails.
    RETURN_IF_FAILED(run.Prepare(exportSettings(), exported_));
    const HRESULT coded = handler->GenerateOperationCodes(SurveyDataContainer, CancelTracker);
    if (FAILED(coded)) {
      log().Error(common::WithResult(u"Operation Code Handler failed.", coded));
      return coded;
    }
    return run.Write(os::Path(com::View(Filename)), CancelTracker);
  });
}

}  // namespace wordport
