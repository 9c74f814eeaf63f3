#pragma once

#include "com/events.h"
#include "com/object.h"
#include "idl/reporter.h"

namespace reporter {

// What every report makes part of itself: its source, its parameter and who listens for changes.
class ReportInfoBase final
    : public com::Object<ReportInfoBase, IReportInfo, com::EventSource<IReportInfoEvents>> {
 public:
  HRESULT get_PersistRegisteryKeyPath(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_ReportType(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_ReportSource(IUnknown** Source) override;
  HRESULT put_ReportSource(IUnknown* Source) override;
  HRESULT get_Parameter(VARIANT* Parameter) override;
  HRESULT put_Parameter(VARIANT Parameter) override;
  HRESULT ReportSourceChanged() override;
  HRESULT CreateXmlReport(VARIANT_BOOL, IUnknown**, VARIANT_BOOL*) override { return E_NOTIMPL; }

 private:
  com::Ref<IUnknown> source_;
  com::Variant parameter_;
};

}  // namespace reporter
