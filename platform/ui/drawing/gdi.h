// Drawing. Everything is painted through device contexts onto pictures; the desktop is one of them, and
// windows draw straight into it, clipped to what is seen of them.
//
// Lines are one pixel wide and leave out their last point; rectangles and ellipses leave out their right
// column and bottom row. A shape touches each of its pixels once, so drawing it twice with R2_NOTXORPEN or
// R2_XORPEN restores what was there.
//
// `Canvas` (ui/drawing/canvas.h) is the comfortable way to draw; the functions here are what it stands on.
// Functions on a context or object that is gone do nothing and return 0 or false.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "ui/drawing/region.h"
#include "ui/types.h"

namespace ui {

// ---- pictures

struct Bitmap {
  Size size;
  std::vector<uint32_t> pixels;  // row by row from the top: 0xAABBGGRR
  bool hasAlpha = false;         // else the upper byte means nothing

  uint32_t* Row(int32_t y) { return pixels.data() + static_cast<std::size_t>(y) * size.cx; }
  const uint32_t* Row(int32_t y) const { return pixels.data() + static_cast<std::size_t>(y) * size.cx; }
};

// The picture of the whole screen. It lives as long as the process.
UI_EXPORT HBITMAP DesktopBitmap();
UI_EXPORT void SetDesktopSize(Size size);  // 1600 x 1000 at first; see also ResizeScreen

UI_EXPORT HBITMAP CreateBitmap(Size size, Color fill = 0);  // 0 for a size below 1 or above 32,767
UI_EXPORT HBITMAP CreateBitmap(Bitmap picture);
UI_EXPORT Bitmap* GetBitmap(HBITMAP bitmap);  // the pixels themselves; null when gone
UI_EXPORT Size GetBitmapSize(HBITMAP bitmap);

// What has been drawn onto the picture since the last call: an enclosing rectangle.
UI_EXPORT Rect TakeDamage(HBITMAP bitmap);

// ---- pens, brushes and stock objects

enum PenStyle { PS_SOLID, PS_DASH, PS_DOT, PS_DASHDOT, PS_DASHDOTDOT, PS_NULL, PS_INSIDEFRAME };

struct Pen {
  int style = PS_SOLID;
  int width = 1;  // 0 is 1
  Color color = 0;
};

struct Brush {
  bool hollow = false;
  Color color = 0xFFFFFF;
};

enum StockObject {
  WHITE_BRUSH,
  LTGRAY_BRUSH,
  GRAY_BRUSH,
  DKGRAY_BRUSH,
  BLACK_BRUSH,
  NULL_BRUSH,
  WHITE_PEN,
  BLACK_PEN,
  NULL_PEN,
  OEM_FIXED_FONT = 10,
  ANSI_FIXED_FONT,
  ANSI_VAR_FONT,
  SYSTEM_FONT,
  DEFAULT_GUI_FONT = 17,
};

UI_EXPORT HGDIOBJ GetStockObject(int which);   // not to be deleted; deleting does nothing
UI_EXPORT HBRUSH GetSysColorBrush(int index);  // likewise
// Pens, brushes, fonts and pictures. One that is still selected somewhere stays usable there.
UI_EXPORT bool DeleteObject(HGDIOBJ object);
UI_EXPORT int CountObjects();  // all that live, contexts included: for leak checks

// ---- device contexts

// Memory context; select a picture into it before drawing.
UI_EXPORT HDC CreateCompatibleDC(HDC like = 0);
// Context on a picture (the desktop, say) with its zero point at `origin`, clipped to `visible` in the
// picture's coordinates. Windows are painted through these.
UI_EXPORT HDC OpenDC(HBITMAP target, Point origin, Region visible);
UI_EXPORT bool DeleteDC(HDC dc);

UI_EXPORT int SaveDC(HDC dc);                            // the level to restore, from 1
UI_EXPORT bool RestoreDC(HDC dc, int level);             // -1: the last one saved
UI_EXPORT HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);  // the one selected before
UI_EXPORT HFONT GetCurrentFont(HDC dc);
UI_EXPORT HBITMAP GetCurrentBitmap(HDC dc);

// Pen and brush by value; SelectObject is not needed then.
UI_EXPORT void SetPen(HDC dc, const Pen& pen);
UI_EXPORT void SetBrush(HDC dc, const Brush& brush);

enum Rop2 {
  R2_BLACK = 1,
  R2_NOTMERGEPEN,
  R2_MASKNOTPEN,
  R2_NOTCOPYPEN,
  R2_MASKPENNOT,
  R2_NOT,
  R2_XORPEN,
  R2_NOTMASKPEN,
  R2_MASKPEN,
  R2_NOTXORPEN,
  R2_NOP,
  R2_MERGENOTPEN,
  R2_COPYPEN,
  R2_MERGEPENNOT,
  R2_MERGEPEN,
  R2_WHITE,
};
enum BackgroundMode { TRANSPARENT = 1, OPAQUE = 2 };

