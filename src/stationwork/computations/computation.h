// A computation as a survey object: its row, its parts, its work.
#pragma once

#include "com/events.h"
#include "idl/stationwork_private.h"
#include "stationwork/computations/computation_run.h"
#include "stationwork/station_object.h"

namespace stationwork {

// The base of all computations: the packaged row and run, the parts, and the interfaces they
// share. `More` adds what a single kind needs, such as the settings and statistics of an
// adjustment.
template <class Self, class Run, class... More>
using ComputationRow =
    common::PackageComputation<Self, Run, ComputationParts, ITacmoObjectName, ITacmoObjectInfo,
                               ISurveyObjectName, com::ReportsErrors<IComputation>,
                               com::EventSource<ITacmoComputationEvents>, IPointMergeListener, More...>;

// `Self` tells the layout of its row (kLayout), `Run` does the work.
template <class Self, class Run, PartsKind partsKind, int32_t setupPointRole, class... More>
class Computation : public DatedObject<Self, ComputationRow<Self, Run, More...>> {
 public:
  // The same in all five.
  static constexpr int32_t kName = voskSurveyTacheometryName;
  static constexpr int32_t kDate = voskSurveyTacheometryDate;
  static constexpr int32_t kComment = voskSurveyTacheometryComment;

  // The row comes first, as the relations are asked of its part_. The parts are then bound to
  // these relations, and the run last, to the layout and to this object. Any failure before that
  // leaves the run unbound.
  HRESULT FinalConstruct() {
    com::Borrowed<IRelsEdit> relations;
    RETURN_IF_FAILED((ComputationRow<Self, Run, More...>::FinalConstruct()));
    RETURN_IF_FAILED(this->part_.Query(&relations));
    ComputationParts::Bind(partsKind, relations, setupPointRole);
    Run::Bind(Self::kLayout, this, this);
    return S_OK;
  }

  HRESULT Store() override {
    // Taken before the row is written, so that OnStored can tell the version it replaces. After a
    // failed store OnStored isn't called.
    const ComputationParts::Version before = this->RowVersion();
    RETURN_IF_FAILED((DatedObject<Self, ComputationRow<Self, Run, More...>>::Store()));
    this->OnStored(before);
    return S_OK;
  }

  HRESULT put_Name(BSTR Name) override { return PutText(this->row_, kName, Name); }
  HRESULT get_Name(BSTR* Name) override { return GetText(this->row_, kName, Name); }
  HRESULT get_ObjectName(BSTR* ObjectName) override { return get_Name(ObjectName); }

  HRESULT Compute(ISurveyObjectSet* ModifiedObjects, voskSurveyComputationStateFlag* State) override {
    return this->Execute(ModifiedObjects, State);
  }
  HRESULT CheckState(int32_t StateMask, int32_t* State) override { return this->ReadState(StateMask, State); }
  HRESULT RefreshData() override {
    // Drops what the run holds before the parts are refreshed, so that nothing from the old state
    // outlives them.
    this->Forget();
    return ComputationParts::RefreshData();
  }
  // Choices in the row are found by point ID. When one point is merged into another, they have to
  // move to the ID that remains, or they would no longer be found.
  HRESULT PointMerged(int32_t From, int32_t To) override {
    return Run::ChangeChoicesInRow([&](auto* choices) { return choices->Move(From, To); });
  }

 protected:
  // Passes the coordinates on to the run, which notes the choices about them in the row.
  HRESULT KeepChoices(const std::vector<PointCoordinate>& coordinates) override {
    return Run::KeepChoicesInRow(coordinates);
  }
  // Turns the steps of the work into events for listeners, who get the resulting state with the
  // second one.
  void BeforeCompute() override { this->Fire(&ITacmoComputationEvents::OnBeforeCompute); }
  void AfterCompute(int32_t state) override { this->Fire(&ITacmoComputationEvents::OnAfterCompute, state); }
};

}  // namespace stationwork
