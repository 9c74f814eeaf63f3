// A chain of setups that sight each other. The last point may be known: then the traverse has misclosures.
#pragma once

#include "stationwork/computations/computation.h"
#include "stationwork/computations/setup_sequence.h"

namespace stationwork {

// Holds the part of the traverse that does not depend on its COM interfaces: the overrides of
// ComputationRun and two readers that the result getters of Traverse share.
class TraverseRun : public ComputationRun {
 protected:
  // In the order of the row's results.
  enum Figure {
    // The enumerators count from 0 without gaps, so kFigures at the end is the number of figures
    // before it, 12. A new figure belongs where its result stands in the row, not simply at the
    // end, because its position decides which result is read.
    kSumEast,
    kSumNorth,
    kSideLength,
    kMisclosureEast,
    kMisclosureNorth,
    kMisclosureHeight,
    kMisclosureDistance,
    kMisclosureDirection,
    kMisclosureAlong,
    kMisclosureTransverse,
    kMisclosureRatio,
    kArea,
    kFigures
  };

  com::Ref<IComputationMethod> NewMethod() override;
  void TakeMethodResults(IComputationMethod* method) override;
  void Check() override;
  void Archive(ResultsArchive* archive) override;
  bool StoresSideshots() const override;

  HRESULT GetFigure(Figure figure, VARIANT* out);
  // The pointer to member picks which Variant of a Station is read, so one reader serves both the
  // orientation and its deviation.
  HRESULT GetOrientation(ICompositeMeasurement* setup, com::Variant Station::*value, VARIANT* out);

 private:
  // Stations::figures needs a place for each Figure: with kFigures at 12, an array of 11 stops the
  // build, while a longer one passes.
  static_assert(kFigures <= std::tuple_size_v<decltype(Stations::figures)>);
};

// The getters only name a Figure or a member of Station; the reading itself is left to
// TraverseRun.
class Traverse final
    : public Computation<Traverse, TraverseRun, PartsKind::kTraverse, voskSurveyComputationRoleNewPoint,
                         ComputationLimits, ComputationSwitches, SetupSequence, ITraverseResults> {
 public:
  static constexpr Layout kLayout = {.kind = ComputationKind::kTraverse,
                                     .results = voskSurveyTraverseResults,
                                     .settings = voskSurveyTraverseLimits,
                                     .sequence = voskSurveyTraverseSetups};

  // Limits, switches and sequence are bound before the base's FinalConstruct, so it finds them
  // ready. Limits and switches both get kLayout.settings.
  HRESULT FinalConstruct() {
    ComputationLimits::Bind(this, kLayout.settings);
    ComputationSwitches::Bind(this, kLayout.settings);
    SetupSequence::Bind(this, kLayout.sequence, this);
    return Computation::FinalConstruct();
  }

  // Without sideshots, none stay.
  HRESULT put_Value(int32_t Index, VARIANT Value) override;

  HRESULT get_AbsoluteSumEasting(VARIANT* value) override { return GetFigure(kSumEast, value); }
  HRESULT get_AbsoluteSumNorthing(VARIANT* value) override { return GetFigure(kSumNorth, value); }
  HRESULT get_TotalSideLength(VARIANT* value) override { return GetFigure(kSideLength, value); }
  HRESULT get_MisclosureEast(VARIANT* value) override { return GetFigure(kMisclosureEast, value); }
  HRESULT get_MisclosureNorth(VARIANT* value) override { return GetFigure(kMisclosureNorth, value); }
  HRESULT get_MisclosureHeight(VARIANT* value) override { return GetFigure(kMisclosureHeight, value); }
  HRESULT get_MisclosureDistance(VARIANT* value) override { return GetFigure(kMisclosureDistance, value); }
  HRESULT get_MisclosureDirection(VARIANT* value) override { return GetFigure(kMisclosureDirection, value); }
  HRESULT get_MisclosureAlong(VARIANT* value) override { return GetFigure(kMisclosureAlong, value); }
  HRESULT get_MisclosureTransverse(VARIANT* value) override {
    return GetFigure(kMisclosureTransverse, value);
  }
  HRESULT get_MisclosureRatio(VARIANT* value) override { return GetFigure(kMisclosureRatio, value); }
  HRESULT get_AdjustedArea(VARIANT* value) override { return GetFigure(kArea, value); }
  // The figures belong to the whole traverse, an orientation to one of its setups, so here the
  // caller has to name the setup.
  HRESULT get_Orientation(ICompositeMeasurement* Setup, VARIANT* Orientation) override {
    return GetOrientation(Setup, &Station::orientation, Orientation);
  }
  HRESULT get_StdDevOrientation(ICompositeMeasurement* Setup, VARIANT* StdDevOrientation) override {
    return GetOrientation(Setup, &Station::deviation, StdDevOrientation);
  }
};

}  // namespace stationwork