// Each returns the former value.
UI_EXPORT int SetROP2(HDC dc, int mode);
UI_EXPORT int SetBkMode(HDC dc, int mode);
UI_EXPORT Color SetBkColor(HDC dc, Color color);
UI_EXPORT Color SetTextColor(HDC dc, Color color);
UI_EXPORT Color GetBkColor(HDC dc);
UI_EXPORT Color GetTextColor(HDC dc);
// Drawing moves by it, on top of the context's own zero point.
UI_EXPORT Point SetOrigin(HDC dc, Point origin);
UI_EXPORT Point GetDeviceOrigin(HDC dc);  // zero point in the picture's coordinates, SetOrigin included

// Clipping narrows only; SaveDC and RestoreDC widen it again.
UI_EXPORT void IntersectClipRect(HDC dc, const Rect& rect);
UI_EXPORT void ExcludeClipRect(HDC dc, const Rect& rect);
UI_EXPORT void IntersectClipRegion(HDC dc, const Region& region);
UI_EXPORT Rect GetClipBox(HDC dc);

// ---- shapes, with the current pen, brush and drawing mode

UI_EXPORT Point MoveTo(HDC dc, Point point);
UI_EXPORT void LineTo(HDC dc, Point point);
UI_EXPORT void Polyline(HDC dc, std::span<const Point> points);
UI_EXPORT void Polygon(HDC dc, std::span<const Point> points);  // filled by alternation
// Several rings as one area: a ring inside another one is a hole.
UI_EXPORT void Polygons(HDC dc, std::span<const std::vector<Point>> rings);
UI_EXPORT void Rectangle(HDC dc, const Rect& rect);
UI_EXPORT void Ellipse(HDC dc, const Rect& rect);
// The counter-clockwise part of the ellipse in `rect`, from one angle over a sweep (degrees, 0 = right).
UI_EXPORT void Arc(HDC dc, const Rect& rect, double startDegrees, double sweepDegrees);
UI_EXPORT Color GetPixel(HDC dc, Point point);  // kNoColor outside

// These copy whatever the drawing mode is.
UI_EXPORT void FillRect(HDC dc, const Rect& rect, HBRUSH brush);
UI_EXPORT void FillSolid(HDC dc, const Rect& rect, Color color);
UI_EXPORT void FrameRect(HDC dc, const Rect& rect, Color color);  // one pixel, inside

// ---- blits

// Source and target may overlap.
UI_EXPORT bool BitBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY);
UI_EXPORT bool StretchBlt(HDC to, const Rect& target, HDC from, const Rect& source);

enum DrawPictureFlags {
  DP_NORMAL = 0,
  DP_DISABLED = 1,  // greyed
  DP_SELECTED = 2,  // tinted with the selection colour
};
// A picture with its transparency (alpha, or `key` as the transparent colour).
UI_EXPORT void DrawPicture(HDC dc, Point at, HBITMAP bitmap, const Rect& part = {}, Color key = kNoColor,
                           int flags = DP_NORMAL);

// ---- icons and cursors: pictures with transparency; a cursor has a hot spot

UI_EXPORT HICON CreateIcon(Bitmap picture, Point hotSpot = {});
UI_EXPORT bool DestroyIcon(HICON icon);
UI_EXPORT Size GetIconSize(HICON icon);
UI_EXPORT Point GetHotSpot(HCURSOR cursor);
UI_EXPORT const Bitmap* GetIconPicture(HICON icon);
UI_EXPORT bool DrawIcon(HDC dc, Point at, HICON icon, int flags = DP_NORMAL);

// Icons and cursors of the system, shared: not destroyed.
enum SystemIcon { IDI_APPLICATION = 32512, IDI_ERROR, IDI_QUESTION, IDI_WARNING, IDI_INFORMATION };
enum SystemCursor {
  IDC_ARROW = 32512,
  IDC_IBEAM = 32513,
  IDC_WAIT = 32514,
  IDC_CROSS = 32515,
  IDC_SIZENWSE = 32642,
  IDC_SIZENESW = 32643,
  IDC_SIZEWE = 32644,
  IDC_SIZENS = 32645,
  IDC_SIZEALL = 32646,
  IDC_NO = 32648,
  IDC_HAND = 32649,
};
UI_EXPORT HICON LoadSystemIcon(int which);
UI_EXPORT HCURSOR LoadSystemCursor(int which);

}  // namespace ui
