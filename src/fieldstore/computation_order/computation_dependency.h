// The order of a survey's computations. A survey has one of these at a time, as long as somebody holds it.
//
// `Sort` gathers the relations once (work_tables.h) and orders them (dependency_graph.h); the results show
// the last sort and end with the next one (dependency_results.h).
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "com/errors.h"
#include "com/events.h"
#include "com/object.h"
#include "fieldstore/computation_order/dependency_graph.h"
#include "fieldstore/survey_dataset.h"

namespace fieldstore {

class ComputationDependency final
    : public com::Object<ComputationDependency, IComputationDependency,
                         com::EventSource<IComputationDependencyEvents>, com::ReportsErrors<>> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ISurvey* survey);
  void FinalRelease();

  // ---- for the results
  DependencyGraph& graph() { return graph_; }
  int32_t sortNumber() const { return sortNumber_; }
  bool recycles() const { return recycle_; }
  ISurveyClassContainer* classes() const { return &dataset_->containers(); }
  int32_t& cycleCursor() { return cycleCursor_; }  // all enumerators of the cycles share it
  HRESULT Cycle(int32_t index, IComputationCycle** cycle);
  void Forget(IUnknown* result);

  // IComputationDependency
  HRESULT get_Survey(ISurvey** Survey) override;
  HRESULT Sort(IComputation* Computation, voskSurveyComputationDependencySortType SortType,
               VARIANT_BOOL Recycle, VARIANT_BOOL* Cancel, VARIANT_BOOL* Success) override;
  HRESULT get_Sequence(IComputationSequence** Sequence) override;
  HRESULT get_Cycles(IEnumComputationCycle** Cycles) override;
  HRESULT get_DatumPoints(IDorovaVovereData** DatumPoints) override;

 private:
  DatasetInternal& database() const { return dataset_->internal(); }
  template <class Work>
  HRESULT Step(int text, const VARIANT_BOOL* cancel, Work work);
  HRESULT Gather(const VARIANT_BOOL* cancel);
  HRESULT Prepare(const VARIANT_BOOL* cancel);
  void FireTask(HRESULT (IComputationDependencyEvents::*event)(BSTR), int text);
  HRESULT SortGraph(IComputation* computation, voskSurveyComputationDependencySortType type);
  template <class Result, class Interface, class... Args>
  HRESULT HandOut(int32_t key, Interface** out, const Args&... args);

  com::Ref<ISurvey> survey_;
  com::Ref<SurveyDataset> dataset_;
  bool enabled_ = false;  // the database can gather relations

  DependencyGraph graph_;
  std::optional<uint32_t> preparedAt_;  // the change of relations that the graph shows
  bool sorted_ = false;
  bool recycle_ = true;
  int32_t sortNumber_ = 0;
  int32_t cycleCursor_ = -1;
  std::map<int32_t, com::Borrowed<IUnknown>> results_;  // of this sort, as long as others hold them
};

}  // namespace fieldstore
