// What a sort of computations found, as clients read it: lists of computations and their points. The lists
// read the graph and answer E_FAIL after the next sort.
#pragma once

#include "fieldstore/computation_order/computation_dependency.h"

namespace fieldstore {

class ComputationInfo;

// A list of the graph, as long as it is there.
class SortedList {
 public:
  SortedList() = default;
  SortedList(ComputationDependency* dependency, int32_t list)
      : dependency_(dependency), sortNumber_(dependency->sortNumber()), list_(list) {}
  DependencyGraph* graph() const;  // null: there was another sort
  ComputationDependency* dependency() const { return dependency_; }
  int32_t list() const { return list_; }

 private:
  com::Ref<ComputationDependency> dependency_;
  int32_t sortNumber_ = 0;
  int32_t list_ = DependencyGraph::kSequence;
};

// Hands out a computation's object again as long as somebody holds it. When recycling, there is one object
// for all, and it shows what was asked for last.
class ComputationInfos {
 public:
  HRESULT GetCount(int32_t* count) const;
  HRESULT GetInfo(IUnknown* owner, int32_t index, IComputationInfo** info);
  void Forget(ComputationInfo* info);

 protected:
  explicit ComputationInfos() = default;
  SortedList list_;

 private:
  std::map<int32_t, com::Borrowed<ComputationInfo>> infos_;
};

template <class Interface>
class ComputationList final : public com::Object<ComputationList<Interface>, Interface>,
                              public ComputationInfos {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ComputationDependency* dependency, int32_t list) {
    list_ = SortedList(dependency, list);
    return S_OK;
  }
  void FinalRelease() { list_.dependency()->Forget(this->Unknown()); }
  HRESULT get_Count(int32_t* Count) override { return GetCount(Count); }
  HRESULT get_ComputationInfo(int32_t Index, IComputationInfo** Info) override {
    return GetInfo(this, Index, Info);
  }
};

class ComputationInfo final : public com::Object<ComputationInfo, IComputationInfo> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(const SortedList& list, IUnknown* owner, ComputationInfos* infos);
  void FinalRelease() { infos_->Forget(this); }
  void Show(int32_t index) { index_ = index; }

  // IComputationInfo
  HRESULT get_ComputationID(int32_t* ComputationID) override;
  HRESULT get_ComputationClassID(int32_t* ComputationClassID) override;
  HRESULT get_Computation(IComputation** Computation) override;
  HRESULT get_State(voskSurveyComputationInfoStateType* State) override;
  HRESULT SetState(voskSurveyComputationInfoStateType State, VARIANT_BOOL MarkDependent) override;
  HRESULT get_InPointsData(VARIANT_BOOL Dependent, IDorovaVovereData** InPointsData) override;
  HRESULT get_OutPointsData(VARIANT_BOOL Dependent, IDorovaVovereData** OutPointsData) override;

 private:
  HRESULT GetPoints(DependencyGraph::Side side, VARIANT_BOOL dependent, IDorovaVovereData** points) const;

  SortedList list_;
  com::Ref<IUnknown> owner_;  // keeps `infos_`
  com::Borrowed<ComputationInfos> infos_;
  int32_t index_ = 0;
};

class ComputationCycles final : public com::Object<ComputationCycles, IEnumComputationCycle> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ComputationDependency* dependency);
  void FinalRelease() { list_.dependency()->Forget(Unknown()); }
  HRESULT Next(IComputationCycle** Cycle) override;
  HRESULT Reset() override;

 private:
  SortedList list_;
};

// `beyond` is the answer to an index outside the list.
HRESULT CreatePointList(ISurveyClassContainer* classes, std::vector<ObjectKey> points, HRESULT beyond,
                        IDorovaVovereData** list);

}  // namespace fieldstore
