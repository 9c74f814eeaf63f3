/*
 * Declares the snap marker, a single figure that is moved by SetFeedbackByPoint and needs Init
 * first to have a display to draw on.
 */
#pragma once

#include "com/object.h"
#include "common/map/map_figure.h"
#include "idl/rubberband.h"
#include "rubberband/find_display.h"

namespace rubberband {

// Marks the place that the pointer snaps to.
class SnapFeedback final : public com::Object<SnapFeedback, ISnapAgentFeedback> {
 public:
  HRESULT FinalConstruct();
  HRESULT Init(IUnknown* Application) override { return FindDisplay(Application, &display_); }
  HRESULT DrawFeedback() override;
  HRESULT EraseFeedback() override;
  HRESULT ResetFeedback() override;
  HRESULT SetFeedbackByPoint(BSTR Text, IHostPoint* SnapPosition) override;
  HRESULT get_SnapSymbol(IHostSymbol** SnapSymbol) override;

 private:
  com::Ref<IHostScreenDisplay> display_;
  // A SnapSymbol made in FinalConstruct; get_SnapSymbol doesn't hand it out.
  com::Ref<IHostSymbol> symbol_;
  com::Ref<IHostGeometry> place_;  // null: none was given
  common::MapFigure marker_;
};

}  // namespace rubberband
