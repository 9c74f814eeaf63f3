/*
 * Runs the computations of a survey network inside edit operations of the survey editor, and tells
 * the network's log what happens. All, Dependents and Parents have the dependency sort the
 * computations and go through that order, while Active and Selected take them as they were chosen.
 * Both ways meet in Compute, which gathers the state and the reasons, and in Keep, which stores a
 * result. In a sorted run told_, placed_ and secondTurns_ carry what one turn leaves for later
 * ones. Keep needs an open operation, which its caller starts and ends.
 */
#include "calcweb/computation_run.h"

#include <algorithm>
#include <atomic>
#include <span>

#include "calcweb/commands/choice.h"
#include "calcweb/reasons.h"
#include "calcweb/resource_ids.h"
#include "com/errors.h"
#include "com/events.h"
#include "com/module.h"
#include "com/object.h"
#include "com/text.h"
#include "common/editing/feature_vertices.h"
#include "common/layers/survey_layers.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "idl/hubkit.h"
#include "idl/linework.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "ui/windows/window.h"

namespace calcweb {
namespace {

// All four bits, so that one call of CheckState can answer with whichever applies.
constexpr int32_t kAnyState = voskSurveyComputationStateValid | voskSurveyComputationStateOutOfDate |
                              voskSurveyComputationStateIncomplete | voskSurveyComputationStateIncorrect;
// Roles of the points that a computation gives their places.
constexpr int32_t kFirstOutput = 2000, kLastOutput = 2999;

// Listens while the dependency sorts, and passes each task on to the network's log. The same text
// goes there twice, and the flag tells the end from the start. It holds a reference to the network
// for as long as it lives itself.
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

std::u16string NameOf(IHostDataset* dataset) {
  com::String name;
  if (dataset) dataset->GetName(name.Out());
  return name.str();
}

// "COGO_DirDist.17"
std::u16string Label(IComputation* computation) {
  com::Ref<ISurveyClass> surveyClass;
  int32_t id = -1;
  computation->get_SurveyClass(surveyClass.Out());
  computation->get_ID(&id);
  return NameOf(surveyClass) + u'.' + os::Digits(id);
}

// Start and finish of a run differ in one word only, so the two lines can be matched by the name
// between the quotes.
std::u16string Banner(bool start, int run, const std::u16string& object) {
  return u"-------- " + os::Text(start ? IDS_START : IDS_FINISH) + u' ' + os::Text(run) + u" '" + object +
         u"' --------";
}
std::u16string Banner(bool start, ISurvey* survey) {
  com::Ref<ISurveyDataset> dataset;
  survey->get_SurveyDataset(dataset.Out());
  return Banner(start, IDS_RUN_ALL, NameOf(dataset) + u" - " + NameOf(survey));
}
std::u16string Banner(bool start, IComputation* computation) {
  return Banner(start, IDS_RUN, Label(computation));
}

// The points that it places, and its measurements.
std::vector<com::Ref<ISurveyObject>> ChangedBy(IComputation* computation) {
  const auto relations = com::Query<IRelsEdit>(computation);
  std::vector<com::Ref<ISurveyObject>> changed;
  com::Ref<IEnumRel> points;
  if (!relations) return changed;
  if (SUCCEEDED(relations->get_ModRels(voskSurveySOSurveyPoint, -1, points.Out())) && points) {
    com::Ref<ISurveyObject> point;
    int32_t role = 0;
    VARIANT_BOOL active = VARIANT_FALSE;
    while (points->NextRel(point.Out(), &role, &active) == S_OK && point) {
      // Both ends of the range count: an active point with role 2000 or 2999 is taken, one with
      // role 3000 isn't, and neither is an inactive one.
      if (active && role >= kFirstOutput && role <= kLastOutput) changed.push_back(point);
    }
  }
  for (const auto type : {voskSurveySOSimpleMeasurement, voskSurveySOCompositeMeasurement}) {
    com::Ref<IEnumSurveyObject> measurements;
    if (FAILED(relations->get_ModRelObjects(type, -1, measurements.Out())) || !measurements) continue;
    for (com::Ref<ISurveyObject> one; measurements->Next(one.Out()) == S_OK && one;) changed.push_back(one);
  }
  return changed;
}

// The points that it reads and places, as it stands.
struct PointUse {
  common::SurveyObjectIDs ids;
  int32_t role = 0;
  VARIANT_BOOL active = VARIANT_FALSE;
  // Role and activity count as much as identity: a point that only turns from active to inactive
  // makes two lists differ. ComputeEntry relies on this when it compares the points from before
  // and after computing.
  bool operator==(const PointUse& other) const {
    return ids.id == other.ids.id && ids.classId == other.ids.classId && role == other.role &&
           active == other.active;
  }
};
bool IsRead(const PointUse& point) {
  // The range is half open, so the role voskSurveyPointRoleOutput itself no longer counts as read.
  return point.active && point.role >= voskSurveyPointRoleInput && point.role < voskSurveyPointRoleOutput;
}
std::vector<PointUse> PointsOf(IComputation* computation) {
  const auto relations = com::Query<IRelsEdit>(computation);
  std::vector<PointUse> points;
  com::Ref<IEnumRelData> data;
  if (!relations ||
      FAILED(relations->get_ModRelsData(voskSurveySOSurveyPoint, voskSurveyAllRoles, data.Out())) || !data)
    return points;
  for (PointUse next; data->NextRelData(&next.ids.id, &next.ids.classId, &next.role, &next.active) == S_OK;)
    points.push_back(next);
  return points;
}

com::Ref<IHostWorkspace> EditedWorkspace(ISurveyEditorSketch* sketch) {
  com::Ref<IHostWorkspace> workspace;
  if (sketch) sketch->get_EditWorkspace(workspace.Out());
  return workspace;
}

// "Undefined" of one that hasn't failed.
voskSurveyComputationInfoStateType FailureIn(int32_t state) {
  // Incomplete is looked for first, so a state with both bits gives
  // voskSurveyComputationInfoIncomplete.
  return state & voskSurveyComputationStateIncomplete  ? voskSurveyComputationInfoIncomplete
         : state & voskSurveyComputationStateIncorrect ? voskSurveyComputationInfoIncorrect
                                                       : voskSurveyComputationInfoUndefined;
}
bool IsFailure(voskSurveyComputationInfoStateType state) {
  return state == voskSurveyComputationInfoIncomplete || state == voskSurveyComputationInfoIncorrect;
}

// Of several remarks such a one comes first.
bool IsOnPoint(com::Ref<IErrorInfo> remark) {
  GUID about;
  // The parameter is a copy, so swapping a collection for its first remark leaves the caller's
  // reference as it was.
  if (const auto all = remark.As<IErrorInfoCollection>()) all->get_ErrorInfo(0, remark.Out());
  return remark && SUCCEEDED(remark->GetGUID(&about)) && about == ISurveyPoint::iid;
}

// Objects ask for their class all the time, and one that nobody holds is opened anew for each of them.
std::vector<com::Ref<ISurveyClass>> HoldClasses(IComputationNetworkAnalyst* network) {
  com::Ref<ISurvey> survey;
  com::Ref<IEnumSurveyClass> classes;
  std::vector<com::Ref<ISurveyClass>> held;
  network->get_NetworkSurvey(survey.Out());
  const auto container = survey.As<ISurveyClassContainer>();
  if (!container || FAILED(container->get_SurveyClasses(voskSurveySOAny, classes.Out()))) return held;
  for (com::Ref<ISurveyClass> one; classes->Next(one.Out()) == S_OK && one;) held.push_back(one);
  return held;
}

}  // namespace

// C++ initialises members in the order of their declaration, whatever this list says. The class
// must therefore declare editor_ before sketch_, and sketch_ before together_, as each is made
// from the one before.
ComputationRun::ComputationRun(ISurveyEditor* editor, IComputationNetworkAnalyst* network,
                               VARIANT_BOOL* cancel)
    : editor_(editor),
      sketch_(editor_.As<ISurveyEditorSketch>()),
      network_(network),
      cancel_(cancel),
      together_(EditedWorkspace(sketch_)) {}

// Read atomically, so that another thread may set the flag during a run. The pointer is neither
// tested nor copied from: it must not be null, and what it points to must outlive the run.
bool ComputationRun::IsCancelled() const { return std::atomic_ref(*cancel_).load() != VARIANT_FALSE; }

bool ComputationRun::CanEdit() const { return sketch_ && network_ && calcweb::CanEdit(editor_); }

void ComputationRun::Log(std::u16string_view text) {
  network_->AddInfo(com::String(text).get(), VARIANT_FALSE);
}
void ComputationRun::LogEmptyLine() { network_->AddInfo(nullptr, VARIANT_FALSE); }

// With a result that can't be stored all others are taken back, which the log has told as computed.
HRESULT ComputationRun::StopOperation(int name) {
  const HRESULT stopped = sketch_->StopOperation(com::String(name ? os::Text(name) : std::u16string()).get());
  if (FAILED(stopped)) {
    reason_ = os::Text(IDS_TAKEN_BACK);
    Log(reason_);
  }
  return stopped;
}

// Null while a list is shown.
static com::Ref<ISurveyEditorTool> ToolOf(ISurveyEditor* editor) {
  com::Ref<ISurveyEditorTool> tool;
  if (ShowsDetails(editor)) editor->get_ActiveTool(tool.Out());
  return tool;
}

// Does nothing unless the survey can be edited and the editor shows a tool that knows
// IActiveObjectEditingState. The state that comes back isn't used.
void StoreTyped(ISurveyEditor* editor) {
  voskSurveyObjectEditingState state{};
  if (!CanEdit(editor)) return;
  if (const auto shown = ToolOf(editor).As<IActiveObjectEditingState>()) shown->UpdateEditing(&state);
}

void ComputationRun::RefreshTool() {
  voskSurveyObjectDataState state{};
  if (const auto shown = ToolOf(editor_).As<IActiveObjectDataState>()) shown->UpdateData(&state);
}

// ---- one computation

ComputationRun::Outcome ComputationRun::Compute(IComputation* computation,
                                                std::vector<com::Ref<ISurveyObject>> changed) {
  Outcome outcome{.changed = std::move(changed)};
  // Clears what an earlier call left on this thread, so that no remark of another computation is
  // taken for one of this.
  com::SetErrorInfo(nullptr);
  const HRESULT result = computation->Compute(nullptr, &outcome.state);
  // A call can fail without giving a state. It then counts as incorrect, as FailureIn would
  // otherwise see no failure in a state of zero.
  if (FAILED(result) && outcome.state == voskSurveyComputationStateFlag{}) {
    outcome.state = voskSurveyComputationStateIncorrect;
  }
  const bool failed = outcome.state == voskSurveyComputationStateIncomplete ||
                      outcome.state == voskSurveyComputationStateIncorrect;
  com::Ref<IErrorInfo> remark;  // of one that is valid
  // S_FALSE is a success that may come with a remark. GetErrorInfo takes the remark off the
  // thread, so it is put back for TakeReasons, while the copy here serves IsOnPoint.
  if (result == S_FALSE) {
    com::GetErrorInfo(&remark);
    com::SetErrorInfo(remark);
  }
  outcome.isOnPoint = IsOnPoint(remark);
  if (failed || FAILED(result) || remark) outcome.reasons = TakeReasons();
  return outcome;
}

// Two reasons "A" and "B" become two lines in the log, but "A B" in reason_. Since it appends,
// ComputeOne empties reason_ before it, and TellCorrected adds to what is there.
void ComputationRun::Explain(const std::vector<std::u16string>& reasons) {
  for (const std::u16string& reason : reasons) {
    reason_ += (reason_.empty() ? u"" : u" ") + reason;
    Log(reason);
  }
}

// Asks again for the changed objects instead of using the list from before, as computing may have
// changed what the computation places. A failure is logged here, but what follows from it is up to
// the caller: ComputeEntry hands it on, which ends a sorted run.
HRESULT ComputationRun::Keep(IComputation* computation) {
  sketch_->AddObject(computation);
  for (const com::Ref<ISurveyObject>& object : ChangedBy(computation)) sketch_->AddObject(object);
  // Now, as the next computation compares its time with what is stored.
  const HRESULT stored = sketch_->UpdateObjects();
  if (FAILED(stored)) {
    for (const std::u16string& reason : TakeReasons()) Log(reason);
  }
  return stored;
}

// ---- computations in the order of the network
//
// Sorted           one operation: finds the order, and keeps the results or takes them back
// ComputeSequence  goes through the order, and through another one as long as results change it
// ComputeInOrder   gives each computation its turn, and some a second one
// TakeTurn         computes it, unless it is up to date or rests on a failed one

HRESULT ComputationRun::All() {
  com::Ref<ISurvey> survey;
  com::Ref<IComputationDependency> dependency;
  com::Ref<IEnumComputationCycle> cycles;
  if (!CanEdit()) return S_OK;
  // Comes after CanEdit, so that a call that can't do anything leaves the last log standing, and
  // before the first message, which would otherwise be lost.
  network_->Clear();
  if (FAILED(network_->get_NetworkSurvey(survey.Out())) || !survey) return E_FAIL;
  if (!IsEdited(survey)) {
    Log(os::Text(IDS_NOT_EDITED));
    return S_OK;
  }
  RETURN_IF_FAILED(survey->get_ComputationDependency(dependency.Out()));
  Log(Banner(true, survey));
  com::SetErrorInfo(nullptr);
  // A failure here is told in the log but doesn't keep the network from being computed.
  if (FAILED(MoveOwnPoints(editor_, survey))) {
    for (const std::u16string& reason : TakeReasons()) Log(reason);
  }
  RETURN_IF_FAILED(Sorted(dependency, {.keepsPart = false, .operation = IDS_ALL_OPERATION}));
  TellUnordered(survey);
  Log(Banner(false, survey));
  // Asked for at the end, since ComputeSequence may have sorted several times and the cycles
  // should be those of the last order.
  if (SUCCEEDED(dependency->get_Cycles(cycles.Out()))) network_->SetComputationCycles(cycles);
  return S_OK;
}

HRESULT ComputationRun::Dependents(IComputation* computation) {
  // With outdatedOnly off, PutOutOfDate marks the computation and what depends on it, and TakeTurn
  // passes over entries without a mark. The sort itself still covers the whole network, as only an
  // upstream one starts from a computation.
  return Around({.from = computation, .outdatedOnly = false, .operation = IDS_ALL_OPERATION});
}
HRESULT ComputationRun::Parents(IComputation* computation) {
  return Around({.from = computation,
                 .sort = voskSurveyComputationDependencySortUpstream,
                 .operation = IDS_SELECTION_OPERATION});
}

// One that reads none, as long as it is incomplete, has no place in the order.
static bool ReadsPoints(IComputation* computation) {
  return std::ranges::any_of(PointsOf(computation), IsRead);
}

// They are counted first: to look at thousands takes its time.
void ComputationRun::TellUnordered(ISurvey* survey) {
  com::Ref<ISurveyObjectFilter> own;
  const auto classes = com::Query<ISurveyClassContainer>(survey);
  // Starts at minus the length of the order and adds what the classes hold. With 10 in the order
  // and 12 in the survey it ends at 2, and the objects are searched; with 10 and 10 it ends at 0,
  // and none is opened.
  int32_t unordered = -ordered_;
  const auto count = [&](ISurveyClass* each) {
    int32_t its = 0;
    const HRESULT counted = each->ObjectCount(own, &its);
    unordered += its;
    return counted;
  };
  const auto tell = [&](const com::Ref<ISurveyObject>& object) {
    const auto computation = object.As<IComputation>();
    const common::SurveyObjectIDs its = common::GetSurveyObjectIDs(object);
    // Passes over those that Tell has already reported in this run, and those that read points and
    // so have a place in the order.
    if (!computation || told_.contains({its.classId, its.id}) || ReadsPoints(computation)) return S_OK;
    network_->AddComputation(computation, voskSurveyComputationStateIncomplete);
    Log(os::Text(IDS_NOTHING_KNOWN));
    return S_OK;
  };
  // The order of these tests matters: count uses the filter, which must have been created and
  // limited to the survey before ForEachClass calls it.
  if (!classes || FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &own)) ||
      FAILED(own->AddSurvey(survey)) ||
      FAILED(common::ForEachClass(classes, voskSurveySOComputation, count)) || unordered == 0)
    return;
  common::ForEachClass(classes, voskSurveySOComputation, [&](ISurveyClass* each) -> HRESULT {
    com::Ref<IEnumSurveyObject> found;
    RETURN_IF_FAILED(each->Search(own, VARIANT_FALSE, found.Out()));
    return common::ForEachFound(found, tell);
  });
}

