/*
 * Draws the mark and the line by inverting pixels, so drawing the same thing twice removes it. The
 * view therefore remembers where the mark stands and on which picture of the display. Open comes
 * first; without a display the other calls do nothing.
 */
#include "common/pick_view.h"

#include "com/module.h"
#include "idl/host_clone.h"
#include "idl/host_symbols.h"

namespace common {

namespace {

HRESULT CreateBandSymbol(com::Ref<IHostSymbol>* symbol) {
  com::Ref<IHostColor> blue;
  com::Ref<IHostSimpleLineSymbol> line;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostRgbColor, &blue));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSimpleLineSymbol, &line));
  blue->put_Value(0xFF0000);
  line->put_Color(blue);
  line->put_Width(2);
  *symbol = line.As<IHostSymbol>();
  return (*symbol)->put_RasterOperation(hostRasterNotXor);
}

}  // namespace

HRESULT PickView::Open(IHostScreenDisplay* display, IHostSymbol* mark) {
  com::Ref<IHostSymbol> band;
  // Removes an earlier mark while the old display is still known.
  Close();
  RETURN_IF_FAILED(CreateBandSymbol(&band));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostLineFeedback, &line_));
  RETURN_IF_FAILED(line_->putref_Display(display));
  RETURN_IF_FAILED(line_->putref_Symbol(band));
  display_ = display;
  mark_ = mark;
  return S_OK;
}

void PickView::Close() {
  if (!display_) return;
  StopLine();
  // Erases only on the picture that was drawn on. If the mark was drawn on picture 7 and the count
  // is now 8, it is already gone and toggling would draw it.
  if (marked_ && markedOn_ == PictureCount()) ToggleMark();
  marked_.Reset();
  line_.Reset();
  display_.Reset();
}

void PickView::StartLine(IHostGeometry* point) {
  if (line_) line_->Start(point);
}

void PickView::StopLine() {
  if (line_) line_->Stop(nullptr);
}

void PickView::MoveTo(IHostPoint* place) {
  com::Ref<IHostClone> copy;
  const auto original = com::Query<IHostClone>(place);
  if (!display_ || !original || FAILED(original->Clone(copy.Out()))) return;
  if (marked_ && markedOn_ == PictureCount()) ToggleMark();
  marked_ = copy.As<IHostGeometry>();
  ToggleMark();
  line_->MoveTo(place);
}

void PickView::Refresh() {
  if (!display_) return;
  // The opposite test to that in Close: only a new picture lacks the mark, and toggling on the old
  // one would erase it.
  if (marked_ && markedOn_ != PictureCount()) ToggleMark();
  line_->Refresh(0);
}

void PickView::ToggleMark() {
  if (!mark_ || FAILED(display_->StartDrawing(0, kHostNoCache))) return;
  display_->SetSymbol(mark_);
  display_->DrawPoint(marked_);
  display_->FinishDrawing();
  markedOn_ = PictureCount();
}

int32_t PickView::PictureCount() const {
  int32_t count = 0;
  display_->get_PictureCount(&count);
  return count;
}

}  // namespace common
