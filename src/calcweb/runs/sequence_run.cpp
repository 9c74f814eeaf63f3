#include "calcweb/runs/sequence_run.h"

#include <algorithm>

#include "calcweb/resource_ids.h"
#include "calcweb/runs/one_computation.h"
#include "com/errors.h"
#include "com/events.h"
#include "com/module.h"
#include "com/object.h"
#include "com/text.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "ui/windows/window.h"

namespace calcweb {
namespace {

class TaskLog final : public com::Object<TaskLog, IComputationDependencyEvents> {
 public:
  HRESULT FinalConstruct(IComputationNetworkAnalyst* network) {
    network_ = network;
    return S_OK;
  }
  HRESULT OnTaskStarted(BSTR task) override {
    network_->AddInfo(task, VARIANT_FALSE);
    return S_OK;
  }
  HRESULT OnTaskFinished(BSTR task) override {
    network_->AddInfo(task, VARIANT_TRUE);
    return S_OK;
  }

 private:
  com::Ref<IComputationNetworkAnalyst> network_;
};

// "Undefined" of one that hasn't failed.
voskSurveyComputationInfoStateType FailureIn(int32_t state) {
  return state & voskSurveyComputationStateIncomplete  ? voskSurveyComputationInfoIncomplete
         : state & voskSurveyComputationStateIncorrect ? voskSurveyComputationInfoIncorrect
                                                       : voskSurveyComputationInfoUndefined;
}
bool IsFailure(voskSurveyComputationInfoStateType state) {
  return state == voskSurveyComputationInfoIncomplete || state == voskSurveyComputationInfoIncorrect;
}

std::pair<int32_t, int32_t> KeyOf(IComputationInfo* entry) {
  std::pair<int32_t, int32_t> key;
  entry->get_ComputationClassID(&key.first);
  entry->get_ComputationID(&key.second);
  return key;
}
std::pair<int32_t, int32_t> KeyOf(ISurveyObject* computation) {
  const common::SurveyObjectIDs its = common::GetSurveyObjectIDs(computation);
  return {its.classId, its.id};
}

// Later with each store.
int32_t ModifiedOf(IComputation* computation) {
  int32_t modified = 0;
  computation->get_LatestModified(&modified);
  return modified;
}

// Objects ask for their class all the time, and one that nobody holds is opened anew for each of them.
std::vector<com::Ref<ISurveyClass>> HoldClasses(ISurvey* survey) {
  com::Ref<IEnumSurveyClass> classes;
  std::vector<com::Ref<ISurveyClass>> held;
  const auto container = com::Query<ISurveyClassContainer>(survey);
  if (!container || FAILED(container->get_SurveyClasses(voskSurveySOAny, classes.Out()))) return held;
  for (com::Ref<ISurveyClass> one; classes->Next(one.Out()) == S_OK && one;) held.push_back(one);
  return held;
}

// The points that it reads.
void AddKnown(IComputationInfo* entry, PointIDs* known) {
  com::Ref<IDorovaVovereData> read;
  int32_t count = 0;
  if (SUCCEEDED(entry->get_InPointsData(VARIANT_FALSE, read.Out())) && read) read->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    PointID point;
    if (SUCCEEDED(read->Data(i, &point.first, &point.second, nullptr))) known->insert(point);
  }
}

// With all that depends on it.
void PutOutOfDate(IComputationSequence* sequence, ISurveyObject* computation) {
  const auto its = KeyOf(computation);
  com::Ref<IComputationInfo> entry;
  for (int32_t i = 0; SUCCEEDED(sequence->get_ComputationInfo(i, entry.Out())) && entry; ++i) {
    if (KeyOf(entry) != its) continue;
    entry->SetState(voskSurveyComputationInfoOutOfDate, VARIANT_TRUE);
    return;
  }
}

}  // namespace

SequenceRun::SequenceRun(const RunSite& site, IComputationDependency* dependency, Part part,
                         IComputation* from)
    : site_(site), dependency_(dependency), part_(part), from_(from), together_(site.EditedWorkspace()) {
  dependency->get_Survey(survey_.Out());
}

// ---- the run