HRESULT ComputationRun::Around(const Order& order) {
  com::Ref<ISurvey> survey;
  com::Ref<IComputationDependency> dependency;
  if (!CanEdit()) return S_OK;
  if (!ReadsPoints(order.from)) return Active(order.from);  // it tells what is missing
  network_->Clear();
  // Makes the computation's survey that of the network before anything is sorted, because
  // ComputeSequence later gets the survey and its classes from network_.
  if (!TakeSurvey(order.from)) return S_OK;
  RETURN_IF_FAILED(order.from->get_Survey(survey.Out()));
  RETURN_IF_FAILED(survey->get_ComputationDependency(dependency.Out()));
  Log(Banner(true, order.from));
  RETURN_IF_FAILED(Sorted(dependency, order));
  Log(Banner(false, order.from));
  LogEmptyLine();
  return S_OK;
}

// Nothing can be sorted where no computation reads a point. That isn't a failure.
static bool IsEmpty(IComputationDependency* dependency) {
  com::Ref<IDorovaVovereData> read;
  int32_t count = -1;
  // Only a count that was really read and is zero passes. If a call fails the answer is no, and
  // Sorted then reports the failure of the sort itself.
  return SUCCEEDED(dependency->get_DatumPoints(read.Out())) && read && SUCCEEDED(read->get_Count(&count)) &&
         count == 0;
}

