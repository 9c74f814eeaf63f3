// How objects are labelled: classes of labels, their placement, and the expressions that make their texts.
#pragma once

#include "idl/host_symbols.h"

// Turns the attributes of a feature into a label text and describes where that text goes. A label
// class carries the name, the where clause, the scale limits and the on/off switch, while the
// layer properties carry the expression text with its parser, symbol and placement. The parser
// makes an expression object from the text, and Evaluate then gives one string per feature. Label
// classes are gathered in a collection, and parsers have a component category of their own. The
// interfaces derive straight from IUnknown, so going from one to another on the same object takes
// QueryInterface, not a cast.
struct IHostFeature;

// ---- expressions

struct IHostLabelExpression : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9BB9591A-1E16-4B97-A011-079A952431AE}"_guid;
  // Count and names tell a caller which fields the expression reads, so a query can fetch them
  // before Evaluate is given its features. Callers reach these methods by their position in the
  // table, so reordering or inserting one breaks binaries built against the old order.
  virtual HRESULT get_FieldCount(int32_t* Count) = 0;
  virtual HRESULT get_FieldName(int32_t Index, BSTR* Name) = 0;
  virtual HRESULT Evaluate(IHostFeature* Feature, BSTR* Text) = 0;  // a failure: the object has no label
};

// Texts that can't be parsed give a failure and no expression.
struct IHostLabelExpressionParser : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{71AE5588-51AA-4F07-9801-05D0E21F40DA}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  // Languages differ here: VBScript joins texts with &, JScript with +. Code that composes an
  // expression has to ask the parser that will read it.
  virtual HRESULT get_ConcatenationOperator(BSTR* Operator) = 0;
  // Gives source text, not a parsed expression. To evaluate it, pass Code to ParseCode with the
  // same Name as FunctionName.
  virtual HRESULT BuildFunction(BSTR Name, BSTR Parameters, BSTR Body, BSTR* Code) = 0;
  virtual HRESULT ParseSimple(IUnknown* Context, BSTR Expression, IHostLabelExpression** Parsed) = 0;
  virtual HRESULT ParseCode(BSTR Code, BSTR FunctionName, IHostLabelExpression** Parsed) = 0;
};

// ---- placement

struct IHostLineLabelPosition : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4E80F8BC-E903-49FB-8941-D6831F6CE235}"_guid;
  virtual HRESULT get_FollowCurve(VARIANT_BOOL* On) = 0;
  // VARIANT_TRUE is -1, not 1, so pass the constant and test results against VARIANT_FALSE.
  virtual HRESULT put_FollowCurve(VARIANT_BOOL On) = 0;
  virtual HRESULT get_AbovePage(VARIANT_BOOL* On) = 0;  // as the page lies
  virtual HRESULT put_AbovePage(VARIANT_BOOL On) = 0;
  virtual HRESULT get_BelowPage(VARIANT_BOOL* On) = 0;
  virtual HRESULT put_BelowPage(VARIANT_BOOL On) = 0;
  virtual HRESULT get_OnTop(VARIANT_BOOL* On) = 0;  // centred on the line
  virtual HRESULT put_OnTop(VARIANT_BOOL On) = 0;
  // For a line running left to right this agrees with AbovePage; for one running right to left the
  // two name opposite sides.
  virtual HRESULT get_AboveLine(VARIANT_BOOL* On) = 0;  // in the line's own direction
  virtual HRESULT put_AboveLine(VARIANT_BOOL On) = 0;
  virtual HRESULT get_BelowLine(VARIANT_BOOL* On) = 0;
  virtual HRESULT put_BelowLine(VARIANT_BOOL On) = 0;
  virtual HRESULT get_AtMiddle(VARIANT_BOOL* On) = 0;
  virtual HRESULT put_AtMiddle(VARIANT_BOOL On) = 0;
  virtual HRESULT get_AtStart(VARIANT_BOOL* On) = 0;
  virtual HRESULT put_AtStart(VARIANT_BOOL On) = 0;
  virtual HRESULT get_AtEnd(VARIANT_BOOL* On) = 0;
  virtual HRESULT put_AtEnd(VARIANT_BOOL On) = 0;
  virtual HRESULT get_Along(VARIANT_BOOL* On) = 0;
  virtual HRESULT put_Along(VARIANT_BOOL On) = 0;
  virtual HRESULT get_Perpendicular(VARIANT_BOOL* On) = 0;
  virtual HRESULT put_Perpendicular(VARIANT_BOOL On) = 0;
  virtual HRESULT get_Horizontal(VARIANT_BOOL* On) = 0;
  virtual HRESULT put_Horizontal(VARIANT_BOOL On) = 0;
};

