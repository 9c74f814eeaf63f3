// How labels are made and where they stand, as objects.
#pragma once

#include "idl/host_fields.h"
#include "idl/host_labels.h"
#include "map/core/label_expression.h"
#include "map/stored_object.h"

namespace map {

// ---- expressions

class ExpressionObject final : public com::Object<ExpressionObject, IHostLabelExpression> {
 public:
  // Takes the parsed expression over by moving it. It is not replaced afterwards, so the number
  // and order of its fields stay fixed and places_ can rely on them.
  HRESULT FinalConstruct(LabelExpression expression) {
    expression_ = std::move(expression);
    return S_OK;
  }
  HRESULT get_FieldCount(int32_t* Count) override {
    return Put(static_cast<int32_t>(expression_.fields().size()), Count);
  }
  HRESULT get_FieldName(int32_t Index, BSTR* Name) override;
  HRESULT Evaluate(IHostFeature* Feature, BSTR* Text) override;

 private:
  // Has to succeed before places_ is used: Evaluate calls it for every feature, and it returns at
  // once when the feature brings the same fields object as the last one.
  HRESULT FindFields(IHostFeature* feature);

  LabelExpression expression_;
  // The reference keeps that object alive, so its address cannot pass to a new fields object and
  // make old places look right.
  com::Ref<IHostFields> fields_;  // of the last feature, where these places were found
  // Runs parallel to the fields of expression_: the value at places_[i] of a feature is the input
  // for field i.
  std::vector<int32_t> places_;
};

// The value of a stored object that has no state: there is nothing to read or write.
struct Nothing {
  void Fields(StoredFields&) {}
};

// Keeps nothing between calls, so one parser can serve many label classes. What it parses lives on
// in the ExpressionObject it returns.
class ExpressionParser final : public StoredObject<ExpressionParser, Nothing, IHostLabelExpressionParser> {
 public:
  static constexpr CLSID kClass = CLSID_HostLabelExpressionParser;
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Expression", Name); }
  HRESULT get_ConcatenationOperator(BSTR* Operator) override { return com::CopyText(u"&", Operator); }
  HRESULT BuildFunction(BSTR Name, BSTR Parameters, BSTR Body, BSTR* Code) override;
  HRESULT ParseSimple(IUnknown* Context, BSTR Expression, IHostLabelExpression** Parsed) override;
  HRESULT ParseCode(BSTR Code, BSTR FunctionName, IHostLabelExpression** Parsed) override;
};

// ---- placement

struct LinePositionFlags {
  // The values are indexes into the array below. kCount has to stay last, as it gives the array
  // its size, and a flag put in between moves those after it to other places in what is stored.
  enum Flag {
    kFollow,
    kAbovePage,
    kBelowPage,
    kOnTop,
    kAboveLine,
    kBelowLine,
    kMiddle,
    kStart,
    kEnd,
    kAlong,
    kPerpendicular,
    kHorizontal,
    kCount
  };
  VARIANT_BOOL on[kCount] = {};
  // A new position is above the line, at its middle and along it; the other flags stay false from
  // the initializer.
  LinePositionFlags() { on[kAboveLine] = on[kMiddle] = on[kAlong] = VARIANT_TRUE; }
  void Fields(StoredFields& fields) { fields(on); }
};

// Every property is one flag of the array. The flags do not exclude each other: setting BelowLine
// on a new position leaves AboveLine on, so who wants only one has to turn the other off.
class LinePosition final : public StoredObject<LinePosition, LinePositionFlags, IHostLineLabelPosition> {
 public:
  static constexpr CLSID kClass = CLSID_HostLineLabelPosition;
  using Flags = LinePositionFlags;
  HRESULT get_FollowCurve(VARIANT_BOOL* On) override { return Get(Flags::kFollow, On); }
  HRESULT put_FollowCurve(VARIANT_BOOL On) override { return SetFlag(Flags::kFollow, On); }
  HRESULT get_AbovePage(VARIANT_BOOL* On) override { return Get(Flags::kAbovePage, On); }
  HRESULT put_AbovePage(VARIANT_BOOL On) override { return SetFlag(Flags::kAbovePage, On); }
  HRESULT get_BelowPage(VARIANT_BOOL* On) override { return Get(Flags::kBelowPage, On); }
  HRESULT put_BelowPage(VARIANT_BOOL On) override { return SetFlag(Flags::kBelowPage, On); }
  HRESULT get_OnTop(VARIANT_BOOL* On) override { return Get(Flags::kOnTop, On); }
  HRESULT put_OnTop(VARIANT_BOOL On) override { return SetFlag(Flags::kOnTop, On); }
  HRESULT get_AboveLine(VARIANT_BOOL* On) override { return Get(Flags::kAboveLine, On); }
  HRESULT put_AboveLine(VARIANT_BOOL On) override { return SetFlag(Flags::kAboveLine, On); }
  HRESULT get_BelowLine(VARIANT_BOOL* On) override { return Get(Flags::kBelowLine, On); }
  HRESULT put_BelowLine(VARIANT_BOOL On) override { return SetFlag(Flags::kBelowLine, On); }
  HRESULT get_AtMiddle(VARIANT_BOOL* On) override { return Get(Flags::kMiddle, On); }
  HRESULT put_AtMiddle(VARIANT_BOOL On) override { return SetFlag(Flags::kMiddle, On); }
  HRESULT get_AtStart(VARIANT_BOOL* On) override { return Get(Flags::kStart, On); }
  HRESULT put_AtStart(VARIANT_BOOL On) override { return SetFlag(Flags::kStart, On); }
  HRESULT get_AtEnd(VARIANT_BOOL* On) override { return Get(Flags::kEnd, On); }
  HRESULT put_AtEnd(VARIANT_BOOL On) override { return SetFlag(Flags::kEnd, On); }
  HRESULT get_Along(VARIANT_BOOL* On) override { return Get(Flags::kAlong, On); }
  HRESULT put_Along(VARIANT_BOOL On) override { return SetFlag(Flags::kAlong, On); }
  HRESULT get_Perpendicular(VARIANT_BOOL* On) override { return Get(Flags::kPerpendicular, On); }
  HRESULT put_Perpendicular(VARIANT_BOOL On) override { return SetFlag(Flags::kPerpendicular, On); }
  HRESULT get_Horizontal(VARIANT_BOOL* On) override { return Get(Flags::kHorizontal, On); }
  HRESULT put_Horizontal(VARIANT_BOOL On) override { return SetFlag(Flags::kHorizontal, On); }

