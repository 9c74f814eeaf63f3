// Markers, lines, areas and texts.
#pragma once

#include "map/symbols/symbol_object.h"
#include "ui/drawing/font_object.h"

namespace map {

// The look of a marker as a plain value with its defaults. SymbolObject holds one as value_ and
// reads and writes its member operation by that name, so each value struct here needs one.
struct StoredMarker {
  HostRasterOperation operation = hostRasterCopy;
  double size = 8;
  com::Ref<IHostColor> colour;  // made when it is asked for; so in all symbols
  HostMarkerStyle style = hostMarkerCircle;
  VARIANT_BOOL outlined = VARIANT_FALSE;
  // The order of this list is the order in a saved stream, so moving a member makes streams saved
  // before unreadable. A value outside the bounds of Within makes Load fail; the bounds therefore
  // have to admit whatever the put_ methods admit.
  void Fields(StoredFields& fields) {
    fields(operation).Within(size, 0.0, kLargestSymbol)(colour);
    fields.Within(style, hostMarkerCircle, hostMarkerDiamond)(outlined);
  }
};

class MarkerSymbol final : public SymbolObject<MarkerSymbol, StoredMarker, IHostSimpleMarkerSymbol> {
 public:
  static constexpr CLSID kClass = CLSID_HostSimpleMarkerSymbol;
  SymbolStyle Style() override;

  HRESULT get_Size(double* Size) override { return Put(value_.size, Size); }
  // Zero and kLargestSymbol itself pass. -1 or 10000.5 answers E_INVALIDARG and leaves the old
  // size.
  HRESULT put_Size(double Size) override { return PutSize(&value_.size, Size); }
  // Where no colour was set, this makes a black one (value 0) and keeps it in the symbol.
  HRESULT get_Color(IHostColor** Color) override { return GetColour(value_.colour, 0, Color); }
  HRESULT put_Color(IHostColor* Color) override { return PutColour(&value_.colour, Color); }
  HRESULT get_Style(HostMarkerStyle* Style) override { return Put(value_.style, Style); }
  HRESULT put_Style(HostMarkerStyle Style) override {
    // Takes the enumerators from circle to diamond as one unbroken range. A style added after the
    // diamond needs the new end both here and in StoredMarker::Fields, or it could be set but not
    // loaded again.
    return Style >= hostMarkerCircle && Style <= hostMarkerDiamond ? Set(&value_.style, Style) : E_INVALIDARG;
  }
  HRESULT get_HasOutline(VARIANT_BOOL* HasOutline) override { return Put(value_.outlined, HasOutline); }
  HRESULT put_HasOutline(VARIANT_BOOL HasOutline) override {
    // Callers may pass 1 or another number for true. It becomes VARIANT_TRUE, which is -1, so that
    // two outlined markers hold equal values.
    return Set(&value_.outlined, HasOutline ? VARIANT_TRUE : VARIANT_FALSE);
  }
};

struct StoredLine {
  HostRasterOperation operation = hostRasterCopy;
  com::Ref<IHostColor> colour;
  double width = 1;
  HostLineStyle style = hostLineSolid;
  // The style comes last, and with it the last byte of a saved line; the test
  // DamagedStreamsAreRefused overwrites just that byte.
  void Fields(StoredFields& fields) {
    fields(operation)(colour).Within(width, 0.0, kLargestSymbol).Within(style, hostLineSolid, hostLineDot);
  }
};

class LineSymbol final : public SymbolObject<LineSymbol, StoredLine, IHostSimpleLineSymbol> {
 public:
  static constexpr CLSID kClass = CLSID_HostSimpleLineSymbol;
  SymbolStyle Style() override;

  HRESULT get_Color(IHostColor** Color) override { return GetColour(value_.colour, 0, Color); }
  HRESULT put_Color(IHostColor* Color) override { return PutColour(&value_.colour, Color); }
  HRESULT get_Width(double* Width) override { return Put(value_.width, Width); }
  // A width of 0 is allowed. The upper limit is in points, as for the size of a marker.
  HRESULT put_Width(double Width) override { return PutSize(&value_.width, Width); }
  HRESULT get_Style(HostLineStyle* Style) override { return Put(value_.style, Style); }
  HRESULT put_Style(HostLineStyle Style) override {
    // The same range as in StoredLine::Fields; the two have to change together.
    return Style >= hostLineSolid && Style <= hostLineDot ? Set(&value_.style, Style) : E_INVALIDARG;
  }
};

struct StoredFill {
  HostRasterOperation operation = hostRasterCopy;
  com::Ref<IHostColor> colour;
  HostFillStyle style = hostFillSolid;
  com::Ref<IHostLineSymbol> outline;
  void Fields(StoredFields& fields) { fields(operation)(colour)(style)(outline); }
};

class FillSymbol final : public SymbolObject<FillSymbol, StoredFill, IHostSimpleFillSymbol> {
 public:
  static constexpr CLSID kClass = CLSID_HostSimpleFillSymbol;
  HRESULT FinalConstruct();
  SymbolStyle Style() override;