HRESULT ComputationRun::Sorted(IComputationDependency* dependency, const Order& order) {
  const ui::WaitCursor wait;
  const bool upstream = order.sort == voskSurveyComputationDependencySortUpstream;
  uint32_t cookie = 0;
  VARIANT_BOOL sorted = VARIANT_FALSE;
  if (!dependency) return E_FAIL;
  const auto tasks = com::Make<TaskLog>(network_.get());
  com::Advise(dependency, tasks, IComputationDependencyEvents::iid, &cookie);
  com::SetErrorInfo(nullptr);
  const HRESULT result =
      dependency->Sort(upstream ? order.from : nullptr, order.sort, VARIANT_TRUE, cancel_, &sorted);
  // Done before the result is looked at, so that no way out leaves the listener attached.
  com::Unadvise(dependency, IComputationDependencyEvents::iid, &cookie);
  // Forgiven only for a run over the whole network that wasn't cancelled: with a computation to
  // start from, at least that one should have been sorted.
  if (FAILED(result) && !order.from && !IsCancelled() && IsEmpty(dependency)) return S_OK;
  RETURN_IF_FAILED(result);
  // The user may have done something else meanwhile.
  if (!sorted || !CanEdit()) return E_FAIL;
  LogEmptyLine();
  // From here on each way out has to end the operation, so the returns that need no ending come
  // before this line.
  RETURN_IF_FAILED(sketch_->StartOperation());
  const HRESULT computed = ComputeSequence(dependency, order);
  // There are three ends. A complete run is kept; one that the user gave up is kept only if the
  // order says keepsPart; after any other failure the operation is aborted, and with it go the
  // results that were already stored in it.
  const bool givenUp = computed == E_ABORT;
  if (FAILED(computed) && !(givenUp && order.keepsPart)) {
    sketch_->AbortOperation();
  } else {
    RETURN_IF_FAILED(StopOperation(givenUp ? 0 : order.operation));
  }
  if (FAILED(computed) && !givenUp) Log(os::Text(IDS_TAKEN_BACK));
  // Needed after an abort too, as the tool may still show values that were taken back.
  RefreshTool();
  return computed;
}

