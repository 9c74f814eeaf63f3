/*
 * Small figures and texts are drawn into pictures in memory, and the pixels are compared with maps
 * of characters, exact colours or an earlier copy. White supplies a blank sheet, Marks turns one
 * into text, and Canvas holds the pen, brush and mode for a context. Some tests use coordinates
 * near the limits of int32_t, where clipping has to come out right without overflow. The text
 * tests measure with the fonts at hand and allow a few pixels where the shape of the letters
 * matters.
 */
#include <gtest/gtest.h>

#include <functional>

#include "os/text.h"
#include "ui/drawing/canvas.h"
#include "ui/drawing/outline_text.h"
#include "ui/drawing/picture.h"
#include "ui/drawing/scaled_picture.h"

namespace {

using namespace ui;

// Where a picture isn't white, as text: one line a row.
std::string Marks(HDC dc, int width, int height) {
  // Anything but pure white becomes '#'. A row ends with a line break, so a picture of 5 by 3
  // gives 18 characters.
  std::string marks;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) marks += GetPixel(dc, {x, y}) == 0xFFFFFF ? '.' : '#';
    marks += '\n';
  }
  return marks;
}

void SetPixel(HDC dc, Point point, Color color) { FillSolid(dc, Rect::At(point, {1, 1}), color); }

class White : public OffScreen {
 public:
  explicit White(Size size) : OffScreen(size) { FillSolid(*this, Rect::At({}, size), 0xFFFFFF); }
};

TEST(Drawing, LinesLeaveOutTheirLastPoint) {
  // From {4, 2} to {0, 0} the points are (4,2), (3,1), (2,1) and (1,0), and the end (0,0) is left
  // out: at x = 3 the exact height 1.5 becomes 1. By the same rule a line from a point to itself
  // draws nothing, and ends outside the picture are cut off.
  const struct {
    Point from, to;
    const char* marks;
  } cases[] = {
      {{0, 0}, {4, 0}, "####.\n.....\n.....\n"},   {{4, 0}, {0, 0}, ".####\n.....\n.....\n"},
      {{1, 0}, {1, 2}, ".#...\n.#...\n.....\n"},   {{0, 0}, {2, 2}, "#....\n.#...\n.....\n"},
      {{4, 2}, {0, 0}, ".#...\n..##.\n....#\n"},   {{3, 1}, {3, 1}, ".....\n.....\n.....\n"},
      {{-3, 1}, {99, 1}, ".....\n#####\n.....\n"},
  };
  for (const auto& c : cases) {
    White picture({5, 3});
    MoveTo(picture, c.from);
    LineTo(picture, c.to);
    EXPECT_EQ(Marks(picture, 5, 3), c.marks)
        << c.from.x << "," << c.from.y << " to " << c.to.x << "," << c.to.y;
  }
}

TEST(Drawing, LineFromFarAwayFollowsItsSlope) {
  White picture({20, 20});
  // The span of 2,000,000,000 still fits into 32 bits, but a product of two such spans needs 64.
  MoveTo(picture, {-1'000'000'000, -1'000'000'000});
  LineTo(picture, {1'000'000'000, 1'000'000'000});
  for (int i = 0; i < 20; ++i) EXPECT_EQ(GetPixel(picture, {i, i}), 0u);
}

TEST(Drawing, HugeFiguresShowTheirVisiblePart) {
  White picture({20, 20});
  Canvas canvas(picture);
  canvas.NoBrush();
  // A circle of radius 400,000,000 around (400000010, 0). At y = 19 its edge has moved by less
  // than a millionth of a pixel, so column 10 is black in all 20 rows and column 9 stays white.
  Ellipse(canvas, {10, -400'000'000, 800'000'010, 400'000'000});  // nearly a straight line here
  for (int y = 0; y < 20; ++y) EXPECT_EQ(GetPixel(picture, {10, y}), 0u);
  EXPECT_EQ(GetPixel(picture, {9, 10}), 0xFFFFFFu);

  const int32_t far = INT32_MAX;
  const Point corners[] = {{-far, -far}, {far, -far}, {far, far}, {-far, far}};
  canvas.Brush(0x00FF00);
  for (int width : {1, 3}) {
    canvas.Pen(0xFF0000, width, width > 1 ? PS_DASH : PS_SOLID);
    Polygon(canvas, corners);
    Rectangle(canvas, {-far, -far, far, far});
    Polyline(canvas, corners);
    TextOut(canvas, {far, -far}, u"far");
    // The target ends at x = -far + far = 0, just left of the picture, so nothing may change. The
    // source's right edge, far + far, doesn't fit into 32 bits.
    BitBlt(canvas, -far, 0, far, far, canvas, far, -far);
  }
  EXPECT_EQ(GetPixel(picture, {5, 5}), 0x00FF00u);
}

