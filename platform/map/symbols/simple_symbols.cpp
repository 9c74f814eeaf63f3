/*
 * Translates the properties of marker, line, fill and text symbols into one SymbolStyle, which a
 * shared painter draws. Each Style() begins with Basics and adds what its kind needs.
 * SymbolDrawing carries out the drawing: Setup prepares the painter for a device and a view, Draw
 * may then follow for many geometries, and Reset ends it. QueryBoundary needs no Setup, as it
 * takes the style and the view itself.
 */
#include "map/symbols/simple_symbols.h"

namespace map {

namespace {

constexpr ui::Color kFillGrey = 0xC0C0C0;

SymbolStyle Basics(SymbolKind kind, HostRasterOperation operation, IHostColor* colour,
                   ui::Color standard = 0) {
  SymbolStyle style;
  style.kind = kind;
  // Drawing with NotXor a second time brings the old pixels back, which is how a figure is taken
  // away again.
  style.undoable = operation == hostRasterNotXor;
  style.color = ColourOf(colour, standard);
  return style;
}

LineStyle NoLine() { return {.color = ui::kNoColor}; }

}  // namespace

HRESULT SymbolDrawing::Setup(const SymbolStyle& style, uint32_t dc,
                             IHostDisplayTransformation* transformation) {
  const ViewTransform* view = ViewOf(transformation);
  // Tells a missing transformation from one that isn't this library's own and so has no
  // ViewTransform to read.
  if (!view) return transformation ? E_INVALIDARG : E_POINTER;
  painter_.Prepare(style, *view, dc, false);
  return S_OK;
}

HRESULT SymbolDrawing::Reset() {
  painter_.Stop();
  return S_OK;
}

HRESULT SymbolDrawing::Draw(IHostGeometry* geometry) {
  const geometry::GeometryState* state = geometry::StateOf(geometry);
  if (!state) return geometry ? E_INVALIDARG : E_POINTER;
  painter_.Draw(state->shape);
  return S_OK;
}

HRESULT SymbolDrawing::QueryBoundary(const SymbolStyle& style, IHostDisplayTransformation* transformation,
                                     IHostGeometry* geometry, IHostGeometry* polygon) {
  const ViewTransform* view = ViewOf(transformation);
  const geometry::GeometryState* state = geometry::StateOf(geometry);
  geometry::GeometryState* out = geometry::StateOf(polygon);
  if (!transformation || !geometry || !polygon) return E_POINTER;
  // The result is a border, so the caller's geometry must already be of an area type.
  if (!view || !state || !out || !out->shape.IsArea()) return E_INVALIDARG;
  const geometry::Box box = SymbolPainter::Footprint(style, *view, state->shape);
  if (box.IsEmpty()) return polygon->SetEmpty();
  geometry::Shape border = geometry::Shape::Border(box);
  // The caller's object keeps its own area type; only its coordinates are replaced, and its
  // reference becomes that of the measured geometry.
  border.type = out->shape.type;
  out->shape.Replace(std::move(border));
  out->reference = state->reference;
  return S_OK;
}

SymbolStyle MarkerSymbol::Style() {
  SymbolStyle style = Basics(SymbolKind::kMarker, value_.operation, value_.colour);
  style.size = value_.size;
  // The stored number is cast as it is, so MarkerShape must keep the numbering of the interface's
  // styles; LineDashes and TextStyle::Row depend on theirs in the same way.
  style.shape = static_cast<MarkerShape>(value_.style);
  style.outlined = value_.outlined;
  return style;
}

SymbolStyle LineSymbol::Style() {
  SymbolStyle style = Basics(SymbolKind::kLine, value_.operation, value_.colour);
  style.line = {style.color, value_.width, static_cast<LineDashes>(value_.style)};
  return style;
}

HRESULT FillSymbol::FinalConstruct() {
  // A new fill has an outline from the start; Load replaces it with the stored one.
  value_.outline = com::Make<LineSymbol>();
  return S_OK;
}

// Uses the same grey as Style(), so that callers see the colour that is drawn when none was set.
HRESULT FillSymbol::get_Color(IHostColor** Color) { return GetColour(value_.colour, kFillGrey, Color); }

SymbolStyle FillSymbol::Style() {
  SymbolStyle style = Basics(SymbolKind::kFill, value_.operation, value_.colour, kFillGrey);
  const com::Ref<ISymbolStyle> outline = value_.outline.As<ISymbolStyle>();
  // Only the outline's line part is taken. An outline that offers no ISymbolStyle gives a line
  // without colour.
  style.line = outline ? outline->Style().line : NoLine();
  return style;
}

HRESULT TextSymbol::get_Font(IFontDisp** Font) {
  return com::Guard([&]() -> HRESULT {
    // The font object is made on first request and then kept, so later callers get the same one.
    // Changed() isn't called, as nothing looks different.
    if (!value_.font) {
      com::Ref<IFont> font;
      RETURN_IF_FAILED(ui::CreateFontObject(TextStyle().font, &font));
      value_.font = font.As<IFontDisp>();
    }
    return value_.font.CopyTo(Font);
  });
}

SymbolStyle TextSymbol::Style() {
  SymbolStyle style = Basics(SymbolKind::kText, value_.operation, value_.colour);
  style.size = value_.size;
  if (const com::Ref<IFont> font = value_.font.As<IFont>()) {
    ui::HFONT handle = 0;
    // Without a font, or when its handle can't be had, the style's initial font stays.
    if (SUCCEEDED(font->get_hFont(&handle))) style.text.font = ui::DescribeFont(handle);
  }
  style.text.angle = value_.angle;
  // Maps 0, 1 and 2 to 0, 0.5 and 1 of the text's width; dividing by a whole 2 would turn 1 into
  // 0.
  style.text.across = static_cast<int>(value_.horizontal) / 2.0;
  style.text.row = static_cast<TextStyle::Row>(value_.vertical);
  style.text.sample = value_.text.str();
  return style;
}

}  // namespace map
