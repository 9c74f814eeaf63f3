// A layer of a document that couldn't be read: it stands in the contents list, and what was stored of it is
// saved again.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "host/core/document_records.h"
#include "idl/host_layers.h"

namespace host {

struct IBrokenLayer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4D234394-A3AD-4F7C-9A76-87CA0A8B8F89}"_guid;
  virtual const DocumentRecord& Record() = 0;
};

class BrokenLayer final : public com::Object<BrokenLayer, IHostLayer, IBrokenLayer> {
 public:
  HRESULT FinalConstruct(com::String name, DocumentRecord record) {
    name_ = std::move(name);
    record_ = std::move(record);
    return S_OK;
  }
  const DocumentRecord& Record() override { return record_; }

  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override { return E_NOTIMPL; }
  HRESULT get_Valid(VARIANT_BOOL* Valid) override { return com::Answer(VARIANT_FALSE, Valid); }
  HRESULT get_AreaOfInterest(IHostEnvelope** Area) override { return com::Answer(nullptr, Area); }
  HRESULT get_MinimumScale(double* Scale) override { return com::Answer(0.0, Scale); }
  HRESULT put_MinimumScale(double Scale) override { return E_NOTIMPL; }
  HRESULT get_MaximumScale(double* Scale) override { return com::Answer(0.0, Scale); }
  HRESULT put_MaximumScale(double Scale) override { return E_NOTIMPL; }
  HRESULT get_Visible(VARIANT_BOOL* Visible) override { return com::Answer(VARIANT_FALSE, Visible); }
  HRESULT put_Visible(VARIANT_BOOL Visible) override { return E_NOTIMPL; }
  HRESULT get_ShowTips(VARIANT_BOOL* ShowTips) override { return com::Answer(VARIANT_FALSE, ShowTips); }
  HRESULT put_ShowTips(VARIANT_BOOL ShowTips) override { return E_NOTIMPL; }
  HRESULT get_TipText(double X, double Y, double Tolerance, BSTR* Text) override {
    return com::Answer(nullptr, Text);
  }
  HRESULT get_Cached(VARIANT_BOOL* Cached) override { return com::Answer(VARIANT_FALSE, Cached); }
  HRESULT put_Cached(VARIANT_BOOL Cached) override { return S_OK; }
  HRESULT get_SupportedDrawPhases(int32_t* Phases) override { return com::Answer(0, Phases); }
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override { return S_OK; }
  HRESULT Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) override {
    return S_OK;
  }

 private:
  com::String name_;
  DocumentRecord record_;
};

}  // namespace host