// The line position is an object of its own, while the offset is a plain number kept beside it.
struct IHostLabelPlacement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9EBC23F2-5235-4A0E-B0DD-2CB156894482}"_guid;
  virtual HRESULT get_LinePosition(IHostLineLabelPosition** Position) = 0;
  virtual HRESULT putref_LinePosition(IHostLineLabelPosition* Position) = 0;
  // Being in map units, the distance on paper changes with the scale: 10 metres are 1 mm at
  // 1:10,000 and 2 mm at 1:5,000.
  virtual HRESULT get_LineOffset(double* MapUnits) = 0;
  virtual HRESULT put_LineOffset(double MapUnits) = 0;
};

// ---- classes of labels

struct IHostLabelClass : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0ACCF9DF-1E61-4038-9695-F6B231072BAF}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;
  // By Automation convention a null BSTR equals an empty one, so handle both alike.
  virtual HRESULT get_WhereClause(BSTR* WhereClause) = 0;
  virtual HRESULT put_WhereClause(BSTR WhereClause) = 0;
  virtual HRESULT get_LabelObjects(VARIANT_BOOL* On) = 0;
  virtual HRESULT put_LabelObjects(VARIANT_BOOL On) = 0;
  virtual HRESULT get_MinimumScale(double* Scale) = 0;
  virtual HRESULT put_MinimumScale(double Scale) = 0;
  virtual HRESULT get_MaximumScale(double* Scale) = 0;
  virtual HRESULT put_MaximumScale(double Scale) = 0;
};
using IHostLabelPropertiesFacet = IHostLabelClass;

// Expression, IsSimpleExpression and Parser belong together: changing one alone can leave a text
// that the parser can't read.
struct IHostLabelLayerProperties : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D2E313A8-ECDF-47B9-A17A-8EF8ACD1B172}"_guid;
  virtual HRESULT get_Expression(BSTR* Expression) = 0;
  virtual HRESULT put_Expression(BSTR Expression) = 0;
  // Decides how Expression is parsed: ParseSimple when true, ParseCode when false. ParseCode also
  // needs a function name, which has no property here.
  virtual HRESULT get_IsSimpleExpression(VARIANT_BOOL* IsSimple) = 0;  // else code
  virtual HRESULT put_IsSimpleExpression(VARIANT_BOOL IsSimple) = 0;
  virtual HRESULT get_Parser(IHostLabelExpressionParser** Parser) = 0;
  virtual HRESULT putref_Parser(IHostLabelExpressionParser* Parser) = 0;
  virtual HRESULT get_Symbol(IHostTextSymbol** Symbol) = 0;
  virtual HRESULT putref_Symbol(IHostTextSymbol* Symbol) = 0;
  virtual HRESULT get_Placement(IHostLabelPlacement** Placement) = 0;
  virtual HRESULT putref_Placement(IHostLabelPlacement* Placement) = 0;
};

struct IHostAnnotationPropsCollection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{461DAF45-91E9-47CB-80B2-F1AC5A5F181D}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  // The last two stay null; their places may be null.
  virtual HRESULT QueryItem(int32_t Index, IHostLabelClass** Properties, IUnknown** Placed,
                            IUnknown** Unplaced) = 0;
  virtual HRESULT Add(IHostLabelClass* Properties) = 0;
  // Takes the object, not an index. COM guarantees equal pointers for one object only through
  // IUnknown, so a search should compare those.
  virtual HRESULT Remove(IHostLabelClass* Properties) = 0;
  virtual HRESULT Clear() = 0;
};

// Asks the user for one line of text.
struct IHostTextPageObject : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8A6A2001-21AF-4BB1-8136-3AB1703C3652}"_guid;
  // Text goes in by value, so the edited line is read with get_Text. Check OK as well as the
  // HRESULT before using it.
  virtual HRESULT DoModal(BSTR Caption, BSTR Prompt, BSTR Text, int32_t hWndOwner, VARIANT_BOOL* OK) = 0;
  virtual HRESULT get_Text(BSTR* Text) = 0;
};

// ---- category and classes

inline constexpr CATID CATID_HostLabelExpressionParsers = "{02D588E1-3D42-11D2-A2A2-080009B6F22B}"_guid;

inline constexpr CLSID CLSID_HostLabelLayerProperties = "{01004145-0D1C-11D2-A26F-080009B6F22B}"_guid;
inline constexpr CLSID CLSID_HostAnnotationPropsCollection = "{550DC155-79DC-4DC2-897B-54538C2EAA88}"_guid;
inline constexpr CLSID CLSID_HostLineLabelPosition = "{1AE6A581-FE76-4DD6-A101-B0C91E53D8E2}"_guid;
inline constexpr CLSID CLSID_HostLabelPlacement = "{269215AE-E3B6-47D0-8622-BBCF6C174A7E}"_guid;
inline constexpr CLSID CLSID_HostLabelExpressionParser = "{2445970E-BA88-4BFB-A9FA-EFBFB16EDAB5}"_guid;
inline constexpr CLSID CLSID_HostLabelStyleSelector = "{A47E2B90-1D3F-4C68-B7F1-5C08E6D2937A}"_guid;
inline constexpr CLSID CLSID_HostTextPageObject = "{D9881EBC-15B7-46D0-A5F5-5B027E817C07}"_guid;