TEST(Drawing, RectanglesAndEllipsesLeaveOutRightAndBottom) {
  White picture({6, 5});
  Canvas canvas(picture);
  canvas.NoBrush();
  Rectangle(canvas, {1, 1, 5, 4});
  EXPECT_EQ(Marks(picture, 6, 5), "......\n.####.\n.#..#.\n.####.\n......\n");
  White round({7, 7});
  Canvas ellipse(round);
  ellipse.NoBrush();
  Ellipse(ellipse, {0, 0, 7, 7});
  EXPECT_EQ(Marks(round, 7, 7), "..###..\n.#...#.\n#.....#\n#.....#\n#.....#\n.#...#.\n..###..\n");
}

TEST(Drawing, InvertingModesRestoreWhatWasThere) {
  OffScreen picture({160, 120});
  for (int y = 0; y < 120; ++y) {
    for (int x = 0; x < 160; ++x) SetPixel(picture, {x, y}, Rgb(x, y * 2, x * y));
  }
  // A copy of the pixels, so drawing into the picture later doesn't change it.
  const Bitmap before = *GetBitmap(picture.Picture());
  const Point star[] = {{80, 5}, {130, 110}, {10, 40}, {150, 40}, {30, 110}};
  const std::pair<const char*, std::function<void(HDC)>> figures[] = {
      {"crossing lines", [&](HDC dc) { Polyline(dc, star); }},
      {"polygon", [&](HDC dc) { Polygon(dc, star); }},
      {"rectangle",
       [](HDC dc) {
         Rectangle(dc, {3, 3, 90, 70});
       }},
      {"ellipse",
       [](HDC dc) {
         Ellipse(dc, {3, 3, 150, 100});
       }},
      {"arc",
       [](HDC dc) {
         Arc(dc, {3, 3, 150, 100}, 20, 300);
       }},
      {"text",
       [](HDC dc) {
         TextOut(dc, {5, 50}, u"N 45° 12' 30\"");
       }},
      {"focus",
       [](HDC dc) {
         DrawFocusRect(dc, {3, 3, 50, 40});
       }},
  };
  // Drawing twice restores a pixel only if both passes touch it equally often. Three modes, three
  // styles, two widths and seven figures make 126 pairs of drawings on the same picture.
  for (int mode : {R2_NOTXORPEN, R2_XORPEN, R2_NOT}) {
    for (int style : {PS_SOLID, PS_DASH, PS_DOT}) {
      for (int width : {1, 4}) {
        for (const auto& [name, draw] : figures) {
          Canvas canvas(picture);
          canvas.Pen(0x0000FF, width, style).Brush(0x00C0FF).Mode(mode).TextColor(0x8000FF);
          draw(canvas);
          // The first pass must change something, or the comparison after the second would hold
          // even for a figure that draws nothing.
          EXPECT_NE(GetBitmap(picture.Picture())->pixels, before.pixels) << name;
          draw(canvas);
          ASSERT_EQ(GetBitmap(picture.Picture())->pixels, before.pixels)
              << name << ", mode " << mode << ", style " << style << ", width " << width;
        }
      }
    }
  }
}

TEST(Drawing, CrossingLinesMeetOnlyOnce) {
  White picture({9, 9});
  Canvas canvas(picture);
  canvas.Pen(0x0000FF).Mode(R2_NOTXORPEN);
  // The first line runs along row 4 and the last down column 4, so they cross at (4,4). On white
  // this mode gives the pen's colour, and a second touch would give white again.
  const Point cross[] = {{0, 4}, {8, 4}, {4, 0}, {4, 9}};
  Polyline(canvas, cross);
  EXPECT_EQ(GetPixel(picture, {4, 4}), 0x0000FFu);
}

