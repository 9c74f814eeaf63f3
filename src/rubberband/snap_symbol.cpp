/*
 * Draws a round marker of fixed pixel size at a map point. SetupDC lends the device context and
 * transformation, and ResetDC drops them; without a transformation Draw succeeds and draws
 * nothing.
 */
#include "rubberband/snap_symbol.h"

#include "ui/drawing/canvas.h"

namespace rubberband {

HRESULT SnapSymbol::SetupDC(uint32_t hDC, IHostDisplayTransformation* Transformation) {
  if (!Transformation) return E_POINTER;
  dc_ = hDC;
  transformation_ = Transformation;
  return S_OK;
}

HRESULT SnapSymbol::ResetDC() {
  dc_ = 0;
  transformation_.Reset();
  return S_OK;
}

HRESULT SnapSymbol::Draw(IHostGeometry* Geometry) {
  constexpr int kRadius = 5;
  const auto point = com::Query<IHostPoint>(Geometry);
  if (!point || !transformation_) return S_OK;
  int32_t x = 0, y = 0;
  RETURN_IF_FAILED(transformation_->FromMapPoint(point, &x, &y));
  ui::Canvas canvas(dc_);
  canvas.Mode(ui::R2_NOTXORPEN).Pen(ui::Rgb(0, 0, 0)).Brush(ui::Rgb(0, 128, 255));
  // Right and bottom edges are exclusive, hence the + 1: x = 50 covers pixels 45 to 55.
  ui::Ellipse(canvas, {x - kRadius, y - kRadius, x + kRadius + 1, y + kRadius + 1});
  return S_OK;
}

}  // namespace rubberband
