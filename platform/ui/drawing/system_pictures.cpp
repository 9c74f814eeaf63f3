// The system's icons and cursors, drawn once when first asked for.
#include <map>

#include "ui/drawing/device.h"
#include "ui/drawing/gdi.h"
#include "ui/drawing/soft.h"

namespace ui {

namespace {

constexpr int kSide = 32;

// The pixels start as 0, fully transparent, so the first shape drawn on one keeps its pure colour
// and its own cover as alpha.
Bitmap Blank() { return {{kSide, kSide}, std::vector<uint32_t>(kSide * kSide), true}; }

// The stem narrows from 4.2 to 2.6 and stops 5 above the bottom, which leaves a gap over the dot:
// with bottom 25.5 the stem ends at 20.5 and the dot starts at 21.8.
void DrawExclamation(Bitmap* picture, double x, double top, double bottom, Color color) {
  DrawSoft(picture,
           SoftPolygon({{x - 2.1, top}, {x + 2.1, top}, {x + 1.3, bottom - 5}, {x - 1.3, bottom - 5}}),
           color);
  DrawSoft(picture, SoftDisc({x, bottom - 1.8}, 1.9), color);
}

// Later shapes cover earlier ones, so in each case the background comes first. A number without a
// case of its own gets the framed panel at the end.
Bitmap IconPicture(int which) {
  Bitmap picture = Blank();
  const SoftPoint middle{16, 16};
  switch (which) {
    case IDI_ERROR:
      DrawSoft(&picture, SoftDisc(middle, 14.5), Rgb(200, 60, 50));
      DrawSoft(&picture, SoftBoth(SoftLine({{11, 11}, {21, 21}}, 3), SoftLine({{21, 11}, {11, 21}}, 3)),
               0xFFFFFF);
      break;
    case IDI_WARNING:
      // The line repeats its first point to close the triangle and, being 4 wide, rounds the
      // corners 2 pixels beyond it; the polygon after it fills the middle.
      DrawSoft(&picture, SoftLine({{16, 4.5}, {28.5, 26.5}, {3.5, 26.5}, {16, 4.5}}, 4), Rgb(238, 172, 40));
      DrawSoft(&picture, SoftPolygon({{16, 4.5}, {28.5, 26.5}, {3.5, 26.5}}), Rgb(238, 172, 40));
      DrawExclamation(&picture, 16, 10.5, 25.5, Rgb(60, 40, 0));
      break;
    case IDI_QUESTION:
      DrawSoft(&picture, SoftDisc(middle, 14.5), Rgb(43, 108, 176));
      DrawSoft(&picture,
               SoftLine({{11.6, 12.6},
                         {12.4, 10.2},
                         {14.4, 8.8},
                         {17, 8.6},
                         {19.4, 9.8},
                         {20.4, 12},
                         {19.6, 14.2},
                         {17.2, 16},
                         {16.2, 17.4},
                         {16, 19}},
                        2.7),
               0xFFFFFF);
      DrawSoft(&picture, SoftDisc({16, 23.2}, 1.8), 0xFFFFFF);
      break;
    case IDI_INFORMATION:
      DrawSoft(&picture, SoftDisc(middle, 14.5), Rgb(43, 108, 176));
      DrawSoft(&picture, SoftDisc({16, 9.4}, 2), 0xFFFFFF);
      DrawSoft(&picture, SoftRoundRect({14.4, 13.4}, {17.6, 24}, 1), 0xFFFFFF);
      break;
    default:
      DrawSoft(&picture, SoftRoundRect({3, 5}, {29, 27}, 2), Rgb(100, 116, 132));
      DrawSoft(&picture, SoftRoundRect({4.5, 10}, {27.5, 25.5}, 1), 0xFFFFFF);
      break;
  }
  return picture;
}

// White with a dark rim, so that it is seen on everything.
void DrawRimmed(Bitmap* picture, const SoftShape& body, const SoftShape& rim) {
  // The rim goes first because it is a line centred on the body's edge: its inner half is covered
  // by the body, and only the outer half remains visible.
  DrawSoft(picture, rim, Rgb(20, 20, 20));
  DrawSoft(picture, body, 0xFFFFFF);
}

// Two arrow heads joined by a stem, turned by the angle.
void DrawSizing(Bitmap* picture, double degrees) {
  // With y pointing down, growing angles turn clockwise: 45 points the heads to the lower right
  // and upper left, 135 to the lower left and upper right.
  double angle = degrees * 3.14159265358979 / 180, cosine = std::cos(angle), sine = std::sin(angle);
  auto turned = [&](const SoftShape& shape) -> SoftShape {
    // Turns the sample point back instead of the shape forward, around the picture's centre. The
    // copies captured here keep the result usable after `turned` has returned.
    return [=](SoftPoint p) {
      double x = p.x - 16, y = p.y - 16;
      return shape({16 + x * cosine + y * sine, 16 - x * sine + y * cosine});
    };
  };
  // `grow` widens the figure for the white border. The tips move out by 1.6 of it, from 6 and 26
  // to 4.4 and 27.6, as a slanted border would otherwise be thin at the points.
  auto arrows = [](double grow) {
    return SoftBoth(
        SoftRoundRect({11 - grow, 15 - grow}, {21 + grow, 17 + grow}, 0),
        SoftBoth(
            SoftPolygon(
                {{6 - grow * 1.6, 16}, {11.5 + grow, 11 - grow * 1.4}, {11.5 + grow, 21 + grow * 1.4}}),
            SoftPolygon(
                {{26 + grow * 1.6, 16}, {20.5 - grow, 11 - grow * 1.4}, {20.5 - grow, 21 + grow * 1.4}})));
  };
  DrawSoft(picture, turned(arrows(1)), 0xFFFFFF);
  DrawSoft(picture, turned(arrows(0)), Rgb(20, 20, 20));
}

// Writes the hot spot in every case: the centre unless the hand or the default arrow replaces it.
Bitmap CursorPicture(int which, Point* hotSpot) {
  Bitmap picture = Blank();
  *hotSpot = {16, 16};
  const Color ink = Rgb(20, 20, 20);
  switch (which) {
    case IDC_IBEAM: {
      auto beam = [](double grow) {
        return SoftBoth(SoftRoundRect({15.5 - grow, 8 - grow}, {16.5 + grow, 24 + grow}, 0),
                        SoftBoth(SoftRoundRect({13 - grow, 8 - grow}, {19 + grow, 9 + grow}, 0),
                                 SoftRoundRect({13 - grow, 23 - grow}, {19 + grow, 24 + grow}, 0)));
      };
      // The wider shape is laid down first at 160 of 255, a half transparent halo around the dark
      // one that follows.
      DrawSoft(&picture, beam(1), 0xFFFFFF, 160);
      DrawSoft(&picture, beam(0), ink);
      break;
    }
    case IDC_WAIT:
      DrawRimmed(
          &picture,
          SoftBoth(SoftPolygon({{10, 7}, {22, 7}, {16.8, 16}, {22, 25}, {10, 25}, {15.2, 16}}),
                   SoftDisc({16, 16}, 0.8)),
          SoftBoth(
              SoftLine({{10, 7}, {22, 7}, {16.8, 16}, {22, 25}, {10, 25}, {15.2, 16}, {10, 7}}, 2.4),
              SoftBoth(SoftRoundRect({7.5, 4.5}, {24.5, 7}, 1), SoftRoundRect({7.5, 25}, {24.5, 27.5}, 1))));
      // The blue fillings lie inside the white body, so they have to come after DrawRimmed.
      DrawSoft(&picture, SoftPolygon({{12.5, 11.5}, {19.5, 11.5}, {16, 17}}), Rgb(43, 108, 176));
      DrawSoft(&picture, SoftPolygon({{16, 19}, {20.5, 24.6}, {11.5, 24.6}}), Rgb(43, 108, 176));
      break;
    case IDC_CROSS: {
      auto cross = [](double grow) {
        return SoftBoth(SoftRoundRect({16 - grow, 6 - grow}, {17 + grow, 27 + grow}, 0),
                        SoftRoundRect({6 - grow, 16 - grow}, {27 + grow, 17 + grow}, 0));
      };
      DrawSoft(&picture, cross(1), 0xFFFFFF, 160);
      DrawSoft(&picture, cross(0), ink);
      break;
    }
    case IDC_SIZEWE:
      DrawSizing(&picture, 0);
      break;
    case IDC_SIZENS:
      DrawSizing(&picture, 90);
      break;
    case IDC_SIZENWSE:
      DrawSizing(&picture, 45);
      break;
    case IDC_SIZENESW:
      DrawSizing(&picture, 135);
      break;
    case IDC_SIZEALL:
      DrawSizing(&picture, 0);
      // The vertical arrow's white border is painted over the horizontal stem already there, so
      // the vertical one appears on top.
      DrawSizing(&picture, 90);
      break;
    case IDC_NO:
      // The white ring spans the distances 5.9 to 10.5 and the red one 6.8 to 9.6, which leaves a
      // white edge of 0.9 on both sides.
      DrawSoft(&picture, SoftRing({16, 16}, 10.5, 4.6), 0xFFFFFF);
      DrawSoft(&picture, SoftRing({16, 16}, 9.6, 2.8), Rgb(200, 60, 50));
      DrawSoft(&picture, SoftLine({{10.4, 10.4}, {21.6, 21.6}}, 2.8), Rgb(200, 60, 50));
      break;
    case IDC_HAND: {
      *hotSpot = {13, 6};
      const std::vector<SoftPoint> hand = {{12, 7},  {14.4, 7}, {14.6, 14},  {22, 16},  {22, 21},
                                           {20, 26}, {13, 26},  {8.6, 19.6}, {9.6, 18}, {12, 20}};
      // SoftPolygon joins the last corner to the first by itself, SoftLine does not. The rim
      // therefore needs a copy with the first point repeated, or one side would stay without a
      // rim.
      std::vector<SoftPoint> closed = hand;
      closed.push_back(hand.front());
      DrawRimmed(&picture, SoftPolygon(hand), SoftLine(closed, 2.4));
      break;
    }
    // Any other number gets the arrow. Its tip is at 0.8, 1.2 and its rim reaches 0.8 further out,
    // so the hot spot is the picture's very corner.
    default: {
      *hotSpot = {0, 0};
      const std::vector<SoftPoint> arrow = {{0.8, 1.2},  {0.8, 17},   {4.5, 13.6}, {7, 19.4},
                                            {9.6, 18.2}, {7.2, 12.6}, {12.2, 12.4}};
      std::vector<SoftPoint> closed = arrow;
      closed.push_back(arrow.front());
      DrawRimmed(&picture, SoftPolygon(arrow), SoftLine(closed, 1.6));
      break;
    }
  }
  return picture;
}

// The flag is part of the key, so an icon and a cursor with the same number stay apart. The lock
// is held while drawing, so two threads asking at once get one handle and not two objects. Lock
// and map are never freed and stay usable while the program shuts down.
HICON Shared(int which, bool cursor) {
  static auto* lock = new std::mutex;
  static auto* known = new std::map<std::pair<int, bool>, HICON>;
  std::lock_guard guard(*lock);
  HICON& icon = (*known)[{which, cursor}];
  // A new entry starts as 0 and is filled only after the drawing; if that throws, the next call
  // tries again.
  if (!icon) {
    auto object = std::make_shared<IconObject>();
    object->picture = cursor ? CursorPicture(which, &object->hotSpot) : IconPicture(which);
    icon = Enlist(object, true);
  }
  return icon;
}

}  // namespace

HICON LoadSystemIcon(int which) { return Shared(which, false); }
HCURSOR LoadSystemCursor(int which) { return Shared(which, true); }

}  // namespace ui
