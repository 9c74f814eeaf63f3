// A display: draws on a map's transformation into a window or into pictures of its own (caches).
//
// Each StartDrawing opens a pass with a device context, a symbol and filters of its own; passes nest, so that
// a figure can be drawn while the map is. The room's own symbols are drawn by a painter that keeps what it
// prepared; symbols of other servers draw themselves between SetupDC and ResetDC.
#pragma once

#include <functional>
#include <memory>

#include "idl/host_drawing_reach.h"
#include "map/core/blending.h"
#include "map/core/symbol_drawing.h"
#include "map/display/transformation.h"
#include "map/symbols/symbol_object.h"
#include "ui/windows/window.h"

namespace map {

class Display final : public com::Object<Display, IHostScreenDisplay, IHostDrawingReach> {
 public:
  HRESULT FinalConstruct();
  void FinalRelease();

  // IHostDisplay
  HRESULT get_DisplayTransformation(IHostDisplayTransformation** Transformation) override;
  HRESULT putref_Filter(IHostDisplayFilter* Filter) override;
  HRESULT StartDrawing(uint32_t hDC, int16_t Cache) override;
  HRESULT FinishDrawing() override;
  HRESULT get_hDC(uint32_t* hDC) override;
  HRESULT get_DrawingExtent(IHostEnvelope** Extent) override;
  HRESULT SetSymbol(IHostSymbol* Symbol) override;
  HRESULT DrawPoint(IHostGeometry* Point) override { return Draw(Point, nullptr); }
  HRESULT DrawMultipoint(IHostGeometry* Multipoint) override { return Draw(Multipoint, nullptr); }
  HRESULT DrawPolyline(IHostGeometry* Polyline) override { return Draw(Polyline, nullptr); }
  HRESULT DrawPolygon(IHostGeometry* Polygon) override { return Draw(Polygon, nullptr); }
  HRESULT DrawText(IHostGeometry* Place, BSTR Text) override { return Draw(Place, &Text); }

  // IHostScreenDisplay
  HRESULT get_hWnd(int32_t* hWnd) override { return Put(static_cast<int32_t>(window_), hWnd); }
  HRESULT put_hWnd(int32_t hWnd) override {
    window_ = static_cast<ui::HWND>(hWnd);
    return S_OK;
  }
  HRESULT AddCache(int16_t* Cache) override;
  HRESULT get_CacheDC(int16_t Cache, uint32_t* hDC) override;
  HRESULT DrawCache(uint32_t hDC, int16_t Cache, const HostDeviceRect* DeviceRect,
                    const HostDeviceRect* CacheRect) override;
  HRESULT Invalidate(IHostEnvelope* Extent, int32_t Cache) override;
  HRESULT get_PictureCount(int32_t* Count) override { return Put(pictureCount_, Count); }

  // IHostDrawingReach
  HRESULT DrawnWithin(double Distance) override;
  HRESULT DrawnBeside(double Distance) override;

  // ---- for the map
  Transformation& View() { return *transformation_; }
  void PictureShown() { ++pictureCount_; }
  // Takes the place of redrawing the window; null: the window's own.
  using Redraw = std::function<void(IHostEnvelope* extent)>;
  void OnInvalidate(Redraw redraw) { redraw_ = std::move(redraw); }
  // Opens a pass on a picture of the caller's that draws `area` only, exactly as a pass over everything
  // would: what lies near enough to reach into the area belongs to the drawing extent.
  HRESULT StartArea(ui::HDC picture, const ui::Rect& area);
  // Farthest that anything has been drawn beyond its object, in pixels, and what is assumed at first.
  int Reach() const;

 private:
  struct Cache {
    ui::HDC dc = 0;
    ui::HBITMAP picture = 0;
  };
  struct Pass {
    ui::HDC dc = 0;
    int level = 0;            // of what was saved in it
    bool ofWindow = false;    // the context is released at the end
    bool ownPicture = false;  // its pixels may be written directly
    geometry::Box extent;     // empty: all that is visible
    com::Ref<IHostSymbol> symbol;
    com::Ref<ISymbolStyle> style;  // null: the symbol draws itself
    bool symbolIsSetUp = false;
    uint32_t symbolChanges = 0, viewChanges = 0;  // as of the painter's preparation
    bool prepared = false;
    SymbolPainter painter;
    int beside = 0;  // how far from their objects its texts stand, in pixels
    std::vector<std::unique_ptr<Blending>> filters;
    com::Ref<IHostSpatialReference> checkedReference;  // of the last geometry
    bool sameReference = true;
  };

  HRESULT Draw(IHostGeometry* geometry, const BSTR* text);
  HRESULT DrawHere(Pass& pass, IHostGeometry* geometry, const geometry::GeometryState& state,
                   const BSTR* text);
  HRESULT Open(std::unique_ptr<Pass> pass);
  void ReleaseSymbol(Pass& pass);
  Cache* FitCache(int16_t id);

  com::Ref<Transformation> transformation_;
  ui::HWND window_ = 0;
  std::vector<std::unique_ptr<Pass>> passes_;
  com::Ref<IHostSymbol> symbolBefore_;  // set while no pass is open: for the next one
  std::vector<Cache> caches_;
  Redraw redraw_;
  int32_t pictureCount_ = 0;
  int reach_ = 64;       // of symbols and texts, beyond their objects
  double distance_ = 0;  // of geometries from their objects, in metres: it grows and shrinks with the map
};

// How transparent a layer is drawn.
struct StoredOpacity {
  int16_t opacity = 255;
  void Fields(StoredFields& fields) { fields.Within(opacity, int16_t{0}, int16_t{255}); }
};

class TransparencyFilter final
    : public StoredObject<TransparencyFilter, StoredOpacity, IHostTransparencyFilter> {
 public:
  static constexpr CLSID kClass = CLSID_HostTransparencyFilter;
  HRESULT put_Opacity(int16_t Opacity) override {
    return Set(&value_.opacity, std::clamp<int16_t>(Opacity, 0, 255));
  }
  HRESULT get_Opacity(int16_t* Opacity) override { return Put(value_.opacity, Opacity); }
};

}  // namespace map
