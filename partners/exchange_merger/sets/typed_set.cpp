/*
 * Gives a new set the fields of its kind and tells the schema their units, so that values can
 * later be converted to them.
 */
#include "exchange_merger/sets/typed_set.h"

#include "com/module.h"
#include "common/packages/class_definition.h"

namespace exchange {

HRESULT AddFields(std::span<const common::FieldSpec> specs, IDXDataObjectSet* set, ISchema* schema) {
  if (specs.empty()) return S_OK;
  com::Ref<IHostFields> fields;
  com::Ref<IUnitbaseEnvironment> units;
  RETURN_IF_FAILED(common::CreateFields(specs, &fields));
  for (int32_t i = 0; i < std::ssize(specs); ++i) {
    const common::FieldSpec& spec = specs[i];
    // The type and size are already in the field that `CreateFields` made; only the unit is still
    // missing.
    com::Ref<IHostField> field;
    RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
    RETURN_IF_FAILED(set->AddField(field, nullptr));
    // Negative: the field has no unit.
    if (spec.unit < 0) continue;
    com::Ref<IUnitbase> unit;
    com::Ref<IHostIdentifier> category;
    if (!units) RETURN_IF_FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &units));
    RETURN_IF_FAILED(units->CreatePredefinedUnitbase(spec.unit, unit.Out()));
    RETURN_IF_FAILED(common::CreateUID(spec.category, &category));
    // `i` counts the specs but is used as field number, so the set must have no fields before.
    RETURN_IF_FAILED(schema->SetUnitbase(i, unit, category));
  }
  return S_OK;
}

}  // namespace exchange
