/*
 * Lets a property page edit lengths in a copy instead of in the renderer. LengthSettings is filled
 * when it is created, the page reads and changes it through the COM interface, and lengths() gives
 * the result back to C++ code.
 */
#pragma once

#include "common/renderers/length_form.h"
#include "idl/linecraft.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

// How long directions are drawn, while a dialog is open.
class LengthSettings final : public com::Object<LengthSettings, ICOGOMeasurementRendererDef> {
 public:
  HRESULT FinalConstruct(const common::LineLengths& lengths) {
    lengths_ = lengths;
    return S_OK;
  }
  // A reference into the object, valid while the object lives.
  const common::LineLengths& lengths() const { return lengths_; }

  HRESULT get_ActiveDirectionType(voskSurveyCOGORenderingUnit* Type) override {
    return com::Answer(lengths_.type, Type);
  }
  HRESULT put_ActiveDirectionType(voskSurveyCOGORenderingUnit Type) override {
    // Changes the type alone; the lengths stored for the other types stay.
    lengths_.type = Type;
    return S_OK;
  }
  HRESULT SetDirectionLength(voskSurveyCOGORenderingUnit Type, VARIANT Value) override {
    lengths_.Put(Type, Value);
    return S_OK;
  }
  HRESULT GetDirectionLength(voskSurveyCOGORenderingUnit Type, VARIANT* Value) override {
    return lengths_.Get(Type, Value);
  }

 private:
  common::LineLengths lengths_;
};

// Tells the shared base by which members to reach the lengths, getter before setter in both pairs.
// The renderer's page has a like table for another interface, so the base needn't know either one.
inline constexpr common::LengthMembers<ICOGOMeasurementRendererDef, voskSurveyCOGORenderingUnit>
    kEditedLengths = {&ICOGOMeasurementRendererDef::get_ActiveDirectionType,
                      &ICOGOMeasurementRendererDef::put_ActiveDirectionType,
                      &ICOGOMeasurementRendererDef::GetDirectionLength,
                      &ICOGOMeasurementRendererDef::SetDirectionLength};

class LengthPage final : public common::LengthPageBase<LengthPage, ICOGOMeasurementRendererDef,
                                                       voskSurveyCOGORenderingUnit, kEditedLengths> {
 public:
  LengthPage()
      : LengthPageBase({.dialog = IDD_LENGTH,
                        .title = IDS_LENGTH,
                        .helpFile = IDS_HELP_FILE,
                        .description = IDS_LENGTH_DESCRIPTION},
                       {{IDC_FULL_LENGTH, IDC_IN_PIXELS, IDC_IN_MAP_UNITS}, IDC_PIXELS, IDC_MAP_UNITS}) {}
};

}  // namespace linecraft
