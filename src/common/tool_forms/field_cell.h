// A field of survey objects in a cell of a grid: its text, how it is edited, and the value that was typed.
#pragma once

#include <optional>
#include <string>
#include <utility>

#include "common/editing/running_editor.h"
#include "common/tool_forms/number_cell.h"
#include "common/values/unit_converter.h"
#include "idl/fieldstore.h"
#include "idl/gridworks.h"
#include "idl/host_fields.h"
#include "idl/host_identifier.h"
#include "idl/survey_editor.h"

namespace common {

class FieldCell {
 public:
  FieldCell(ISchema* schema, int32_t field);

  int32_t field() const { return field_; }
  const std::u16string& name() const { return name_; }
  bool HasUnit() const { return type_ < hostFieldString && (unit_ || category_); }
  bool IsNumber() const { return type_ < hostFieldString && !codes_; }
  // As texts, what its values may lie between. Nothing: it has no such limits.
  std::optional<std::pair<std::u16string, std::u16string>> Limits() const;
  bool IsShown() const { return type_ != hostFieldGeometry && type_ != hostFieldBlob; }

  std::u16string Text(const VARIANT& value, UnitConverter* units, IUOMSupport* formats) const;
  com::Ref<IGridCellEdit> NewEditor() const;

  // `control` is what the grid has opened.
  HRESULT Load(IDispatch* control, const VARIANT& value, UnitConverter* units, IUOMSupport* formats);
  // S_FALSE: nothing has changed, whatever digits the cell leaves out. A failure: no value for this field.
  HRESULT Read(IDispatch* control, UnitConverter* units, com::Variant* value) const;

 private:
  int32_t KindOf(IUOMSupport* formats) const;  // a voskSurveyUOMType; 0: none
  std::u16string CodeText(const VARIANT& value) const;

  int32_t field_;
  std::u16string name_;
  HostFieldType type_{};
  int32_t varType_ = VT_BSTR;
  com::Ref<IHostDomain> codes_;
  com::Ref<IHostRangeDomain> range_;
  com::Ref<IUnitbase> unit_;
  com::Ref<IHostIdentifier> category_;

  NumberCell number_;  // the open cell
  int32_t kind_ = 0;
  std::u16string shownText_;
  com::Variant shown_;
};

// Says in the status bar why a cell has refused what was typed. Its texts are the calling server's.
class CellRefusal {
 public:
  CellRefusal(int noValue, int limits) : noValue_(noValue), limits_(limits) {}
  void Show(ISurveyEditor* editor, const FieldCell& cell, std::u16string_view name);  // as the form names it
  void Clear(ISurveyEditor* editor);  // when the cell is closed, or has taken a value

 private:
  int noValue_, limits_;
  StatusNote note_;
};

// All fields of a class, each at its own place. Those that people have added come last.
std::vector<FieldCell> AllFields(ISchema* schema);
// The fields that a class's package doesn't need: those that people have added.
std::vector<FieldCell> CustomFields(ISurveyClass* surveyClass);

}  // namespace common
