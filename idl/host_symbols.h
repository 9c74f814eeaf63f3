// Colours, symbols and legends. Sizes, widths and text sizes are points (1/72 inch); colours are 0x00BBGGRR.
#pragma once

#include "idl/host_display.h"

// Declares the COM interfaces through which symbols get their look, draw themselves and appear in
// legends. Colours go into marker, line, fill and text symbols, while drawing goes through
// IHostSymbol. None of the style interfaces derives from it, so a caller that has set a style
// needs QueryInterface before it can draw. A legend class pairs a symbol with its texts, a group
// collects classes, and IHostLegendInfo hands out the groups. The order of the virtual methods
// fixes their vtable slots, so moving or inserting one breaks callers that are already built.
struct IFontDisp;

// ---- colours

struct IHostColor : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5AF4A9B2-5173-490E-8AA9-E82C1D219BB3}"_guid;
  // The setter comes before the getter here, unlike in the other pairs. After the three methods of
  // IUnknown it takes slot 3 and get_Value slot 4, so the order has to stay. Red is the low byte:
  // pure red is 0x000000FF, pure blue 0x00FF0000.
  virtual HRESULT put_Value(uint32_t Value) = 0;
  virtual HRESULT get_Value(uint32_t* Value) = 0;
  virtual HRESULT get_NoColor(VARIANT_BOOL* NoColor) = 0;
  // VARIANT_TRUE is -1, not 1. Pass the named constants, and compare what get_NoColor returns with
  // VARIANT_FALSE.
  virtual HRESULT put_NoColor(VARIANT_BOOL NoColor) = 0;  // nothing is drawn
};
using IHostColorValue = IHostColor;

// Hue, saturation and value are kept as they are put, in any order; the packed value follows from them.
struct IHostRgbColor : IHostColor {
  using Base = IHostColor;
  static constexpr GUID iid = "{B9A89BF7-BBAA-4B35-B65D-F61A32DACB11}"_guid;
  virtual HRESULT get_Hue(int32_t* Degrees) = 0;
  // With saturation and brightness at 100, hue 0 gives red, 0x000000FF, hue 120 green, 0x0000FF00,
  // and hue 240 blue, 0x00FF0000.
  virtual HRESULT put_Hue(int32_t Degrees) = 0;  // 0 to 360
  virtual HRESULT get_Saturation(int32_t* Percent) = 0;
  virtual HRESULT put_Saturation(int32_t Percent) = 0;
  virtual HRESULT get_Brightness(int32_t* Percent) = 0;
  virtual HRESULT put_Brightness(int32_t Percent) = 0;
};

// ---- symbols. Other servers implement IHostSymbol and IHostMarkerSymbol as well.

enum HostRasterOperation : int32_t {
  // Same number as GDI's R2_NOTXORPEN. With screen bits 1100 and pen bits 1010 the first drawing
  // leaves 1001, and the second, with the same pen, brings back 1100.
  hostRasterNotXor = 10,  // drawing the same again restores the picture
  hostRasterCopy = 13,
};

// Drawn in this order: SetupDC, Draw as often as needed, ResetDC.
struct IHostSymbol : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DA9A13D8-B3DE-4402-831B-32C41EBB1E0C}"_guid;
  // The device context travels as a 32-bit number, so an HDC is converted on both sides. That
  // loses nothing on 64-bit Windows, whose handles have only 32 significant bits.
  virtual HRESULT SetupDC(uint32_t hDC, IHostDisplayTransformation* Transformation) = 0;
  virtual HRESULT ResetDC() = 0;
  // Gets neither a device context nor a transformation, so it depends on those given to SetupDC.
  // QueryBoundary takes its own and needs no such state from its caller.
  virtual HRESULT Draw(IHostGeometry* Geometry) = 0;
  // Fills the polygon with the area, in map units, that the drawn geometry would take.
  virtual HRESULT QueryBoundary(uint32_t hDC, IHostDisplayTransformation* Transformation,
                                IHostGeometry* Geometry, IHostGeometry* Polygon) = 0;
  virtual HRESULT get_RasterOperation(HostRasterOperation* Operation) = 0;
  virtual HRESULT put_RasterOperation(HostRasterOperation Operation) = 0;
};

// What markers of any shape have in common. Code that only scales or recolours a marker should ask
// for this interface, since a marker of another server need not answer IHostSimpleMarkerSymbol.
struct IHostMarkerSymbol : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B97F8267-60F4-4719-888D-BB9CAF500484}"_guid;
  // Points don't depend on the device: a size of 12 is 12 * 96 / 72 = 16 pixels at 96 dpi and 100
  // pixels at 600 dpi.
  virtual HRESULT get_Size(double* Size) = 0;
  virtual HRESULT put_Size(double Size) = 0;
  virtual HRESULT get_Color(IHostColor** Color) = 0;
  virtual HRESULT put_Color(IHostColor* Color) = 0;
};

