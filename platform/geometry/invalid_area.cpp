/*
 * Gathers the extents of changed geometries in one box and hands it to the display in a single
 * call. Add widens the box, Invalidate passes it on and starts afresh, and get_Extent shows it
 * without resetting it.
 */
#include "geometry/invalid_area.h"

namespace geometry {

HRESULT InvalidArea::put_Display(IHostScreenDisplay* Display) {
  display_ = Display;
  return S_OK;
}

HRESULT InvalidArea::Add(IUnknown* Item) {
  const auto item = com::Query<IHostGeometry>(Item);
  if (!item) return Item ? E_INVALIDARG : E_POINTER;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostEnvelope> extent;
    RETURN_IF_FAILED(item->get_Envelope(extent.Out()));
    // This projects the envelope obtained above, not the item itself.
    RETURN_IF_FAILED(extent->Project(reference_));
    Box box;
    RETURN_IF_FAILED(BoxOf(extent, &box));
    // An empty extent doesn't get to choose the reference; the next one with content does.
    if (!box.IsEmpty() && !reference_) RETURN_IF_FAILED(extent->get_SpatialReference(reference_.Out()));
    box_.Include(box);
    return S_OK;
  });
}

HRESULT InvalidArea::Invalidate(int32_t Cache) {
  return com::Guard([&]() -> HRESULT {
    const com::Ref<IHostEnvelope> extent = NewEnvelope(box_, reference_);
    const bool empty = box_.IsEmpty();
    // The box and reference are cleared before the display is called, so the collection starts
    // anew even if that call fails or no display is set.
    box_ = Box();
    reference_.Reset();
    return display_ && !empty ? display_->Invalidate(extent, Cache) : S_OK;
  });
}

HRESULT InvalidArea::get_Extent(IHostEnvelope** Extent) {
  return com::Guard([&] { return NewEnvelope(box_, reference_).CopyTo(Extent); });
}

}  // namespace geometry
