/*
 * Paints the standard parts of controls and answers for the colours and measures they share.
 * DrawFrameControl splits the state into a kind and condition flags and hands the rectangle to one
 * of the private painters, which draw over whatever the context holds. Their colours come mostly
 * from one constant table through GetSysColor. Straight edges are solid fills of whole pixels,
 * while slanted and round ones go through the soft shapes. Nothing is kept between calls.
 */
#include "ui/drawing/look.h"

#include <array>

#include "ui/drawing/device.h"
#include "ui/drawing/soft.h"

namespace ui {

namespace {

// Indices 25 and 27 to 39 have no name in SysColor; the first fill gives them the grey of
// COLOR_BTNFACE instead of black.
constexpr std::array<Color, COLOR_COUNT> kColors = [] {
  std::array<Color, COLOR_COUNT> colors{};
  colors.fill(Rgb(240, 240, 240));
  colors[COLOR_SCROLLBAR] = Rgb(234, 236, 238);
  colors[COLOR_BACKGROUND] = Rgb(222, 225, 228);
  colors[COLOR_ACTIVECAPTION] = Rgb(208, 220, 232);
  colors[COLOR_INACTIVECAPTION] = Rgb(228, 231, 234);
  colors[COLOR_MENU] = Rgb(250, 250, 250);
  colors[COLOR_WINDOW] = Rgb(255, 255, 255);
  colors[COLOR_WINDOWFRAME] = Rgb(100, 100, 100);
  colors[COLOR_MENUTEXT] = Rgb(0, 0, 0);
  colors[COLOR_WINDOWTEXT] = Rgb(0, 0, 0);
  colors[COLOR_CAPTIONTEXT] = Rgb(0, 0, 0);
  colors[COLOR_ACTIVEBORDER] = Rgb(150, 164, 178);
  colors[COLOR_INACTIVEBORDER] = Rgb(186, 190, 194);
  colors[COLOR_APPWORKSPACE] = Rgb(171, 171, 171);
  colors[COLOR_HIGHLIGHT] = Rgb(43, 108, 176);
  colors[COLOR_HIGHLIGHTTEXT] = Rgb(255, 255, 255);
  colors[COLOR_BTNFACE] = Rgb(240, 240, 240);
  colors[COLOR_BTNSHADOW] = Rgb(160, 160, 160);
  colors[COLOR_GRAYTEXT] = Rgb(128, 128, 128);
  colors[COLOR_BTNTEXT] = Rgb(0, 0, 0);
  colors[COLOR_INACTIVECAPTIONTEXT] = Rgb(96, 96, 96);
  colors[COLOR_BTNHIGHLIGHT] = Rgb(255, 255, 255);
  colors[COLOR_3DDKSHADOW] = Rgb(105, 105, 105);
  colors[COLOR_3DLIGHT] = Rgb(227, 227, 227);
  colors[COLOR_INFOTEXT] = Rgb(40, 40, 40);
  colors[COLOR_INFOBK] = Rgb(255, 255, 232);
  colors[COLOR_HOTLIGHT] = Rgb(0, 90, 158);
  colors[COLOR_CONTROLBORDER] = Rgb(166, 170, 174);
  colors[COLOR_CONTROLHOT] = Rgb(72, 130, 190);
  colors[COLOR_BUTTONFILL] = Rgb(252, 252, 252);
  colors[COLOR_BUTTONHOT] = Rgb(232, 241, 250);
  colors[COLOR_BUTTONPRESSED] = Rgb(205, 223, 241);
  colors[COLOR_SELECTEDINACTIVE] = Rgb(214, 219, 224);
  colors[COLOR_GRIDLINE] = Rgb(224, 226, 228);
  colors[COLOR_DISABLEDFILL] = Rgb(245, 245, 245);
  return colors;
}();

// A filled box with a thin border and slightly rounded corners that let the background through.
void DrawSoftBox(HDC dc, const Rect& rect, Color border, Color fill) {
  // The full drawing needs two pixels at both ends of an edge and at least one between them.
  // Anything smaller becomes two nested fills with square corners.
  if (rect.Width() < 5 || rect.Height() < 5) {
    FillSolid(dc, rect, border);
    return FillSolid(dc, rect.Deflate(1), fill);
  }
  const Rect& r = rect;
  FillSolid(dc, r.Deflate(1), fill);
  // The edges stop two pixels short of each corner: a box 13 wide gets 9 solid pixels along the
  // top, and the loop below tints the rest.
  FillSolid(dc, {r.left + 2, r.top, r.right - 2, r.top + 1}, border);
  FillSolid(dc, {r.left + 2, r.bottom - 1, r.right - 2, r.bottom}, border);
  FillSolid(dc, {r.left, r.top + 2, r.left + 1, r.bottom - 2}, border);
  FillSolid(dc, {r.right - 1, r.top + 2, r.right, r.bottom - 2}, border);
  const SoftShape all = [](SoftPoint) { return true; };
  // Bit 0 of the corner number picks right, bit 1 bottom; inX and inY point back inwards. The
  // inner pixel is blended over the filling, so the filling has to be there already. For corner 3
  // of a 13 x 13 box at zero the four pixels are (11, 12), (12, 11), (11, 11) and (12, 12).
  for (int corner = 0; corner < 4; ++corner) {
    int x = corner & 1 ? r.right - 1 : r.left, y = corner & 2 ? r.bottom - 1 : r.top;
    int inX = corner & 1 ? -1 : 1, inY = corner & 2 ? -1 : 1;
    DrawSoft(dc, Rect::At({x + inX, y}, {1, 1}), all, border, 190);
    DrawSoft(dc, Rect::At({x, y + inY}, {1, 1}), all, border, 190);
    DrawSoft(dc, Rect::At({x + inX, y + inY}, {1, 1}), all, border, 110);
    DrawSoft(dc, Rect::At({x, y}, {1, 1}), all, border, 30);
  }
}

// Border and filling of something that is pressed, under the mouse, disabled or at rest.
struct Tone {
  Color border;
  Color fill;
  Color ink;
};
// The first match wins: disabled hides pushed, and pushed hides hot. `rest` is the filling of the
// plain state only.
Tone ToneOf(int state, Color rest) {
  if (state & DFCS_INACTIVE)
    return {Rgb(204, 206, 208), GetSysColor(COLOR_DISABLEDFILL), GetSysColor(COLOR_GRAYTEXT)};
  if (state & DFCS_PUSHED) return {GetSysColor(COLOR_CONTROLHOT), GetSysColor(COLOR_BUTTONPRESSED), 0};
  if (state & DFCS_HOT) return {GetSysColor(COLOR_CONTROLHOT), GetSysColor(COLOR_BUTTONHOT), 0};
  return {GetSysColor(COLOR_CONTROLBORDER), rest, Rgb(32, 32, 32)};
}

void DrawPushButton(HDC dc, const Rect& rect, int state) {
  // Flat buttons paint nothing at rest, so going back from hot to rest takes a repaint of the
  // background by the caller.
  if (state & DFCS_FLAT) {
    // Without a border at rest: tool buttons.
    if (state & DFCS_PUSHED || state & DFCS_CHECKED) {
      DrawSoftBox(dc, rect, GetSysColor(COLOR_CONTROLHOT), GetSysColor(COLOR_BUTTONPRESSED));
    } else if (state & DFCS_HOT) {
      DrawSoftBox(dc, rect, MixColors(GetSysColor(COLOR_CONTROLHOT), 0xFFFFFF, 100),
                  GetSysColor(COLOR_BUTTONHOT));
    }
    return;
  }
  Tone tone = ToneOf(state, GetSysColor(COLOR_BUTTONFILL));
  // A checked button looks pressed but keeps the border chosen by ToneOf, so the mouse over it
  // still shows.
  if (state & DFCS_CHECKED && !(state & DFCS_INACTIVE)) tone.fill = GetSysColor(COLOR_BUTTONPRESSED);
  bool strong = state & DFCS_DEFAULT && !(state & DFCS_INACTIVE);
  DrawSoftBox(dc, rect, strong ? GetSysColor(COLOR_CONTROLHOT) : tone.border, tone.fill);
  // The second line marks the default button. It must follow the box, whose filling would cover
  // it, and is mixed from the current filling so that it suits hot and pressed too.
  if (strong) FrameRect(dc, rect.Deflate(1), MixColors(tone.fill, GetSysColor(COLOR_CONTROLHOT), 90));
}

void DrawCheckBox(HDC dc, const Rect& rect, int state) {
  // Square, at most 13 pixels, and centred: in 20 x 16 the box starts 3 from the left and 1 from
  // the top.
  int side = std::min({rect.Width(), rect.Height(), 13});
  Rect box =
      Rect::At({rect.left + (rect.Width() - side) / 2, rect.top + (rect.Height() - side) / 2}, {side, side});
  Tone tone = ToneOf(state, GetSysColor(COLOR_WINDOW));
  DrawSoftBox(dc, box, state & DFCS_INACTIVE ? tone.border : MixColors(tone.border, 0, 40), tone.fill);
  // The tick is laid out on a 13-pixel grid and shrinks with the box: at side 10 its right end,
  // 9.9, lands near 7.6.
  double unit = side / 13.0;
  // The third state needs both flags and shows a square instead of the tick. At side 13 the inset
  // is 3, which leaves 7 x 7.
  if (state & DFCS_BUTTON3STATE && state & DFCS_CHECKED) {
    FillSolid(dc, box.Deflate(std::max(2, side / 4)),
              state & DFCS_INACTIVE ? tone.ink : GetSysColor(COLOR_HIGHLIGHT));
  } else if (state & DFCS_CHECKED) {
    Color ink = state & DFCS_INACTIVE ? tone.ink : GetSysColor(COLOR_HIGHLIGHT);
    DrawSoft(
        dc, box,
        SoftLine({{3.3 * unit, 6.6 * unit}, {5.5 * unit, 9.0 * unit}, {9.9 * unit, 3.9 * unit}}, 1.9 * unit),
        ink);
  }
}

void DrawRadioButton(HDC dc, const Rect& rect, int state) {
  int side = std::min({rect.Width(), rect.Height(), 13});
  Rect box =
      Rect::At({rect.left + (rect.Width() - side) / 2, rect.top + (rect.Height() - side) / 2}, {side, side});
  Tone tone = ToneOf(state, GetSysColor(COLOR_WINDOW));
  SoftPoint center{side / 2.0, side / 2.0};
  // Discs are laid over each other from large to small, so the order counts. At side 13 the radii
  // are 6.5, 5.4 and 3.1: a ring 1.1 wide, the filling and, when checked, the dot.
  DrawSoft(dc, box, SoftDisc(center, side / 2.0),
           state & DFCS_INACTIVE ? tone.border : MixColors(tone.border, 0, 40));
  DrawSoft(dc, box, SoftDisc(center, side / 2.0 - 1.1), tone.fill);
  if (state & DFCS_CHECKED) {
    DrawSoft(dc, box, SoftDisc(center, side / 2.0 - 3.4),
             state & DFCS_INACTIVE ? tone.ink : GetSysColor(COLOR_HIGHLIGHT));
  }
}

void DrawCaptionSign(HDC dc, const Rect& rect, int kind, int state) {
  // Only pushed and hot paint a background; otherwise the caption behind the sign stays as it is.
  if (state & DFCS_PUSHED) {
    FillSolid(
        dc, rect,
        kind == DFCS_CAPTIONCLOSE ? Rgb(200, 60, 50) : MixColors(GetSysColor(COLOR_ACTIVECAPTION), 0, 50));
  } else if (state & DFCS_HOT) {
    FillSolid(
        dc, rect,
        kind == DFCS_CAPTIONCLOSE ? Rgb(224, 82, 70) : MixColors(GetSysColor(COLOR_ACTIVECAPTION), 0, 22));
  }
  Color ink = state & DFCS_INACTIVE ? GetSysColor(COLOR_GRAYTEXT) : Rgb(40, 40, 40);
  // Comes after the disabled colour and overrides it, so the cross is white whenever its red
  // background was painted.
  if (kind == DFCS_CAPTIONCLOSE && state & (DFCS_PUSHED | DFCS_HOT)) ink = 0xFFFFFF;
  constexpr int kSide = 9;
  Rect sign = Rect::At({rect.left + (rect.Width() - kSide) / 2, rect.top + (rect.Height() - kSide) / 2},
                       {kSide, kSide});
  switch (kind) {
    case DFCS_CAPTIONCLOSE:
      DrawSoft(dc, sign,
               SoftBoth(SoftLine({{0.8, 0.8}, {8.2, 8.2}}, 1.4), SoftLine({{8.2, 0.8}, {0.8, 8.2}}, 1.4)),
               ink);
      break;
    case DFCS_CAPTIONMIN:
      FillSolid(dc, {sign.left, sign.top + 6, sign.right, sign.top + 7}, ink);
      break;
    case DFCS_CAPTIONMAX:
      FrameRect(dc, sign, ink);
      break;
    case DFCS_CAPTIONRESTORE:
      // A 7 x 7 window at the lower left, and behind it just the top and right edges of a second
      // one, moved two pixels up and right.
      FrameRect(dc, {sign.left, sign.top + 2, sign.right - 2, sign.bottom}, ink);
      FillSolid(dc, {sign.left + 2, sign.top, sign.right, sign.top + 1}, ink);
      FillSolid(dc, {sign.right - 1, sign.top, sign.right, sign.bottom - 2}, ink);
      break;
    case DFCS_CAPTIONHELP:
      DrawSoft(dc, sign,
               SoftBoth(SoftLine({{2.2, 2.6},
                                  {2.9, 1.2},
                                  {4.5, 0.7},
                                  {6.2, 1.3},
                                  {6.8, 2.7},
                                  {6.2, 4.0},
                                  {4.6, 5.0},
                                  {4.5, 6.2}},
                                 1.4),
                        SoftDisc({4.5, 8.2}, 0.8)),
               ink);
      break;
  }
}

void DrawMenuSign(HDC dc, const Rect& rect, int kind, int state) {
  Color ink = state & DFCS_INACTIVE ? GetSysColor(COLOR_GRAYTEXT) : GetSysColor(COLOR_MENUTEXT);
  constexpr int kSide = 13;
  Rect sign = Rect::At({rect.left + (rect.Width() - kSide) / 2, rect.top + (rect.Height() - kSide) / 2},
                       {kSide, kSide});
  if (kind == DFCS_MENUCHECK) {
    DrawSoft(dc, sign, SoftLine({{2.6, 6.8}, {5.2, 9.4}, {10.4, 3.6}}, 1.7), ink);
  } else if (kind == DFCS_MENUBULLET) {
    DrawSoft(dc, sign, SoftDisc({6.5, 6.5}, 2.6), ink);
  } else {
    // The arrow gets the whole rectangle, as DrawArrow does its own sizing and centring.
    DrawArrow(dc, rect, Direction::kRight, ink);
  }
}

void DrawScrollSign(HDC dc, const Rect& rect, int kind, int state) {
  Color ink = state & DFCS_INACTIVE ? Rgb(180, 180, 180) : Rgb(80, 84, 88);
  if (kind == DFCS_SCROLLCOMBOBOX) {
    // The drop-down button leaves its background alone at rest, unlike the scroll arrows below.
    if (state & DFCS_PUSHED) FillSolid(dc, rect, GetSysColor(COLOR_BUTTONPRESSED));
    if (state & DFCS_HOT && !(state & DFCS_PUSHED)) FillSolid(dc, rect, GetSysColor(COLOR_BUTTONHOT));
    return DrawArrow(dc, rect, Direction::kDown, ink);
  }
  Color back = GetSysColor(COLOR_SCROLLBAR);
  if (state & DFCS_HOT) back = Rgb(218, 218, 218);
  if (state & DFCS_PUSHED) back = Rgb(190, 192, 194);
  FillSolid(dc, rect, back);
  static constexpr Direction kDirections[] = {Direction::kUp, Direction::kDown, Direction::kLeft,
                                              Direction::kRight};
  // The table's order must match DFCS_SCROLLUP to DFCS_SCROLLRIGHT, 0 to 3. The mask keeps other
  // kinds inside it: 6 draws as 2, left.
  DrawArrow(dc, rect, kDirections[kind & 3], ink);
}

}  // namespace

Color GetSysColor(int index) { return index >= 0 && index < COLOR_COUNT ? kColors[index] : 0; }

// The screen size is read from the desktop picture at each call; the other measures are fixed
// pixels, and an unknown one gives 0.
int GetSystemMetrics(int which) {
  switch (which) {
    case SM_CXSCREEN:
      return GetBitmapSize(DesktopBitmap()).cx;
    case SM_CYSCREEN:
      return GetBitmapSize(DesktopBitmap()).cy;
    case SM_CXVSCROLL:
    case SM_CYHSCROLL:
    case SM_CYVSCROLL:
    case SM_CXHSCROLL:
    case SM_CYVTHUMB:
    case SM_CXHTHUMB:
      return 16;
    case SM_CYCAPTION:
      return 24;
    case SM_CYSMCAPTION:
      return 18;
    case SM_CXBORDER:
    case SM_CYBORDER:
      return 1;
    case SM_CXDLGFRAME:
    case SM_CYDLGFRAME:
      return 3;
    case SM_CXFRAME:
    case SM_CYFRAME:
      return 4;
    case SM_CXEDGE:
    case SM_CYEDGE:
      return 2;
    case SM_CXICON:
    case SM_CYICON:
    case SM_CXCURSOR:
    case SM_CYCURSOR:
      return 32;
    case SM_CXSMICON:
    case SM_CYSMICON:
      return 16;
    case SM_CYMENU:
    case SM_CXSIZE:
    case SM_CYSIZE:
      return 20;
    case SM_CXDOUBLECLK:
    case SM_CYDOUBLECLK:
    case SM_CXDRAG:
    case SM_CYDRAG:
      return 4;
    case SM_CXMENUCHECK:
    case SM_CYMENUCHECK:
      return 13;
    default:
      return 0;
  }
}

// Returns false and leaves `rect` alone without a context, with an empty rectangle or for an
// unknown kind. The low bits of `state` depend on the kind: 4 is a radio button, but the help sign
// in a caption.
bool DrawFrameControl(HDC dc, Rect& rect, int kind, int state) {
  if (!FindContext(dc) || rect.Empty()) return false;
  switch (kind) {
    case DFC_BUTTON:
      // Push is tested before radio, and what has neither bit is a check box, since
      // DFCS_BUTTONCHECK is 0 and cannot be tested.
      if (state & DFCS_BUTTONPUSH) {
        DrawPushButton(dc, rect, state);
      } else if (state & DFCS_BUTTONRADIO) {
        DrawRadioButton(dc, rect, state);
      } else {
        DrawCheckBox(dc, rect, state);
      }
      break;
    case DFC_CAPTION:
      DrawCaptionSign(dc, rect, state & 7, state);
      break;
    case DFC_MENU:
      DrawMenuSign(dc, rect, state & 3, state);
      break;
    case DFC_SCROLL:
      DrawScrollSign(dc, rect, state & 7, state);
      break;
    default:
      return false;
  }
  // Done last, as the painters need the outer rectangle. A push button of 100 x 30 hands back 96 x
  // 26 for its content; other parts keep their size.
  if (state & DFCS_ADJUSTRECT) rect = rect.Deflate(kind == DFC_BUTTON && state & DFCS_BUTTONPUSH ? 2 : 0);
  return true;
}

void DrawFocusRect(HDC dc, const Rect& rect) {
  Context* context = FindContext(dc);
  if (!context || rect.Empty()) return;
  Rect r = context->Place(rect);
  auto dot = [&](int32_t x, int32_t y) {
    // The pattern hangs on the picture's coordinates, not on where the visible part starts, so a
    // second call under other clipping meets the same dots.
    if ((x + y) % 2 == 0) FillMixed(context, Rect::At({x, y}, {1, 1}), Mix(R2_NOT, 0));
  };
  // Only the visible part is walked. An edge is drawn just where it coincides with the real
  // outline, or the border of the clipping would get dots too.
  Rect seen = r.Intersect(context->now.clipBox);
  for (int32_t x = seen.left; x < seen.right; ++x) {
    if (seen.top == r.top) dot(x, r.top);
    if (seen.bottom == r.bottom && r.Height() > 1) dot(x, r.bottom - 1);
  }
  // The sides skip the first and last rows, which already hold the corners: inverting a pixel
  // twice would undo it. The checks for a height or width above 1 serve the same end.
  for (int32_t y = std::max(seen.top, r.top + 1); y < std::min(seen.bottom, r.bottom - 1); ++y) {
    if (seen.left == r.left) dot(r.left, y);
    if (seen.right == r.right && r.Width() > 1) dot(r.right - 1, y);
  }
}

void DrawArrow(HDC dc, const Rect& rect, Direction direction, Color color) {
  // Rows that grow by two pixels: crisp at any place.
  bool upright = direction == Direction::kUp || direction == Direction::kDown;
  // A quarter of the shorter side, held between 2 and 4: a 16 x 16 rectangle gives 4 rows of 1, 3,
  // 5 and 7 pixels.
  int depth = std::clamp(std::min(rect.Width(), rect.Height()) / 4, 2, 4);
  int wide = 2 * depth - 1;
  int x = rect.left + (rect.Width() - (upright ? wide : depth)) / 2;
  int y = rect.top + (rect.Height() - (upright ? depth : wide)) / 2;
  for (int i = 0; i < depth; ++i) {
    // `step` is what a row loses at both ends. Up and left begin with the tip, so it runs 3, 2, 1,
    // 0; down and right run 0, 1, 2, 3.
    int step = direction == Direction::kUp || direction == Direction::kLeft ? depth - 1 - i : i;
    if (upright) {
      FillSolid(dc, {x + step, y + i, x + wide - step, y + i + 1}, color);
    } else {
      FillSolid(dc, {x + i, y + step, x + i + 1, y + wide - step}, color);
    }
  }
}

// Disabled outranks focused. The inside is not painted.
void DrawBoxBorder(HDC dc, const Rect& rect, bool focused, bool enabled) {
  FrameRect(dc, rect,
            !enabled ? Rgb(208, 210, 212) : GetSysColor(focused ? COLOR_CONTROLHOT : COLOR_CONTROLBORDER));
}

}  // namespace ui
