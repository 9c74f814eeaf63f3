// What all symbol objects share: their look as a value, and drawing on any device context.
#pragma once

#include "idl/host_symbols.h"
#include "map/core/symbol_drawing.h"
#include "map/display/transformation.h"
#include "map/stored_object.h"
#include "map/symbols/colour_object.h"

namespace map {

// The look of the room's own symbols. Symbols of other servers don't answer it and draw by themselves.
struct ISymbolStyle : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8C92ACD5-4C1C-44E0-9D54-9B31B1B6DF37}"_guid;
  // Asked anew at each SetupDC and QueryBoundary, so the put_ methods of a symbol have no derived
  // look to keep up to date.
  virtual SymbolStyle Style() = 0;
};

inline constexpr double kLargestSymbol = 10000;  // points

// The drawing face of a symbol with a style.
class SymbolDrawing {
 public:
  // Comes before Draw, and Reset ends it; in between, Draw may be called for several geometries.
  HRESULT Setup(const SymbolStyle& style, uint32_t dc, IHostDisplayTransformation* transformation);
  HRESULT Reset();
  HRESULT Draw(IHostGeometry* geometry);
  // Static, and so without the painter: a boundary can be asked for between Setup and Reset
  // without disturbing the drawing.
  static HRESULT QueryBoundary(const SymbolStyle& style, IHostDisplayTransformation* transformation,
                               IHostGeometry* geometry, IHostGeometry* polygon);

 private:
  SymbolPainter painter_;
};

// Value needs a member operation, and Self has to define Style, which stays abstract here.
template <class Self, class Value, class... Faces>
class SymbolObject : public StoredObject<Self, Value, Faces..., IHostSymbol, ISymbolStyle> {
 public:
  HRESULT SetupDC(uint32_t hDC, IHostDisplayTransformation* Transformation) override {
    return com::Guard([&] { return drawing_.Setup(this->Style(), hDC, Transformation); });
  }
  HRESULT ResetDC() override { return drawing_.Reset(); }
  HRESULT Draw(IHostGeometry* Geometry) override {
    return com::Guard([&] { return drawing_.Draw(Geometry); });
  }
  // The context isn't used: the boundary follows from the style, the transformation and the
  // geometry.
  HRESULT QueryBoundary(uint32_t hDC, IHostDisplayTransformation* Transformation, IHostGeometry* Geometry,
                        IHostGeometry* Polygon) override {
    return com::Guard(
        [&] { return SymbolDrawing::QueryBoundary(this->Style(), Transformation, Geometry, Polygon); });
  }
  HRESULT get_RasterOperation(HostRasterOperation* Operation) override {
    return Put(this->value_.operation, Operation);
  }
  HRESULT put_RasterOperation(HostRasterOperation Operation) override {
    if (Operation != hostRasterNotXor && Operation != hostRasterCopy) return E_INVALIDARG;
    return this->Set(&this->value_.operation, Operation);
  }

 protected:
  // Writes to place directly, not through Set, so that merely reading a colour doesn't count as a
  // change of the symbol. The new colour is kept, and the next call hands out the same object.
  HRESULT GetColour(com::Ref<IHostColor>& place, ui::Color standard, IHostColor** colour) {
    if (!place) place = NewColour(standard);
    return place.CopyTo(colour);
  }
  HRESULT PutColour(com::Ref<IHostColor>* place, IHostColor* colour) {
    return colour ? this->Set(place, com::Ref<IHostColor>(colour)) : E_POINTER;
  }
  // Both ends are allowed; NaN fails the comparison and is refused.
  HRESULT PutSize(double* place, double size) {
    return size >= 0 && size <= kLargestSymbol ? this->Set(place, size) : E_INVALIDARG;
  }
  // symbolChanges is a variable of the namespace, so one count runs for all symbols, while dirty_
  // belongs to this object alone.
  void Changed() override {
    this->dirty_ = true;
    ++symbolChanges;
  }

 private:
  SymbolDrawing drawing_;
};

}  // namespace map
