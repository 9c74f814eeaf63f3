/*
 * Gives tools the value formats chosen for each unit type and translates between types and
 * category identifiers. GetFormat keeps the format it made last for a type and makes a new one
 * when the choice has another id. ActiveUOMFormatChanged drops that copy and then tells the
 * owner's callback.
 */
#include "survey_editor/unit_support.h"

#include "common/identifiers.h"
#include "common/values/spatial_units.h"
#include "survey_editor/formats/predefined_formats.h"

namespace survey_editor {

// The choice is read each time, so that this and the format environment always agree.
HRESULT UnitSupport::GetFormat(voskSurveyUOMType Type, IUOMFormat** Format) {
  if (!Format) return E_POINTER;
  *Format = nullptr;
  return com::Guard([&]() -> HRESULT {
    const FormatCategory* category = FindFormatCategory(Type);
    if (!category) return E_INVALIDARG;
    const PredefinedFormat& chosen = ChosenFormat(*category);
    Known& known = formats_[Type];
    // The id is stored only after a successful creation. A new map entry has no format yet, so its
    // id isn't looked at.
    if (!known.format || known.id != chosen.id) {
      RETURN_IF_FAILED(CreateFormat(*category, chosen, &known.format));
      known.id = chosen.id;
    }
    return known.format.CopyTo(Format);
  });
}

HRESULT UnitSupport::GetUOMTypeByCategory(IHostIdentifier* Category, voskSurveyUOMType* Type) {
  if (!Type) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    // An unknown category leaves the caller's type untouched.
    const FormatCategory* category = FindFormatCategory(common::GuidFromUID(Category));
    if (!category) return E_INVALIDARG;
    *Type = category->type;
    return S_OK;
  });
}

HRESULT UnitSupport::GetCategoryByUOMType(voskSurveyUOMType Type, IHostIdentifier** Category) {
  if (!Category) return E_POINTER;
  *Category = nullptr;
  return com::Guard([&]() -> HRESULT {
    const FormatCategory* category = FindFormatCategory(Type);
    com::Ref<IHostIdentifier> id;
    if (!category) return E_INVALIDARG;
    RETURN_IF_FAILED(common::CreateUID(category->id, &id));
    return id.CopyTo(Category);
  });
}

HRESULT UnitSupport::ActiveUOMFormatChanged(IHostIdentifier* Category) {
  voskSurveyUOMType type{};
  RETURN_IF_FAILED(GetUOMTypeByCategory(Category, &type));
  // The copy goes before the callback, so that a tool that reads its format from there gets a new
  // one, even if the chosen id is the same.
  formats_.erase(type);
  changed_(type);
  return S_OK;
}

HRESULT UnitSupport::UnitbaseFromSpatialReference(IHostSpatialReference* SpatialReference,
                                                  VARIANT_BOOL Height, IUnitbase** Unitbase) {
  if (!Unitbase) return E_POINTER;
  *Unitbase = nullptr;
  return com::Guard([&] {
    com::Ref<IUnitbase> unit;
    // The failure isn't returned as such; the caller's pointer just stays null.
    if (FAILED(common::CreateUnitOfMeasureReference(SpatialReference, Height != VARIANT_FALSE, &unit))) {
      unit.Reset();  // a reference without such a unit
    }
    return unit.CopyTo(Unitbase);
  });
}

}  // namespace survey_editor
