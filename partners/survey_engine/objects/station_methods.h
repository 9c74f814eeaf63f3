// Computations of one station: tacheometry from a known place, free station and resection.
#pragma once

#include "com/answer.h"
#include "survey_engine/core/station_fit.h"
#include "survey_engine/objects/computation_method.h"
#include "survey_engine/resource_ids.h"
#include "survey_engine/values.h"

namespace survey_engine {

// The orientation as the methods hand it out, in radians.
class OrientationValues {
 public:
  OrientationValues() = default;
  explicit OrientationValues(const Orientation& orientation)
      : value_(orientation.value), deviation_(std::sqrt(orientation.variance)) {}
  HRESULT GetValue(VARIANT* value) const { return value_.Get(value); }
  HRESULT GetDeviation(VARIANT* deviation) const { return deviation_.Get(deviation); }

 private:
  Value value_, deviation_;
};

class TacheometryMethod final : public ComputationMethod<TacheometryMethod, ITacheometryMethod> {
 public:
  static constexpr CLSID kClass = CLSID_TacheometryMethod;
  static constexpr int kDescription = IDS_TACHEOMETRY;

  // Orientation and sideshots, nothing else.
  HRESULT put_Method(voskSurveyTacheometryComputationMethod method) override {
    return method == voskSurveyComputeOrientationAndSideshots ? S_OK : E_NOTIMPL;
  }
  HRESULT get_Method(voskSurveyTacheometryComputationMethod* method) override {
    return com::Answer(voskSurveyComputeOrientationAndSideshots, method);
  }
  HRESULT put_Orientation(VARIANT) override { return E_NOTIMPL; }
  HRESULT get_Orientation(VARIANT* value) override { return orientation_.GetValue(value); }
  HRESULT get_StdDevOrientation(VARIANT* value) override { return orientation_.GetDeviation(value); }

  void Forget() { orientation_ = {}; }
  HRESULT ComputeFrom(Input* input);
  // For the results of a traverse, one method for each of its setups.
  void SetOrientation(const Orientation& orientation) { orientation_ = OrientationValues(orientation); }

 private:
  OrientationValues orientation_;
};

// Both methods that find the station's place.
template <class Self, class Interface>
class PlaceMethod : public ComputationMethod<Self, Interface> {
 public:
  HRESULT put_ComputeSideshots(VARIANT_BOOL compute) final {
    sideshots_ = compute != 0;
    return S_OK;
  }
  HRESULT get_ComputeSideshots(VARIANT_BOOL* compute) final { return com::Answer(sideshots_, compute); }
  HRESULT get_Orientation(VARIANT* value) final { return orientation_.GetValue(value); }
  HRESULT get_StdDevOrientation(VARIANT* value) final { return orientation_.GetDeviation(value); }

  void Forget() { orientation_ = {}; }

 protected:
  // Writes place, sideshots and results. When a test rejects some of the sights, these are written all the
  // same, and the answer is E_SCOMP_OUTLIERSDETECTED.
  HRESULT ComputePlace(Input* input, bool withDistances);

 private:
  bool sideshots_ = true;
  OrientationValues orientation_;
};

// By directions and distances.
class FreeStationMethod final : public PlaceMethod<FreeStationMethod, IFreeStationMethod> {
 public:
  static constexpr CLSID kClass = CLSID_FreeStationMethod;
  static constexpr int kDescription = IDS_FREE_STATION;

  HRESULT GetSecondSolution(ISurveyCoordinate** place, VARIANT* orientation, VARIANT* deviation) override;
  HRESULT ComputeFrom(Input* input);
};

// By directions alone.
class ResectionMethod final : public PlaceMethod<ResectionMethod, IResectionMethod> {
 public:
  static constexpr CLSID kClass = CLSID_ResectionMethod;
  static constexpr int kDescription = IDS_RESECTION;

  HRESULT ComputeFrom(Input* input);
};

}  // namespace survey_engine
