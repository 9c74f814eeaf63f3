/*
 * Carries a field's value from the object into a grid cell and back. The constructor reads the
 * field's type, domain and unit from the schema, and these decide how a value is shown, which
 * editor opens, and how input is checked. Load must come before Read on the same cell: it keeps
 * what was shown, and Read compares with that, so that an untouched cell never writes back a
 * rounded value. AllFields and CustomFields build the cells for a class.
 */
#include "common/tool_forms/field_cell.h"

#include <set>

#include "com/module.h"
#include "common/controls/grid_combos.h"
#include "common/editing/running_editor.h"
#include "common/values/filled_text.h"
#include "common/values/values.h"
#include "idl/inputkit.h"

namespace common {

namespace {

// Works on a copy, since the conversion changes its variant in place. Missing and unconvertible
// values both give an empty text.
std::u16string PlainText(const VARIANT& value) {
  com::Variant text(value);
  return IsMissing(value) || FAILED(text.ChangeType(VT_BSTR)) ? std::u16string()
                                                              : std::u16string(text.Text());
}

// The limits belong to the range, and a missing one doesn't bind. With 0 and 100, the value 100
// passes, as it isn't greater than the limit, while 100.5 fails.
bool IsInRange(IHostRangeDomain* range, const com::Variant& value) {
  com::Variant least, most;
  range->get_MinValue(least.Out());
  range->get_MaxValue(most.Out());
  const auto holds = [&](const com::Variant& limit, com::Order bad) {
    return IsMissing(limit) || com::CompareVariants(value, limit) != bad;
  };
  return holds(least, com::Order::kLess) && holds(most, com::Order::kGreater);
}

}  // namespace

// If the field can't be read, the cell keeps its defaults: no name, no domain, no unit.
FieldCell::FieldCell(ISchema* schema, int32_t field) : field_(field) {
  com::Ref<IHostFields> fields;
  com::Ref<IHostField> its;
  com::Ref<IHostDomainKind> domain;
  com::String name;
  if (FAILED(schema->get_Fields(fields.Out())) || !fields || FAILED(fields->get_Field(field, its.Out())))
    return;
  // People see the alias; the plain name stands in where there is none.
  if (FAILED(its->get_AliasName(name.Out())) || name.empty()) its->get_Name(name.Out());
  name_ = name.str();
  its->get_Type(&type_);
  its->get_VarType(&varType_);
  its->get_Domain(domain.Out());
  // A domain is asked for both kinds, and the pointer for a kind it doesn't support stays null.
  // Later code tells the kinds apart by these pointers.
  codes_ = domain.As<IHostDomain>();
  range_ = domain.As<IHostRangeDomain>();
  schema->GetUnitbase(field, unit_.Out(), category_.Out());
}

// Both limits have to be there, as the message names the two. IsInRange still applies a single
// one.
std::optional<std::pair<std::u16string, std::u16string>> FieldCell::Limits() const {
  com::Variant least, most;
  if (!range_ || FAILED(range_->get_MinValue(least.Out())) || FAILED(range_->get_MaxValue(most.Out())) ||
      IsMissing(least) || IsMissing(most))
    return {};
  return std::pair(PlainText(least), PlainText(most));
}

int32_t FieldCell::KindOf(IUOMSupport* formats) const {
  voskSurveyUOMType kind{};
  const bool known = formats && category_ && SUCCEEDED(formats->GetUOMTypeByCategory(category_, &kind));
  return known ? int32_t{kind} : 0;
}

// Shows the name of the first code equal to the value. A value outside the list appears as it is,
// so that it isn't hidden.
std::u16string FieldCell::CodeText(const VARIANT& value) const {
  int32_t count = 0;
  codes_->get_CodeCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Variant code;
    com::String name;
    if (SUCCEEDED(codes_->get_Value(i, code.Out())) && SameValue(code, value) &&
        SUCCEEDED(codes_->get_Name(i, name.Out())))
      return name.str();
  }
  return PlainText(value);
}

std::u16string FieldCell::Text(const VARIANT& value, UnitConverter* units, IUOMSupport* formats) const {
  if (HasUnit() && !IsMissing(value)) {
    com::Variant text(value);
    // Units come before codes, in the same order as in NewEditor. When there is no kind or the
    // formatting fails, the stored value is shown without its unit.
    const int32_t kind = KindOf(formats);
    if (kind && SUCCEEDED(units->FormatInUIUnit(unit_, kind, &text, -1))) return std::u16string(text.Text());
  }
  return codes_ ? CodeText(value) : PlainText(value);
}

// Load and Read don't ask which editor was chosen here; they find out by querying the control that
// the grid has opened.
com::Ref<IGridCellEdit> FieldCell::NewEditor() const {
  com::Ref<IGridCellEdit> edit;
  if (HasUnit()) return NumberCell::NewEditor();
  if (codes_) {
    CreateDomainComboCellEdit(codes_, &edit);
    return edit;
  }
  com::Ref<IGridCellEditBasic> plain;
  if (SUCCEEDED(com::CreateObject(CLSID_GridCellEditBasic, &plain))) plain->put_CtlType(ipEditBox);
  return plain;
}

// ---- the open cell

