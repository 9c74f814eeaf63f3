// A way of writing values: the unit they are in, the fields they are split into and the decimals of the last
// one.
#pragma once

#include <optional>
#include <vector>

#include "com/object.h"
#include "com/text.h"
#include "idl/host_identifier.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"
#include "survey_editor/core/unit_text.h"

namespace survey_editor {

// Usable from the start as a plain number: one field, no decimals, no unit. Whoever fills it
// should set the number of fields before their signs and factors.
class UnitFormat final : public com::Object<UnitFormat, ISimpleUOMFormat, IUOMFormat> {
 public:
  HRESULT put_Name(BSTR Name) override;
  HRESULT put_FormatType(voskSurveyUOMType FormatType) override;
  HRESULT putref_FormatID(IHostIdentifier* FormatID) override;
  HRESULT putref_FormatCategory(IUOMFormatCategory* FormatCategory) override;
  HRESULT putref_Unitbase(IUnitbase* Unitbase) override;
  // From 1 to 8.
  HRESULT put_SubFieldCount(int32_t SubFieldCount) override;
  HRESULT put_SubFieldUnitAbbreviation(int32_t Index, BSTR SubFieldUnitAbbreviation) override;
  HRESULT put_Precision(int32_t Precision) override;
  // Counted from the master unit, not from the field before: for degrees, minutes and seconds, the
  // seconds have 3600, not 60.
  HRESULT put_SubFieldUnitsPerMasterUnit(int32_t Index, double SubFieldUnitsPerMasterUnit) override;

  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_FormatType(voskSurveyUOMType* Type) override;
  HRESULT get_FormatID(IHostIdentifier** FmtID) override;
  HRESULT get_FormatCategory(IUOMFormatCategory** Category) override;
  HRESULT get_Unitbase(IUnitbase** Unitbase) override;
  HRESULT get_SubFieldCount(int32_t* SubFieldCount) override;
  HRESULT get_SubFieldUnitAbbreviation(int32_t Index, BSTR* UnitAbbr) override;
  HRESULT get_Precision(int32_t* Precision) override;
  HRESULT get_SubFieldUnitsPerMasterUnit(int32_t Index, double* UnitsPerMasterUnit) override;
  HRESULT ToString(double Number, int32_t Precision, BSTR* String) override;
  HRESULT ToNumber(BSTR String, VARIANT_BOOL* Success, double* Number) override;
  HRESULT ShortTermToNumber(BSTR String, VARIANT_BOOL* Success, double* Number) override;
  HRESULT Clone(IUOMFormat** ClonedFormat) override;
  // Compares through the getters of the other format, so that one may be of another class.
  HRESULT IsEqual(IUOMFormat* OtherFormat, VARIANT_BOOL* IsEqual) override;

 private:
  // Index 0 is always a field, since the count can't go below one.
  bool IsField(int32_t index) const {
    return index >= 0 && static_cast<std::size_t>(index) < text_.fields.size();
  }
  // Has to run after every change of type_ or unit_, because text_.fullCircle is derived from
  // both.
  void FindFullCircle();

  com::String name_;
  voskSurveyUOMType type_{};
  com::Ref<IHostIdentifier> id_;
  com::Ref<IUOMFormatCategory> category_;
  com::Ref<IUnitbase> unit_;
  // Begins with one field and not with none, because put_SubFieldCount builds further fields from
  // the last one.
  UnitText text_{.fields = {{}}};
  // Decimals of the last field, never negative; used when ToString is given no precision of its
  // own.
  int32_t precision_ = 0;
};

}  // namespace survey_editor
