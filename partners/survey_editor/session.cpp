/*
 * Keeps track of the survey that edits go to while a workspace is being edited. Start begins with
 * a workspace and picks a target through Follow, which is to be called again when the map changes;
 * Stop releases the locks and remembers the target for the next time. What may be a target is
 * decided by WritableSurveys, which in a shared workspace also takes the edit locks. Start, Stop
 * and Follow report whether the target may have changed, so that callers can update what they
 * show.
 */
#include "survey_editor/session.h"

#include <algorithm>

#include "common/commands/survey_extensions.h"
#include "common/layers/survey_layers.h"
#include "common/surveys/lock_state.h"
#include "idl/calcweb.h"
#include "idl/host_application.h"

namespace survey_editor {
namespace {

// Compares surveys by identity of the project, not by pointer. The iterator leads into the vector
// passed in, which must outlive it.
auto Find(const std::vector<com::Ref<ISurvey>>& surveys, ISurvey* survey) {
  return std::ranges::find_if(
      surveys, [&](const com::Ref<ISurvey>& one) { return common::IsSameSurvey(one, survey); });
}

bool Holds(const std::vector<com::Ref<ISurvey>>& surveys, ISurvey* survey) {
  return Find(surveys, survey) != surveys.end();
}

// That of "Network:", which the document keeps.
com::Ref<ISurvey> NetworkSurvey() {
  com::Ref<IBenchwise> network;
  com::Ref<ISurvey> survey;
  if (SUCCEEDED(common::FindSurveyExtension(common::RunningMapEditor(), CLSID_Benchwise, &network)))
    network->get_NetworkSurvey(survey.Out());
  return survey;
}

bool ShowsDatasetOf(ISurvey* survey, IHostMap* map) {
  com::Ref<ISurveyDataset> dataset;
  survey->get_SurveyDataset(dataset.Out());
  return std::ranges::any_of(common::SurveyLayers(map), [&](const common::SurveyLayer& layer) {
    return com::SameObject(layer.dataset, dataset);
  });
}

}  // namespace

// The order matters: Follow does nothing useful without workspace_, and reads shared_ to decide on
// locks. The flag tookProjects_ is cleared afterwards because Follow may set it, so it tells of
// locks taken after the start.
bool Session::Start(IHostWorkspace* workspace, IHostMap* map) {
  workspace_ = workspace;
  shared_ = common::IsShared(workspace);
  const bool changed = Follow(map);
  if (target_) last_.Reset();
  tookProjects_ = false;
  return changed;
}

// Ends the locks that HoldLock started, one stop for each start. Without a target, the survey
// remembered earlier stays remembered.
bool Session::Stop() {
  for (const com::Ref<ISurvey>& survey : held_) {
    if (const auto lock = survey.As<ISurveyLock>()) lock->StopEditingLock();
  }
  held_.clear();
  workspace_.Reset();
  const bool had = static_cast<bool>(target_);
  if (had) last_ = target_;
  target_.Reset();
  targetShown_ = false;
  return had;
}

bool Session::Follow(IHostMap* map) {
  if (!workspace_) {
    // Between sessions, the remembered survey is kept as long as a layer still shows its dataset,
    // even if not the survey itself.
    if (last_ && !ShowsDatasetOf(last_, map)) last_.Reset();
    return false;
  }
  const std::vector<com::Ref<ISurvey>> writable = WritableSurveys(map);
  targetShown_ = target_ && Holds(writable, target_);
  // A target that is hidden stays if the map offers no other writable survey and it can still be
  // written to; state() then reports it as unfocused. As soon as another one is offered, the
  // target moves.
  if (targetShown_ || (target_ && writable.empty() && IsWritable(target_))) return false;
  const bool had = static_cast<bool>(target_);
  // The order of preference: the survey of the last session, that of the network, then the first
  // writable one on the map.
  auto next = Find(writable, last_);
  if (next == writable.end()) next = Find(writable, NetworkSurvey());
  if (next == writable.end()) next = writable.begin();
  target_ = next == writable.end() ? nullptr : *next;
  targetShown_ = static_cast<bool>(target_);
  return had || target_;
}

// More than a query: in a shared workspace, IsWritable locks the surveys it accepts, and they stay
// locked until Stop. Surveys of other workspaces are left out, and one shown by several layers
// appears once.
std::vector<com::Ref<ISurvey>> Session::WritableSurveys(IHostMap* map) {
  std::vector<com::Ref<ISurvey>> writable;
  if (!workspace_) return writable;
  for (const common::SurveyLayer& layer : common::SurveyLayers(map)) {
    com::Ref<IHostWorkspace> workspace;
    if (!layer.dataset || FAILED(layer.dataset->GetWorkspace(workspace.Out())) ||
        !com::SameObject(workspace, workspace_)) {
      continue;
    }
    for (const com::Ref<ISurvey>& survey : common::ShownSurveys(layer)) {
      if (!Holds(writable, survey) && IsWritable(survey)) writable.push_back(survey);
    }
  }
  return writable;
}

// The preset values lean towards refusal, and a survey whose state can't be read is not writable.
// The lock comes before the last question, so that IsLocked answers for a survey already held.
bool Session::IsWritable(ISurvey* survey) {
  VARIANT_BOOL deleted = VARIANT_FALSE, locked = VARIANT_TRUE;
  if (FAILED(survey->IsDeleted(&deleted)) || deleted) return false;  // it may be gone altogether
  if (shared_ && !HoldLock(survey)) return false;
  return SUCCEEDED(survey->IsLocked(&locked)) && !locked;
}

// Takes the lock only if, after validation, it belongs to the current user; a survey locked by
// somebody else or not at all is refused. Those in held_ are accepted at once, so that editing
// isn't started on them twice.
bool Session::HoldLock(ISurvey* survey) {
  if (Holds(held_, survey)) return true;
  const auto lock = com::Query<ISurveyLock>(survey);
  VARIANT_BOOL corrected = VARIANT_FALSE;
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  if (!lock || FAILED(lock->ValidateEditLock(&corrected))) return false;
  if (FAILED(lock->get_LockState(&state)) || state != voskSurveyLockStateCurrentUser) return false;
  if (FAILED(common::StartEditing(lock))) return false;
  held_.push_back(survey);
  tookProjects_ = true;
  return true;
}

// Reads the writable surveys anew, since the caller's choice may be out of date. A refused survey,
// or null, leaves the old target in place.
bool Session::SetTarget(ISurvey* survey, IHostMap* map) {
  const std::vector<com::Ref<ISurvey>> writable = WritableSurveys(map);
  if (!survey || !Holds(writable, survey)) return false;
  target_ = survey;
  targetShown_ = true;
  return true;
}

// Editing without a target means that no writable survey was found, which is reported as locked.
voskSurveyEditState Session::state() const {
  if (!workspace_) return voskSurveyStateNotEditing;
  if (!target_) return voskSurveyStateEditingLocked;
  return targetShown_ ? voskSurveyStateEditing : voskSurveyStateEditingUnfocused;
}

}  // namespace survey_editor
