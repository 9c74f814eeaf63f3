// Figures that follow the mouse. They are drawn in the window only, with an undoable symbol, so that the same
// drawing erases them; a new picture of the map wipes them first, which the display's picture count tells.
#pragma once

#include "map/display/display.h"

namespace map {

class FeedbackBase {
 public:
  HRESULT SetDisplay(IHostScreenDisplay* display);
  HRESULT SetSymbol(IHostSymbol* symbol);
  // Takes the shown figure away and shows another one; null: none.
  HRESULT Show(const com::Ref<IHostGeometry>& figure);
  HRESULT Refresh(uint32_t dc);

 private:
  HRESULT DrawOn(uint32_t dc);
  int32_t PictureCount() const;

  com::Ref<IHostScreenDisplay> display_;
  com::Ref<IHostSymbol> symbol_;  // null until the first drawing: a thin black line
  com::Ref<IHostGeometry> figure_;
  int32_t drawnOn_ = 0;  // the picture count then
};

enum class FeedbackKind { kLine, kCircle, kShape };

template <FeedbackKind kKind>
class Feedback final : public com::Object<Feedback<kKind>, IHostFeedback> {
 public:
  HRESULT putref_Display(IHostScreenDisplay* Display) override { return figure_.SetDisplay(Display); }
  HRESULT putref_Symbol(IHostSymbol* Symbol) override { return figure_.SetSymbol(Symbol); }
  HRESULT Start(IHostGeometry* Point) override;
  HRESULT AddPoint(IHostPoint* Point) override;
  HRESULT MoveTo(IHostPoint* Point) override;
  HRESULT Stop(IHostGeometry** Geometry) override;
  HRESULT Refresh(uint32_t hDC) override { return figure_.Refresh(hDC); }

 private:
  FeedbackBase figure_;
  std::vector<geometry::Vertex> fixed_;  // start and added points; empty: not started
  com::Ref<IHostSpatialReference> reference_;
};

}  // namespace map
