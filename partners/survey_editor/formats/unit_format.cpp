/*
 * Keeps the settings of one format and leaves the writing and reading of text to text_, with the
 * user's locale. Numbers pass through unconverted, so they have to be in the unit of the format
 * already. The setters check their input, because text_ is used later without further checks, and
 * a refused value leaves the old one in place. A change of type or unit also updates the full
 * circle in text_.
 */
#include "survey_editor/formats/unit_format.h"

#include "com/answer.h"

#include <cmath>

namespace survey_editor {

HRESULT UnitFormat::put_Name(BSTR Name) {
  return com::Guard([&] { name_ = com::View(Name); });
}
HRESULT UnitFormat::put_FormatType(voskSurveyUOMType FormatType) {
  type_ = FormatType;
  // Here and in putref_Unitbase, so that type and unit can be set in either order.
  FindFullCircle();
  return S_OK;
}
HRESULT UnitFormat::putref_FormatID(IHostIdentifier* FormatID) {
  id_ = FormatID;
  return S_OK;
}
HRESULT UnitFormat::putref_FormatCategory(IUOMFormatCategory* FormatCategory) {
  category_ = FormatCategory;
  return S_OK;
}
HRESULT UnitFormat::putref_Unitbase(IUnitbase* Unitbase) {
  unit_ = Unitbase;
  FindFullCircle();
  return S_OK;
}

// Directions start again after a full circle; angles may be as large as they like.
void UnitFormat::FindFullCircle() {
  // Set first, so that each early return below leaves 0: for other types, without a unit, or when
  // the base unit has no cycle.
  text_.fullCircle = 0;
  com::Ref<IUnitbaseBase> base;
  VARIANT_BOOL cycles = VARIANT_FALSE;
  double length = 0, perUnit = 0;
  if (type_ != voskSurveyUOMDirection || !unit_ || FAILED(unit_->get_Base(base.Out())) || !base) return;
  if (FAILED(base->get_HasCycles(&cycles)) || !cycles || FAILED(base->get_CycleLength(&length))) return;
  if (FAILED(unit_->get_BaseUnitsPerUnit(&perUnit)) || perUnit == 0) return;
  // The cycle is given in base units. If these are radians, degrees get 2π / (π/180) = 360 and gon
  // 2π / (π/200) = 400.
  text_.fullCircle = length / perUnit;
}

HRESULT UnitFormat::put_SubFieldCount(int32_t SubFieldCount) {
  constexpr int32_t kMost = 8;
  // At least one field must remain, as the loop below takes the factor of a new field from the
  // last one.
  if (SubFieldCount < 1 || SubFieldCount > kMost) return E_INVALIDARG;
  return com::Guard([&] {
    // Until somebody says otherwise, fields are sixtieths, as minutes and seconds are.
    while (text_.fields.size() < static_cast<std::size_t>(SubFieldCount)) {
      // Factors count from the master unit, so they multiply: after a first field with 1 come 60
      // and 3600.
      text_.fields.push_back({.unitsPerMaster = text_.fields.back().unitsPerMaster * 60});
    }
    // Fewer fields drop the last ones with their signs and factors; if the count grows again, they
    // start afresh.
    text_.fields.resize(static_cast<std::size_t>(SubFieldCount));
  });
}
HRESULT UnitFormat::put_SubFieldUnitAbbreviation(int32_t Index, BSTR SubFieldUnitAbbreviation) {
  if (!IsField(Index)) return E_INVALIDARG;
  return com::Guard([&] { text_.fields[Index].sign = com::View(SubFieldUnitAbbreviation); });
}
HRESULT UnitFormat::put_Precision(int32_t Precision) {
  // Negative values are refused because ToString uses them to mean the format's own precision.
  if (Precision < 0) return E_INVALIDARG;
  precision_ = Precision;
  return S_OK;
}
HRESULT UnitFormat::put_SubFieldUnitsPerMasterUnit(int32_t Index, double SubFieldUnitsPerMasterUnit) {
  // Written as !(x > 0) so that NaN is refused too; x <= 0 would let it through.
  if (!IsField(Index) || !(SubFieldUnitsPerMasterUnit > 0) || std::isinf(SubFieldUnitsPerMasterUnit)) {
    return E_INVALIDARG;
  }
  text_.fields[Index].unitsPerMaster = SubFieldUnitsPerMasterUnit;
  return S_OK;
}

HRESULT UnitFormat::get_Name(BSTR* Name) { return name_.CopyTo(Name); }
HRESULT UnitFormat::get_FormatType(voskSurveyUOMType* Type) { return com::Answer(type_, Type); }
HRESULT UnitFormat::get_FormatID(IHostIdentifier** FmtID) { return id_.CopyTo(FmtID); }
HRESULT UnitFormat::get_FormatCategory(IUOMFormatCategory** Category) { return category_.CopyTo(Category); }
HRESULT UnitFormat::get_Unitbase(IUnitbase** Unitbase) { return unit_.CopyTo(Unitbase); }
HRESULT UnitFormat::get_SubFieldCount(int32_t* SubFieldCount) {
  return com::Answer(text_.fields.size(), SubFieldCount);
}
HRESULT UnitFormat::get_SubFieldUnitAbbreviation(int32_t Index, BSTR* UnitAbbr) {
  if (!UnitAbbr) return E_POINTER;
  return IsField(Index) ? com::CopyText(text_.fields[Index].sign, UnitAbbr) : E_INVALIDARG;
}
HRESULT UnitFormat::get_Precision(int32_t* Precision) { return com::Answer(precision_, Precision); }
HRESULT UnitFormat::get_SubFieldUnitsPerMasterUnit(int32_t Index, double* UnitsPerMasterUnit) {
  if (!UnitsPerMasterUnit) return E_POINTER;
  if (!IsField(Index)) return E_INVALIDARG;
  *UnitsPerMasterUnit = text_.fields[Index].unitsPerMaster;
  return S_OK;
}

HRESULT UnitFormat::ToString(double Number, int32_t Precision, BSTR* String) {
  if (!String) return E_POINTER;
  *String = nullptr;
  if (!std::isfinite(Number)) return E_INVALIDARG;
  return com::Guard([&] {
    // 0 is a real request for no decimals; only a negative number selects precision_.
    const int32_t decimals = Precision < 0 ? precision_ : Precision;
    return com::CopyText(text_.Format(Number, decimals, os::UserLocale()), String);
  });
}
HRESULT UnitFormat::ToNumber(BSTR String, VARIANT_BOOL* Success, double* Number) {
  if (!Success || !Number) return E_POINTER;
  *Success = VARIANT_FALSE;
  *Number = 0;
  return com::Guard([&] {
    const std::optional<double> value = text_.Parse(com::View(String), os::UserLocale());
    // Text that can't be read is not a failed call: Success stays false and Number 0, so callers
    // must look at Success.
    if (!value) return;
    *Number = *value;
    *Success = VARIANT_TRUE;
  });
}
HRESULT UnitFormat::ShortTermToNumber(BSTR String, VARIANT_BOOL* Success, double* Number) {
  return ToNumber(String, Success, Number);
}

HRESULT UnitFormat::Clone(IUOMFormat** ClonedFormat) {
  if (!ClonedFormat) return E_POINTER;
  *ClonedFormat = nullptr;
  com::Ref<UnitFormat> clone;
  RETURN_IF_FAILED(com::Create(&clone));
  return com::Guard([&] {
    clone->name_ = name_;
    clone->type_ = type_;
    clone->id_ = id_;
    clone->category_ = category_;
    clone->unit_ = unit_;
    // Brings the full circle along with the fields, so it needn't be found again. Unit, category
    // and ID are shared with the original, but setting another one in the clone leaves the
    // original as it is.
    clone->text_ = text_;
    clone->precision_ = precision_;
    return clone.CopyTo(ClonedFormat);
  });
}

// Whether both write every value alike; names and ids don't matter.
HRESULT UnitFormat::IsEqual(IUOMFormat* OtherFormat, VARIANT_BOOL* IsEqual) {
  if (!IsEqual) return E_POINTER;
  *IsEqual = VARIANT_FALSE;
  if (!OtherFormat) return E_INVALIDARG;
  voskSurveyUOMType type{};
  int32_t count = 0, precision = 0;
  com::Ref<IUnitbase> unit;
  RETURN_IF_FAILED(OtherFormat->get_FormatType(&type));
  RETURN_IF_FAILED(OtherFormat->get_Precision(&precision));
  RETURN_IF_FAILED(OtherFormat->get_SubFieldCount(&count));
  RETURN_IF_FAILED(OtherFormat->get_Unitbase(unit.Out()));
  // Any difference is a successful answer, with IsEqual still false. Equal counts also make sure
  // that the loop below stays within text_.fields.
  if (type != type_ || precision != precision_ || count != static_cast<int32_t>(text_.fields.size())) {
    return S_OK;
  }
  for (int32_t i = 0; i < count; ++i) {
    com::String sign;
    double factor = 0;
    RETURN_IF_FAILED(OtherFormat->get_SubFieldUnitAbbreviation(i, sign.Out()));
    RETURN_IF_FAILED(OtherFormat->get_SubFieldUnitsPerMasterUnit(i, &factor));
    // Factors are compared exactly, without a tolerance.
    if (sign != text_.fields[i].sign || factor != text_.fields[i].unitsPerMaster) return S_OK;
  }
  // Two formats without a unit are equal, one with and one without are not; only two units are
  // left to compare themselves.
  if (!unit || !unit_) {
    *IsEqual = unit || unit_ ? VARIANT_FALSE : VARIANT_TRUE;
    return S_OK;
  }
  return unit_->IsEqual(unit, IsEqual);
}

}  // namespace survey_editor
