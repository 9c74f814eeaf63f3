// A number with its unit in an open cell of a grid.
#pragma once

#include <optional>
#include <string>

#include "com/variant.h"
#include "idl/gridworks.h"
#include "idl/survey_editor.h"

namespace common {

class NumberCell {
 public:
  static com::Ref<IGridCellEdit> NewEditor();

  // `control` is what the grid has opened; the value is in the format's unit, or missing. `least` may be
  // typed.
  HRESULT Load(IDispatch* control, IUOMFormat* format, const VARIANT& value,
               std::optional<double> least = {});
  // VT_R8 or VT_NULL. S_FALSE: nothing has changed, whatever digits the cell leaves out.
  HRESULT Read(IDispatch* control, com::Variant* value) const;

 private:
  std::u16string shown_;
};

}  // namespace common
