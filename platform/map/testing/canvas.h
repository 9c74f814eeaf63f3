// A display without a window and what is drawn on it, in short.
#pragma once

#include "geodb/testing/workspace.h"
#include "idl/host_symbols.h"
#include "ui/drawing/picture.h"

namespace map::testing {

using com::Ref;
using com::String;
using com::Variant;
using geodb::testing::New;
using geodb::testing::NewPoint;

// Tries the code as a projected system first and as a geographic one after that: 32633 is found at
// once, 4326 on the second try. A code that is neither fails the test that asked.
inline Ref<IHostSpatialReference> Reference(int32_t code) {
  Ref<IHostSpatialReference> reference;
  const auto factory = New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory);
  if (FAILED(factory->CreateProjectedCoordinateSystem(code, reference.Out()))) {
    EXPECT_EQ(factory->CreateGeographicCoordinateSystem(code, reference.Out()), S_OK);
  }
  return reference;
}

inline Ref<IHostColor> Colour(uint32_t value) {
  const auto colour = New<IHostColor>(CLSID_HostToolColor);
  colour->put_Value(value);
  return colour;
}

// The answers of the setters aren't checked. A width out of range, such as -1, would leave the
// line at its default of 1.
inline Ref<IHostSimpleLineSymbol> LineSymbol(uint32_t colour, double width,
                                             HostLineStyle style = hostLineSolid) {
  const auto line = New<IHostSimpleLineSymbol>(CLSID_HostSimpleLineSymbol);
  line->put_Color(Colour(colour));
  line->put_Width(width);
  line->put_Style(style);
  return line;
}

// Any kind will do that can be filled as a point collection; Area uses the same loop for rings.
inline Ref<IHostGeometry> Line(std::initializer_list<HostPointRecord> points,
                               const CLSID& kind = CLSID_HostPolyline) {
  const auto line = New<IHostPointCollection>(kind);
  for (const HostPointRecord& at : points) line->AddPoint(NewPoint(at.x, at.y));
  return line.As<IHostGeometry>();
}
// The corners are given once each, without repeating the first at the end.
inline Ref<IHostGeometry> Area(std::initializer_list<HostPointRecord> points) {
  return Line(points, CLSID_HostRing);
}

// Map units are pixels at first, with y running up.
class Sheet {
 public:
  // The order matters. The frame and the bounds need the display, and Clear needs the cache, whose
  // bitmap it fills. DC() asks for cache 0 by number, hence the check that the first one gets it.
  Sheet(int32_t width, int32_t height, ui::Color ground = 0xFFFFFF) : ground_(ground) {
    display = New<IHostScreenDisplay>(CLSID_HostScreenDisplay);
    const HostDeviceRect frame{0, 0, width, height};
    transformation()->put_DeviceFrame(&frame);
    Show(0, 0, width, height);
    int16_t cache = -1;
    EXPECT_EQ(display->AddCache(&cache), S_OK);
    EXPECT_EQ(cache, 0);
    Clear();
  }
  // The bounds are in units of the reference, which is set first. A call without one takes away
  // the reference of an earlier call.
  void Show(double x0, double y0, double x1, double y1, IHostSpatialReference* reference = nullptr) {
    const auto bounds = New<IHostEnvelope>(CLSID_HostEnvelope);
    bounds->PutCoords(x0, y0, x1, y1);
    transformation()->putref_SpatialReference(reference);
    EXPECT_EQ(transformation()->put_VisibleBounds(bounds), S_OK);
  }
  Ref<IHostDisplayTransformation> transformation() const {
    Ref<IHostDisplayTransformation> transformation;
    display->get_DisplayTransformation(transformation.Out());
    return transformation;
  }
  ui::HDC DC() const {
    uint32_t dc = 0;
    EXPECT_EQ(display->get_CacheDC(0, &dc), S_OK);
    return dc;
  }
  void Clear() { ui::FillSolid(DC(), ui::Rect::At({}, Pixels().size), ground_); }
  // DrawPolyline serves for points as well: the marker tests pass them through here.
  void Draw(IHostSymbol* symbol, IHostGeometry* geometry) {
    EXPECT_EQ(display->StartDrawing(0, 0), S_OK);
    EXPECT_EQ(display->SetSymbol(symbol), S_OK);
    EXPECT_EQ(display->DrawPolyline(geometry), S_OK);
    EXPECT_EQ(display->FinishDrawing(), S_OK);
  }
  const ui::Bitmap& Pixels() const { return *ui::GetBitmap(ui::GetCurrentBitmap(DC())); }
  // Cuts off the top byte, so that a pixel compares equal to a plain colour such as 0x0000FF.
  ui::Color At(int32_t x, int32_t y) const { return Pixels().Row(y)[x] & 0xFFFFFF; }
  // Right and bottom lie one past the last pixel: a single dot at (3, 4) gives {3, 4, 4, 5}. A
  // blank sheet gives the rectangle as it is by default.
  ui::Rect Ink() const {  // around all that isn't ground
    ui::Rect ink;
    for (int32_t y = 0; y < Pixels().size.cy; ++y) {
      for (int32_t x = 0; x < Pixels().size.cx; ++x) {
        if (At(x, y) != ground_) ink = ink.Union({x, y, x + 1, y + 1});
      }
    }
    return ink;
  }
  void Save(const std::string& path) const { ui::SavePng(ui::GetCurrentBitmap(DC()), path); }

  // Open to the tests that need filters, texts or several symbols within one drawing, which Draw
  // doesn't offer.
  Ref<IHostScreenDisplay> display;

 private:
  ui::Color ground_;
};

}  // namespace map::testing
