/*
 * Declares a container for corrections and the correction for sea level. The container has one
 * position for `Next`, shared by whoever holds it, and `Reset` goes back to the start. The sea
 * level correction keeps its radius and height while the two points are exchanged from one
 * distance to the next.
 */
#pragma once

#include <map>

#include "com/object.h"
#include "geodesy/geodesy.h"
#include "idl/survey_engine.h"
#include "survey_engine/values.h"

namespace survey_engine {

// One correction of each type. `Next` goes by ascending type.
class CorrectionContainer final : public com::Object<CorrectionContainer, ICorrectionContainer> {
 public:
  HRESULT put_Correction(voskSurveyCorrectionType type, ICorrection* correction) override;  // null removes
  HRESULT get_Correction(voskSurveyCorrectionType type, ICorrection** correction) override;
  HRESULT Next(ICorrection** correction) override;
  // Only the position goes; the corrections stay.
  HRESULT Reset() override {
    last_.reset();
    return S_OK;
  }

 private:
  // Has to be an ordered map: `Next` continues with `upper_bound`.
  std::map<voskSurveyCorrectionType, com::Ref<ICorrection>> corrections_;
  // A type and not an iterator, which would dangle once its entry is removed. Empty means that
  // `Next` begins with the lowest type.
  std::optional<voskSurveyCorrectionType> last_;  // handed out
};

// Brings distances from the survey's mean height down to sea level. Lengths are metres.
class SeaLevelCorrection final
    : public com::Object<SeaLevelCorrection, ICorrection, ISeaLevelCorrection, IObservationCorrection> {
 public:
  HRESULT get_Name(BSTR* name) override;
  HRESULT get_Description(BSTR* description) override;
  HRESULT get_Type(voskSurveyCorrectionType* type) override;

  HRESULT get_MeanRadius(double* radius) override;
  HRESULT put_MeanRadius(double radius) override;  // not above 0: the earth's
  HRESULT get_MeanHeight(double* height) override;
  HRESULT put_MeanHeight(double height) override;

  HRESULT put_Date(VARIANT date) override { return date_.Put(date); }
  HRESULT get_Date(VARIANT* date) override { return date_.Get(date); }
  // The point is held and not copied. Its position is read whenever the correction is asked for,
  // so later changes to it count.
  HRESULT put_From(ISurveyCoordinate* from) override {
    from_ = from;
    return S_OK;
  }
  HRESULT get_From(ISurveyCoordinate** from) override { return from_.CopyTo(from); }
  HRESULT put_To(ISurveyCoordinate* to) override {
    to_ = to;
    return S_OK;
  }
  HRESULT get_To(ISurveyCoordinate** to) override { return to_.CopyTo(to); }
  HRESULT get_SlopeDistanceCorrection(double* distance) override;
  HRESULT get_HzDistanceCorrection(double* distance) override;
  HRESULT get_HzAngleCorrection(double* angle) override;
  HRESULT get_VAngleCorrection(double* angle) override;

 private:
  // The radius stays above 0, because `put_MeanRadius` replaces anything else. A height of 0 makes
  // the correction 0 and is described as missing.
  double radius_ = geodesy::kEarthRadius, height_ = 0;
  Value date_;
  com::Ref<ISurveyCoordinate> from_, to_;
};

}  // namespace survey_engine
