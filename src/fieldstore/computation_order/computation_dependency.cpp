/*
 * Orders the computations of a survey by the points they read and write, and hands out the
 * results. Sort fills the work tables, reads the relations into a DependencyGraph and sorts that;
 * the graph is used again until the dataset counts a change. get_Sequence and get_Cycles show the
 * last sort and give null before the first, while get_DatumPoints gathers for itself. Messages may
 * be handled between the steps, so other calls can come in midway, and WorkTablesInUse turns away
 * a second user of the same tables.
 */
#include "fieldstore/computation_order/computation_dependency.h"

#include <set>

#include "fieldstore/computation_order/dependency_results.h"
#include "fieldstore/computation_order/work_tables.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/host_workspace.h"
#include "os/resources.h"
#include "ui/windows/queue.h"

namespace fieldstore {

namespace {

// What results are remembered by; cycles have their index.
enum : int32_t { kSequenceResult = -1, kCyclesResult = -2 };

// The work tables belong to the dataset. Messages are handled while they are filled, and may ask for another
// analysis.
class WorkTablesInUse {
 public:
  // The bool from insert tells whether this guard entered the dataset. A nested guard for the same
  // dataset gets false and must not touch the tables.
  explicit WorkTablesInUse(ISurveyDatasetInternal* dataset) : place_(Datasets().insert(dataset)) {}
  ~WorkTablesInUse() {
    // Only the guard that entered the dataset takes it out. Otherwise a refused inner call would
    // free the tables while the outer one is still filling them.
    if (place_.second) Datasets().erase(place_.first);
  }
  WorkTablesInUse(const WorkTablesInUse&) = delete;
  bool free() const { return place_.second; }

