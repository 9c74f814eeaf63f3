// Collects the bounds of what has changed.
#pragma once

#include "geometry/geometry_state.h"
#include "idl/host_display.h"

namespace geometry {

class InvalidArea final : public com::Object<InvalidArea, IHostInvalidArea> {
 public:
  HRESULT get_Display(IHostScreenDisplay** Display) override { return display_.CopyTo(Display); }
  HRESULT put_Display(IHostScreenDisplay* Display) override;
  HRESULT Add(IUnknown* Item) override;
  HRESULT Invalidate(int32_t Cache) override;
  HRESULT get_Extent(IHostEnvelope** Extent) override;

 private:
  com::Ref<IHostScreenDisplay> display_;
  com::Ref<IHostSpatialReference> reference_;  // of the first geometry; later ones are projected to it
  Box box_;
};

}  // namespace geometry
