// A report is one constant and one function. Its object keeps source and parameter, tells listeners of
// changes and makes a new document at each request:
//
//   inline constexpr reports::ReportSpec kResection = {u"Resection", IDS_RESECTION, &WriteResection};
//   com::Class<reports::Report<kResection>>(CLSID_..., u"...")       in the table of the library's classes
#pragma once

#include <array>

#include "com/object.h"
#include "idl/reporter.h"
#include "reports/writing.h"

namespace reports {

struct ReportSpec {
  std::u16string_view type;           // also the name of its settings' registry key
  int title;                          // a string of the calling deliverable
  HRESULT (*write)(Writing& report);  // a failure hands no document out
};

HRESULT CreateReport(const ReportSpec& spec, IReportInfo* report, bool addEmptyTags, IUnknown** document);
HRESULT GetSettingsKey(const ReportSpec& spec, BSTR* path);

template <const ReportSpec& spec>
class Report final : public com::Object<Report<spec>, IReportInfo> {
 public:
  HRESULT FinalConstruct() {
    if (FAILED(base_.Create(CLSID_ReportInfoBase, this))) return E_UNEXPECTED;
    return base_.Query(&info_);
  }
  std::array<com::Aggregated*, 1> Parts() { return {&base_}; }

  HRESULT get_PersistRegisteryKeyPath(BSTR* PersistRegisteryKeyPath) override {
    return GetSettingsKey(spec, PersistRegisteryKeyPath);
  }
  HRESULT get_ReportType(BSTR* ReportType) override { return com::CopyText(spec.type, ReportType); }
  HRESULT get_ReportSource(IUnknown** Source) override { return info_->get_ReportSource(Source); }
  HRESULT put_ReportSource(IUnknown* Source) override { return info_->put_ReportSource(Source); }
  HRESULT get_Parameter(VARIANT* Parameter) override { return info_->get_Parameter(Parameter); }
  HRESULT put_Parameter(VARIANT Parameter) override { return info_->put_Parameter(Parameter); }
  HRESULT ReportSourceChanged() override { return info_->ReportSourceChanged(); }
  HRESULT CreateXmlReport(VARIANT_BOOL AddEmptyTags, IUnknown** XMLDoc, VARIANT_BOOL* HasChanged) override {
    if (!XMLDoc || !HasChanged) return E_POINTER;
    *HasChanged = VARIANT_TRUE;
    return com::Guard([&] { return CreateReport(spec, this, AddEmptyTags != VARIANT_FALSE, XMLDoc); });
  }

 private:
  com::Aggregated base_;
  com::Borrowed<IReportInfo> info_;  // of the base
};

}  // namespace reports
