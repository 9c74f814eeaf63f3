/*
 * Computes where the parts of a scroll bar lie and uses that one layout for hit testing, painting
 * and dragging, so the three agree. A press makes a tracker that receives the mouse until release
 * or cancellation. The tracker stores no scroll state of its own besides the start and the last
 * reported position: it asks `info` anew for each step, reports the user's wish through `scroll`,
 * and leaves it to the owner of the bar to move. The last thing it reports is SB_ENDSCROLL.
 */
#include "ui/windows/scroll_bar.h"

#include <algorithm>

#include "ui/drawing/look.h"
#include "ui/windows/desktop.h"

namespace ui {

namespace {

constexpr int kMinThumb = 12;
constexpr int kRepeatMs = 50;

struct Parts {
  int arrow = 0;      // length of each
  int track = 0;      // between the arrows
  int thumbFrom = 0;  // from the bar's start
  int thumb = 0;      // 0: no room or nothing to scroll
};

// The highest position still shows a full page: a range of 0 to 99 with a page of 10 ends at 90. A
// page of 0 or 1 ends at `max` itself.
int LastPosition(const ScrollInfo& info) { return std::max(info.min, info.max - std::max(info.page - 1, 0)); }

Parts LayOut(const Rect& bar, bool vertical, const ScrollInfo& info) {
  const int length = vertical ? bar.Height() : bar.Width();
  Parts parts;
  // In a bar too short for two full arrows each gets half, which leaves a track of 0 or 1.
  parts.arrow = std::min(GetSystemMetrics(SM_CYVSCROLL), length / 2);
  parts.track = length - 2 * parts.arrow;
  const int64_t range = int64_t{info.max} - info.min + 1;
  // The thumb stays 0 here, which hit testing and drawing take as "no thumb"; the arrows keep
  // their length.
  if (!CanScroll(info) || parts.track <= kMinThumb) return parts;
  // A page of 10 in a range of 100 on a track of 200 gives a thumb of 20. The product is 64 bits
  // wide because ranges may span all of int32.
  parts.thumb = info.page > 0 ? static_cast<int>(parts.track * int64_t{info.page} / range) : kMinThumb + 4;
  parts.thumb = std::clamp(parts.thumb, kMinThumb, parts.track);
  const int64_t steps = int64_t{LastPosition(info)} - info.min;
  const int64_t room = parts.track - parts.thumb;
  // Adding half of `steps` rounds to the nearest pixel: with 10 pixels of room, 4 steps and
  // position 1 it is (10 + 2) / 4 = 3. At the last position the thumb touches the far arrow.
  parts.thumbFrom =
      parts.arrow +
      (steps > 0 ? static_cast<int>((room * (int64_t{info.pos} - info.min) + steps / 2) / steps) : 0);
  return parts;
}

Rect Piece(const Rect& bar, bool vertical, int from, int length) {
  return vertical ? Rect{bar.left, bar.top + from, bar.right, bar.top + from + length}
                  : Rect{bar.left + from, bar.top, bar.left + from + length, bar.bottom};
}

// One press on a bar. It must be owned by a shared pointer, as Begin hands itself to SetTracker;
// the methods hold `keep` because ending the tracking, or a callback that does so, may drop the
// last other reference.
class ScrollTracker final : public MouseTracker, public std::enable_shared_from_this<ScrollTracker> {
 public:
  ScrollTracker(ScrollTracking tracking, Point press)
      : tracking_(std::move(tracking)), press_(press), at_(press) {}

  void Begin() {
    const ScrollInfo info = tracking_.info();
    part_ = HitScrollBar(tracking_.bar, tracking_.vertical, info, press_);
    startPos_ = trackPos_ = info.pos;
    SetTracker(shared_from_this());
    tracking_.show(part_, trackPos_);
    // The first step comes at once, the second after the keyboard delay, further ones every
    // kRepeatMs.
    if (part_ != ScrollPart::kThumb) {
      Step();
      Repeat(kKeyboardDelayMs);
    }
  }

  void OnMouse(const Input& input) override {
    const std::shared_ptr<ScrollTracker> keep = shared_from_this();
    at_ = input.point;
    // Before the test for the release, so that the place where the button went up still counts.
    if (part_ == ScrollPart::kThumb) Drag();
    if (input.kind != Input::kRelease || input.key != VK_LBUTTON) return;
    SetTracker(nullptr);
    timer_.Stop();
    if (part_ == ScrollPart::kThumb) tracking_.scroll(SB_THUMBPOSITION, trackPos_);
    End();
  }

  // Takes a drag back to where it began; steps already made by arrows and pages stay.
  void OnCancel() override {
    const std::shared_ptr<ScrollTracker> keep = shared_from_this();
    timer_.Stop();
    if (part_ == ScrollPart::kThumb) tracking_.scroll(SB_THUMBPOSITION, startPos_);
    End();
  }

 private:
  void End() {
    tracking_.show(ScrollPart::kNone, trackPos_);
    tracking_.scroll(SB_ENDSCROLL, 0);
  }

  void Repeat(int milliseconds) {
    // Capturing `this` is enough, since the timer is a member and stops with the object; a shared
    // pointer in here would keep the tracker alive through its own timer.
    timer_.Start(milliseconds, [this] {
      const std::shared_ptr<ScrollTracker> keep = shared_from_this();
      Step();
      // The step may have ended the tracking, which stops the timer; it must not start again then.
      if (timer_.Running()) Repeat(kRepeatMs);
    });
  }

