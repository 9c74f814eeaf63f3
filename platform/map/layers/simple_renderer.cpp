#include "map/layers/simple_renderer.h"

#include <random>

#include "idl/host_tables.h"
#include "map/symbols/legend.h"
#include "map/symbols/simple_symbols.h"

namespace map {

using com::Ref;

namespace {

// Full colours of middling brightness for points and lines, pale ones for areas.
Ref<IHostColor> RandomColour(bool pale) {
  static std::mt19937 random(std::random_device{}());
  const auto among = [&](int low, int high) { return std::uniform_int_distribution(low, high)(random); };
  const Ref<ColourObject> colour = com::Make<ColourObject>();
  colour->put_Saturation(pale ? among(15, 25) : 100);
  colour->put_Brightness(pale ? among(95, 100) : among(50, 70));
  colour->put_Hue(pale ? among(15, 300) : among(0, 359));
  return colour;
}

}  // namespace

Ref<IHostSymbol> NewSymbolFor(int32_t shapeType, IHostColor* colour) {
  switch (shapeType) {
    case hostGeometryPoint:
    case hostGeometryMultipoint: {
      const Ref<MarkerSymbol> marker = com::Make<MarkerSymbol>();
      marker->put_Size(4);
      marker->put_HasOutline(VARIANT_TRUE);
      marker->put_Color(colour);
      return marker;
    }
    case hostGeometryPolyline: {
      const Ref<LineSymbol> line = com::Make<LineSymbol>();
      line->put_Color(colour);
      return line;
    }
    default: {
      const Ref<FillSymbol> fill = com::Make<FillSymbol>();
      fill->put_Color(colour);
      return fill;
    }
  }
}

HRESULT SimpleRenderer::FinalConstruct(IHostFeatureClass* featureClass) {
  int32_t type = hostGeometryNull;
  RETURN_IF_FAILED(featureClass->get_ShapeType(&type));
  const Ref<LegendClass> legendClass = com::Make<LegendClass>();
  legendClass->putref_Symbol(NewSymbolFor(type, RandomColour(type == hostGeometryPolygon)));
  value_.group = com::Make<LegendGroup>();
  return value_.group->AddClass(legendClass);
}

HRESULT SimpleRenderer::CanRender(IHostFeatureClass* Class, IHostDisplay* Display, VARIANT_BOOL* CanRender) {
  int32_t type = hostGeometryNull;
  return PutBool(Class && SUCCEEDED(Class->get_ShapeType(&type)) && type != hostGeometryNull, CanRender);
}

HRESULT SimpleRenderer::get_SymbolByFeature(IHostFeature* Feature, IHostSymbol** Symbol) {
  if (!Symbol) return E_POINTER;
  *Symbol = nullptr;
  Ref<IHostLegendClass> first;
  if (!value_.group || FAILED(value_.group->get_Class(0, first.Out()))) return S_OK;
  return first->get_Symbol(Symbol);
}

HRESULT SimpleRenderer::Draw(IHostFeatureCursor* Cursor, HostDrawPhase Phase, IHostDisplay* Display,
                             IHostCancelTracker* TrackCancel) {
  if (!Cursor || !Display) return E_INVALIDARG;
  if (Phase != hostDrawGeography) return S_OK;
  Ref<IHostSymbol> symbol;
  RETURN_IF_FAILED(get_SymbolByFeature(nullptr, symbol.Out()));
  return symbol ? DrawFeatures(Cursor, symbol, excluded_, Display, TrackCancel) : S_OK;
}

HRESULT DrawShape(IHostDisplay* display, IHostGeometry* shape) {
  HostGeometryType type = hostGeometryNull;
  RETURN_IF_FAILED(shape->get_GeometryType(&type));
  switch (type) {
    case hostGeometryPoint:
      return display->DrawPoint(shape);
    case hostGeometryMultipoint:
      return display->DrawMultipoint(shape);
    case hostGeometryPolygon:
      return display->DrawPolygon(shape);
    default:
      return display->DrawPolyline(shape);
  }
}

HRESULT DrawFeatures(IHostFeatureCursor* cursor, IHostSymbol* symbol, IHostFeatureIDSet* excluded,
                     IHostDisplay* display, IHostCancelTracker* tracker) {
  RETURN_IF_FAILED(display->SetSymbol(symbol));
  VARIANT_BOOL goesOn = VARIANT_TRUE;
  Ref<IHostFeature> feature;
  while (goesOn && cursor->NextFeature(feature.Out()) == S_OK && feature) {
    if (tracker) tracker->Continue(&goesOn);
    int32_t id = 0;
    VARIANT_BOOL isExcluded = VARIANT_FALSE;
    if (excluded && SUCCEEDED(feature->get_OID(&id))) excluded->Contains(id, &isExcluded);
    Ref<IHostGeometry> shape;
    if (isExcluded || FAILED(feature->get_Shape(shape.Out())) || !shape) continue;
    DrawShape(display, shape);
  }
  return S_OK;
}

}  // namespace map
