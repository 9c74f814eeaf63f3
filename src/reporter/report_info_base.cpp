#include "reporter/report_info_base.h"

namespace reporter {

HRESULT ReportInfoBase::get_ReportSource(IUnknown** Source) {
  return Source ? source_.CopyTo(Source) : E_POINTER;
}

// The report itself, which may have this as a part, marks what it has made as out of date.
HRESULT ReportInfoBase::put_ReportSource(IUnknown* Source) {
  source_ = Source;
  if (const auto report = com::Query<IReportInfo>(ControllingUnknown())) report->ReportSourceChanged();
  return S_OK;
}

HRESULT ReportInfoBase::get_Parameter(VARIANT* Parameter) {
  return Parameter ? com::CopyVariant(Parameter, &parameter_) : E_POINTER;
}

HRESULT ReportInfoBase::put_Parameter(VARIANT Parameter) {
  const HRESULT result = com::CopyVariant(&parameter_, &Parameter);
  if (FAILED(result)) parameter_ = com::Variant::Error(result);
  return S_OK;
}

HRESULT ReportInfoBase::ReportSourceChanged() {
  Fire(&IReportInfoEvents::SourceObjectChanged, source_ ? VARIANT_FALSE : VARIANT_TRUE);
  return S_OK;
}

}  // namespace reporter
