#pragma once

#include "com/object.h"
#include "idl/host_symbols.h"

namespace rubberband {

// A filled circle of 11 pixels at every scale. Drawn twice it is gone.
class SnapSymbol final : public com::Object<SnapSymbol, IHostSymbol> {
 public:
  HRESULT SetupDC(uint32_t hDC, IHostDisplayTransformation* Transformation) override;
  HRESULT ResetDC() override;
  HRESULT Draw(IHostGeometry* Geometry) override;
  HRESULT QueryBoundary(uint32_t, IHostDisplayTransformation*, IHostGeometry*, IHostGeometry*) override {
    return E_NOTIMPL;
  }
  HRESULT get_RasterOperation(HostRasterOperation*) override { return E_NOTIMPL; }
  HRESULT put_RasterOperation(HostRasterOperation) override { return E_NOTIMPL; }

 private:
  uint32_t dc_ = 0;
  com::Ref<IHostDisplayTransformation> transformation_;
};

}  // namespace rubberband
