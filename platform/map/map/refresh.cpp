/*
 * Redraws the stale parts of a map's picture and breaks off when input waits or layers come or go.
 * MarkStale notes what to redo, Picture fits the picture to the view, and Draw cuts the stale
 * region into pieces, running the layers and then the highlights over each. One Tracker per Draw
 * decides whether to go on: layers ask it through its interface, the drawing code through goesOn.
 * Each finished piece is marked at once, so a later Draw takes up only the rest.
 */
#include "map/map/refresh.h"

#include <chrono>

namespace map {

namespace {

using Clock = std::chrono::steady_clock;

constexpr double kLong = 0.3;  // seconds; drawn in bands from there on

double SecondsSince(Clock::time_point start) {
  return std::chrono::duration<double>(Clock::now() - start).count();
}

}  // namespace

// Layers ask it after each object, so it reads the clock only now and then.
class Refresh::Tracker final : public com::Object<Refresh::Tracker, IHostCancelTracker> {
 public:
  HRESULT FinalConstruct(Owner* owner) {
    owner_ = owner;
    changes_ = owner->LayerChanges();
    return S_OK;
  }
  void Detach() { owner_ = nullptr; }  // layers may have kept it

  HRESULT Continue(VARIANT_BOOL* Continue) override {
    if (!Continue) return E_POINTER;
    return PutBool(GoesOn(++calls_ % kCallsPerLook == 0), Continue);
  }
  HRESULT Cancel() override {
    stopped_ = true;
    return S_OK;
  }
  HRESULT get_Progressor(IUnknown** Progressor) override { return Put<IUnknown*>(nullptr, Progressor); }
  HRESULT putref_Progressor(IUnknown*) override { return E_NOTIMPL; }

  bool GoesOn(bool look) {
    // stopped_ is not cleared again, so one stop ends the whole Draw. After Detach there is no
    // owner and the answer is false too.
    if (stopped_ || !look || !owner_) return !stopped_ && owner_;
    const Clock::time_point now = Clock::now();
    // lastLook_ starts at the clock's epoch, so the first look normally checks for input at once;
    // lastShown_ starts at now, so a drawing shorter than 200 ms is not shown halfway.
    if (now - lastLook_ >= std::chrono::milliseconds(20)) {
      lastLook_ = now;
      stopped_ = ui::InputWaiting() || changes_ != owner_->LayerChanges();
    }
    if (!stopped_ && now - lastShown_ >= std::chrono::milliseconds(200)) {
      lastShown_ = now;
      owner_->ShowNow();
    }
    return !stopped_;
  }

 private:
  static constexpr uint32_t kCallsPerLook = 256;
  Owner* owner_ = nullptr;
  uint32_t calls_ = 0, changes_ = 0;
  bool stopped_ = false;
  Clock::time_point lastLook_, lastShown_ = Clock::now();
};

Refresh::Refresh(Owner* owner) : owner_(owner), display_(com::Make<Display>()) {}

void Refresh::MarkStale(int32_t phases, const std::optional<ui::Rect>& area) {
  const ui::Rect part = area.value_or(picture_.Frame());
  if (phases & (hostDrawGeography | hostDrawAnnotation)) {
    picture_.MarkStale(part);
  } else {
    picture_.MarkHighlightsStale(part);
  }
  owner_->PictureChanged();
}

MapPicture& Refresh::Picture(Transformation& view) {
  // If ShowNow leads back here in the middle of a Draw, the picture must keep the view its pieces
  // are being drawn for.
  if (!drawing_) picture_.Follow(view.View());
  return picture_;
}

LayerDrawing Refresh::Layers(ui::HDC picture, const ui::Rect& piece, IHostCancelTracker* tracker,
                             const std::function<bool()>& goesOn) {
  return {.layers = owner_->LayersToDraw(),
          .display = *display_,
          .tracker = tracker,
          .start = [=, this] { return display_->StartArea(picture, piece); },
          .drawn = [this](int index, HostDrawPhase phase) { owner_->LayerDrawn(index, display_, phase); },
          .goesOn = goesOn};
}

bool Refresh::DrawPiece(const ui::Rect& piece, IHostCancelTracker* tracker,
                        const std::function<bool()>& goesOn) {
  const LayerDrawing layers = Layers(picture_.StartLayers(piece), piece, tracker, goesOn);
  // Annotation lies over geography, so it runs only once geography got through; a stop in either
  // leaves the piece stale.
  return layers.Run(hostDrawGeography) && layers.Run(hostDrawAnnotation);
}

bool Refresh::DrawHighlights(const ui::Rect& piece, IHostCancelTracker* tracker,
                             const std::function<bool()>& goesOn) {
  return Layers(picture_.StartHighlights(piece), piece, tracker, goesOn).Run(hostDrawSelection);
}

bool Refresh::Draw(Transformation& view) {
  if (drawing_) return false;
  Picture(view);
  if (!picture_.IsStale()) return true;
  drawing_ = true;
  display_->View().CopyFrom(view);
  const com::Ref<Tracker> tracker = com::Make<Tracker>(owner_);
  const std::function<bool()> goesOn = [&] { return tracker->GoesOn(true); };
  const FollowedDrawing followed([&] { return tracker->GoesOn(true); });
  bool complete = true;
  while (complete && picture_.IsStale()) {
    // Both kinds of a piece follow each other, so that the finished part can be looked at.
    ui::Region stale = picture_.Stale();
    stale.Add(picture_.StaleHighlights());
    for (const ui::Rect& piece : StalePieces(stale, picture_.Frame(), fullSeconds_ > kLong ? bands_ : 1)) {
      const int reach = display_->Reach();
      if (picture_.Stale().Meets(piece)) {
        const Clock::time_point start = Clock::now();
        complete = DrawPiece(piece, tracker, goesOn);
        // The piece's part of the frame's area: 1000 x 200 in a frame of 1000 x 800 is 0.25, and
        // 0.2 s for it make fullSeconds_ 0.8, which is above kLong and keeps the bands. Pieces of
        // a fifth or less are too small to judge by and leave the estimate as it was.
        const double share = static_cast<double>(piece.Width()) / picture_.Frame().Width() * piece.Height() /
                             picture_.Frame().Height();
        if (complete && share > 0.2) fullSeconds_ = SecondsSince(start) / share;
        if (complete) picture_.FinishLayers(piece);
      }
      if (complete && (complete = DrawHighlights(piece, tracker, goesOn))) picture_.FinishHighlights(piece);
      if (!complete) break;
      // This piece reached further than the display had searched for, so its neighbours may lack
      // something at the seam. complete stays true, and the outer loop starts over with the wider
      // reach.
      if (display_->Reach() > reach) {
        picture_.MarkAllStale();
        break;
      }
    }
  }
  // Repeated stops give 8, 16 and then still 16 bands; a drawing that completes goes back to 4.
  bands_ = complete ? kFewBands : std::min(2 * bands_, kManyBands);
  tracker->Detach();
  drawing_ = false;
  owner_->PictureChanged();
  return complete;
}

}  // namespace map
