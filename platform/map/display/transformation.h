// The transformation between map and device as an object.
#pragma once

#include "com/events.h"
#include "geometry/geometry_state.h"
#include "idl/host_display.h"
#include "map/core/view_transform.h"
#include "map/stored_object.h"

namespace map {

// The value inside a transformation, for displays and symbols.
struct IViewTransform : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B3F0C9E5-08C1-4A1E-9D3F-0A0B2E3C5D17}"_guid;
  virtual const ViewTransform& View() = 0;
  virtual uint32_t Changes() = 0;  // moves with every change of the view
};

// Null for null and foreign transformations. It lives as long as the transformation.
const ViewTransform* ViewOf(IUnknown* transformation);

// Whether coordinates in one reference can be taken for coordinates in the other.
bool IsSameReference(IHostSpatialReference* a, IHostSpatialReference* b);

class Transformation final : public com::Object<Transformation, IHostDisplayTransformation, IViewTransform,
                                                com::EventSource<IHostDisplayEvents>> {
 public:
  const ViewTransform& View() override { return view_; }
  uint32_t Changes() override { return changes_; }
  // Changes the view and tells the listeners when something else is visible now.
  template <class Edit>
  void Change(Edit edit) {
    const ViewTransform::Bounds before = view_.Visible(), wanted = view_.Wanted();
    edit(view_);
    if (!(view_.Wanted() == wanted)) showsAll_ = false;
    Changed(before);
  }
  // Takes over view and reference, without its listeners.
  void CopyFrom(const Transformation& other);

  HRESULT TransformPoints(HostTransformDirection Direction, int32_t Count, const HostPointRecord* From,
                          HostPointRecord* To) override;  // forward: from the map to the device

  HRESULT get_VisibleBounds(IHostEnvelope** Bounds) override;
  HRESULT put_VisibleBounds(IHostEnvelope* Bounds) override;
  HRESULT get_Bounds(IHostEnvelope** Bounds) override;
  HRESULT put_Bounds(IHostEnvelope* Bounds) override;
  HRESULT get_DeviceFrame(HostDeviceRect* Frame) override;
  HRESULT put_DeviceFrame(const HostDeviceRect* Frame) override;
  HRESULT get_Resolution(double* DotsPerInch) override { return Put(view_.Resolution(), DotsPerInch); }
  HRESULT put_Resolution(double DotsPerInch) override;
  HRESULT get_MapScale(double* Scale) override { return Put(view_.Scale(), Scale); }
  HRESULT put_MapScale(double Scale) override;
  HRESULT get_ReferenceScale(double* Scale) override { return Put(view_.ReferenceScale(), Scale); }
  HRESULT put_ReferenceScale(double Scale) override;
  HRESULT get_Units(IHostUnit** Unit) override;
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override {
    return reference_.CopyTo(Reference);
  }
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override;
  HRESULT ToMapPoint(int32_t X, int32_t Y, IHostPoint** Point) override;
  HRESULT FromMapPoint(IHostPoint* Point, int32_t* X, int32_t* Y) override;
  HRESULT TransformRect(IHostEnvelope* Envelope, HostDeviceRect* Rect, HostRectDirection Direction) override;
  HRESULT PointsToMap(double Points, double* MapUnits) override;

 private:
  void Changed(const ViewTransform::Bounds& before);
  HRESULT BoundsOf(IHostEnvelope* envelope, ViewTransform::Bounds* bounds) const;  // in this reference

  ViewTransform view_;
  ViewTransform::Bounds full_;  // of everything
  bool hasFull_ = false;
  bool showsAll_ = true;  // as long as nobody asks for something else
  com::Ref<IHostSpatialReference> reference_;
  uint32_t changes_ = 0;
};

inline ui::Rect RectOf(const HostDeviceRect& rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }
inline HostDeviceRect DeviceRectOf(const ui::Rect& rect) {
  return {rect.left, rect.top, rect.right, rect.bottom};
}

}  // namespace map