HRESULT SequenceRun::Run() {
  const ui::WaitCursor wait;
  const auto tasks = com::Make<TaskLog>(site_.network.get());
  uint32_t cookie = 0;
  VARIANT_BOOL sorted = VARIANT_FALSE;
  com::Advise(dependency_, tasks, IComputationDependencyEvents::iid, &cookie);
  com::SetErrorInfo(nullptr);
  const HRESULT result = Sort(&sorted);
  com::Unadvise(dependency_, IComputationDependencyEvents::iid, &cookie);
  const bool isEmpty = FAILED(result) && part_ == Part::kAll && !site_.IsCancelled() && IsEmpty();
  if (!isEmpty) RETURN_IF_FAILED(result);
  // The user may have done something else meanwhile.
  if (!(sorted || isEmpty) || !site_.CanEdit()) return E_FAIL;
  if (!isEmpty) site_.LogEmptyLine();
  RETURN_IF_FAILED(site_.sketch->StartOperation());
  HRESULT computed = isEmpty ? S_OK : ComputeUntilSettled();
  if (SUCCEEDED(computed) && part_ == Part::kAll) computed = ComputeUnordered();
  const bool givenUp = computed == E_ABORT;
  // What was only computed again has the results that it had, and leaves nothing to undo. But when a step is
  // taken back, forms forget what waits in them.
  const bool hasResults = kept_ != Due::kToTell || site_.HoldsTyped();
  if (SUCCEEDED(computed) ? hasResults : givenUp && part_ != Part::kAll) {
    const int name = part_ == Part::kParents ? IDS_SELECTION_OPERATION : IDS_ALL_OPERATION;
    RETURN_IF_FAILED(site_.StopOperation(givenUp ? 0 : name));
  } else {
    site_.sketch->AbortOperation();
  }
  if (FAILED(computed) && !givenUp) site_.Log(os::Text(IDS_TAKEN_BACK));
  site_.RefreshTool();
  return computed;
}

HRESULT SequenceRun::Sort(VARIANT_BOOL* sorted) {
  const bool upstream = part_ == Part::kParents;
  return dependency_->Sort(
      upstream ? from_.get() : nullptr,
      upstream ? voskSurveyComputationDependencySortUpstream : voskSurveyComputationDependencySortAll,
      VARIANT_TRUE, site_.cancel, sorted);
}

// Nothing can be sorted where no computation reads a point. That isn't a failure.
bool SequenceRun::IsEmpty() const {
  com::Ref<IDorovaVovereData> read;
  int32_t count = -1;
  return SUCCEEDED(dependency_->get_DatumPoints(read.Out())) && read && SUCCEEDED(read->get_Count(&count)) &&
         count == 0;
}

HRESULT SequenceRun::ComputeUntilSettled() {
  constexpr int kMostOrders = 5;  // two that give each other a place may never agree
  const std::vector<com::Ref<ISurveyClass>> classes = HoldClasses(survey_);
  for (int i = 1;; ++i) {
    VARIANT_BOOL sorted = VARIANT_FALSE;
    RETURN_IF_FAILED(ComputeInOrder());
    if (!hasOtherOrder_ || i == kMostOrders) break;
    if (FAILED(Sort(&sorted))) return site_.IsCancelled() ? E_ABORT : S_OK;
  }
  TellAll();
  return S_OK;
}

// Holds no object of the run when it comes back: one that is held keeps values that were taken back.
HRESULT SequenceRun::ComputeInOrder() {
  com::Ref<IComputationSequence> sequence;
  leftOut_ = 0;
  hasOtherOrder_ = false;
  secondTurns_.clear();
  placed_.clear();
  RETURN_IF_FAILED(dependency_->get_Sequence(sequence.Out()));
  if (!sequence) return E_FAIL;
  RETURN_IF_FAILED(sequence->get_Count(&count_));
  const Due due = part_ == Part::kDependents ? Due::kAnew : Due::kNot;
  if (due == Due::kAnew) PutOutOfDate(sequence, from_);
  HRESULT result = S_OK;
  // After a failure the operation can't be kept any more; on a full disk all others would fail as well.
  for (int32_t i = 0; i < count_ && SUCCEEDED(result); ++i) result = Take(sequence, {.index = i, .due = due});
  for (std::size_t i = 0; i < secondTurns_.size() && SUCCEEDED(result); ++i) {
    const Turn& turn = secondTurns_[i];
    if (turn.due != Due::kNot || HasMovedCorner(turn)) result = Take(sequence, turn);
  }
  return together_.End(result);
}