  // One step, as long as the mouse is still on the part that was pressed (pages stop at the thumb).
  void Step() {
    // The position is asked for anew, since the last step may have brought the thumb under the
    // mouse. The timer runs on meanwhile, so steps resume when the mouse returns to the part.
    if (HitScrollBar(tracking_.bar, tracking_.vertical, tracking_.info(), at_) != part_) return;
    switch (part_) {
      case ScrollPart::kFirstArrow:
        return tracking_.scroll(SB_LINEUP, 0);
      case ScrollPart::kBeforeThumb:
        return tracking_.scroll(SB_PAGEUP, 0);
      case ScrollPart::kAfterThumb:
        return tracking_.scroll(SB_PAGEDOWN, 0);
      case ScrollPart::kLastArrow:
        return tracking_.scroll(SB_LINEDOWN, 0);
      default:
        return;
    }
  }

  void Drag() {
    const ScrollInfo info = tracking_.info();
    const Parts parts = LayOut(tracking_.bar, tracking_.vertical, info);
    const int room = parts.track - parts.thumb;
    const Point moved = at_ - press_;
    const int64_t steps = int64_t{LastPosition(info)} - info.min;
    int64_t pos = startPos_;
    // Counted from the press, not from the last move, so rounding doesn't add up: 20 pixels with
    // 90 steps in 180 pixels of room are 10 positions.
    if (room > 0) pos += (tracking_.vertical ? moved.y : moved.x) * steps / room;
    // Far away from the bar the thumb goes back to where it was.
    if (!tracking_.bar.Inflate(120, 120).Contains(at_)) pos = startPos_;
    pos = std::clamp<int64_t>(pos, info.min, LastPosition(info));
    if (pos == trackPos_) return;
    trackPos_ = static_cast<int32_t>(pos);
    tracking_.show(part_, trackPos_);
    tracking_.scroll(SB_THUMBTRACK, trackPos_);
  }

  ScrollTracking tracking_;
  Point press_;
  Point at_;
  ScrollPart part_ = ScrollPart::kNone;
  int32_t startPos_ = 0;
  int32_t trackPos_ = 0;
  Timer timer_;
};

}  // namespace

bool CanScroll(const ScrollInfo& info) { return LastPosition(info) > info.min; }

// The order matters: the page is limited by the new range, and the position by both. With 0 to 99
// and a page of 10, position 95 becomes 90.
void ChangeScrollInfo(ScrollInfo& info, const ScrollInfo& change) {
  if (change.mask & SIF_RANGE) {
    info.min = change.min;
    info.max = std::max(change.min, change.max);
  }
  if (change.mask & SIF_PAGE) info.page = change.page;
  if (change.mask & SIF_POS) info.pos = change.pos;
  const int64_t range = int64_t{info.max} - info.min + 1;
  info.page = static_cast<int32_t>(std::clamp<int64_t>(info.page, 0, std::min<int64_t>(range, INT32_MAX)));
  info.pos = std::clamp(info.pos, info.min, LastPosition(info));
}

ScrollPart HitScrollBar(const Rect& bar, bool vertical, const ScrollInfo& info, Point at) {
  if (!bar.Contains(at)) return ScrollPart::kNone;
  const Parts parts = LayOut(bar, vertical, info);
  const int from = vertical ? at.y - bar.top : at.x - bar.left;
  const int length = vertical ? bar.Height() : bar.Width();
  if (from < parts.arrow) return ScrollPart::kFirstArrow;
  if (from >= length - parts.arrow) return ScrollPart::kLastArrow;
  // Without a thumb the track answers nothing, while the arrows are still hit.
  if (parts.thumb == 0) return ScrollPart::kNone;
  if (from < parts.thumbFrom) return ScrollPart::kBeforeThumb;
  return from < parts.thumbFrom + parts.thumb ? ScrollPart::kThumb : ScrollPart::kAfterThumb;
}

void DrawScrollBar(HDC dc, const Rect& bar, bool vertical, const ScrollInfo& info, bool enabled,
                   ScrollPart pressed) {
  const Parts parts = LayOut(bar, vertical, info);
  enabled = enabled && CanScroll(info);
  FillSolid(dc, bar, GetSysColor(COLOR_SCROLLBAR));
  auto arrow = [&](int from, int sign, ScrollPart part) {
    Rect at = Piece(bar, vertical, from, parts.arrow);
    DrawFrameControl(dc, at, DFC_SCROLL,
                     sign | (enabled ? 0 : DFCS_INACTIVE) | (pressed == part ? DFCS_PUSHED : 0));
  };
  arrow(0, vertical ? DFCS_SCROLLUP : DFCS_SCROLLLEFT, ScrollPart::kFirstArrow);
  arrow((vertical ? bar.Height() : bar.Width()) - parts.arrow, vertical ? DFCS_SCROLLDOWN : DFCS_SCROLLRIGHT,
        ScrollPart::kLastArrow);
  if (!enabled || parts.thumb == 0) return;
  const Rect thumb = Piece(bar, vertical, parts.thumbFrom, parts.thumb);
  // Made narrower only across the bar; its length stays what HitScrollBar assumes.
  FillSolid(dc, vertical ? thumb.Inflate(-3, 0) : thumb.Inflate(0, -3),
            pressed == ScrollPart::kThumb ? Rgb(130, 134, 138) : Rgb(190, 193, 196));
}

void TrackScrollBar(ScrollTracking tracking, Point press) {
  std::make_shared<ScrollTracker>(std::move(tracking), press)->Begin();
}

}  // namespace ui