 private:
  using Set = std::set<ISurveyDatasetInternal*>;
  // One set serves the whole library, so guards of different ComputationDependency objects on the
  // same dataset see each other.
  static Set& Datasets() {
    static Set datasets;
    return datasets;
  }
  std::pair<Set::iterator, bool> place_;
};

// Within an operation no message is handled: the user might begin another one.
bool MayContinue(IHostWorkspace* workspace, const VARIANT_BOOL* cancel) {
  VARIANT_BOOL inOperation = VARIANT_FALSE;
  if (const auto edits = com::Query<IHostWorkspaceEdit2>(workspace)) edits->IsInEditOperation(&inOperation);
  if (!inOperation) ui::HandlePendingMessages();
  // Read after the messages, since one of them may just have set it. A null pointer means that the
  // work can't be cancelled.
  return !cancel || *cancel != VARIANT_TRUE;
}

// Sub-selects within IN and INSERT ... SELECT with groups.
bool CanGather(IHostWorkspace* workspace) {
  const auto syntax = com::Query<IHostSqlSyntax>(workspace);
  if (!syntax) return false;
  com::String sum;
  int32_t predicates = 0, clauses = 0;
  // All three bits of 0x19 (0x10, 0x08 and 0x01) must be set: predicates of 0x18 leave 0x18 and
  // fail. Of the clauses only bit 0x100 counts.
  return SUCCEEDED(syntax->GetFunctionName(hostSqlSum, sum.Out())) && !sum.empty() &&
         SUCCEEDED(syntax->get_SupportedPredicates(&predicates)) && (predicates & 0x19) == 0x19 &&
         SUCCEEDED(syntax->get_SupportedClauses(&clauses)) && (clauses & 0x100) != 0;
}

}  // namespace

HRESULT ComputationDependency::FinalConstruct(ISurvey* survey) {
  if (!survey) return E_INVALIDARG;
  com::Ref<ISurveyDataset> dataset;
  RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
  survey_ = survey;
  // The cast is not tested at run time, so the survey has to come from a dataset of this library.
  dataset_ = com::Ref(static_cast<SurveyDataset*>(dataset.get()));
  // Determined once. Without the support the object can still be created, but Sort and
  // get_DatumPoints answer E_FAIL.
  enabled_ = CanGather(dataset_->workspace());
  return S_OK;
}

void ComputationDependency::FinalRelease() {
  if (const auto survey = survey_.As<ISurveyInternal>()) survey->ReleaseComputationDependency();
}

HRESULT ComputationDependency::get_Survey(ISurvey** Survey) { return survey_.CopyTo(Survey); }

// ---- gathering the relations

void ComputationDependency::FireTask(HRESULT (IComputationDependencyEvents::*event)(BSTR), int text) {
  Fire(event, com::String(os::Text(text)).get());
}

// Puts events around a piece of work and offers a chance to cancel before and after it. When the
// work fails or is cancelled, OnTaskFinished is not fired, so listeners can't count on getting
// both events.
template <class Work>
HRESULT ComputationDependency::Step(int text, const VARIANT_BOOL* cancel, Work work) {
  if (!MayContinue(dataset_->workspace(), cancel)) return E_FAIL;
  FireTask(&IComputationDependencyEvents::OnTaskStarted, text);
  RETURN_IF_FAILED(work());
  if (!MayContinue(dataset_->workspace(), cancel)) return E_FAIL;
  FireTask(&IComputationDependencyEvents::OnTaskFinished, text);
  return S_OK;
}

// Callers must hold a free WorkTablesInUse, because messages may be handled in both steps while
// the tables are being filled.
HRESULT ComputationDependency::Gather(const VARIANT_BOOL* cancel) {
  int32_t surveyID = -1;
  RETURN_IF_FAILED(survey_->get_ID(&surveyID));
  if (surveyID < 0) return E_FAIL;
  RETURN_IF_FAILED(Step(IDS_TASK_TABLES, cancel, [&] {
    const bool ready = database().GetSystemTable(table::CO2SP) && database().GetSystemTable(table::CompSeq) &&
                       database().GetSystemTable(table::CompSeqPoints) &&
                       database().GetSystemTable(table::CompSeqComputations);
    return ready ? S_OK : E_UNEXPECTED;
  }));
  return Step(IDS_TASK_FILTER, cancel, [&] { return GatherPointRelations(&database(), surveyID); });
}

HRESULT ComputationDependency::Prepare(const VARIANT_BOOL* cancel) {
  // Covers the reading as well as the gathering: nobody may refill the tables before their rows
  // are in `relations`.
  const WorkTablesInUse use(&database());
  if (!use.free()) return E_FAIL;
  std::vector<PointRelation> relations;
  RETURN_IF_FAILED(Gather(cancel));
  RETURN_IF_FAILED(Step(IDS_TASK_LOAD, cancel, [&]() -> HRESULT {
    RETURN_IF_FAILED(ReadPointRelations(&database(), &relations));
    // A survey without relations fails here, so Sort reports E_FAIL rather than an empty sequence.
    return relations.empty() ? E_FAIL : S_OK;
  }));
  // Replaced only when every step has succeeded, so a cancelled attempt leaves the graph that
  // earlier results show.
  graph_ = DependencyGraph(relations);
  return S_OK;
}

// ---- sorting

HRESULT ComputationDependency::Sort(IComputation* Computation,
                                    voskSurveyComputationDependencySortType SortType, VARIANT_BOOL Recycle,
                                    VARIANT_BOOL* Cancel, VARIANT_BOOL* Success) {
  if (!Success) return E_POINTER;
  *Success = VARIANT_FALSE;
  const bool needsComputation = SortType == voskSurveyComputationDependencySortUpstream ||
                                SortType == voskSurveyComputationDependencySortDownstream;
  if (needsComputation && !Computation) return E_INVALIDARG;
  if (!enabled_) return E_FAIL;
  const com::Ref<IUnknown> alive(Unknown());  // messages and listeners may drop everything else
  return com::Guard([&]() -> HRESULT {
    const uint32_t changes = dataset_->graph().changes();  // there may be more meanwhile
    if (preparedAt_ != changes) {
      // Cleared first, so that a failed or cancelled Prepare makes the next Sort gather again.
      preparedAt_.reset();
      RETURN_IF_FAILED(Prepare(Cancel));
      // The count from before the gathering is stored. If it went from 5 to 6 meanwhile, 5 is
      // kept, and the next Sort sees the difference and prepares anew.
      preparedAt_ = changes;
    }
    recycle_ = Recycle != VARIANT_FALSE;
    ++sortNumber_;
    results_.clear();
    cycleCursor_ = -1;
    graph_.Reset();
    FireTask(&IComputationDependencyEvents::OnTaskStarted, IDS_TASK_SORT);
    const HRESULT result = SortGraph(Computation, SortType);
    // Set after a failure too. The graph has been reset by then, so get_Sequence gives an empty
    // list and not that of the sort before.
    sorted_ = true;
    FireTask(&IComputationDependencyEvents::OnTaskFinished, IDS_TASK_SORT);
    if (SUCCEEDED(result)) *Success = VARIANT_TRUE;
    return result;
  });
}

HRESULT ComputationDependency::SortGraph(IComputation* computation,
                                         voskSurveyComputationDependencySortType type) {
  if (type == voskSurveyComputationDependencySortAll) {
    graph_.SortAll();
    return S_OK;
  }
  if (type != voskSurveyComputationDependencySortUpstream &&
      type != voskSurveyComputationDependencySortDownstream) {
    return E_INVALIDARG;
  }
  ObjectKey key;
  RETURN_IF_FAILED(computation->get_ID(&key.objectID));
  RETURN_IF_FAILED(computation->get_SurveyClassID(&key.classID));
  const bool found = type == voskSurveyComputationDependencySortUpstream ? graph_.SortUpstream(key)
                                                                         : graph_.SortDownstream(key);
  // A computation that has no relation is not in the graph, which ends in E_FAIL.
  return found ? S_OK : E_FAIL;
}

// ---- results

template <class Result, class Interface, class... Args>
HRESULT ComputationDependency::HandOut(int32_t key, Interface** out, const Args&... args) {
  // Gives the same object for the same key as long as somebody holds it. The map only borrows its
  // objects, so a result has to be taken out through Forget when it ends, or the next caller would
  // be led to a dead object.
  return com::Guard([&]() -> HRESULT {
    if (const auto found = results_.find(key); found != results_.end()) {
      return com::Query<Interface>(found->second).CopyTo(out);
    }
    com::Ref<Result> result;
    RETURN_IF_FAILED(com::Create(&result, this, args...));
    results_[key] = result->Unknown();
    return result.CopyTo(out);
  });
}

void ComputationDependency::Forget(IUnknown* result) {
  // Searched by object and not by key: a result of an earlier sort that ends late must not remove
  // the newer one under the same key.
  std::erase_if(results_, [&](const auto& place) { return place.second.get() == result; });
}

HRESULT ComputationDependency::get_Sequence(IComputationSequence** Sequence) {
  if (!Sequence) return E_POINTER;
  *Sequence = nullptr;
  if (!sorted_) return S_OK;
  return HandOut<ComputationList<IComputationSequence>>(kSequenceResult, Sequence,
                                                        DependencyGraph::kSequence);
}

HRESULT ComputationDependency::get_Cycles(IEnumComputationCycle** Cycles) {
  if (!Cycles) return E_POINTER;
  *Cycles = nullptr;
  // Only SortAll leaves computations unplaced, so there are no cycles to show after sorting
  // upstream or downstream.
  if (!sorted_ || !graph_.HasUnplaced()) return S_OK;
  return com::Guard([&] {
    graph_.FindCycles();
    return HandOut<ComputationCycles>(kCyclesResult, Cycles);
  });
}

HRESULT ComputationDependency::Cycle(int32_t index, IComputationCycle** cycle) {
  // The index is both the key of the result and the number of the list in the graph. Cycles count
  // from 0 and so never meet the negative keys of the other results.
  return HandOut<ComputationList<IComputationCycle>>(index, cycle, index);
}

HRESULT ComputationDependency::get_DatumPoints(IDorovaVovereData** DatumPoints) {
  if (!DatumPoints) return E_POINTER;
  *DatumPoints = nullptr;
  if (!enabled_) return E_FAIL;
  const com::Ref<IUnknown> alive(Unknown());
  // Makes the next Sort gather again even if no relation has changed. The present graph and its
  // results stay as they are.
  preparedAt_.reset();
  return com::Guard([&]() -> HRESULT {
    const WorkTablesInUse use(&database());
    if (!use.free()) return E_FAIL;
    std::vector<ObjectKey> points;
    // Without a cancel flag this can't be stopped, though messages may still be handled in
    // between.
    RETURN_IF_FAILED(Gather(nullptr));
    RETURN_IF_FAILED(ReadDatumPoints(&database(), &points));
    return CreatePointList(classes(), std::move(points), E_INVALIDARG, DatumPoints);
  });
}

}  // namespace fieldstore