 private:
  HRESULT Get(Flags::Flag flag, VARIANT_BOOL* on) { return Put(value_.on[flag], on); }
  // Brings what callers pass to one of two values: 1 is stored as VARIANT_TRUE, which is -1, so a
  // comparison with VARIANT_TRUE holds for what is read back.
  HRESULT SetFlag(Flags::Flag flag, VARIANT_BOOL on) {
    return Set(&value_.on[flag], on ? VARIANT_TRUE : VARIANT_FALSE);
  }
};

struct PlacementValue {
  com::Ref<IHostLineLabelPosition> position;
  double offset = 0;
  // The same range as in put_LineOffset; the two have to change together, or an offset that can be
  // set would not fit what is stored.
  void Fields(StoredFields& fields) { fields(position).Within(offset, -1e9, 1e9); }
};

class Placement final : public StoredObject<Placement, PlacementValue, IHostLabelPlacement> {
 public:
  static constexpr CLSID kClass = CLSID_HostLabelPlacement;
  // A new placement has a line position from the start, so a caller can get it and set its flags
  // without making one first.
  HRESULT FinalConstruct() {
    value_.position = com::Make<LinePosition>();
    return S_OK;
  }
  HRESULT get_LinePosition(IHostLineLabelPosition** Position) override {
    return value_.position.CopyTo(Position);
  }
  HRESULT putref_LinePosition(IHostLineLabelPosition* Position) override {
    return Set(&value_.position, com::Ref<IHostLineLabelPosition>(Position));
  }
  HRESULT get_LineOffset(double* MapUnits) override { return Put(value_.offset, MapUnits); }
  HRESULT put_LineOffset(double MapUnits) override {
    // Written so that NaN fails as well, as a comparison with it is false. -5 is taken, while 2e9
    // and the infinities are refused and leave the old offset.
    return std::abs(MapUnits) <= 1e9 ? Set(&value_.offset, MapUnits) : E_INVALIDARG;
  }
};

// ---- classes of labels

struct LabelPropertiesValue {
  // Only the name gets the text; the where clause starts empty.
  com::String name = u"Default", where;
  VARIANT_BOOL on = VARIANT_TRUE;
  // Kept as they are given: neither setter compares one with the other or checks a range.
  double minimumScale = 0, maximumScale = 0;
  com::String expression;
  VARIANT_BOOL simple = VARIANT_TRUE;
  com::Ref<IHostLabelExpressionParser> parser;
  com::Ref<IHostTextSymbol> symbol;
  com::Ref<IHostLabelPlacement> placement;
  void Fields(StoredFields& fields) {
    // The order of the calls is the order in the stream, for reading as for writing. A member put
    // in between would shift those after it for documents that are already stored.
    fields(name)(where)(on)(minimumScale)(maximumScale)(expression)(simple)(parser)(symbol)(placement);
  }
};

// Other servers make it a part of objects of theirs.
class LabelProperties final
    : public StoredObject<LabelProperties, LabelPropertiesValue, IHostLabelLayerProperties, IHostLabelClass> {
 public:
  static constexpr CLSID kClass = CLSID_HostLabelLayerProperties;
  // Gives a new object its own parser, text symbol and placement, so that these getters have
  // something to hand out before anybody sets them.
  HRESULT FinalConstruct();

  HRESULT get_Expression(BSTR* Expression) override { return value_.expression.CopyTo(Expression); }
  HRESULT put_Expression(BSTR Expression) override { return SetText(&value_.expression, Expression); }
  HRESULT get_IsSimpleExpression(VARIANT_BOOL* IsSimple) override { return Put(value_.simple, IsSimple); }
  HRESULT put_IsSimpleExpression(VARIANT_BOOL IsSimple) override {
    // Brought to the two proper values, as the flags of a line position are.
    return Set(&value_.simple, IsSimple ? VARIANT_TRUE : VARIANT_FALSE);
  }
  HRESULT get_Parser(IHostLabelExpressionParser** Parser) override { return value_.parser.CopyTo(Parser); }
  HRESULT putref_Parser(IHostLabelExpressionParser* Parser) override {
    return Set(&value_.parser, com::Ref<IHostLabelExpressionParser>(Parser));
  }
  HRESULT get_Symbol(IHostTextSymbol** Symbol) override { return value_.symbol.CopyTo(Symbol); }
  HRESULT putref_Symbol(IHostTextSymbol* Symbol) override {
    return Set(&value_.symbol, com::Ref<IHostTextSymbol>(Symbol));
  }
  HRESULT get_Placement(IHostLabelPlacement** Placement) override {
    return value_.placement.CopyTo(Placement);
  }
  HRESULT putref_Placement(IHostLabelPlacement* Placement) override {
    return Set(&value_.placement, com::Ref<IHostLabelPlacement>(Placement));
  }

  // From here on the members are about which features get labels and when, those above about what
  // a label says and looks like. Both groups work on the same value_, whichever interface a caller
  // holds.
  HRESULT get_Name(BSTR* Name) override { return value_.name.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override { return SetText(&value_.name, Name); }
  HRESULT get_WhereClause(BSTR* WhereClause) override { return value_.where.CopyTo(WhereClause); }
  HRESULT put_WhereClause(BSTR WhereClause) override { return SetText(&value_.where, WhereClause); }
  HRESULT get_LabelObjects(VARIANT_BOOL* On) override { return Put(value_.on, On); }
  HRESULT put_LabelObjects(VARIANT_BOOL On) override {
    return Set(&value_.on, On ? VARIANT_TRUE : VARIANT_FALSE);
  }
  HRESULT get_MinimumScale(double* Scale) override { return Put(value_.minimumScale, Scale); }
  HRESULT put_MinimumScale(double Scale) override { return Set(&value_.minimumScale, Scale); }
  HRESULT get_MaximumScale(double* Scale) override { return Put(value_.maximumScale, Scale); }
  HRESULT put_MaximumScale(double Scale) override { return Set(&value_.maximumScale, Scale); }
};

// The position in the vector is the index that QueryItem takes, and the order is stored with the
// list.
struct LabelClassList {
  std::vector<com::Ref<IHostLabelClass>> classes;
  void Fields(StoredFields& fields) { fields(classes); }
};

// Holds its entries by interface, so classes of other servers can stand beside LabelProperties.
// Indexes are good only until the next Remove or Clear: after removing entry 0 of three, the old
// entry 2 is entry 1.
class LabelClasses final : public StoredObject<LabelClasses, LabelClassList, IHostAnnotationPropsCollection> {
 public:
  static constexpr CLSID kClass = CLSID_HostAnnotationPropsCollection;
  HRESULT get_Count(int32_t* Count) override {
    return Put(static_cast<int32_t>(value_.classes.size()), Count);
  }
  HRESULT QueryItem(int32_t Index, IHostLabelClass** Properties, IUnknown** Placed,
                    IUnknown** Unplaced) override;
  HRESULT Add(IHostLabelClass* Properties) override;
  HRESULT Remove(IHostLabelClass* Properties) override;
  // Reports a change even when the list was empty, while Remove does so only when it took
  // something out.
  HRESULT Clear() override {
    value_.classes.clear();
    Changed();
    return S_OK;
  }
};

}  // namespace map
