/*
 * Lets COM clients read what a sort left in the graph. The lists and the objects for single
 * computations keep no results of their own: they look into the graph at each call, through a
 * SortedList, and give up with E_FAIL when it has no graph for them. Lists of points are
 * different: they get a copy of the keys when they are made and go on working after another sort.
 * The cursor for walking the cycles lies in the dependency object, not in the enumerator.
 */
#include "fieldstore/computation_order/dependency_results.h"

#include "com/answer.h"

namespace fieldstore {

namespace {

// Fetches an object by the interface that is asked for.
template <class Interface>
HRESULT FetchObject(ISurveyClassContainer* classes, ObjectKey key, Interface** object) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurveyObject> found;
  // A call that succeeds without an object counts as a failure too. Whatever went wrong here, the
  // caller gets E_FAIL.
  if (FAILED(classes->get_SurveyClassByID(key.classID, surveyClass.Out())) || !surveyClass) return E_FAIL;
  if (FAILED(surveyClass->GetSurveyObject(key.objectID, found.Out())) || !found) return E_FAIL;
  const com::Ref<Interface> face = found.As<Interface>();
  return face ? face.CopyTo(object) : E_FAIL;
}

class PointList final : public com::Object<PointList, IDorovaVovereData> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ISurveyClassContainer* classes, std::vector<ObjectKey> points, HRESULT beyond) {
    classes_ = classes;
    points_ = std::move(points);
    beyond_ = beyond;
    return S_OK;
  }

  HRESULT get_Count(int32_t* Count) override { return com::Answer(points_.size(), Count); }
  HRESULT Data(int32_t Index, int32_t* PointClassID, int32_t* PointObjectID, ISurveyPoint** Point) override {
    // Cleared before the other pointers are checked, so that it is null even when the answer is
    // E_POINTER.
    if (Point) *Point = nullptr;
    if (!PointClassID || !PointObjectID) return E_POINTER;
    *PointClassID = *PointObjectID = -1;
    // With three points, index 3 leaves both IDs at -1 and gives `beyond_`. That is S_OK for the
    // lists GetPoints makes, so there a client knows the end by the -1.
    if (Index < 0 || Index >= std::ssize(points_)) return beyond_;
    *PointClassID = points_[Index].classID;
    *PointObjectID = points_[Index].objectID;
    return Point ? FetchObject(classes_, points_[Index], Point) : S_OK;
  }

 private:
  com::Ref<ISurveyClassContainer> classes_;
  std::vector<ObjectKey> points_;
  HRESULT beyond_ = S_OK;
};

}  // namespace

HRESULT CreatePointList(ISurveyClassContainer* classes, std::vector<ObjectKey> points, HRESULT beyond,
                        IDorovaVovereData** list) {
  com::Ref<PointList> created;
  RETURN_IF_FAILED(com::Create(&created, classes, std::move(points), beyond));
  return created.CopyTo(list);
}

DependencyGraph* SortedList::graph() const {
  // The number was copied when the list was made. If that was 4 and the dependency object is now
  // at 5, the same list number would lead to other results. A default SortedList has no dependency
  // object and gives null as well.
  return dependency_ && dependency_->sortNumber() == sortNumber_ ? &dependency_->graph() : nullptr;
}

// ---- lists of computations

HRESULT ComputationInfos::GetCount(int32_t* count) const {
  if (!count) return E_POINTER;
  *count = 0;
  const DependencyGraph* const graph = list_.graph();
  if (!graph) return E_FAIL;
  *count = graph->Count(list_.list());
  return S_OK;
}

HRESULT ComputationInfos::GetInfo(IUnknown* owner, int32_t index, IComputationInfo** info) {
  if (!info) return E_POINTER;
  *info = nullptr;
  const DependencyGraph* const graph = list_.graph();
  if (!graph) return E_FAIL;
  // Later calls on the object don't check the index again, and the graph expects one below the
  // count.
  if (index < 0 || index >= graph->Count(list_.list())) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    // When recycling, all indexes share the entry 0. The reference stays good while the map grows.
    com::Borrowed<ComputationInfo>& place = infos_[list_.dependency()->recycles() ? 0 : index];
    com::Ref<ComputationInfo> found(place.get());
    if (!found) {
      RETURN_IF_FAILED(com::Create(&found, list_, owner, this));
      // The map must not own the object, or FinalRelease, which takes the entry out, would never
      // come.
      place = found.get();
    }
    // Needed for an object that was found as well: a recycled one still shows the index of the
    // call before.
    found->Show(index);
    return found.CopyTo(info);
  });
}

