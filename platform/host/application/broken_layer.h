// A layer of a document that couldn't be read: it stands in the contents list, and what was stored of it is
// saved again.
#pragma once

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
  HRESULT get_Valid(VARIANT_BOOL* Valid) override { return Put(VARIANT_FALSE, Valid); }
  HRESULT get_AreaOfInterest(IHostEnvelope** Area) override { return Put<IHostEnvelope*>(nullptr, Area); }
  HRESULT get_MinimumScale(double* Scale) override { return Put(0.0, Scale); }
  HRESULT put_MinimumScale(double Scale) override { return E_NOTIMPL; }
  HRESULT get_MaximumScale(double* Scale) override { return Put(0.0, Scale); }
  HRESULT put_MaximumScale(double Scale) override { return E_NOTIMPL; }
  HRESULT get_Visible(VARIANT_BOOL* Visible) override { return Put(VARIANT_FALSE, Visible); }
  HRESULT put_Visible(VARIANT_BOOL Visible) override { return E_NOTIMPL; }
  HRESULT get_ShowTips(VARIANT_BOOL* ShowTips) override { return Put(VARIANT_FALSE, ShowTips); }
  HRESULT put_ShowTips(VARIANT_BOOL ShowTips) override { return E_NOTIMPL; }
  HRESULT get_TipText(double X, double Y, double Tolerance, BSTR* Text) override {
    return Put<BSTR>(nullptr, Text);
  }
  HRESULT get_Cached(VARIANT_BOOL* Cached) override { return Put(VARIANT_FALSE, Cached); }
  HRESULT put_Cached(VARIANT_BOOL Cached) override { return S_OK; }
  HRESULT get_SupportedDrawPhases(int32_t* Phases) override { return Put(0, Phases); }
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override { return S_OK; }
  HRESULT Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) override {
    return S_OK;
  }

 private:
  template <class T>
  static HRESULT Put(T value, T* out) {
    if (!out) return E_POINTER;
    *out = value;
    return S_OK;
  }

  com::String name_;
  DocumentRecord record_;
};

}  // namespace host
