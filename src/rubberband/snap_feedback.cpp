/*
 * Shows one marker at the snapped place: setting a point erases the old marker, keeps a copy of
 * the point and draws the new one. A further DrawFeedback takes the marker off again, because
 * drawing toggles.
 */
#include "rubberband/snap_feedback.h"

#include "idl/host_clone.h"
#include "rubberband/snap_symbol.h"

namespace rubberband {

HRESULT SnapFeedback::FinalConstruct() {
  com::Ref<SnapSymbol> symbol;
  RETURN_IF_FAILED(com::Create(&symbol));
  symbol_ = symbol;
  return S_OK;
}

HRESULT SnapFeedback::DrawFeedback() {
  if (place_) marker_.Toggle(display_, symbol_, [&](IHostDisplay* on) { on->DrawPoint(place_); });
  return S_OK;
}

// The place stays, so that drawing brings the marker back.
HRESULT SnapFeedback::ResetFeedback() {
  marker_.Erase(display_, symbol_, [&](IHostDisplay* on) { on->DrawPoint(place_); });
  return S_OK;
}

HRESULT SnapFeedback::EraseFeedback() {
  // Has to come before place_ is dropped, as erasing draws at that place.
  ResetFeedback();
  place_.Reset();
  return S_OK;
}

HRESULT SnapFeedback::SetFeedbackByPoint(BSTR, IHostPoint* SnapPosition) {
  EraseFeedback();
  com::Ref<IHostClone> copy;
  // With a copy, a caller that moves its point afterwards can't make the erase miss the marker.
  if (const auto position = com::Query<IHostClone>(SnapPosition))
    RETURN_IF_FAILED(position->Clone(copy.Out()));
  place_ = copy.As<IHostGeometry>();
  return DrawFeedback();
}

HRESULT SnapFeedback::get_SnapSymbol(IHostSymbol** SnapSymbol) {
  if (!SnapSymbol) return E_POINTER;
  *SnapSymbol = nullptr;
  return E_FAIL;
}

}  // namespace rubberband