struct IHostLineSymbol : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6BC6A308-75C3-4012-BD24-90FE11B898D7}"_guid;
  virtual HRESULT get_Color(IHostColor** Color) = 0;
  virtual HRESULT put_Color(IHostColor* Color) = 0;
  virtual HRESULT get_Width(double* Width) = 0;
  virtual HRESULT put_Width(double Width) = 0;
};

struct IHostFillSymbol : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A335CDBF-B604-40BB-B119-FF92B763B47E}"_guid;
  virtual HRESULT get_Color(IHostColor** Color) = 0;
  virtual HRESULT put_Color(IHostColor* Color) = 0;
  virtual HRESULT get_Outline(IHostLineSymbol** Outline) = 0;
  // Null is a valid outline, so code that reads the outline tests the pointer before it asks for a
  // width or colour.
  virtual HRESULT putref_Outline(IHostLineSymbol* Outline) = 0;  // null: none
};

enum HostMarkerStyle : int32_t {
  hostMarkerCircle = 0,
  hostMarkerSquare = 1,
  hostMarkerCross = 2,
  hostMarkerX = 3,
  hostMarkerDiamond = 4,
};

struct IHostSimpleMarkerSymbol : IHostMarkerSymbol {
  using Base = IHostMarkerSymbol;
  static constexpr GUID iid = "{B4EBB2F3-BC56-4E7D-BD2A-AD1DD04B73C7}"_guid;
  virtual HRESULT get_Style(HostMarkerStyle* Style) = 0;
  virtual HRESULT put_Style(HostMarkerStyle Style) = 0;
  virtual HRESULT get_HasOutline(VARIANT_BOOL* HasOutline) = 0;
  virtual HRESULT put_HasOutline(VARIANT_BOOL HasOutline) = 0;  // one pixel, black
};

enum HostLineStyle : int32_t { hostLineSolid = 0, hostLineDash = 1, hostLineDot = 2 };

// Colour and width come first, from the base, so a pointer to this interface also serves wherever
// an IHostLineSymbol is expected, without QueryInterface.
struct IHostSimpleLineSymbol : IHostLineSymbol {
  using Base = IHostLineSymbol;
  static constexpr GUID iid = "{024EFB55-5B04-4F0E-9116-4A8D951D1B34}"_guid;
  virtual HRESULT get_Style(HostLineStyle* Style) = 0;
  virtual HRESULT put_Style(HostLineStyle Style) = 0;
};

// There is no hollow style. An area is left empty through a fill colour whose NoColor is set.
enum HostFillStyle : int32_t { hostFillSolid = 0 };

struct IHostSimpleFillSymbol : IHostFillSymbol {
  using Base = IHostFillSymbol;
  static constexpr GUID iid = "{3433C41D-C967-4992-89CB-2BDFC14EA087}"_guid;
  virtual HRESULT get_Style(HostFillStyle* Style) = 0;
  virtual HRESULT put_Style(HostFillStyle Style) = 0;
};

// Where the text lies against its place.
enum HostHorizontalAlignment : int32_t { hostAlignLeft = 0, hostAlignCenter = 1, hostAlignRight = 2 };
// Baseline and bottom differ by the descenders: with the baseline on the place, the tail of a "g"
// hangs below it; with the bottom there, the tail stays above.
enum HostVerticalAlignment : int32_t {
  hostAlignTop = 0,
  hostAlignMiddle = 1,
  hostAlignBaseline = 2,
  hostAlignBottom = 3,
};

struct IHostTextSymbol : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E9D4C6E6-1975-413A-BD50-81E3745A4492}"_guid;
  // As with every interface pointer that COM returns, the caller owns a reference and has to
  // release it.
  virtual HRESULT get_Font(IFontDisp** Font) = 0;
  virtual HRESULT put_Font(IFontDisp* Font) = 0;
  virtual HRESULT get_Size(double* Size) = 0;
  virtual HRESULT put_Size(double Size) = 0;
  virtual HRESULT get_Color(IHostColor** Color) = 0;
  virtual HRESULT put_Color(IHostColor* Color) = 0;
  virtual HRESULT get_Angle(double* Radians) = 0;
  // Radians, although the hue of a colour is in degrees: text that reads upwards has the angle pi
  // / 2, about 1.5708.
  virtual HRESULT put_Angle(double Radians) = 0;  // counter-clockwise
  virtual HRESULT get_HorizontalAlignment(HostHorizontalAlignment* Alignment) = 0;
  virtual HRESULT put_HorizontalAlignment(HostHorizontalAlignment Alignment) = 0;
  virtual HRESULT get_VerticalAlignment(HostVerticalAlignment* Alignment) = 0;
  virtual HRESULT put_VerticalAlignment(HostVerticalAlignment Alignment) = 0;
  virtual HRESULT get_Text(BSTR* Text) = 0;  // a sample, which previews show
  virtual HRESULT put_Text(BSTR Text) = 0;
};
using IHostPageFacet = IHostTextSymbol;

