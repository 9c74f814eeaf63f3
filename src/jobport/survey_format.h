/*
 * Describes the job format to the data-exchange pages: which units it supports, and which property
 * page goes with an import. kUnits is built at compile time and also gives the converter its
 * defaults. The format object answers for further interfaces through its two members.
 */
#pragma once

#include <array>

#include "com/answer.h"
#include "com/errors.h"
#include "common/field_files/code_handlers.h"
#include "common/identifiers.h"
#include "idl/jobport.h"

namespace jobport {

// The first ones of lengths and angles are those that a new converter reads files in.
inline constexpr auto kUnits = [] {
  // Two units times three types times seven precisions make 42 entries, and the two angles make
  // 44. The size has to follow a change of the loops: an entry too many doesn't compile, one too
  // few leaves a blank one at the end.
  std::array<common::SupportedUnit, 44> units{};
  std::size_t at = 0;
  for (const auto unit : {voskSurveySRLengthMeter, voskSurveySRLengthFoot}) {
    for (const auto type : {voskSurveyUOMLength, voskSurveyUOMPCSCoordinate, voskSurveyUOMHeight}) {
      for (int32_t decimals = 0; decimals <= 6; ++decimals) units[at++] = {type, unit, decimals};
    }
  }
  units[at++] = {voskSurveyUOMAngle, voskSurveySRSurveyAngleGon, 3};
  units[at++] = {voskSurveyUOMAngle, voskSurveySRSurveyAngleDegree, 3};
  return units;
}();

// Job files as the data-exchange pages see them.
class SurveyFormat final : public com::Object<SurveyFormat, ISurveyFormat, IGeodimeterSurveyFormat,
                                              com::ReportsErrors<IGeodimeterSurveyFormat>> {
 public:
  void* FindFace(const GUID& iid) {
    void* const face = handlers_.Find(iid);
    // The code handlers are asked first. Null means that neither member has the interface.
    return face ? face : units_.Find(iid);
  }

  HRESULT get_SupportsGeographicCoordinateSystems(VARIANT_BOOL* Supports) override {
    if (!Supports) return E_INVALIDARG;
    *Supports = VARIANT_FALSE;
    return S_OK;
  }
  HRESULT GetNumPropertyPages(voskTransfercoreType Type, int32_t* Count) override {
    return com::Answer(Type == voskSurveyDataImport ? 1 : 0, Count);
  }
  HRESULT GetPropertyPage(voskTransfercoreType Type, int32_t Index, IHostIdentifier** PageClsid) override {
    if (!PageClsid) return E_POINTER;
    // An import has the one page at index 0, in line with the count above.
    if (Type != voskSurveyDataImport || Index != 0) return E_INVALIDARG;
    com::Ref<IHostIdentifier> page;
    RETURN_IF_FAILED(common::CreateUID(CLSID_GeodimeterImportUnitsPP, &page));
    return page.CopyTo(PageClsid);
  }

 private:
  common::CodeHandlers handlers_{Unknown(), CATID_GeodimeterFormatCodeHandlers};
  common::SupportedUnits units_{Unknown(), kUnits};
};

}  // namespace jobport
