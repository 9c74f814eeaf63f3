/*
 * Turns features into label text and keeps lists of label classes. A parser makes an
 * ExpressionObject from simple text or from code; its Evaluate finds the columns of the
 * expression's fields, reads the feature's values there and formats the result. The columns are
 * remembered between calls, so a run of features that share one fields object looks them up once.
 * LabelClasses hands out its entries by index.
 */
#include "map/labels/label_objects.h"

#include "com/variant.h"
#include "idl/host_rows.h"
#include "map/symbols/simple_symbols.h"
#include "os/locale.h"

namespace map {

using com::Ref;

// ---- expressions

HRESULT ExpressionObject::get_FieldName(int32_t Index, BSTR* Name) {
  if (Index < 0 || static_cast<std::size_t>(Index) >= expression_.fields().size()) return E_INVALIDARG;
  return com::CopyText(expression_.fields()[Index], Name);
}

// Fills places_ so that places_[i] is the column of the expression's field i. A name the feature
// does not have fails with E_INVALIDARG.
HRESULT ExpressionObject::FindFields(IHostFeature* feature) {
  Ref<IHostFields> fields;
  RETURN_IF_FAILED(feature->get_Fields(fields.Out()));
  if (fields_ && fields_.get() == fields.get()) return S_OK;
  std::vector<int32_t> places;
  for (const std::u16string& name : expression_.fields()) {
    int32_t place = -1;
    RETURN_IF_FAILED(fields->FindField(com::String(name).get(), &place));
    if (place < 0) return E_INVALIDARG;
    places.push_back(place);
  }
  // Both are replaced only after the last name was found, so a failure leaves the earlier pair
  // matching.
  fields_ = fields;
  places_ = std::move(places);
  return S_OK;
}

namespace {

HRESULT ValueOf(com::Variant& value, LabelExpression::Value* out) {
  // An empty or null value leaves the output untouched: it stays the default value that Evaluate
  // put into its vector.
  if (value.vt == VT_EMPTY || value.vt == VT_NULL) return S_OK;
  if (value.vt == VT_BSTR || value.vt == VT_DATE) {
    if (value.vt != VT_BSTR) RETURN_IF_FAILED(value.ChangeType(VT_BSTR));
    *out = std::u16string(com::View(value.bstrVal));
    return S_OK;
  }
  RETURN_IF_FAILED(value.ChangeType(VT_R8));
  *out = value.dblVal;
  return S_OK;
}

}  // namespace

HRESULT ExpressionObject::Evaluate(IHostFeature* Feature, BSTR* Text) {
  if (!Feature || !Text) return E_POINTER;
  *Text = nullptr;
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(FindFields(Feature));
    std::vector<LabelExpression::Value> values(places_.size());
    for (std::size_t i = 0; i < places_.size(); ++i) {
      com::Variant value;
      RETURN_IF_FAILED(Feature->get_Value(places_[i], value.Out()));
      RETURN_IF_FAILED(ValueOf(value, &values[i]));
    }
    const auto text =
        expression_.Evaluate(values, [](double number) { return os::UserLocale().FormatNumber(number); });
    return text ? com::CopyText(*text, Text) : DISP_E_TYPEMISMATCH;
  });
}

HRESULT ExpressionParser::BuildFunction(BSTR Name, BSTR Parameters, BSTR Body, BSTR* Code) {
  return com::Guard([&] {
    const std::u16string name(com::View(Name));
    // With F, x and x + 1 this gives three lines: Function F(x), then F = x + 1 indented by two
    // spaces, then End Function.
    return com::CopyText(u"Function " + name + u"(" + std::u16string(com::View(Parameters)) + u")\r\n  " +
                             name + u" = " + std::u16string(com::View(Body)) + u"\r\nEnd Function",
                         Code);
  });
}

namespace {

HRESULT HandOut(std::optional<LabelExpression> expression, IHostLabelExpression** parsed) {
  if (!parsed) return E_POINTER;
  *parsed = nullptr;
  // Text that did not parse ends up here, with the output already null.
  if (!expression) return E_INVALIDARG;
  Ref<ExpressionObject> object;
  RETURN_IF_FAILED(com::Create(&object, std::move(*expression)));
  return object.CopyTo(parsed);
}

}  // namespace

HRESULT ExpressionParser::ParseSimple(IUnknown* Context, BSTR Expression, IHostLabelExpression** Parsed) {
  return com::Guard([&] { return HandOut(LabelExpression::ParseSimple(com::View(Expression)), Parsed); });
}

HRESULT ExpressionParser::ParseCode(BSTR Code, BSTR FunctionName, IHostLabelExpression** Parsed) {
  return com::Guard(
      [&] { return HandOut(LabelExpression::ParseCode(com::View(Code), com::View(FunctionName)), Parsed); });
}

// ---- classes of labels

HRESULT LabelProperties::FinalConstruct() {
  value_.parser = com::Make<ExpressionParser>();
  value_.symbol = com::Make<TextSymbol>();
  value_.placement = com::Make<Placement>();
  return S_OK;
}

HRESULT LabelClasses::QueryItem(int32_t Index, IHostLabelClass** Properties, IUnknown** Placed,
                                IUnknown** Unplaced) {
  if (!Properties) return E_POINTER;
  *Properties = nullptr;
  // These two are optional and come back null, even when the index is refused.
  if (Placed) *Placed = nullptr;
  if (Unplaced) *Unplaced = nullptr;
  if (Index < 0 || static_cast<std::size_t>(Index) >= value_.classes.size()) return E_INVALIDARG;
  return value_.classes[Index].CopyTo(Properties);
}

HRESULT LabelClasses::Add(IHostLabelClass* Properties) {
  if (!Properties) return E_POINTER;
  return com::Guard([&] {
    value_.classes.emplace_back(Properties);
    Changed();
  });
}

HRESULT LabelClasses::Remove(IHostLabelClass* Properties) {
  // The same object can stand in the list more than once, as Add does not look for it: removing A
  // from A, B, A leaves B.
  const std::size_t erased = std::erase_if(
      value_.classes, [&](const Ref<IHostLabelClass>& each) { return com::SameObject(each, Properties); });
  if (!erased) return E_INVALIDARG;
  Changed();
  return S_OK;
}

}  // namespace map