TEST(Drawing, WindowsDrawOnlyWhereTheyAreSeen) {
  HBITMAP desktop = CreateBitmap(Size{8, 4}, 0xFFFFFF);
  Region visible(Rect{1, 1, 7, 4});
  visible.Subtract(Rect{3, 0, 5, 3});
  HDC dc = OpenDC(desktop, {1, 1}, visible);
  // Drops the damage noted so far, so that the next call reports only what the fill did.
  TakeDamage(desktop);
  // In the desktop's coordinates this is {1, 1, 101, 3}, as the origin lies at (1,1). The visible
  // part leaves columns 1, 2, 5 and 6 of rows 1 and 2. The clip box is in the context's own
  // coordinates, the damage in the desktop's.
  FillSolid(dc, {0, 0, 100, 2}, 0);
  EXPECT_EQ(GetClipBox(dc), (Rect{0, 0, 6, 3}));
  EXPECT_EQ(TakeDamage(desktop), (Rect{1, 1, 7, 3}));
  DeleteDC(dc);
  dc = OpenDC(desktop, {}, Rect{0, 0, 8, 4});
  EXPECT_EQ(Marks(dc, 8, 4), "........\n.##..##.\n.##..##.\n........\n");
  DeleteDC(dc);
  DeleteObject(desktop);
}

TEST(Drawing, OverlappingCopyWithinOnePicture) {
  for (int shift : {-2, 2}) {
    OffScreen picture({12, 3});
    for (int y = 0; y < 3; ++y) {
      for (int x = 0; x < 12; ++x) SetPixel(picture, {x, y}, Rgb(x, y, 0));
    }
    // Eight columns from 2 on go to 0 or to 4. With a shift of 2, copying from left to right would
    // overwrite column 4 before it was read; with -2 the other direction would do the same.
    BitBlt(picture, 2 + shift, 0, 8, 3, picture, 2, 0);
    for (int x = 2; x < 10; ++x) EXPECT_EQ(GetPixel(picture, {x + shift, 1}), Rgb(x, 1, 0));
  }
}

TEST(Drawing, SmallerPicturesKeepTheirLines) {
  Bitmap lines = {.size = {8, 2}, .pixels = std::vector<uint32_t>(16, 0xFFFFFFFF)};
  // Columns 1 and 6 of both rows are black. Taking every second column would lose one of them, so
  // the result has to depend on both columns behind each target pixel.
  for (const int at : {1, 6, 9, 14}) lines.pixels[at] = 0xFF000000;
  White picture({4, 1});
  DrawScaled(picture, {0, 0, 4, 1}, lines);
  EXPECT_EQ(Marks(picture, 4, 1), "#..#\n");
}

TEST(Drawing, HandlesThatAreGoneDoNoHarm) {
  DeleteDC(CreateCompatibleDC());  // the first context brings the stock objects
  const int before = CountObjects();
  HDC dc = CreateCompatibleDC();
  HBITMAP bitmap = CreateBitmap(Size{4, 4}, 0xFFFFFF);
  SelectObject(dc, bitmap);
  // The handle is gone at once, but the picture lives on while the context has it selected.
  // DeleteDC then frees it, which is why the count at the end is back where it was.
  EXPECT_TRUE(DeleteObject(bitmap));
  EXPECT_FALSE(DeleteObject(bitmap));
  MoveTo(dc, {});
  LineTo(dc, {3, 0});  // on the picture that is still selected
  EXPECT_EQ(GetPixel(dc, {}), 0u);
  DeleteDC(dc);
  LineTo(dc, {3, 3});
  EXPECT_EQ(SelectObject(dc, GetStockObject(BLACK_PEN)), 0u);
  EXPECT_EQ(GetPixel(dc, {}), kNoColor);
  EXPECT_EQ(CreateBitmap(Size{0, 5}), 0u);
  EXPECT_EQ(CountObjects(), before);
}

TEST(Drawing, PicturesSurviveTheirFile) {
  // The top bytes have to come back as well, and 0x00FF0000 must keep its colour although its top
  // byte is 0.
  Bitmap picture{{3, 2}, {0xFF0000FF, 0x8000FF00, 0x00FF0000, 0xFFFFFFFF, 0xFF000000, 0x40102030}, true};
  std::vector<uint8_t> data = EncodePng(picture);
  std::optional<Bitmap> read = DecodePng(data);
  ASSERT_TRUE(read);
  EXPECT_EQ(read->pixels, picture.pixels);
  data.resize(data.size() / 2);
  EXPECT_FALSE(DecodePng(data));
  EXPECT_FALSE(DecodePng({}));
}

TEST(Text, MeasuresOfTheDialogFont) {
  HFONT font = GetStockObject(DEFAULT_GUI_FONT);
  EXPECT_EQ(DialogBaseUnits(font), (Size{6, 13}));
  std::u16string text = u"Größe 12,5 m \U0001F4CD";
  // One entry for each UTF-16 unit: the last character takes two units and so has two entries.
  // Equal neighbours still count as sorted.
  std::vector<int> ends = MeasureCharacters(font, text);
  ASSERT_EQ(ends.size(), text.size());
  EXPECT_EQ(ends.back(), MeasureText(font, text).cx);
  EXPECT_TRUE(std::is_sorted(ends.begin(), ends.end()));
}

