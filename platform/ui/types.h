// What every file of the window system shares: points, rectangles, colours and handles.
// Handles are numbers of a table, never pointers; they cross interfaces as 32-bit integers and 0 is "none".
// Message parameters also carry pointers, so they are as wide as one.
#pragma once

#include <algorithm>
#include <cstdint>

#define UI_EXPORT __attribute__((visibility("default")))

namespace ui {

using HANDLE32 = uint32_t;
using HWND = uint32_t;
using HMENU = uint32_t;
using HDC = uint32_t;
using HGDIOBJ = uint32_t;  // a pen, brush, font or picture
using HPEN = uint32_t;
using HBRUSH = uint32_t;
using HFONT = uint32_t;
using HBITMAP = uint32_t;
using HICON = uint32_t;
using HCURSOR = uint32_t;
using HIMAGELIST = uint32_t;

using UINT = uint32_t;
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;

// 0x00BBGGRR, also the layout of a pixel in memory.
using Color = uint32_t;
constexpr Color Rgb(int red, int green, int blue) {
  return static_cast<Color>((red & 255) | (green & 255) << 8 | (blue & 255) << 16);
}
constexpr int RedOf(Color color) { return static_cast<int>(color & 255); }
constexpr int GreenOf(Color color) { return static_cast<int>(color >> 8 & 255); }
constexpr int BlueOf(Color color) { return static_cast<int>(color >> 16 & 255); }
inline constexpr Color kNoColor = 0xFFFFFFFF;
// `share` 0 is all `under`, 255 all `over`.
constexpr Color MixColors(Color under, Color over, int share) {
  auto mix = [&](int below, int above) { return (above * share + below * (255 - share) + 127) / 255; };
  return Rgb(mix(RedOf(under), RedOf(over)), mix(GreenOf(under), GreenOf(over)),
             mix(BlueOf(under), BlueOf(over)));
}

struct Point {
  int32_t x = 0;
  int32_t y = 0;
  friend constexpr bool operator==(const Point&, const Point&) = default;
  friend constexpr Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
};

struct Size {
  int32_t cx = 0;
  int32_t cy = 0;
  friend constexpr bool operator==(const Size&, const Size&) = default;
};

// The right column and the bottom row lie outside.
struct Rect {
  int32_t left = 0;
  int32_t top = 0;
  int32_t right = 0;
  int32_t bottom = 0;

  static constexpr Rect At(Point corner, Size size) {
    return {corner.x, corner.y, corner.x + size.cx, corner.y + size.cy};
  }
  constexpr int32_t Width() const { return right - left; }
  constexpr int32_t Height() const { return bottom - top; }
  constexpr Size GetSize() const { return {Width(), Height()}; }
  constexpr Point TopLeft() const { return {left, top}; }
  constexpr Point Center() const { return {left + Width() / 2, top + Height() / 2}; }
  constexpr bool Empty() const { return left >= right || top >= bottom; }
  constexpr bool Contains(Point p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }
  constexpr bool Contains(const Rect& r) const {
    return r.left >= left && r.right <= right && r.top >= top && r.bottom <= bottom;
  }
  constexpr Rect Offset(int32_t dx, int32_t dy) const {
    return {left + dx, top + dy, right + dx, bottom + dy};
  }
  constexpr Rect Offset(Point by) const { return Offset(by.x, by.y); }
  constexpr Rect Inflate(int32_t dx, int32_t dy) const {
    return {left - dx, top - dy, right + dx, bottom + dy};
  }
  constexpr Rect Deflate(int32_t by) const { return Inflate(-by, -by); }
  // Empty (all zero) when they don't meet.
  constexpr Rect Intersect(const Rect& r) const {
    Rect both{std::max(left, r.left), std::max(top, r.top), std::min(right, r.right),
              std::min(bottom, r.bottom)};
    return both.Empty() ? Rect{} : both;
  }
  // The smallest rectangle around both; an empty one adds nothing.
  constexpr Rect Union(const Rect& r) const {
    if (Empty()) return r;
    if (r.Empty()) return *this;
    return {std::min(left, r.left), std::min(top, r.top), std::max(right, r.right),
            std::max(bottom, r.bottom)};
  }
  friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

// Moved into the area; a larger one shows its upper left corner.
constexpr Rect FitInto(const Rect& rect, const Rect& area) {
  const int32_t dx = std::min(area.right - rect.right, 0), dy = std::min(area.bottom - rect.bottom, 0);
  return rect.Offset(std::max(dx, area.left - rect.left), std::max(dy, area.top - rect.top));
}

constexpr uint32_t FlagIf(bool condition, uint32_t flag) { return condition ? flag : 0; }

// Words packed into message parameters; positions are signed 16-bit values.
constexpr uint32_t MakeLong(int low, int high) {
  return (static_cast<uint32_t>(low) & 0xFFFF) | (static_cast<uint32_t>(high) & 0xFFFF) << 16;
}
constexpr int LowWord(WPARAM value) { return static_cast<int>(value & 0xFFFF); }
constexpr int HighWord(WPARAM value) { return static_cast<int>(value >> 16 & 0xFFFF); }
constexpr LPARAM PackPoint(Point p) { return static_cast<LPARAM>(MakeLong(p.x, p.y)); }
constexpr Point UnpackPoint(LPARAM value) {
  return {static_cast<int16_t>(value & 0xFFFF), static_cast<int16_t>(value >> 16 & 0xFFFF)};
}

}  // namespace ui
