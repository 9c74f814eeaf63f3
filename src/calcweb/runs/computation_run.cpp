/*
 * Runs computations in the order of the network's dependencies or as they were chosen, with a
 * banner in the log before and after. All, Dependents and Parents pass through InOrder to a
 * SequenceRun; Active and Selected open an operation on the sketch, call ComputeOne for each
 * computation and close it in End. Each run first asks whether editing is possible and clears the
 * network's earlier results. reason_ and hasFailed_ outlive a run: the first is replaced as
 * computations follow each other, the second is never reset.
 */
#include "calcweb/runs/computation_run.h"

#include <algorithm>
#include <span>

#include "calcweb/reasons.h"
#include "calcweb/resource_ids.h"
#include "calcweb/runs/one_computation.h"
#include "com/errors.h"
#include "com/text.h"
#include "common/layers/survey_layers.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "ui/windows/window.h"

namespace calcweb {
namespace {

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
  // Without a class the label begins with the dot, as in ".17".
  return NameOf(surveyClass) + u'.' + os::Digits(id);
}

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

// Anywhere else results would be stored at once and for good, or not at all.
bool IsEdited(const RunSite& site, ISurvey* survey) {
  // Compared as COM objects, because two interface pointers to one workspace needn't be equal.
  const com::Ref<IHostWorkspace> edited = site.EditedWorkspace();
  com::Ref<IHostWorkspace> own;
  return survey && edited && SUCCEEDED(survey->GetWorkspace(own.Out())) && com::SameObject(edited, own);
}

}  // namespace

// ---- in the order of the network

HRESULT ComputationRun::All() {
  com::Ref<ISurvey> survey;
  com::Ref<IComputationDependency> dependency;
  com::Ref<IEnumComputationCycle> cycles;
  if (!site_.CanEdit()) return S_OK;
  site_.network->Clear();
  if (FAILED(site_.network->get_NetworkSurvey(survey.Out())) || !survey) return E_FAIL;
  // A refusal is told in the log and isn't an error for the caller.
  if (!IsEdited(site_, survey)) {
    site_.Log(os::Text(IDS_NOT_EDITED));
    return S_OK;
  }
  RETURN_IF_FAILED(survey->get_ComputationDependency(dependency.Out()));
  site_.Log(Banner(true, survey));
  // Cleared first, so that TakeReasons can't report what an earlier call has left on the thread.
  com::SetErrorInfo(nullptr);
  // Points that can't be moved don't stop the run: the reasons are logged and the computations
  // follow.
  if (FAILED(MoveOwnPoints(site_.editor, survey))) {
    for (const std::u16string& reason : TakeReasons()) site_.Log(reason);
  }
  RETURN_IF_FAILED(InOrder(dependency, SequenceRun::Part::kAll, nullptr));
  // Reached only if the run succeeded, so after a failure the log has no closing banner.
  site_.Log(Banner(false, survey));
  if (SUCCEEDED(dependency->get_Cycles(cycles.Out()))) site_.network->SetComputationCycles(cycles);
  return S_OK;
}

HRESULT ComputationRun::Dependents(IComputation* computation) {
  return Around(computation, SequenceRun::Part::kDependents);
}
HRESULT ComputationRun::Parents(IComputation* computation) {
  return Around(computation, SequenceRun::Part::kParents);
}

HRESULT ComputationRun::Around(IComputation* computation, SequenceRun::Part part) {
  com::Ref<ISurvey> survey;
  com::Ref<IComputationDependency> dependency;
  if (!site_.CanEdit()) return S_OK;
  // It has no place in the order, and tells what is missing.
  if (!ReadsPoints(computation)) return Active(computation);
  site_.network->Clear();
  // This also makes the computation's survey the network, and has logged the reason when it
  // returns false.
  if (!TakeSurvey(computation)) return S_OK;
  RETURN_IF_FAILED(computation->get_Survey(survey.Out()));
  RETURN_IF_FAILED(survey->get_ComputationDependency(dependency.Out()));
  site_.Log(Banner(true, computation));
  RETURN_IF_FAILED(InOrder(dependency, part, computation));
  site_.Log(Banner(false, computation));
  site_.LogEmptyLine();
  return S_OK;
}

HRESULT ComputationRun::InOrder(IComputationDependency* dependency, SequenceRun::Part part,
                                IComputation* from) {
  if (!dependency) return E_FAIL;
  SequenceRun run(site_, dependency, part, from);
  const HRESULT result = run.Run();
  // Taken over before the result is returned, so a failed computation is remembered even when the
  // run itself ends with an error.
  hasFailed_ |= run.hasFailed();
  return result;
}

// ---- as they were chosen

HRESULT ComputationRun::Active(IComputation* computation) {
  const ui::WaitCursor wait;
  PointIDs known;
  if (!computation) return E_FAIL;
  if (!site_.CanEdit()) return S_OK;
  site_.network->Clear();
  // Asked before the operation starts, so a refusal leaves none open.
  if (!CanCompute(computation)) return S_OK;
  RETURN_IF_FAILED(site_.sketch->StartOperation());
  ComputeOne(computation, &known);
  return End(computation, known);
}