void ComputationInfos::Forget(ComputationInfo* info) {
  // Searched by object, since a recycled one sits under 0 and not under the index it shows. If the
  // entry stayed, GetInfo would find a dead pointer.
  std::erase_if(infos_, [&](const auto& place) { return place.second.get() == info; });
}

HRESULT ComputationInfo::FinalConstruct(const SortedList& list, IUnknown* owner, ComputationInfos* infos) {
  list_ = list;
  owner_ = owner;
  infos_ = infos;
  return S_OK;
}

HRESULT ComputationInfo::get_ComputationID(int32_t* ComputationID) {
  if (!ComputationID) return E_POINTER;
  *ComputationID = 0;
  const DependencyGraph* const graph = list_.graph();
  if (!graph) return E_FAIL;
  *ComputationID = graph->Item(list_.list(), index_).objectID;
  return S_OK;
}

HRESULT ComputationInfo::get_ComputationClassID(int32_t* ComputationClassID) {
  if (!ComputationClassID) return E_POINTER;
  *ComputationClassID = 0;
  const DependencyGraph* const graph = list_.graph();
  if (!graph) return E_FAIL;
  *ComputationClassID = graph->Item(list_.list(), index_).classID;
  return S_OK;
}

HRESULT ComputationInfo::get_Computation(IComputation** Computation) {
  if (!Computation) return E_POINTER;
  *Computation = nullptr;
  const DependencyGraph* const graph = list_.graph();
  if (!graph) return E_FAIL;
  return FetchObject(list_.dependency()->classes(), graph->Item(list_.list(), index_), Computation);
}

HRESULT ComputationInfo::get_State(voskSurveyComputationInfoStateType* State) {
  if (!State) return E_POINTER;
  *State = voskSurveyComputationInfoOutOfDate;
  const DependencyGraph* const graph = list_.graph();
  if (!graph) return E_FAIL;
  *State = static_cast<voskSurveyComputationInfoStateType>(graph->State(list_.list(), index_));
  return S_OK;
}

// Dependent computations are always marked.
HRESULT ComputationInfo::SetState(voskSurveyComputationInfoStateType State, VARIANT_BOOL) {
  DependencyGraph* const graph = list_.graph();
  if (!graph) return E_FAIL;
  return com::Guard([&] { graph->SetState(list_.list(), index_, State); });
}

HRESULT ComputationInfo::get_InPointsData(VARIANT_BOOL Dependent, IDorovaVovereData** InPointsData) {
  return GetPoints(DependencyGraph::kInputs, Dependent, InPointsData);
}

HRESULT ComputationInfo::get_OutPointsData(VARIANT_BOOL Dependent, IDorovaVovereData** OutPointsData) {
  return GetPoints(DependencyGraph::kOutputs, Dependent, OutPointsData);
}

HRESULT ComputationInfo::GetPoints(DependencyGraph::Side side, VARIANT_BOOL dependent,
                                   IDorovaVovereData** points) const {
  if (!points) return E_POINTER;
  *points = nullptr;
  const DependencyGraph* const graph = list_.graph();
  if (!graph) return E_FAIL;
  return com::Guard([&] {
    return CreatePointList(list_.dependency()->classes(),
                           graph->Points(list_.list(), index_, side, dependent != VARIANT_FALSE), S_OK,
                           points);
  });
}

// ---- cycles

HRESULT ComputationCycles::FinalConstruct(ComputationDependency* dependency) {
  list_ = SortedList(dependency, 0);
  return S_OK;
}

HRESULT ComputationCycles::Next(IComputationCycle** Cycle) {
  if (!Cycle) return E_POINTER;
  *Cycle = nullptr;
  const DependencyGraph* const graph = list_.graph();
  if (!graph) return E_FAIL;
  // A reference, so that the step below is kept in the dependency object. Enumerators of the same
  // dependency therefore move on together.
  int32_t& cursor = list_.dependency()->cycleCursor();
  // The cursor names the cycle given last, -1 before the first. With two cycles it goes from -1 to
  // 0 and 1; then 1 + 1 >= 2 ends the walk without moving it.
  if (cursor + 1 >= graph->CycleCount()) return S_FALSE;
  return list_.dependency()->Cycle(++cursor, Cycle);
}

HRESULT ComputationCycles::Reset() {
  if (!list_.graph()) return E_FAIL;
  list_.dependency()->cycleCursor() = -1;
  return S_OK;
}

}  // namespace fieldstore
