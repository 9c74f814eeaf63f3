/*
 * Runs one report: takes source and editor from the report object, prepares a Writing and lets the
 * function of the spec fill it. The caller's document is set only after that function has
 * succeeded.
 */
#include "reports/report.h"

#include "com/module.h"
#include "idl/survey_editor.h"

namespace reports {

HRESULT CreateReport(const ReportSpec& spec, IReportInfo* report, bool addEmptyTags, IUnknown** document) {
  com::Ref<IUnknown> source;
  com::Variant parameter;
  RETURN_IF_FAILED(report->get_ReportSource(source.Out()));
  RETURN_IF_FAILED(report->get_Parameter(parameter.Out()));
  Writing writing;
  writing.title = spec.title;
  writing.source = source.As<ISurveyObject>();
  const auto editor = parameter.Object<ISurveyEditor>();
  if (!writing.source || !editor) return E_FAIL;
  writing.source->get_Survey(writing.survey.Out());
  // The spec's function needs both the root element and the units, so these two steps come before
  // it.
  RETURN_IF_FAILED(writing.document.Begin(addEmptyTags));
  RETURN_IF_FAILED(writing.values.Init(editor));
  RETURN_IF_FAILED(spec.write(writing));
  *document = writing.document.whole().Detach();
  return S_OK;
}

HRESULT GetSettingsKey(const ReportSpec& spec, BSTR* path) {
  return com::CopyText(u"Software\\Vosk\\Kelvar\\Report\\" + std::u16string(spec.type), path);
}

}  // namespace reports