// Small computations are stored together. Large ones take their time, which others would wait on some drives.
HRESULT ComputationRun::StoreWithOthers(std::size_t objects) {
  // Computations that change 20, 30 and 40 objects share a batch. One that changes 60 ends the
  // batch and runs outside of any. A small one that brings the sum above 250 ends it as well, but
  // begins the next.
  constexpr std::size_t kLarge = 50, kMost = 250;
  stored_ += objects;
  if (objects > kLarge || stored_ > kMost) {
    stored_ = 0;
    RETURN_IF_FAILED(together_.End());
  }
  if (objects <= kLarge) together_.Begin();
  return S_OK;
}

// Some computations find out only now which points they read and place: the end of a traverse may have got a
// coordinate, or lost it. What was computed before them in the old order has its turn again.
HRESULT ComputationRun::ComputeSequence(IComputationDependency* dependency, const Order& order) {
  constexpr int kMostOrders = 5;  // two that give each other a place may never agree
  com::Ref<IEnumComputationCycle> cycles;
  // Never read, but it must keep its name: the classes stay open only as long as this variable
  // lives, which is until all orders have been gone through.
  const std::vector<com::Ref<ISurveyClass>> classes = HoldClasses(network_);
  // Emptied once for the run and not for each order, so that Tell can recognise what an earlier
  // order has already reported.
  told_.clear();
  for (int i = 0;; ++i) {
    RETURN_IF_FAILED(ComputeInOrder(dependency, order));
    VARIANT_BOOL sorted = VARIANT_FALSE;
    // The fifth pass, with i = 4, is the last one even if its results have changed the order
    // again.
    if (!hasOtherOrder_ || i + 1 == kMostOrders) break;
    const bool upstream = order.sort == voskSurveyComputationDependencySortUpstream;
    // Where no further order can be had, the results of the last one are good enough to keep,
    // unless the sort failed because the user gave up.
    if (FAILED(dependency->Sort(upstream ? order.from : nullptr, order.sort, VARIANT_TRUE, cancel_, &sorted)))
      return IsCancelled() ? E_ABORT : S_OK;
  }
  com::Ref<ISurvey> survey;
  if (SUCCEEDED(network_->get_NetworkSurvey(survey.Out())) && survey) {
    for (const std::u16string& line : WhatWasCorrected(survey, known_)) Log(line);
  }
  // ComputeInOrder starts leftOut_ at zero, so this is the number for the last order and not a sum
  // over all of them.
  if (leftOut_) Log(os::Text(IDS_LEFT_OUT) + os::Digits(leftOut_));
  if (order.sort == voskSurveyComputationDependencySortAll &&
      SUCCEEDED(dependency->get_Cycles(cycles.Out())) && cycles) {
    Log(os::Text(IDS_LEFT_OUT_CYCLES));
    Log(os::Text(IDS_LOOP_ADVICE));
  }
  return S_OK;
}

