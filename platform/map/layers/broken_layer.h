// Stands for a layer that a document holds and nobody here can read.
#pragma once

#include "map/layers/layer_object.h"
#include "map/resource_ids.h"
#include "os/resources.h"

namespace map {

// Lets code that holds just an interface pointer find out that a layer is of this kind, and get at
// the bytes it was made from.
struct IBrokenLayer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6C9F2E55-3A0B-4B1E-A1B7-5D43C2A0C0F8}"_guid;
  virtual const std::vector<std::byte>& Bytes() = 0;
};

struct BrokenLayerValue {
  LayerBasics basics{.name = os::Text(kTextUnreadable)};
  void Fields(StoredFields& fields) { basics.Fields(fields); }
};

class BrokenLayer final : public LayerObject<BrokenLayer, BrokenLayerValue, IBrokenLayer> {
 public:
  static constexpr CLSID kClass = GUID_NULL;  // it is never stored itself
  HRESULT FinalConstruct() { return S_OK; }
  // Takes the bytes over; without them, as in the overload above, the layer has none to give back.
  HRESULT FinalConstruct(std::vector<std::byte> bytes) {
    bytes_ = std::move(bytes);
    return S_OK;
  }
  // The reference is to the member, so it ends with the layer.
  const std::vector<std::byte>& Bytes() override { return bytes_; }

  HRESULT get_Valid(VARIANT_BOOL* Valid) override { return Put(VARIANT_FALSE, Valid); }
  HRESULT get_AreaOfInterest(IHostEnvelope** Area) override { return Put<IHostEnvelope*>(nullptr, Area); }
  HRESULT get_SupportedDrawPhases(int32_t* Phases) override { return Put(0, Phases); }
  // Reference and drawing calls succeed without effect, so one such layer does not stop work on
  // the others.
  HRESULT putref_SpatialReference(IHostSpatialReference*) override { return S_OK; }
  HRESULT Draw(HostDrawPhase, IHostDisplay*, IHostCancelTracker*) override { return S_OK; }

 private:
  std::vector<std::byte> bytes_;
};

}  // namespace map
