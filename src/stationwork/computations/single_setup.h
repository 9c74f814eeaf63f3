// Computations with one setup: on a known point, or on one whose place follows from the known points in
// sight.
#pragma once

#include "stationwork/computations/computation.h"

namespace stationwork {

// What the three kinds have in common, kept out of the template below: it asks kind() at run time
// where they differ. The protected overrides are the steps that the base class leaves to a kind of
// computation.
class SingleSetupRun : public ComputationRun {
 protected:
  com::Ref<IComputationMethod> NewMethod() override;
  // Needs a station in data_, as does Check.
  void TakeMethodResults(IComputationMethod* method) override;
  void Check() override;
  void Archive(ResultsArchive* archive) override;

  HRESULT GetOrientation(com::Variant Station::*value, VARIANT* out);

 private:
  void CheckPlace(const Place& place);
};

// The kind decides at compile time on the layout and on the role of the station's point: fixed for
// a tacheometry, new for the other two, which compute it.
template <ComputationKind kind>
class SingleSetup final
    : public Computation<SingleSetup<kind>, SingleSetupRun, PartsKind::kSingleSetup,
                         kind == ComputationKind::kTacheometry ? voskSurveyComputationRoleFixedPoint
                                                               : voskSurveyComputationRoleNewPoint,
                         ITacmoOrientation, ComputationLimits, ComputationSwitches> {
 public:
  // The same in all three.
  static constexpr ComputationRun::Layout kLayout = {
      .kind = kind, .results = voskSurveyTacheometryResults, .settings = voskSurveyTacheometryLimits};

  HRESULT FinalConstruct() {
    // Limits and switches live in the same settings field, so both get the same index. They are
    // bound before the base class finishes construction.
    ComputationLimits::Bind(this, kLayout.settings);
    ComputationSwitches::Bind(this, kLayout.settings);
    return SingleSetup::Computation::FinalConstruct();
  }

  HRESULT get_Orientation(VARIANT* Orientation) override {
    return this->GetOrientation(&Station::orientation, Orientation);
  }
  HRESULT get_StdDevOrientation(VARIANT* StdDevOrientation) override {
    return this->GetOrientation(&Station::deviation, StdDevOrientation);
  }
};

using Tacheometry = SingleSetup<ComputationKind::kTacheometry>;
using FreeStation = SingleSetup<ComputationKind::kFreeStation>;
using Resection = SingleSetup<ComputationKind::kResection>;

}  // namespace stationwork