// ---- a turn

HRESULT SequenceRun::Take(IComputationSequence* sequence, Turn turn) {
  com::Ref<IComputationInfo> entry;
  com::Ref<IComputation> computation;
  auto state = voskSurveyComputationInfoUndefined;
  VARIANT_BOOL wanted = VARIANT_FALSE;
  if (site_.IsCancelled()) return E_ABORT;
  if (FAILED(sequence->get_ComputationInfo(turn.index, entry.Out())) || !entry) return S_OK;
  entry->get_State(&state);
  if (part_ == Part::kDependents && state == voskSurveyComputationInfoUndefined) return S_OK;
  if (FAILED(site_.network->ComputeDependent(state, &wanted)) || !wanted) {
    // Only a failure before it in the sequence gives it such a state.
    leftOut_ += !turn.isSecond && IsFailure(state);
    return S_OK;
  }
  if (FAILED(entry->get_Computation(computation.Out())) || !computation) return S_OK;
  AddKnown(entry, &known_);
  bool waits = false;
  if (turn.due == Due::kNot) turn.due = DueOf(entry, computation);
  if (turn.due != Due::kNot) RETURN_IF_FAILED(Compute(entry, computation, turn, &waits));
  if (!turn.isSecond)
    secondTurns_.push_back({.index = turn.index,
                            .isSecond = true,
                            .due = waits ? turn.due : Due::kNot,
                            .corners = CornersOf(computation)});
  return S_OK;
}

bool SequenceRun::HasMovedCorner(const Turn& turn) const {
  return std::ranges::any_of(turn.corners, [&](int32_t corner) {
    const auto placed = placed_.find(corner);
    return placed != placed_.end() && placed->second > turn.index;
  });
}

// Of one that isn't due, the log tells how it stands.
SequenceRun::Due SequenceRun::DueOf(IComputationInfo* entry, IComputation* computation) {
  constexpr int32_t kAnyState = voskSurveyComputationStateValid | voskSurveyComputationStateOutOfDate |
                                voskSurveyComputationStateIncomplete | voskSurveyComputationStateIncorrect;
  int32_t modified = 0, computed = 0, state = 0;
  computation->get_LatestModified(&modified);
  computation->get_LatestComputed(&computed);
  // Once, as some read their results for it. Others solve it: not for one that is computed anyway.
  const HRESULT checked =
      computation->CheckState(modified == computed ? kAnyState : voskSurveyComputationStateOutOfDate, &state);
  if (state & voskSurveyComputationStateOutOfDate) return Due::kAnew;
  if (checked == S_FALSE) return Due::kToTell;
  if (state) Tell(entry, FailureIn(state), {});
  return Due::kNot;
}

HRESULT SequenceRun::Compute(IComputationInfo* entry, IComputation* computation, const Turn& turn,
                             bool* waits) {
  const std::vector<com::Ref<ISurveyObject>> changed = ChangedBy(computation);
  RETURN_IF_FAILED(StoreWithOthers(changed.size()));
  const std::vector<PointUse> points = PointsOf(computation);
  const int32_t before = ModifiedOf(computation);
  const Outcome outcome = calcweb::Compute(computation);
  const auto failure = FailureIn(outcome.state);
  const bool failed = IsFailure(failure);
  hasFailed_ |= failed;
  *waits = outcome.isOnPoint && !failed && !turn.isSecond;
  if (!*waits) Tell(entry, failed ? failure : voskSurveyComputationInfoCorrect, outcome.reasons);
  for (const com::Ref<ISurveyObject>& object : changed) {
    int32_t id = 0;
    if (const auto point = object.As<ISurveyPoint>(); point && SUCCEEDED(point->get_UniqueID(&id)))
      placed_[id] = turn.index;
  }
  if (!failed) RETURN_IF_FAILED(site_.Keep(computation));
  if (ModifiedOf(computation) == before) return S_OK;  // few failures are stored
  // What fails loses its results. One for which there is nothing to tell any more has to be stored, or each
  // run would compute it.
  int32_t state = 0;
  const bool isAsBefore = turn.due == Due::kToTell && !failed &&
                          computation->CheckState(voskSurveyComputationStateOutOfDate, &state) == S_FALSE;
  kept_ = std::max(kept_, isAsBefore ? Due::kToTell : Due::kAnew);
  hasOtherOrder_ |= PointsOf(computation) != points;
  return S_OK;
}