// With all that depends on it.
static void PutOutOfDate(IComputationSequence* sequence, ISurveyObject* computation) {
  const common::SurveyObjectIDs its = common::GetSurveyObjectIDs(computation);
  com::Ref<IComputationInfo> entry;
  // Has no count to go by: the loop ends at the first index that yields no entry. A computation
  // that isn't in the sequence changes nothing.
  for (int32_t i = 0; SUCCEEDED(sequence->get_ComputationInfo(i, entry.Out())) && entry; ++i) {
    common::SurveyObjectIDs own;
    entry->get_ComputationClassID(&own.classId);
    entry->get_ComputationID(&own.id);
    if (own.classId != its.classId || own.id != its.id) continue;
    entry->SetState(voskSurveyComputationInfoOutOfDate, VARIANT_TRUE);
    return;
  }
}

// Holds no object of the run when it comes back: one that is held keeps values that were taken back.
HRESULT ComputationRun::ComputeInOrder(IComputationDependency* dependency, const Order& order) {
  com::Ref<IComputationSequence> sequence;
  int32_t count = 0;
  leftOut_ = 0;
  hasOtherOrder_ = false;
  secondTurns_.clear();
  placed_.clear();
  RETURN_IF_FAILED(dependency->get_Sequence(sequence.Out()));
  if (!sequence) return E_FAIL;
  RETURN_IF_FAILED(sequence->get_Count(&count));
  // Kept for TellUnordered, which compares it with the number of computations in the survey.
  ordered_ = count;
  if (!order.outdatedOnly) PutOutOfDate(sequence, order.from);
  // Looks at the cancel flag before each turn, so giving up takes effect between two computations.
  // An entry that can't be had is passed over and doesn't end the run.
  const auto take = [&](const Turn& turn) -> HRESULT {
    com::Ref<IComputationInfo> entry;
    if (IsCancelled()) return E_ABORT;
    if (FAILED(sequence->get_ComputationInfo(turn.index, entry.Out())) || !entry) return S_OK;
    return TakeTurn(entry, order, turn);
  };
  HRESULT result = S_OK;
  // After a failure the operation can't be kept any more; on a full disk all others would fail as well.
  for (int32_t i = 0; i < count && SUCCEEDED(result); ++i)
    result = take({.index = i, .isDue = !order.outdatedOnly});
  // Runs after the whole order, when every point has its new place. TakeTurn receives a reference
  // into secondTurns_, so it must not append to the vector during this loop; its test of isSecond
  // sees to that.
  for (std::size_t i = 0; i < secondTurns_.size() && SUCCEEDED(result); ++i) {
    if (secondTurns_[i].isDue || HasMovedCorner(secondTurns_[i])) result = take(secondTurns_[i]);
  }
  // Closes a batch that is still open, after a failure as well, and the result so far goes in with
  // it.
  return together_.End(result);
}