  HRESULT get_Color(IHostColor** Color) override;
  HRESULT put_Color(IHostColor* Color) override { return PutColour(&value_.colour, Color); }
  HRESULT get_Outline(IHostLineSymbol** Outline) override { return value_.outline.CopyTo(Outline); }
  HRESULT putref_Outline(IHostLineSymbol* Outline) override {
    // Null isn't refused here, unlike a null colour, which PutColour answers with E_POINTER: it
    // leaves the fill without an outline.
    return Set(&value_.outline, com::Ref<IHostLineSymbol>(Outline));
  }
  HRESULT get_Style(HostFillStyle* Style) override { return Put(value_.style, Style); }
  HRESULT put_Style(HostFillStyle Style) override {
    // Solid is the one style taken. Any other answers E_INVALIDARG, and the value stays as it was.
    return Style == hostFillSolid ? Set(&value_.style, Style) : E_INVALIDARG;
  }
};

// Size, colour and angle stand beside the font, so setting them leaves the font object alone.
struct StoredText {
  HostRasterOperation operation = hostRasterCopy;
  com::Ref<IFontDisp> font;
  double size = 10;
  com::Ref<IHostColor> colour;
  double angle = 0;
  HostHorizontalAlignment horizontal = hostAlignLeft;
  HostVerticalAlignment vertical = hostAlignBaseline;
  com::String text;
  void Fields(StoredFields& fields) {
    // The angle is in radians and isn't brought into one turn: 7 stays 7. The bounds equal those
    // in put_Angle.
    fields(operation)(font).Within(size, 0.0, kLargestSymbol)(colour).Within(angle, -1e6, 1e6);
    fields.Within(horizontal, hostAlignLeft, hostAlignRight);
    fields.Within(vertical, hostAlignTop, hostAlignBottom)(text);
  }
};

class TextSymbol final : public SymbolObject<TextSymbol, StoredText, IHostTextSymbol> {
 public:
  static constexpr CLSID kClass = CLSID_HostTextSymbol;
  SymbolStyle Style() override;

  HRESULT get_Font(IFontDisp** Font) override;
  HRESULT put_Font(IFontDisp* Font) override {
    // A null font is refused, and the font held before stays.
    return Font ? Set(&value_.font, com::Ref<IFontDisp>(Font)) : E_POINTER;
  }
  HRESULT get_Size(double* Size) override { return Put(value_.size, Size); }
  HRESULT put_Size(double Size) override { return PutSize(&value_.size, Size); }
  HRESULT get_Color(IHostColor** Color) override { return GetColour(value_.colour, 0, Color); }
  HRESULT put_Color(IHostColor* Color) override { return PutColour(&value_.colour, Color); }
  HRESULT get_Angle(double* Radians) override { return Put(value_.angle, Radians); }
  HRESULT put_Angle(double Radians) override {
    // This keeps out infinities too, and NaN, because a comparison with NaN is false.
    return std::abs(Radians) <= 1e6 ? Set(&value_.angle, Radians) : E_INVALIDARG;
  }
  HRESULT get_HorizontalAlignment(HostHorizontalAlignment* Alignment) override {
    return Put(value_.horizontal, Alignment);
  }
  HRESULT put_HorizontalAlignment(HostHorizontalAlignment Alignment) override {
    // Compares with the first and the last enumerator; StoredText::Fields repeats these bounds for
    // loading.
    return Alignment >= hostAlignLeft && Alignment <= hostAlignRight ? Set(&value_.horizontal, Alignment)
                                                                     : E_INVALIDARG;
  }
  HRESULT get_VerticalAlignment(HostVerticalAlignment* Alignment) override {
    return Put(value_.vertical, Alignment);
  }
  HRESULT put_VerticalAlignment(HostVerticalAlignment Alignment) override {
    return Alignment >= hostAlignTop && Alignment <= hostAlignBottom ? Set(&value_.vertical, Alignment)
                                                                     : E_INVALIDARG;
  }
  HRESULT get_Text(BSTR* Text) override { return value_.text.CopyTo(Text); }
  // DrawText of a display takes its string as an argument, so a symbol can draw texts without this
  // one being set, as the test TextsStandAtTheirPlaces does.
  HRESULT put_Text(BSTR Text) override { return SetText(&value_.text, Text); }
};

}  // namespace map
