/*
 * Shows a number in the unit control of a grid cell and reads it back. Load remembers the text the
 * control makes of the value, and Read compares with it, so Load has to come first.
 */
#include "common/tool_forms/number_cell.h"

#include "com/module.h"
#include "idl/inputkit.h"

namespace common {

com::Ref<IGridCellEdit> NumberCell::NewEditor() {
  com::Ref<IGridCellEditActiveX> hosted;
  if (FAILED(com::CreateObject(CLSID_GridCellEditActiveX, &hosted))) return nullptr;
  hosted->put_ControlID(com::String(com::GuidText(CLSID_UOMControl)).get());
  return hosted;
}

HRESULT NumberCell::Load(IDispatch* control, IUOMFormat* format, const VARIANT& value,
                         std::optional<double> least) {
  const auto number = com::Query<IUOMControl>(control);
  com::String text;
  com::Variant minimum, maximum;
  if (!number) return E_FAIL;
  RETURN_IF_FAILED(number->putref_Format(format));
  // SetLimits takes both ends, so the present maximum is read first and handed back unchanged.
  if (least && SUCCEEDED(number->GetLimits(&minimum, &maximum)))
    RETURN_IF_FAILED(number->SetLimits(com::Variant(*least), maximum));
  if (value.vt == VT_R8) number->put_Value(value);
  // Read only after format and value are set, since both shape the text.
  RETURN_IF_FAILED(number->get_Text(text.Out()));
  shown_ = text.str();
  return S_OK;
}

HRESULT NumberCell::Read(IDispatch* control, com::Variant* value) const {
  const auto number = com::Query<IUOMControl>(control);
  com::String text;
  if (!number) return E_FAIL;
  if (SUCCEEDED(number->get_Text(text.Out())) && text == shown_) return S_FALSE;
  RETURN_IF_FAILED(number->get_Value(value->Out()));
  // An emptied cell becomes null, which a field can store.
  if (value->IsEmpty()) *value = com::Variant::Null();
  return S_OK;
}

}  // namespace common
