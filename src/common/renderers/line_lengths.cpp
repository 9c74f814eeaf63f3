/*
 * Keeps the lengths to which far-reaching lines are cut, cuts the lines, and tests whether they
 * meet an area. On turns the setting into map units for a view, and StartOfLine and EndOfLine take
 * such a length. A length of 0 from On gives no part at all, so whole lines have to be told apart
 * with IsWhole first.
 */
#include "common/renderers/line_lengths.h"

#include <algorithm>

#include "idl/host_clone.h"

namespace common {

// A wrong variant type, a value not above 0 or kWhole changes nothing and gives false, just as an
// equal value does.
bool LineLengths::Put(int32_t which, const VARIANT& value) {
  if (which == kPixels && value.vt == VT_I4 && value.lVal > 0)
    return std::exchange(pixels, value.lVal) != value.lVal;
  if (which == kMapUnits && value.vt == VT_R8 && value.dblVal > 0)
    return std::exchange(mapUnits, value.dblVal) != value.dblVal;
  return false;
}

HRESULT LineLengths::Get(int32_t which, VARIANT* value) const {
  if (!value) return E_POINTER;
  com::Variant length;
  if (which == kPixels) length = com::Variant(pixels);
  if (which == kMapUnits) length = com::Variant(mapUnits);
  *value = length.Detach();
  // Asking for kWhole isn't an error; the result then carries no length.
  return S_OK;
}

double LineLengths::On(IHostDisplayTransformation* view) const {
  if (type == kMapUnits) return mapUnits;
  com::Ref<IHostEnvelope> bounds;
  HostDeviceRect frame{};
  double width = 0;
  if (!view || FAILED(view->get_DeviceFrame(&frame)) || frame.right == frame.left ||
      FAILED(view->get_VisibleBounds(bounds.Out())) || !bounds || FAILED(bounds->get_Width(&width)))
    return 0;
  // With 100 pixels, a frame 800 pixels wide and a view 4000 map units wide, this gives 500.
  return pixels * width / (frame.right - frame.left);
}

namespace {

com::Ref<IHostGeometry> PartOfLine(IHostGeometry* line, double length, bool last) {
  com::Ref<IHostPolyline> part;
  double whole = 0;
  const auto its = com::Query<IHostPolyline>(line);
  if (!its || !(length > 0) || FAILED(its->get_Length(&whole))) return nullptr;
  // A line shorter than the length is taken whole. For the last 20 of a line of 50, the part runs
  // from 30 to 50.
  length = std::min(length, whole);
  const double from = last ? whole - length : 0;
  return SUCCEEDED(its->GetSubCurve(from, from + length, VARIANT_FALSE, part.Out())) ? part : nullptr;
}

}  // namespace

com::Ref<IHostGeometry> StartOfLine(IHostGeometry* line, double length) {
  return PartOfLine(line, length, false);
}
com::Ref<IHostGeometry> EndOfLine(IHostGeometry* line, double length) {
  return PartOfLine(line, length, true);
}

HRESULT SeenArea::Set(IHostGeometry* area, IHostDisplayTransformation* view) {
  com::Ref<IHostClone> copy;
  com::Ref<IHostSpatialReference> reference;
  const auto original = com::Query<IHostClone>(area);
  if (!original) return E_INVALIDARG;
  // Project changes the geometry it is called on, so a copy is projected and the caller's area
  // stays as it was.
  RETURN_IF_FAILED(original->Clone(copy.Out()));
  RETURN_IF_FAILED(view->get_SpatialReference(reference.Out()));
  area_ = copy.As<IHostGeometry>();
  return area_->Project(reference);
}

// Needs a Set that succeeded. An intersection that fails counts as not meeting.
bool SeenArea::Meets(IHostGeometry* seen) const {
  com::Ref<IHostGeometry> common;
  VARIANT_BOOL empty = VARIANT_TRUE;
  const auto shape = com::Query<IHostGeometryTopology>(seen);
  return shape && SUCCEEDED(shape->Intersect(area_, 1, common.Out())) && common &&
         SUCCEEDED(common->get_IsEmpty(&empty)) && !empty;
}

}  // namespace common