// Small computations are stored together. Large ones take their time, which others would wait on some drives.
HRESULT SequenceRun::StoreWithOthers(std::size_t objects) {
  constexpr std::size_t kLarge = 50, kMost = 250;
  stored_ += objects;
  if (objects > kLarge || stored_ > kMost) {
    stored_ = 0;
    RETURN_IF_FAILED(together_.End());
  }
  if (objects <= kLarge) together_.Begin();
  return S_OK;
}

// ---- the log

void SequenceRun::Tell(IComputationInfo* entry, voskSurveyComputationInfoStateType state,
                       const std::vector<std::u16string>& reasons) {
  if (IsFailure(state)) entry->SetState(state, VARIANT_TRUE);
  const auto key = KeyOf(entry);
  const auto before = told_.find(key);
  const Told now = {state, reasons};
  if (before != told_.end() &&
      (before->second == now || (before->second.first == voskSurveyComputationInfoCorrect &&
                                 state == voskSurveyComputationInfoUndefined)))
    return;
  told_.insert_or_assign(key, now);
  site_.network->AddComputationInfo(entry, state);
  for (const std::u16string& reason : reasons) site_.Log(reason);
}

void SequenceRun::TellAll() {
  com::Ref<IEnumComputationCycle> cycles;
  for (const std::u16string& line : WhatWasCorrected(survey_, known_)) site_.Log(line);
  if (leftOut_) site_.Log(os::Text(IDS_LEFT_OUT) + os::Digits(leftOut_));
  if (part_ != Part::kParents && SUCCEEDED(dependency_->get_Cycles(cycles.Out())) && cycles) {
    site_.Log(os::Text(IDS_LEFT_OUT_CYCLES));
    site_.Log(os::Text(IDS_LOOP_ADVICE));
  }
}

// ---- behind the order

// It doesn't have computations that read no point. These tell what they lack. Are there any? To look at
// thousands takes its time.
HRESULT SequenceRun::ComputeUnordered() {
  com::Ref<ISurveyObjectFilter> own;
  const auto classes = survey_.As<ISurveyClassContainer>();
  int32_t unordered = -count_;
  const auto count = [&](ISurveyClass* each) {
    int32_t its = 0;
    const HRESULT counted = each->ObjectCount(own, &its);
    unordered += its;
    return counted;
  };
  const auto compute = [&](const com::Ref<ISurveyObject>& object) -> HRESULT {
    const auto computation = object.As<IComputation>();
    if (site_.IsCancelled()) return E_ABORT;
    if (!computation || told_.contains(KeyOf(object)) || ReadsPoints(computation)) return S_OK;
    const std::vector<com::Ref<ISurveyObject>> changed = ChangedBy(computation);
    const int32_t before = ModifiedOf(computation);
    const Outcome outcome = calcweb::Compute(computation);
    site_.network->AddComputation(computation, outcome.state);
    for (const std::u16string& reason : outcome.reasons) site_.Log(reason);
    const bool failed = outcome.state != voskSurveyComputationStateValid;
    hasFailed_ |= failed;
    if (!failed || ModifiedOf(computation) != before) kept_ = Due::kAnew;
    return failed ? S_OK : site_.Keep(computation);
  };
  if (!classes || FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &own)) ||
      FAILED(own->AddSurvey(survey_)) ||
      FAILED(common::ForEachClass(classes, voskSurveySOComputation, count)) || unordered == 0)
    return S_OK;
  common::ForEachClass(classes, voskSurveySOComputation, [&](ISurveyClass* each) -> HRESULT {
    com::Ref<IEnumSurveyObject> found;
    RETURN_IF_FAILED(each->Search(own, VARIANT_FALSE, found.Out()));
    return common::ForEachFound(found, compute);
  });
  return site_.IsCancelled() ? E_ABORT : S_OK;
}

}  // namespace calcweb