void ComputationRun::Tell(IComputationInfo* entry, voskSurveyComputationInfoStateType state,
                          const std::vector<std::u16string>& reasons) {
  // Comes before the test for repeats, as each order brings a new sequence whose entries must be
  // marked again. The flag carries the failure to the dependents, where TakeTurn finds it in their
  // state.
  if (IsFailure(state)) entry->SetState(state, VARIANT_TRUE);
  std::pair<int32_t, int32_t> key;
  entry->get_ComputationClassID(&key.first);
  entry->get_ComputationID(&key.second);
  const auto before = told_.find(key);
  const Told now = {state, reasons};
  // Silent when nothing is new. That includes a computation reported as correct in one order and
  // found up to date, that is Undefined, in the next: the earlier line still holds, and told_
  // keeps it.
  if (before != told_.end() &&
      (before->second == now || (before->second.first == voskSurveyComputationInfoCorrect &&
                                 state == voskSurveyComputationInfoUndefined)))
    return;
  told_.insert_or_assign(key, now);
  network_->AddComputationInfo(entry, state);
  for (const std::u16string& reason : reasons) Log(reason);
}

bool ComputationRun::IsUpToDate(IComputationInfo* entry, IComputation* computation) {
  int32_t modified = 0, computed = 0, state = 0;
  computation->get_LatestModified(&modified);
  computation->get_LatestComputed(&computed);
  // Once, as some read their results for it. Others solve it: not for one that is computed anyway.
  const HRESULT checked =
      computation->CheckState(modified == computed ? kAnyState : voskSurveyComputationStateOutOfDate, &state);
  // Who reads this log may not know what the last one told.
  if (state & voskSurveyComputationStateOutOfDate || checked == S_FALSE) return false;
  const bool isValid = state & voskSurveyComputationStateValid;
  // A state of zero tells nothing. For a valid computation Undefined stands for "not computed in
  // this run", as opposed to voskSurveyComputationInfoCorrect.
  if (state) Tell(entry, isValid ? voskSurveyComputationInfoUndefined : FailureIn(state), {});
  return true;
}

// The points that it reads.
static void AddKnown(IComputationInfo* entry, PointIDs* known) {
  com::Ref<IDorovaVovereData> read;
  int32_t count = 0;
  // The count stays 0 if the data can't be had, so the loop below never touches an empty
  // reference.
  if (SUCCEEDED(entry->get_InPointsData(VARIANT_FALSE, read.Out())) && read) read->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    std::pair<int32_t, int32_t> point;
    if (SUCCEEDED(read->Data(i, &point.first, &point.second, nullptr))) known->insert(point);
  }
}

// Of the line along which it places stations.
static std::vector<int32_t> CornersOf(IComputation* computation) {
  com::Ref<IHostPolyline> line;
  std::vector<common::FeatureVertex> vertices;
  std::vector<int32_t> corners;
  const auto stations = com::Query<ICOGOStationAndOffset>(computation);
  if (stations && SUCCEEDED(stations->get_StationingLine(line.Out())) && line)
    common::ReadLinkable(line, &vertices);
  for (const common::FeatureVertex& vertex : vertices) {
    // Only vertices with a positive id are kept, since HasMovedCorner looks corners up by the id
    // of a point.
    if (vertex.id > 0) corners.push_back(vertex.id);
  }
  return corners;
}

