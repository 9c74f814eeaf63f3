/*
 * LengthSettings holds a copy of the line lengths that a dialog works on, and LengthPage edits
 * such an object through a table of its interface's methods. The shared page base gets that table
 * and the control ids at construction, so the page adds no logic of its own.
 */
#pragma once

#include "common/renderers/length_form.h"
#include "idl/stationcraft.h"
#include "stationcraft/resource_ids.h"

namespace stationcraft {

// How long measurements are drawn, while a dialog is open.
class LengthSettings final : public com::Object<LengthSettings, ITacmoMeasurementRendererSettingsDef> {
 public:
  // The lengths are copied, so edits stay in this object until someone reads them back through
  // lengths().
  HRESULT FinalConstruct(const common::LineLengths& lengths) {
    lengths_ = lengths;
    return S_OK;
  }
  const common::LineLengths& lengths() const { return lengths_; }

  HRESULT get_LengthType(voskSurveyTacmoRenderingUnit* Type) override {
    return com::Answer(lengths_.type, Type);
  }
  HRESULT put_LengthType(voskSurveyTacmoRenderingUnit Type) override {
    lengths_.type = Type;
    return S_OK;
  }
  HRESULT SetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT Value) override {
    lengths_.Put(Type, Value);
    return S_OK;
  }
  HRESULT GetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT* Value) override {
    return lengths_.Get(Type, Value);
  }

 private:
  common::LineLengths lengths_;
};

// The order is fixed: read the type, write the type, read a length, write a length. Here the
// reading method precedes the writing one, unlike in the interface implementation above.
inline constexpr common::LengthMembers<ITacmoMeasurementRendererSettingsDef, voskSurveyTacmoRenderingUnit>
    kEditedLengths = {&ITacmoMeasurementRendererSettingsDef::get_LengthType,
                      &ITacmoMeasurementRendererSettingsDef::put_LengthType,
                      &ITacmoMeasurementRendererSettingsDef::GetMeasurementLength,
                      &ITacmoMeasurementRendererSettingsDef::SetMeasurementLength};

class LengthPage final : public common::LengthPageBase<LengthPage, ITacmoMeasurementRendererSettingsDef,
                                                       voskSurveyTacmoRenderingUnit, kEditedLengths> {
 public:
  // The three buttons come in the order full length, pixels, map units, followed by the pixel
  // field and the map unit field.
  LengthPage()
      : LengthPageBase({.dialog = IDD_LENGTH,
                        .title = IDS_LENGTH,
                        .helpFile = IDS_HELP_FILE,
                        .description = IDS_LENGTH_DESCRIPTION},
                       {{IDC_FULL_LENGTH, IDC_IN_PIXELS, IDC_IN_MAP_UNITS}, IDC_PIXELS, IDC_MAP_UNITS}) {}
};

}  // namespace stationcraft
