/*
 * Keeps a length in pixels beside one in map units, works out what the chosen one comes to on a
 * view, and takes the last part of that length from a line.
 */
#include "stationcraft/renderer/line_lengths.h"

#include <algorithm>

namespace stationcraft {

// The constant for map units goes with the whole number of pixels, the one for UI units with the
// double in map units. Another variant type, or a value not above 0, is refused and the old length
// stays.
bool LineLengths::Put(voskSurveyTacmoRenderingUnit which, const VARIANT& value) {
  if (which == voskSurveyTacmoRenderingUnitMapUnits && value.vt == VT_I4 && value.lVal > 0)
    return pixels = value.lVal, true;
  if (which == voskSurveyTacmoRenderingUnitUIUnits && value.vt == VT_R8 && value.dblVal > 0)
    return mapUnits = value.dblVal, true;
  return false;
}

HRESULT LineLengths::Get(voskSurveyTacmoRenderingUnit which, VARIANT* value) const {
  if (!value) return E_POINTER;
  com::Variant length;
  if (which == voskSurveyTacmoRenderingUnitMapUnits) length = com::Variant(pixels);
  if (which == voskSurveyTacmoRenderingUnitUIUnits) length = com::Variant(mapUnits);
  *value = length.Detach();
  return S_OK;
}

double LineLengths::On(IHostDisplayTransformation* view) const {
  if (type == voskSurveyTacmoRenderingUnitUIUnits) return mapUnits;
  com::Ref<IHostEnvelope> bounds;
  HostDeviceRect frame{};
  double width = 0;
  if (!view || FAILED(view->get_DeviceFrame(&frame)) || frame.right == frame.left ||
      FAILED(view->get_VisibleBounds(bounds.Out())) || !bounds || FAILED(bounds->get_Width(&width)))
    return 0;
  // If the frame is 1000 pixels wide and shows 500 map units, 100 pixels make 50.
  return pixels * width / (frame.right - frame.left);
}

// For a length of 10, a line of 25 gives its part from 15 to 25, and a line of 8 all of itself.
com::Ref<IHostGeometry> EndOfLine(IHostGeometry* line, double length) {
  com::Ref<IHostPolyline> end;
  double whole = 0;
  const auto its = com::Query<IHostPolyline>(line);
  if (!its || !(length > 0) || FAILED(its->get_Length(&whole)) ||
      FAILED(its->GetSubCurve(std::max(whole - length, 0.0), whole, VARIANT_FALSE, end.Out())))
    return nullptr;
  return end;
}

}  // namespace stationcraft