HRESULT ComputationRun::Selected(const std::vector<com::Ref<IComputation>>& computations) {
  const ui::WaitCursor wait;
  com::Ref<ISurvey> network, survey;
  PointIDs known;
  bool cancelled = false;
  if (!site_.CanEdit()) return S_OK;
  site_.network->Clear();
  // The first computation whose survey can be taken decides the network. Those before it are
  // refused in the log by TakeSurvey and aren't tried again. If A is locked and B isn't, B sets
  // the network, and C after it is computed only if it belongs to the same survey as B.
  const auto first =
      std::ranges::find_if(computations, [this](IComputation* each) { return TakeSurvey(each); });
  if (first == computations.end()) return S_OK;
  (*first)->get_Survey(network.Out());
  RETURN_IF_FAILED(site_.sketch->StartOperation());
  for (const com::Ref<IComputation>& computation : std::span(first, computations.end())) {
    // Asked before each computation, so one that has begun is finished. Leaving the loop still
    // leads to End, which keeps what is done.
    if ((cancelled = site_.IsCancelled())) break;
    if (FAILED(computation->get_Survey(survey.Out())) || !common::IsSameSurvey(survey, network)) {
      Refuse(computation, IDS_NOT_IN_NETWORK);
    } else {
      ComputeOne(computation, &known);
    }
  }
  // Closing the operation comes before the answer about cancelling, so a failure to store outranks
  // E_ABORT.
  RETURN_IF_FAILED(End(*first, known));
  return cancelled ? E_ABORT : S_OK;
}

void ComputationRun::ComputeOne(IComputation* computation, PointIDs* known) {
  // Not read below: the references keep these objects alive until Keep, which asks for them anew,
  // has stored them.
  const std::vector<com::Ref<ISurveyObject>> changed = ChangedBy(computation);
  site_.Log(Banner(true, computation));
  const Outcome outcome = Compute(computation);
  const bool isValid = outcome.state == voskSurveyComputationStateValid;
  // Gathered whether or not the result is valid. The set drops points that several computations
  // share, so End looks at each of them once.
  for (const PointUse& use : PointsOf(computation)) {
    if (use.IsRead()) known->insert(use.point);
  }
  site_.network->AddComputation(computation, outcome.state);
  // Each computation starts afresh, so after several only the reasons of the last remain, followed
  // by what End adds.
  reason_.clear();
  hasFailed_ |= !isValid;
  Explain(outcome.reasons);
  // Any other state is shown in the network and the log, but its objects aren't stored.
  if (isValid) site_.Keep(computation);
  site_.Log(Banner(false, computation));
  site_.LogEmptyLine();
}

// Corrected points are told once for all that were computed: many start from the same ones.
HRESULT ComputationRun::End(IComputation* first, const PointIDs& known) {
  com::Ref<ISurvey> survey;
  if (SUCCEEDED(first->get_Survey(survey.Out())) && survey) Explain(WhatWasCorrected(survey, known));
  const HRESULT stopped = site_.StopOperation(IDS_SELECTION_OPERATION);
  // Replaces the reasons so far, as they speak of results that no longer exist. StopOperation has
  // already written the same text to the log.
  if (FAILED(stopped)) reason_ = os::Text(IDS_TAKEN_BACK);
  RETURN_IF_FAILED(stopped);
  site_.RefreshTool();
  return S_OK;
}

void ComputationRun::Explain(const std::vector<std::u16string>& reasons) {
  for (const std::u16string& reason : reasons) {
    // Reasons are joined by a space for reason(), while the log gets a line for each.
    reason_ += (reason_.empty() ? u"" : u" ") + reason;
    site_.Log(reason);
  }
}

// ---- whether it may

// Not when somebody else edits its survey.
bool ComputationRun::CanCompute(IComputation* computation) {
  VARIANT_BOOL locked = VARIANT_TRUE;
  com::Ref<ISurvey> survey;
  computation->get_Survey(survey.Out());
  const bool edited = IsEdited(site_, survey);
  if (edited && SUCCEEDED(computation->IsLocked(&locked)) && !locked) return true;
  // Two cases end here: the survey is in the edited workspace but the lock forbids it, or it isn't
  // in that workspace at all.
  Refuse(computation, edited ? IDS_NOT_OWN : IDS_NOT_EDITED);
  return false;
}

// The network there is stays when the computation's survey can't be it.
bool ComputationRun::TakeSurvey(IComputation* computation) {
  com::Ref<ISurvey> survey;
  if (!CanCompute(computation)) return false;
  if (SUCCEEDED(computation->get_Survey(survey.Out())) && survey &&
      SUCCEEDED(site_.network->putref_NetworkSurvey(survey))) {
    return true;
  }
  Refuse(computation, IDS_NOT_IN_NETWORK);
  return false;
}

void ComputationRun::Refuse(IComputation* computation, int reason) {
  site_.Log(Label(computation) + u": " + os::Text(reason));
  site_.LogEmptyLine();
}

}  // namespace calcweb
