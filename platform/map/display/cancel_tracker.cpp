/*
 * Tells long work whether to go on and passes its progress to the process's one view. Continue
 * asks the innermost FollowedDrawing while there is one, otherwise it looks for a waiting cancel;
 * a cancelled tracker stays cancelled. In Progressor, changes of range, position or message end in
 * Show, which makes a percentage of them.
 */
#include "map/display/cancel_tracker.h"

#include <algorithm>

#include "ui/dialogs/dialog.h"

namespace map {

namespace {

ProgressView* progressView = nullptr;
FollowedDrawing* followed = nullptr;

}  // namespace

ProgressView* SetProgressView(ProgressView* view) { return std::exchange(progressView, view); }

// Drawings nest: the one before is kept and comes back at the end, so they must be destroyed in
// reverse order.
FollowedDrawing::FollowedDrawing(std::function<bool()> goesOn)
    : goesOn_(std::move(goesOn)), before_(std::exchange(followed, this)) {}
FollowedDrawing::~FollowedDrawing() { followed = before_; }
const FollowedDrawing* FollowedDrawing::Current() { return followed; }

HRESULT CancelTracker::FinalConstruct() {
  progressor_ = com::Make<Progressor>().As<IUnknown>();
  return S_OK;
}

HRESULT CancelTracker::Continue(VARIANT_BOOL* Continue) {
  if (!Continue) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    if (const FollowedDrawing* drawing = FollowedDrawing::Current()) {
      return PutBool(!cancelled_ && drawing->GoesOn(), Continue);
    }
    // Taken out: it shall end this work, not also close the window that started it.
    if (progressView && ui::TakeWaitingCancel()) cancelled_ = true;
    return PutBool(!cancelled_, Continue);
  });
}

void Progressor::FinalRelease() {
  if (shown_ && progressView) progressView->Hide();
}

void Progressor::Show() {
  if (!progressView) return;
  shown_ = true;
  const int64_t range = int64_t{high_} - low_;
  // In 64 bits, as the difference of two int32_t may overflow. From 10 to 60, position 35 is 25 of
  // 50, so 50 percent; an empty or reversed range gives 0.
  const int64_t done = std::clamp<int64_t>(int64_t{position_} - low_, 0, std::max<int64_t>(range, 0));
  progressView->Show(message_.view(), range > 0 ? static_cast<int>(100 * done / range) : 0);
}

HRESULT Progressor::Set(int32_t* place, int32_t value) {
  *place = value;
  return com::Guard([&] { Show(); });
}

HRESULT Progressor::put_Message(BSTR Message) {
  return com::Guard([&] {
    message_ = com::View(Message);
    Show();
  });
}

HRESULT Progressor::Step() {
  return Set(&position_, static_cast<int32_t>(
                             std::clamp<int64_t>(int64_t{position_} + step_, low_, std::max(low_, high_))));
}

}  // namespace map
