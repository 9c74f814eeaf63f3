/*
 * Checks colours, symbols and the screen display, for the most part by the pixels that they leave.
 * A drawing test sets up a symbol, draws on a Sheet and reads single pixels, or compares the whole
 * bitmap with that of a second sheet or an earlier moment. ForeignSymbol notes the calls it gets
 * instead of drawing, which shows when the display sets a symbol up and resets it. The tests of
 * symbols at the end go round the display and ask the objects themselves for copies, streams and
 * boundaries.
 */
#include "com/object.h"
#include "com/stream.h"
#include "geodb/testing/workspace.h"
#include "idl/host_labels.h"
#include "map/testing/canvas.h"

namespace map::testing {

// Each component has to be kept until the others come: an RGB value alone can't hold the
// saturation of black or the hue of a grey.
TEST(Colours, ComponentsComeInAnyOrder) {
  const auto colour = New<IHostRgbColor>(CLSID_HostRgbColor);
  colour->put_Saturation(100);
  colour->put_Brightness(59);
  colour->put_Hue(244);
  uint32_t value = 0;
  EXPECT_EQ(colour->get_Value(&value), S_OK);
  // Brightness 59 % of 255 is 150 for blue. Hue 244 is 4 of the 60 degrees from blue towards
  // magenta, so red is 150 * 4 / 60 = 10, and full saturation leaves green at 0.
  EXPECT_EQ(value, ui::Rgb(10, 0, 150));
  colour->put_Value(0x336699);  // exactly, though whole percents don't hold it
  EXPECT_EQ(colour->get_Value(&value), S_OK);
  EXPECT_EQ(value, 0x336699u);
}

TEST(Drawing, UndoableLinesRestoreThePicture) {
  for (const ui::Color ground : {0xFFFFFFu, 0x336699u}) {
    Sheet sheet(100, 60, ground);
    // A copy, since Pixels() refers to the live bitmap, which the drawing below changes.
    const ui::Bitmap before = sheet.Pixels();
    const auto line = LineSymbol(0x0000FF, 3);
    line.As<IHostSymbol>()->put_RasterOperation(hostRasterNotXor);
    const auto draw = [&] {
      // The path crosses itself at (50, 30). Were its pieces drawn one by one, the second would
      // undo the first there.
      sheet.Draw(line.As<IHostSymbol>(), Line({{10, 10}, {90, 50}, {10, 50}, {90, 10}}));
    };
    draw();
    // The operation gives not (ground xor pen). On white, 0xFFFFFF xor 0x0000FF is 0xFFFF00,
    // inverted 0x0000FF; on 0x336699 it is 0x336666, inverted 0xCC9999. The same step done twice
    // gives the ground back.
    EXPECT_EQ(sheet.At(50, 30), ground == 0xFFFFFF ? 0x0000FFu : 0xCC9999u);
    draw();
    EXPECT_EQ(sheet.Pixels().pixels, before.pixels);
  }
}

// Draws each marker by two routes, through the display and by calling the symbol directly on the
// context, and wants the same pixels from both. Sizes 6 and 12 have an outline, 1 and 5 have none.
TEST(Drawing, MarkersLookTheSameStampedAndDrawn) {
  for (int32_t style = hostMarkerCircle; style <= hostMarkerDiamond; ++style) {
    for (const double size : {1.0, 5.0, 6.0, 12.0}) {
      const auto marker = New<IHostSimpleMarkerSymbol>(CLSID_HostSimpleMarkerSymbol);
      marker->put_Style(static_cast<HostMarkerStyle>(style));
      marker->put_Size(size);
      marker->put_HasOutline(size > 5 ? VARIANT_TRUE : VARIANT_FALSE);
      marker->put_Color(Colour(0x3040F0));
      Sheet stamped(30, 30), drawn(30, 30);
      stamped.Draw(marker.As<IHostSymbol>(), NewPoint(15, 15));
      const auto symbol = marker.As<IHostSymbol>();
      // Straight to the context of the cache, without StartDrawing; the symbol needs its own setup
      // and reset here.
      EXPECT_EQ(symbol->SetupDC(drawn.DC(), drawn.transformation()), S_OK);
      EXPECT_EQ(symbol->Draw(NewPoint(15, 15)), S_OK);
      EXPECT_EQ(symbol->ResetDC(), S_OK);
      EXPECT_EQ(stamped.Pixels().pixels, drawn.Pixels().pixels) << style << " " << size;
      EXPECT_EQ(stamped.At(15, 15), 0x3040F0u) << style << " " << size;
    }
  }
}

// The line begins in metres of a projected system, and the pointer comes in degrees. The feedback
// has to bring the pointer into the system of the start.
TEST(Drawing, LinesFollowThePointerFromPointsOfOtherReferences) {
  const Ref<IHostPoint> start = NewPoint(500000, 5300000), pointer = NewPoint(15.01, 47.86);
  start->put_SpatialReference(Reference(32633));
  pointer->put_SpatialReference(Reference(4326));
  const auto feedback = New<IHostFeedback>(CLSID_HostLineFeedback);
  Ref<IHostGeometry> line;
  Ref<IHostEnvelope> extent;
  double x = 0, y = 0;
  EXPECT_EQ(feedback->Start(start.As<IHostGeometry>()), S_OK);
  EXPECT_EQ(feedback->AddPoint(pointer), S_OK);
  EXPECT_EQ(feedback->Stop(line.Out()), S_OK);
  EXPECT_EQ(line->get_Envelope(extent.Out()), S_OK);
  extent->get_Width(&x);
  extent->get_Height(&y);
  // An easting of 500000 is the meridian of 15 degrees in this zone. The pointer is 0.01 degrees
  // east of it, about 748 m at this latitude; without a conversion the width would be nearly
  // 500000.
  EXPECT_NEAR(x, 748, 1);
  EXPECT_LT(y, 1000);
}

// Symbols of other servers draw themselves on the context that they are given.
class ForeignSymbol final : public com::Object<ForeignSymbol, IHostSymbol> {
 public:
  // One word for each call, in order, so that a whole course of calls compares as one string.
  std::string calls;
  HRESULT SetupDC(uint32_t hDC, IHostDisplayTransformation* Transformation) override {
    EXPECT_TRUE(hDC && Transformation);
    calls += "setup ";
    return S_OK;
  }
  HRESULT ResetDC() override {
    calls += "reset ";
    return S_OK;
  }
  HRESULT Draw(IHostGeometry*) override {
    calls += "draw ";
    return S_OK;
  }
  HRESULT QueryBoundary(uint32_t, IHostDisplayTransformation*, IHostGeometry*, IHostGeometry*) override {
    // This class offers IHostSymbol alone and no ISymbolStyle, so the display can't learn its look
    // and has to call it.
    return E_NOTIMPL;
  }
  HRESULT get_RasterOperation(HostRasterOperation*) override { return E_NOTIMPL; }
  HRESULT put_RasterOperation(HostRasterOperation) override { return E_NOTIMPL; }
};

// The setup waits for the first geometry that has something to draw, serves for all that follow,
// and is undone when another symbol comes or the drawing finishes.
TEST(Drawing, ForeignSymbolsDrawThemselves) {
  Sheet sheet(10, 10);
  const Ref<ForeignSymbol> symbol = com::Make<ForeignSymbol>();
  sheet.display->StartDrawing(0, 0);
  sheet.display->SetSymbol(symbol);
  sheet.display->DrawPoint(New<IHostGeometry>(CLSID_HostPoint));  // empty: nothing
  EXPECT_EQ(symbol->calls, "");
  sheet.display->DrawPoint(NewPoint(1, 1));
  sheet.display->DrawPoint(NewPoint(2, 2));
  sheet.display->SetSymbol(LineSymbol(0, 1).As<IHostSymbol>());
  // Two points share one setup, and the reset came with the change to the line symbol.
  EXPECT_EQ(symbol->calls, "setup draw draw reset ");
  sheet.display->SetSymbol(symbol);
  sheet.display->DrawPoint(NewPoint(1, 1));
  sheet.display->FinishDrawing();
  // Taken up again, the symbol is set up anew, and FinishDrawing does the reset.
  EXPECT_EQ(symbol->calls, "setup draw draw reset setup draw reset ");
}

TEST(Drawing, FiltersNestAndLetShineThrough) {
  Sheet sheet(20, 20);
  const auto fill = New<IHostSimpleFillSymbol>(CLSID_HostSimpleFillSymbol);
  fill->put_Color(Colour(0x0000FF));
  const auto half = New<IHostTransparencyFilter>(CLSID_HostTransparencyFilter);
  half->put_Opacity(128);
  // Each putref_Filter with a filter opens a level and each null closes one, so the two loops have
  // to run equally often, and the second before FinishDrawing.
  const auto draw = [&](int filters) {
    sheet.Clear();
    sheet.display->StartDrawing(0, 0);
    for (int i = 0; i < filters; ++i) EXPECT_EQ(sheet.display->putref_Filter(half), S_OK);
    sheet.display->SetSymbol(fill.As<IHostSymbol>());
    EXPECT_EQ(sheet.display->DrawPolygon(Area({{2, 2}, {18, 2}, {18, 18}, {2, 18}})), S_OK);
    for (int i = 0; i < filters; ++i) EXPECT_EQ(sheet.display->putref_Filter(nullptr), S_OK);
    sheet.display->FinishDrawing();
    return sheet.At(10, 10);
  };
  EXPECT_EQ(draw(0), 0x0000FFu);
  // An opacity of 128 in 255 leaves 127 parts of the white ground: 0x7F in the two channels that
  // the fill has at 0. The third is 0xFF in both colours and stays.
  EXPECT_EQ(draw(1), 0x7F7FFFu);
  EXPECT_EQ(draw(2), 0xBFBFFFu);  // a quarter
}

// The point is in metres, the sheet in degrees. It must land in the right place without its own
// coordinates being changed.
TEST(Drawing, GeometriesInOtherSystemsAreDrawnFromCopies) {
  Sheet sheet(100, 100);
  sheet.Show(16, 47.9, 17, 48.5, Reference(4326));
  const Ref<IHostPoint> point = NewPoint(601500, 5340000);  // zone 33 north: 16.36, 48.21
  point->put_SpatialReference(Reference(32633));
  const auto marker = New<IHostSimpleMarkerSymbol>(CLSID_HostSimpleMarkerSymbol);
  sheet.Draw(marker.As<IHostSymbol>(), point);
  double x = 0;
  point->get_X(&x);
  EXPECT_EQ(x, 601500);
  int32_t column = 0, row = 0;
  EXPECT_EQ(sheet.transformation()->FromMapPoint(point, &column, &row), S_OK);
  // The sheet shows one degree on 100 pixels, so 16.36 lies 0.36 * 100 = 36 pixels from the left
  // edge at 16.
  EXPECT_NEAR(column, 36, 2);
  EXPECT_EQ(sheet.At(column, row), 0u);
}

TEST(Drawing, DashesAndArcsReachBeyondTheSheet) {
  // A line from far outside shows the same dashes as its piece inside, a multiple of the pattern shorter.
  const auto dashed = LineSymbol(0, 0.75, hostLineDash);
  // The two starts are 15,999,984 units apart, which is 999,999 times 16, so a pattern whose
  // length divides 16 is at the same point in both when it enters the sheet.
  Sheet whole(200, 20), piece(200, 20);
  whole.Draw(dashed.As<IHostSymbol>(), Line({{-16e6, 10}, {16e6, 10}}));
  piece.Draw(dashed.As<IHostSymbol>(), Line({{-16, 10}, {400, 10}}));
  EXPECT_EQ(whole.Pixels().pixels, piece.Pixels().pixels);

  Sheet round(100, 100);
  const Ref<IHostCircularArc> circle = New<IHostCircularArc>(CLSID_HostCircularArc);
  circle->PutCoordsByAngle(NewPoint(50, 50), 0, 6.283185307179586, 40);
  const Ref<IHostPolyline> line = New<IHostPolyline>(CLSID_HostPolyline);
  line.As<IHostCurve>()->AddSegment(circle.As<IHostSegment>());
  round.Draw(LineSymbol(0, 0.75).As<IHostSymbol>(), line);
  // The circle has a radius of 40 around the middle: 50 + 40 and 50 - 40 on the axes, and 50 + 40
  // * 0.707 = 78 on the diagonal.
  for (const ui::Point at : {ui::Point{90, 50}, {10, 50}, {50, 90}, {78, 78}})
    EXPECT_EQ(round.At(at.x, at.y), 0u);
}

TEST(Drawing, TextsStandAtTheirPlaces) {
  const auto text = New<IHostTextSymbol>(CLSID_HostTextSymbol);
  text->put_Size(12);
  // Which part of the text around (50, 50) holds ink: left, right, above, below.
  const auto sides = [&](HostHorizontalAlignment across, HostVerticalAlignment up, IHostGeometry* place) {
    text->put_HorizontalAlignment(across);
    text->put_VerticalAlignment(up);
    // A new sheet for each case, or Ink would find the texts of earlier ones too.
    Sheet sheet(100, 100);
    sheet.display->StartDrawing(0, 0);
    sheet.display->SetSymbol(text.As<IHostSymbol>());
    EXPECT_EQ(sheet.display->DrawText(place, String(u"HHHH").get()), S_OK);
    sheet.display->FinishDrawing();
    const ui::Rect ink = sheet.Ink();
    std::string found;
    // Three pixels either side of the point are left out, so that a letter's edge reaching
    // slightly over it doesn't count.
    if (ink.left < 47) found += "left ";
    if (ink.right > 53) found += "right ";
    if (ink.top < 47) found += "above ";
    if (ink.bottom > 53) found += "below ";
    return found;
  };
  const Ref<IHostPoint> point = NewPoint(50, 50);
  // Aligned left, the text starts at the point and runs right; on the baseline, the letters stand
  // above it.
  EXPECT_EQ(sides(hostAlignLeft, hostAlignBaseline, point), "right above ");
  EXPECT_EQ(sides(hostAlignRight, hostAlignTop, point), "left below ");
  EXPECT_EQ(sides(hostAlignCenter, hostAlignMiddle, point), "left right above below ");
  // Along this line the text runs up the sheet, hence above, and the tops of its letters point
  // left.
  EXPECT_EQ(sides(hostAlignLeft, hostAlignBottom, Line({{50, 50}, {50, 90}})), "left above ");  // upwards
  // A quarter turn at a point gives the same picture as the upright line: angles run
  // counterclockwise.
  text->put_Angle(1.5707963267948966);
  EXPECT_EQ(sides(hostAlignLeft, hostAlignBaseline, point), "left above ");
}

// A copy needs a colour object of its own. If it shared that of the original, the change below
// would reach both and they would still be equal.
TEST(Symbols, CopiesAreEqualUntilOneChanges) {
  const auto fill = New<IHostSimpleFillSymbol>(CLSID_HostSimpleFillSymbol);
  fill->put_Color(Colour(0x123456));
  Ref<IHostClone> copy;
  VARIANT_BOOL equal = VARIANT_FALSE;
  ASSERT_EQ(fill.As<IHostClone>()->Clone(copy.Out()), S_OK);
  EXPECT_EQ(copy->IsEqual(fill.As<IHostClone>(), &equal), S_OK);
  EXPECT_TRUE(equal);
  Ref<IHostColor> colour;
  fill->get_Color(colour.Out());
  // Changes the fill through the colour that it handed out, without calling the fill itself.
  colour->put_Value(0);
  EXPECT_EQ(copy->IsEqual(fill.As<IHostClone>(), &equal), S_OK);
  EXPECT_FALSE(equal);
}

TEST(Symbols, DamagedStreamsAreRefused) {
  const auto line = LineSymbol(0x0000FF, 2);
  const Ref<IStream> stream = com::NewMemoryStream();
  ASSERT_EQ(line.As<IPersistStream>()->Save(stream, true), S_OK);
  std::vector<std::byte> bytes;
  ASSERT_EQ(com::ReadAll(stream, &bytes), S_OK);
  // Each length short of the whole is tried, from an empty stream to one that lacks the last byte.
  for (std::size_t size = 0; size < bytes.size(); ++size) {
    const std::vector<std::byte> part(bytes.begin(), bytes.begin() + size);
    EXPECT_TRUE(FAILED(line.As<IPersistStream>()->Load(com::NewMemoryStream(part)))) << size;
  }
  // The style is the last field of a line, so this byte puts it beyond the range that
  // StoredLine::Fields allows.
  bytes.back() = std::byte{0x7F};  // no such dashes
  EXPECT_EQ(line.As<IPersistStream>()->Load(com::NewMemoryStream(bytes)), E_FAIL);
  double width = 0;
  line->get_Width(&width);
  // After all the failed loads the line still has its own width: a load that fails must leave the
  // symbol as it was.
  EXPECT_EQ(width, 2);
}

TEST(Symbols, BoundariesAreInMapUnits) {
  Sheet sheet(100, 100);
  sheet.Show(0, 0, 1000, 1000);  // 10 units a pixel
  const auto marker = New<IHostSimpleMarkerSymbol>(CLSID_HostSimpleMarkerSymbol);
  marker->put_Size(6);
  const auto ring = New<IHostRing>(CLSID_HostRing);
  ASSERT_EQ(
      marker.As<IHostSymbol>()->QueryBoundary(sheet.DC(), sheet.transformation(), NewPoint(500, 500), ring),
      S_OK);
  Ref<IHostEnvelope> box;
  double width = 0;
  ring->get_Envelope(box.Out());
  box->get_Width(&width);
  // 6 points are 8 pixels at 96 to the inch, and at 10 units a pixel that makes 80.
  EXPECT_NEAR(width, 80, 1e-9);
}

}  // namespace map::testing
