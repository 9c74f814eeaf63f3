#pragma once

#include "com/ref.h"
#include "idl/host_display.h"

namespace common {

// What a tool that joins two things shows in one window: a mark where the pointer snaps to, and from the
// first thing on a line to it. Nothing is left behind, also when the window gets a new picture meanwhile.
class PickView {
 public:
  PickView() = default;
  PickView(const PickView&) = delete;
  ~PickView() { Close(); }

  // `mark` is drawn so that drawing it again removes it (IHostEditorFacet::get_SnapSymbol).
  HRESULT Open(IHostScreenDisplay* display, IHostSymbol* mark);
  void Close();
  IHostScreenDisplay* display() const { return display_; }

  void StartLine(IHostGeometry* point);
  void StopLine();
  void MoveTo(IHostPoint* place);
  void Refresh();  // the window has a new picture

 private:
  void ToggleMark();
  int32_t PictureCount() const;

  com::Ref<IHostScreenDisplay> display_;
  com::Ref<IHostSymbol> mark_;
  com::Ref<IHostFeedback> line_;
  com::Ref<IHostGeometry> marked_;  // a copy: the caller's point goes on
  int32_t markedOn_ = -1;           // the picture count then
};

}  // namespace common