// Lets the user choose a symbol like the one that was added.
struct IHostSymbolSelector : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0A7FDF17-748B-4A43-BBA0-CF7B0ECD8DAE}"_guid;
  // Because the copy is what changes, the caller's own symbol stays as it was. The result has to
  // be fetched with get_Symbol after SelectSymbol.
  virtual HRESULT AddSymbol(IHostSymbol* Symbol) = 0;  // a copy is changed
  // The user's answer is in `Chosen`, apart from the HRESULT, so a successful call alone doesn't
  // mean that a symbol was chosen. Test both before reading get_Symbol.
  virtual HRESULT SelectSymbol(int32_t hWndOwner, VARIANT_BOOL* Chosen) = 0;
  virtual HRESULT get_Symbol(int32_t Index, IHostSymbol** Symbol) = 0;
};

// ---- legends

struct IHostLegendClass : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{14F62915-6FAC-4F58-99A4-4844DB27F50F}"_guid;
  virtual HRESULT get_Symbol(IHostSymbol** Symbol) = 0;
  virtual HRESULT putref_Symbol(IHostSymbol* Symbol) = 0;
  virtual HRESULT get_Label(BSTR* Label) = 0;
  virtual HRESULT put_Label(BSTR Label) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT put_Description(BSTR Description) = 0;
};

struct IHostLegendGroup : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{31738E74-DC9A-48EF-8B0E-B0DE987FA2AF}"_guid;
  virtual HRESULT get_ClassCount(int32_t* Count) = 0;
  virtual HRESULT get_Class(int32_t Index, IHostLegendClass** Class) = 0;  // a failure: no such class
  virtual HRESULT AddClass(IHostLegendClass* Class) = 0;
  // Classes can't be removed singly. To drop the second of three, fetch all three with get_Class,
  // clear the group, then add the first and third again; the references from get_Class keep them
  // alive meanwhile.
  virtual HRESULT ClearClasses() = 0;
  virtual HRESULT get_Heading(BSTR* Heading) = 0;
  virtual HRESULT put_Heading(BSTR Heading) = 0;
  virtual HRESULT get_Visible(VARIANT_BOOL* Visible) = 0;
  virtual HRESULT put_Visible(VARIANT_BOOL Visible) = 0;
};
using IHostLegendGroupFacet = IHostLegendGroup;

// Answered by layers and renderers.
struct IHostLegendInfo : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8D9CC71F-72EB-43CF-B1EB-C9E309E337AA}"_guid;
  virtual HRESULT get_LegendGroupCount(int32_t* Count) = 0;
  virtual HRESULT get_LegendGroup(int32_t Index, IHostLegendGroup** Group) = 0;
  virtual HRESULT get_LegendItem(IHostLegendGroup** Item) = 0;  // may be null
  virtual HRESULT get_LegendFlag(VARIANT_BOOL* Flag) = 0;       // kept, without effect
  virtual HRESULT put_LegendFlag(VARIANT_BOOL Flag) = 0;
};

// ---- classes

inline constexpr CLSID CLSID_HostRgbColor = "{C0F51C04-60B3-4A3A-AF6E-19E83A116132}"_guid;
inline constexpr CLSID CLSID_HostToolColor = "{0A518362-6707-4706-9931-57194A9A6910}"_guid;
// Creating an object takes this class identifier together with the `iid` of the interface wanted,
// here for instance IHostSimpleMarkerSymbol::iid. The two are different GUIDs and can't stand in
// for each other.
inline constexpr CLSID CLSID_HostSimpleMarkerSymbol = "{6DDBB827-3CD1-4C26-9AB8-A02C91CEBE3F}"_guid;
inline constexpr CLSID CLSID_HostSimpleLineSymbol = "{50C958E4-F090-4615-BA40-53E72BEE5AAD}"_guid;
inline constexpr CLSID CLSID_HostSimpleFillSymbol = "{3B4D9701-CC70-4EE0-8329-94352AEEC010}"_guid;
inline constexpr CLSID CLSID_HostTextSymbol = "{B01AAF7B-BBDF-4EBB-8366-A1066D39A262}"_guid;
inline constexpr CLSID CLSID_HostSymbolSelector = "{2907C13E-D087-4C29-A9B1-2DE54D75D7A7}"_guid;
inline constexpr CLSID CLSID_HostLegendClass = "{3AA13241-D2FD-4F94-BE5C-3DF844650FFA}"_guid;
inline constexpr CLSID CLSID_HostLegendGroup = "{55876B04-D876-48AB-BE72-131CD6DDF200}"_guid;
