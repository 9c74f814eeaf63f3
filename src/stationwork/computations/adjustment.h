// All points that several setups see, adjusted at once.
#pragma once

#include "stationwork/computations/computation.h"
#include "stationwork/computations/setup_sequence.h"

namespace stationwork {

// The work of an adjustment, apart from its face as a survey object. It keeps no data of its own:
// figures and method lie in data_, which the base class shares with it.
class AdjustmentRun : public ComputationRun {
 protected:
  // In the order of the row's results.
  enum Figure {
    // These numbers are indexes into data_.figures and also the order in which Archive goes
    // through them. A new entry in between shifts what is read from rows already stored.
    kModelTest,
    kRedundancy,
    kAlpha1D,
    kAlpha2D,
    kAlpha3D,
    kCritical,  // values of the tests, by voskSurveyAdjustmentTestMethod
    // One past the W-test, which therefore has to stay the test with the highest number.
    kFigures = kCritical + voskSurveyAdjustmentWTest + 1
  };

  com::Ref<IComputationMethod> NewMethod() override;
  void TakeMethodResults(IComputationMethod* method) override;
  void Check() override;
  void Archive(ResultsArchive* archive) override;

  HRESULT GetFigure(int figure, VARIANT* out);
  // Queried anew at each call. Null if there is no method or it offers no statistics.
  com::Ref<IAdjustmentStatistics> Statistics() const { return data_.method.As<IAdjustmentStatistics>(); }

 private:
  void CheckCount(int text, HRESULT (IAdjustmentStatistics::*get)(int32_t*));
  double ExcessOf(const Sight& sight) const;

  // The array is declared with Stations, at a size of its own. More figures than it holds stop the
  // build here instead of writing past its end.
  static_assert(kFigures <= std::tuple_size_v<decltype(Stations::figures)>);
};

// The survey object around the run. Its getters check or pass on an index and leave the rest to
// GetFigure or the method.
class Adjustment final
    : public Computation<Adjustment, AdjustmentRun, PartsKind::kNetwork, voskSurveyComputationRoleNewPoint,
                         AdjustmentSettings, SetupSequence, IAdjustmentStatisticsResults> {
 public:
  static constexpr Layout kLayout = {.kind = ComputationKind::kAdjustment,
                                     .results = voskSurveyAdjustmentResults,
                                     .settings = voskSurveyAdjustmentSettings,
                                     .sequence = voskSurveyAdjustmentSetups};

  // Hides the FinalConstruct of Computation and so has to call it, or parts and run would stay
  // unbound. Settings and setup sequence are bound to their own fields of the row first.
  HRESULT FinalConstruct() {
    AdjustmentSettings::Bind(this, kLayout.settings);
    SetupSequence::Bind(this, kLayout.sequence, this);
    return Computation::FinalConstruct();
  }

  HRESULT get_ModelTestValue(VARIANT* value) override { return GetFigure(kModelTest, value); }
  HRESULT get_CriticalValue(int32_t AdjustmentMethod, VARIANT* CriticalValue) override;
  HRESULT get_Redundancy(VARIANT* value) override { return GetFigure(kRedundancy, value); }
  HRESULT get_Alpha1D(VARIANT* value) override { return GetFigure(kAlpha1D, value); }
  HRESULT get_Alpha2D(VARIANT* value) override { return GetFigure(kAlpha2D, value); }
  HRESULT get_Alpha3D(VARIANT* value) override { return GetFigure(kAlpha3D, value); }
  HRESULT get_NumRejectedCoordinates(int32_t* Count) override;
  HRESULT get_RejectedCoordinate(int32_t Index, IRejectedCoordinate** RejectedCoordinate) override;
  HRESULT get_NumRejectedMeasurements(int32_t* Count) override;
  HRESULT get_RejectedMeasurement(int32_t Index, IUnknown** RejectedMeasurement) override;
};

}  // namespace stationwork