bool ComputationRun::HasMovedCorner(const Turn& turn) const {
  // Compares positions in the order. If the computation at index 4 uses corner 17 and the one at
  // index 9 places point 17, then 9 > 4 and the line has moved since. Had index 2 placed it, the
  // first turn would already have used the new place.
  return std::ranges::any_of(turn.corners, [&](int32_t corner) {
    const auto placed = placed_.find(corner);
    return placed != placed_.end() && placed->second > turn.index;
  });
}

HRESULT ComputationRun::TakeTurn(IComputationInfo* entry, const Order& order, const Turn& turn) {
  com::Ref<IComputation> computation;
  auto state = voskSurveyComputationInfoUndefined;
  VARIANT_BOOL wanted = VARIANT_FALSE;
  entry->get_State(&state);
  // Without a mark from PutOutOfDate or from a failure, this one doesn't depend on the computation
  // that the run started from.
  if (!order.outdatedOnly && state == voskSurveyComputationInfoUndefined) return S_OK;
  if (FAILED(network_->ComputeDependent(state, &wanted)) || !wanted) {
    // Only a failure before it in the sequence gives it such a state.
    leftOut_ += !turn.isSecond && IsFailure(state);
    return S_OK;
  }
  if (FAILED(entry->get_Computation(computation.Out())) || !computation) return S_OK;
  // Collected for computations that turn out to be up to date as well, because WhatWasCorrected is
  // asked once about the points of the whole run.
  AddKnown(entry, &known_);
  bool waits = false;
  // A turn that is due skips the check. A second turn that comes from a moved corner isn't due, so
  // IsUpToDate still decides whether it is computed.
  if (turn.isDue || !IsUpToDate(entry, computation))
    RETURN_IF_FAILED(ComputeEntry(entry, computation, turn, &waits));
  // Leaves a second turn even for a computation that was up to date, as a corner of its line may
  // be moved further on. The loop in ComputeInOrder then decides which of them are really taken.
  if (!turn.isSecond)
    secondTurns_.push_back(
        {.index = turn.index, .isSecond = true, .isDue = waits, .corners = CornersOf(computation)});
  return S_OK;
}

HRESULT ComputationRun::ComputeEntry(IComputationInfo* entry, IComputation* computation, const Turn& turn,
                                     bool* waits) {
  std::vector<com::Ref<ISurveyObject>> changed = ChangedBy(computation);
  // Must come before computing, so that a large computation doesn't run while a batch is open. It
  // also needs the size of the list, which is moved away below.
  RETURN_IF_FAILED(StoreWithOthers(changed.size()));
  const std::vector<PointUse> points = PointsOf(computation);
  const Outcome outcome = Compute(computation, std::move(changed));
  const auto failure = FailureIn(outcome.state);
  const bool failed = IsFailure(failure);
  hasFailed_ |= failed;
  *waits = outcome.isOnPoint && !failed && !turn.isSecond;
  // A remark on a point is held back in the first turn, because a computation further on may still
  // give the point its place. The second turn tells whatever remains.
  if (!*waits) Tell(entry, failed ? failure : voskSurveyComputationInfoCorrect, outcome.reasons);
  for (const com::Ref<ISurveyObject>& object : outcome.changed) {
    int32_t id = 0;
    // A later turn overwrites an earlier one, so placed_ holds the index of the last computation
    // that had the point among its changes.
    if (const auto point = object.As<ISurveyPoint>(); point && SUCCEEDED(point->get_UniqueID(&id)))
      placed_[id] = turn.index;
  }
  // A failed computation leaves the run going, but a result that can't be stored ends it, and
  // Sorted then aborts the operation.
  if (!failed) RETURN_IF_FAILED(Keep(computation));
  VARIANT_BOOL isUnsaved = VARIANT_FALSE;  // some failures are stored
  computation->IsDirty(&isUnsaved);
  // Compares only when nothing is left unsaved, as the dependency could not find a change that was
  // never stored. If the points differ, ComputeSequence sorts again.
  hasOtherOrder_ |= !isUnsaved && PointsOf(computation) != points;
  return S_OK;
}

// ---- computations as they were chosen

// Anywhere else results would be stored at once and for good, or not at all.
bool ComputationRun::IsEdited(ISurvey* survey) const {
  com::Ref<IHostWorkspace> edited, own;
  // Workspaces are compared as COM objects, not by pointer, as one object may show different
  // addresses for different interfaces.
  return survey && SUCCEEDED(sketch_->get_EditWorkspace(edited.Out())) && edited &&
         SUCCEEDED(survey->GetWorkspace(own.Out())) && com::SameObject(edited, own);
}