TEST(Text, AccessKeys) {
  // The underlined place counts in the text without its marks: "Q&&A &now" becomes "Q&A now" with
  // the n at 4. Without an access key the place is -1 and the key 0.
  const struct {
    const char16_t* given;
    const char16_t* text;
    int underlined;
    char16_t key;
  } cases[] = {{u"&Apply", u"Apply", 0, u'A'},
               {u"Save &as", u"Save as", 5, u'A'},
               {u"Fish && chips", u"Fish & chips", -1, 0},
               {u"Q&&A &now", u"Q&A now", 4, u'N'},
               {u"tail&", u"tail", -1, 0},
               {u"", u"", -1, 0}};
  for (const auto& c : cases) {
    PrefixedText parsed = ParsePrefix(c.given);
    EXPECT_EQ(parsed.text, c.text);
    EXPECT_EQ(parsed.underlined, c.underlined);
    EXPECT_EQ(parsed.key, c.key);
  }
}

// The box around everything that isn't white.
Rect InkBox(HDC dc, Size size) {
  Rect box;
  for (int y = 0; y < size.cy; ++y) {
    for (int x = 0; x < size.cx; ++x) {
      // Right and bottom lie one past the last pixel: a single one at (3,4) gives {3, 4, 4, 5}.
      if (GetPixel(dc, {x, y}) != 0xFFFFFF) box = box.Union(Rect::At({x, y}, {1, 1}));
    }
  }
  return box;
}

TEST(Text, StandsWhereItIsAskedTo) {
  const Rect box{10, 10, 110, 50};
  const Size size{120, 60};
  const struct {
    uint32_t flags;
    std::function<bool(const Rect&)> check;
  } cases[] = {
      {DT_SINGLELINE, [&](const Rect& r) { return r.left <= 12 && r.top <= 14; }},
      {DT_SINGLELINE | DT_RIGHT | DT_BOTTOM, [&](const Rect& r) { return r.right >= 108 && r.bottom >= 46; }},
      {DT_SINGLELINE | DT_CENTER | DT_VCENTER,
       [&](const Rect& r) {
         // The edges of the box add up to 10 + 110 = 120 and 10 + 50 = 60. A sum is twice the
         // centre, so 3 allows one and a half pixels.
         return std::abs(r.left + r.right - 120) <= 3 && std::abs(r.top + r.bottom - 60) <= 4;
       }},
  };
  for (const auto& c : cases) {
    White picture(size);
    Canvas(picture).Text(u"HEH", box, c.flags);
    Rect ink = InkBox(picture, size);
    EXPECT_TRUE(c.check(ink)) << c.flags << ": " << ink.left << "," << ink.top << "," << ink.right << ","
                              << ink.bottom;
  }
}

// A character that no font has is a box.
TEST(Text, ShowsNamesOfManyCountries) {
  const auto picture = [](std::u16string_view text) {
    White sheet({40, 20});
    TextOut(sheet, {2, 2}, text);
    return GetBitmap(sheet.Picture())->pixels;
  };
  for (const char16_t* text : {u"ß", u"Ж", u"ع", u"測", u"の"}) {
    EXPECT_NE(picture(text), picture(u"\uE123")) << os::ToUtf8(text);
    EXPECT_GT(OutlineFont::For({}).Width(text), 0) << os::ToUtf8(text);
  }
}

TEST(Text, BreaksLinesBetweenWords) {
  OffScreen picture({10, 10});
  int word = MeasureText(0, u"station").cx, line = GetTextMetrics(0).height;
  // Wide enough for two words with the blank between them, but not for three. With the line after
  // the break that makes three lines. DT_CALCRECT only fits the rectangle.
  Rect fitted{0, 0, word * 2 + 12, 0};
  DrawText(picture, u"station station station\r\nstation", fitted, DT_CALCRECT | DT_WORDBREAK);
  EXPECT_EQ(fitted.Height(), 3 * line);
  EXPECT_EQ(fitted.Width(), MeasureText(0, u"station station").cx);
  // A word that never fits still ends, and keeps its letters together.
  Rect narrow{0, 0, 5, 0};
  DrawText(picture, u"station a", narrow, DT_CALCRECT | DT_WORDBREAK);
  EXPECT_EQ(narrow.Height(), 2 * line);
  EXPECT_EQ(narrow.Width(), word);
}

}  // namespace
