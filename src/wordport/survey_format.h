/*
 * Gathers what the exchange pages ask a format for: code handlers, units and templates. Each is a
 * part with interfaces of its own, and FindFace makes the three look like one object. JexConverter
 * reaches the handlers and the templates in this way, by asking its format for another interface.
 */
#pragma once

#include "common/field_files/code_handlers.h"
#include "wordport/format_template.h"

namespace wordport {

// A row is a quantity, a unit and a number of decimals. Metres go from 3 to 5 decimals, US survey
// feet stop at 4, and angles have 5.
inline constexpr common::SupportedUnit kUnits[] = {
    {voskSurveyUOMLength, voskSurveySRLengthMeter, 3},
    {voskSurveyUOMLength, voskSurveySRLengthMeter, 4},
    {voskSurveyUOMLength, voskSurveySRLengthMeter, 5},
    {voskSurveyUOMPCSCoordinate, voskSurveySRLengthMeter, 3},
    {voskSurveyUOMPCSCoordinate, voskSurveySRLengthMeter, 4},
    {voskSurveyUOMPCSCoordinate, voskSurveySRLengthMeter, 5},
    {voskSurveyUOMHeight, voskSurveySRLengthMeter, 3},
    {voskSurveyUOMHeight, voskSurveySRLengthMeter, 4},
    {voskSurveyUOMHeight, voskSurveySRLengthMeter, 5},
    {voskSurveyUOMLength, voskSurveySRLengthUSSurveyFoot, 3},
    {voskSurveyUOMLength, voskSurveySRLengthUSSurveyFoot, 4},
    {voskSurveyUOMPCSCoordinate, voskSurveySRLengthUSSurveyFoot, 3},
    {voskSurveyUOMPCSCoordinate, voskSurveySRLengthUSSurveyFoot, 4},
    {voskSurveyUOMHeight, voskSurveySRLengthUSSurveyFoot, 3},
    {voskSurveyUOMHeight, voskSurveySRLengthUSSurveyFoot, 4},
    {voskSurveyUOMAngle, voskSurveySRSurveyAngleDegree, 5},
    {voskSurveyUOMAngle, voskSurveySRSurveyAngleGon, 5},
};

// JEX files as the data-exchange pages see them.
class SurveyFormat final : public com::Object<SurveyFormat, ISurveyFormat> {
 public:
  HRESULT FinalConstruct() { return templates_.AddOwn(); }
  void* FindFace(const GUID& iid) {
    // The first part that knows the interface answers; when none does, the result is that of
    // templates_.
    if (void* const face = handlers_.Find(iid)) return face;
    if (void* const face = units_.Find(iid)) return face;
    return templates_.Find(iid);
  }

  HRESULT get_SupportsGeographicCoordinateSystems(VARIANT_BOOL* Supports) override {
    if (!Supports) return E_INVALIDARG;
    *Supports = VARIANT_FALSE;
    return S_OK;
  }
  // No pages, so GetPropertyPage has no valid index to answer.
  HRESULT GetNumPropertyPages(voskTransfercoreType, int32_t* Count) override { return com::Answer(0, Count); }
  HRESULT GetPropertyPage(voskTransfercoreType, int32_t, IHostIdentifier**) override { return E_INVALIDARG; }

 private:
  // The category is the one that module.cpp registers.
  common::CodeHandlers handlers_{Unknown(), CATID_JEXFormatCodeHandlers,
                                 u"Software\\Vosk\\Kelvar\\DataExchange\\JEX"};
  common::SupportedUnits units_{Unknown(), kUnits};
  TemplateContainer templates_{Unknown()};
};

}  // namespace wordport
