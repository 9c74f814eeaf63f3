/*
 * Drives the host's progress bar, where the cancel tracker has one, and asks the tracker whether
 * to go on; without a bar only the cancelling works.
 */
#pragma once

#include "com/ref.h"
#include "com/result.h"
#include "com/text.h"
#include "idl/host_display.h"

namespace common {

// Where a long run stands, in percent, and whether the user still wants it.
class Progress {
 public:
  explicit Progress(IHostCancelTracker* tracker) : tracker_(tracker) {
    com::Ref<IUnknown> progressor;
    if (FAILED(tracker->get_Progressor(progressor.Out()))) return;
    bar_ = progressor.As<IHostStepProgressor>();
    if (!bar_) return;
    bar_->put_MinRange(0);
    bar_->put_MaxRange(100);
    bar_->put_StepValue(0);
  }
  void Say(std::u16string_view message) {
    if (bar_) bar_->put_Message(com::String(message).get());
  }

  // A tracker that can't be asked counts as cancelled, so callers stop on E_ABORT either way.
  HRESULT GoOn() {
    VARIANT_BOOL goesOn = VARIANT_FALSE;
    return SUCCEEDED(tracker_->Continue(&goesOn)) && goesOn ? S_OK : E_ABORT;
  }
  // Repeated percents don't reach the bar; the first does, even 0, since shown_ starts at -1.
  void Show(int percent) {
    if (bar_ && percent != shown_) bar_->put_Position(shown_ = percent);
  }

 private:
  com::Borrowed<IHostCancelTracker> tracker_;
  com::Ref<IHostStepProgressor> bar_;
  int shown_ = -1;
};

}  // namespace common