HRESULT FieldCell::Load(IDispatch* control, const VARIANT& value, UnitConverter* units,
                        IUOMSupport* formats) {
  shown_ = com::Variant(value);
  if (com::Query<IUOMControl>(control)) {
    com::Ref<IUOMFormat> format;
    com::Variant inUnit(value);
    kind_ = KindOf(formats);
    RETURN_IF_FAILED(units->GetUnitFormat(kind_, &format));
    // A missing value, or one that can't be converted, opens as an empty cell rather than with a
    // number in the wrong unit.
    if (FAILED(units->ConvertToUIUnit(unit_, kind_, &inUnit))) inUnit = com::Variant();
    return number_.Load(control, format, inUnit);
  }
  if (const auto list = com::Query<IBuiltInComboBox>(control)) return list->put_Value(value);
  const auto box = com::Query<IBuiltInEditBox>(control);
  // The text is kept besides the value, because Read compares an edit box by its text.
  shownText_ = PlainText(value);
  return box ? box->put_Value(com::Variant(shownText_)) : E_FAIL;
}

HRESULT FieldCell::Read(IDispatch* control, UnitConverter* units, com::Variant* value) const {
  if (com::Query<IUOMControl>(control)) {
    const HRESULT read = number_.Read(control, value);
    // Only a number needs converting. An unchanged cell, an emptied one (null) and a failure go
    // back as they are.
    if (read != S_OK || value->vt != VT_R8) return read;
    // Back from the unit on the screen to the stored one, using the kind that Load found, and then
    // into the field's own type.
    RETURN_IF_FAILED(units->ConvertToUIUnit(unit_, kind_, value, true));
    return value->ChangeType(static_cast<VARTYPE>(varType_));
  }
  if (const auto list = com::Query<IBuiltInComboBox>(control)) {
    RETURN_IF_FAILED(list->get_Value(value->Out()));
    const bool isEmpty = PlainText(*value).empty();  // nothing was chosen where there was nothing
    return SameValue(*value, shown_) || (isEmpty && IsMissing(shown_)) ? S_FALSE : S_OK;
  }
  const auto box = com::Query<IBuiltInEditBox>(control);
  if (!box) return E_FAIL;
  RETURN_IF_FAILED(box->get_Value(value->Out()));
  // Compared as text, before any conversion, so that an untouched cell isn't parsed at all.
  if (PlainText(*value) == shownText_) return S_FALSE;
  // An emptied cell means null, except in a text field, where an empty text is a value and goes on
  // to ReadTyped.
  if (PlainText(*value).empty() && type_ != hostFieldString) {
    *value = com::Variant::Null();
    return S_OK;
  }
  RETURN_IF_FAILED(ReadTyped(value, static_cast<VARTYPE>(varType_)));
  // Compared after conversion to the field's type, so that limits and value are compared as
  // values, not as texts.
  return range_ && !IsInRange(range_, *value) ? E_INVALIDARG : S_OK;
}

// Fields with units say themselves what they can't take.
void CellRefusal::Show(ISurveyEditor* editor, const FieldCell& cell, std::u16string_view name) {
  // Clearing also removes a note left by another cell.
  if (cell.HasUnit()) return Clear(editor);
  const auto limits = cell.Limits();
  note_.Show(editor, limits ? FilledText(limits_, {name, limits->first, limits->second})
                            : FilledText(noValue_, {name}));
}

void CellRefusal::Clear(ISurveyEditor* editor) { note_.Show(editor, {}); }

std::vector<FieldCell> AllFields(ISchema* schema) {
  std::vector<FieldCell> all;
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  if (schema && SUCCEEDED(schema->get_Fields(fields.Out())) && fields) fields->get_FieldCount(&count);
  // Fields are added in schema order, so a cell's position in the result equals its field index.
  for (int32_t field = 0; field < count; ++field) all.emplace_back(schema, field);
  return all;
}

// Takes the names the class description requires, then keeps the other fields that can be shown.
// With Id, Name and Note, of which Id and Name are required, only Note is left. Without an
// extension the result is empty, since nothing tells the two sorts apart.
std::vector<FieldCell> CustomFields(ISurveyClass* surveyClass) {
  std::vector<FieldCell> custom;
  std::set<std::u16string> needed;
  com::Ref<ISurveyClassExtension> extension;
  com::Ref<IHostFields> fields;
  const auto schema = com::Query<ISchema>(surveyClass);
  const auto forEach = [](IHostFields* list, auto handle) {
    int32_t count = 0;
    if (list) list->get_FieldCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostField> field;
      com::String name;
      if (SUCCEEDED(list->get_Field(i, field.Out())) && SUCCEEDED(field->get_Name(name.Out())))
        handle(i, name.str());
    }
  };
  if (!schema || FAILED(surveyClass->get_Extension(extension.Out()))) return custom;
  if (const auto description = extension.As<ISurveyClassDescription>())
    description->get_RequiredFields(fields.Out());
  forEach(fields, [&](int32_t, const std::u16string& name) { needed.insert(name); });
  schema->get_Fields(fields.Out());
  // The index is that of the full schema, so that the cell still refers to the right field after
  // others were skipped.
  forEach(fields, [&](int32_t i, const std::u16string& name) {
    if (needed.contains(name)) return;
    FieldCell cell(schema, i);
    if (cell.IsShown()) custom.push_back(std::move(cell));
  });
  return custom;
}

}  // namespace common