// Not when somebody else edits its survey.
bool ComputationRun::CanCompute(IComputation* computation) {
  // Starts as locked, and a failing IsLocked refuses as well: a computation is taken only if it is
  // known to be free.
  VARIANT_BOOL locked = VARIANT_TRUE;
  com::Ref<ISurvey> survey;
  computation->get_Survey(survey.Out());
  const bool edited = IsEdited(survey);
  if (edited && SUCCEEDED(computation->IsLocked(&locked)) && !locked) return true;
  Refuse(computation, edited ? IDS_NOT_OWN : IDS_NOT_EDITED);
  return false;
}

// The network there is stays when the computation's survey can't be it.
bool ComputationRun::TakeSurvey(IComputation* computation) {
  com::Ref<ISurvey> survey;
  // Tells its own reason when it refuses, so this returns at once and the log gets one line and
  // not two.
  if (!CanCompute(computation)) return false;
  if (SUCCEEDED(computation->get_Survey(survey.Out())) && survey &&
      SUCCEEDED(network_->putref_NetworkSurvey(survey))) {
    return true;
  }
  Refuse(computation, IDS_NOT_IN_NETWORK);
  return false;
}

void ComputationRun::Refuse(IComputation* computation, int reason) {
  Log(Label(computation) + u": " + os::Text(reason));
  LogEmptyLine();
}

void ComputationRun::ComputeOne(IComputation* computation) {
  const Outcome outcome = Compute(computation, ChangedBy(computation));
  // Read after computing, so known_ gets the points that the result really rests on. The key is
  // class before id, the same order as in AddKnown.
  for (const PointUse& point : PointsOf(computation)) {
    if (IsRead(point)) known_.emplace(point.ids.classId, point.ids.id);
  }
  network_->AddComputation(computation, outcome.state);
  // From here on reason_ belongs to this computation alone. After several, it holds what the last
  // one gave and what TellCorrected adds.
  reason_.clear();
  hasFailed_ |= outcome.state != voskSurveyComputationStateValid;
  Explain(outcome.reasons);
  // Only a valid result is stored. The others have been reported above, and the survey keeps what
  // it had.
  if (outcome.state == voskSurveyComputationStateValid) Keep(computation);
  Log(Banner(false, computation));
  LogEmptyLine();
}

// Once for all that were computed: many start from the same points.
void ComputationRun::TellCorrected(IComputation* computation) {
  com::Ref<ISurvey> survey;
  if (SUCCEEDED(computation->get_Survey(survey.Out())) && survey) Explain(WhatWasCorrected(survey, known_));
}

HRESULT ComputationRun::Active(IComputation* computation) {
  const ui::WaitCursor wait;
  if (!computation) return E_FAIL;
  if (!CanEdit()) return S_OK;
  network_->Clear();
  // Asked before the operation starts, so that a refusal needs no operation to be ended.
  if (!CanCompute(computation)) return S_OK;
  RETURN_IF_FAILED(sketch_->StartOperation());
  Log(Banner(true, computation));
  ComputeOne(computation);
  TellCorrected(computation);
  RETURN_IF_FAILED(StopOperation(IDS_SELECTION_OPERATION));
  RefreshTool();
  return S_OK;
}

HRESULT ComputationRun::Selected(const std::vector<com::Ref<IComputation>>& computations) {
  const ui::WaitCursor wait;
  com::Ref<ISurvey> network, survey;
  bool cancelled = false;
  if (!CanEdit()) return S_OK;
  network_->Clear();
  // The first computation whose survey can become the network's decides the survey for all. Those
  // before it have been refused, with a line in the log, by TakeSurvey itself.
  const auto first = std::find_if(computations.begin(), computations.end(),
                                  [this](IComputation* each) { return TakeSurvey(each); });
  if (first == computations.end()) return S_OK;
  (*first)->get_Survey(network.Out());
  RETURN_IF_FAILED(sketch_->StartOperation());
  for (const com::Ref<IComputation>& computation : std::span(first, computations.end())) {
    // The network's survey stays fixed during the loop. A computation from another survey is
    // refused and passed over, and the rest still have their turn.
    if (FAILED(computation->get_Survey(survey.Out())) || !common::IsSameSurvey(survey, network)) {
      Refuse(computation, IDS_NOT_IN_NETWORK);
      continue;
    }
    Log(Banner(true, computation));
    if ((cancelled = IsCancelled())) break;
    ComputeOne(computation);
  }
  TellCorrected(*first);
  RETURN_IF_FAILED(StopOperation(IDS_SELECTION_OPERATION));
  RefreshTool();
  // The results up to the cancellation stay, as the operation was stopped and not aborted. E_ABORT
  // only tells the caller that some were not reached.
  return cancelled ? E_ABORT : S_OK;
}

}  // namespace calcweb
