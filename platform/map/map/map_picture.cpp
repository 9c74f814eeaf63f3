/*
 * Saves earlier drawing when the view changes: Follow compares the two views, carries the old
 * pixels into new pictures and notes what is still to be drawn. After a shift only the uncovered
 * part and the earlier marks are stale; after any other change the whole frame is, and stretched
 * pixels merely bridge the time.
 */
#include "map/map/map_picture.h"

#include <utility>

namespace map {

namespace {

constexpr ui::Color kPaper = 0xFFFFFF;

// A new picture with what an old one is still worth.
void Renew(std::unique_ptr<ui::OffScreen>* picture, const ui::Rect& frame, const ui::Rect& oldFrame,
           const PictureMove& move) {
  const std::unique_ptr<ui::OffScreen> old =
      std::exchange(*picture, std::make_unique<ui::OffScreen>(ui::Size{frame.right, frame.bottom}));
  const ui::HDC to = **picture;
  ui::FillSolid(to, frame, kPaper);
  if (!old) return;
  if (move.kind == PictureMove::kStretched) {
    ui::StretchBlt(to, move.to, *old, oldFrame);
  } else if (move.kind != PictureMove::kNothing) {
    ui::BitBlt(to, oldFrame.left + move.by.x, oldFrame.top + move.by.y, oldFrame.Width(), oldFrame.Height(),
               *old, oldFrame.left, oldFrame.top);
  }
}

}  // namespace

void MapPicture::Follow(const ViewTransform& view) {
  if (!view.IsReady()) {
    *this = MapPicture();
    return;
  }
  const PictureMove move = layers_ ? MoveBetween(view_, view) : PictureMove{};
  if (move.kind == PictureMove::kSame) {
    view_ = view;
    return;
  }
  const ui::Rect oldFrame = view_.Frame();
  view_ = view;
  Renew(&layers_, view.Frame(), oldFrame, move);
  Renew(&highlighted_, view.Frame(), oldFrame, move);
  if (move.kind == PictureMove::kShifted) {
    ui::Region free = view.Frame();
    free.Subtract(oldFrame.Offset(move.by));
    // Earlier marks move with the pixels they belong to. In a frame 100 wide, a shift by 10 moves
    // a mark at 20 to 30 and adds the strip from 0 to 10.
    for (ui::Region* stale : {&stale_, &staleHighlights_}) {
      stale->Offset(move.by.x, move.by.y);
      stale->Intersect(view.Frame());
      stale->Add(free);
    }
  } else {
    stale_ = staleHighlights_ = ui::Region(view.Frame());
  }
}

void MapPicture::MarkStale(const ui::Rect& area) {
  stale_.Add(area.Intersect(Frame()));
  // Highlights lie on a copy of the layers, so they go stale with them.
  MarkHighlightsStale(area);
}

void MapPicture::MarkHighlightsStale(const ui::Rect& area) { staleHighlights_.Add(area.Intersect(Frame())); }

ui::HDC MapPicture::StartLayers(const ui::Rect& piece) {
  ui::FillSolid(*layers_, piece, kPaper);
  return *layers_;
}

ui::HDC MapPicture::StartHighlights(const ui::Rect& piece) {
  // Copies the layers as they stand, so their piece has to be finished first.
  layers_->CopyTo(*highlighted_, piece);
  return *highlighted_;
}

}  // namespace map
