#include "survey_editor/session.h"

#include <algorithm>

#include "common/identifiers.h"
#include "idl/layerhost.h"

namespace survey_editor {
namespace {

bool IsSameSurvey(ISurvey* a, ISurvey* b) {
  if (com::SameObject(a, b)) return true;
  com::Ref<ISurveyDataset> datasetA, datasetB;
  int32_t idA = -1, idB = -1;
  if (!a || !b || FAILED(a->get_ID(&idA)) || FAILED(b->get_ID(&idB)) || idA != idB) return false;
  return SUCCEEDED(a->get_SurveyDataset(datasetA.Out())) && SUCCEEDED(b->get_SurveyDataset(datasetB.Out())) &&
         com::SameObject(datasetA, datasetB);
}

bool Holds(const std::vector<com::Ref<ISurvey>>& surveys, ISurvey* survey) {
  return std::any_of(surveys.begin(), surveys.end(),
                     [&](const com::Ref<ISurvey>& one) { return IsSameSurvey(one, survey); });
}

com::Ref<IEnumSurvey> ShownSurveys(ISurveyLayer* layer, ISurveyDataset* dataset) {
  com::Ref<IEnumSurvey> surveys;
  VARIANT_BOOL all = VARIANT_TRUE;
  layer->get_ShowAllSurveys(&all);
  if (all) {
    dataset->SearchSurveys(nullptr, surveys.Out());
  } else {
    layer->get_Surveys(surveys.Out());
  }
  if (surveys) surveys->Reset();
  return surveys;
}

}  // namespace

bool Session::Start(IHostWorkspace* workspace, IHostMap* map) {
  HostWorkspaceType type = hostLocalWorkspace;
  workspace_ = workspace;
  shared_ = workspace && SUCCEEDED(workspace->get_Type(&type)) && type == hostServerWorkspace;
  return Follow(map);
}

bool Session::Stop() {
  for (const com::Ref<ISurvey>& survey : held_) {
    if (const auto lock = survey.As<ISurveyLock>()) lock->StopEditingLock();
  }
  held_.clear();
  workspace_.Reset();
  const bool had = static_cast<bool>(target_);
  target_.Reset();
  targetShown_ = false;
  return had;
}

bool Session::Follow(IHostMap* map) {
  if (!workspace_) return false;
  const std::vector<com::Ref<ISurvey>> writable = WritableSurveys(map);
  targetShown_ = target_ && Holds(writable, target_);
  if (targetShown_ || (target_ && writable.empty() && IsWritable(target_))) return false;
  const bool had = static_cast<bool>(target_);
  target_ = writable.empty() ? nullptr : writable.front();
  targetShown_ = static_cast<bool>(target_);
  return had || target_;
}

std::vector<com::Ref<ISurvey>> Session::WritableSurveys(IHostMap* map) {
  std::vector<com::Ref<ISurvey>> writable;
  com::Ref<IHostIdentifier> kind;
  com::Ref<IHostEnumLayer> layers;
  if (!workspace_ || !map || FAILED(common::CreateUID(ISurveyLayer::iid, &kind))) return writable;
  if (FAILED(map->get_Layers(kind, VARIANT_TRUE, layers.Out())) || !layers) return writable;
  for (com::Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
    const auto surveyLayer = layer.As<ISurveyLayer>();
    com::Ref<ISurveyDataset> dataset;
    com::Ref<IHostWorkspace> workspace;
    VARIANT_BOOL valid = VARIANT_FALSE;
    if (!surveyLayer || FAILED(layer->get_Valid(&valid)) || !valid) continue;
    if (FAILED(surveyLayer->get_SurveyDataset(dataset.Out())) || !dataset) continue;
    if (FAILED(dataset->GetWorkspace(workspace.Out())) || !com::SameObject(workspace, workspace_)) continue;
    const com::Ref<IEnumSurvey> surveys = ShownSurveys(surveyLayer, dataset);
    for (com::Ref<ISurvey> survey; surveys && surveys->Next(survey.Out()) == S_OK && survey;) {
      if (!Holds(writable, survey) && IsWritable(survey)) writable.push_back(survey);
    }
  }
  return writable;
}

bool Session::IsWritable(ISurvey* survey) {
  VARIANT_BOOL deleted = VARIANT_FALSE, locked = VARIANT_TRUE;
  if (SUCCEEDED(survey->IsDeleted(&deleted)) && deleted) return false;
  if (shared_ && !HoldLock(survey)) return false;
  return SUCCEEDED(survey->IsLocked(&locked)) && !locked;
}

bool Session::HoldLock(ISurvey* survey) {
  if (Holds(held_, survey)) return true;
  const auto lock = com::Query<ISurveyLock>(survey);
  VARIANT_BOOL corrected = VARIANT_FALSE;
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  if (!lock || FAILED(lock->ValidateEditLock(&corrected))) return false;
  if (FAILED(lock->get_LockState(&state)) || state != voskSurveyLockStateCurrentUser) return false;
  if (FAILED(lock->StartEditingLock())) return false;
  held_.push_back(survey);
  return true;
}

bool Session::SetTarget(ISurvey* survey, IHostMap* map) {
  const std::vector<com::Ref<ISurvey>> writable = WritableSurveys(map);
  if (!survey || !Holds(writable, survey)) return false;
  target_ = survey;
  targetShown_ = true;
  return true;
}

voskSurveyEditState Session::state() const {
  if (!workspace_) return voskSurveyStateNotEditing;
  if (!target_) return voskSurveyStateEditingLocked;
  return targetShown_ ? voskSurveyStateEditing : voskSurveyStateEditingUnfocused;
}

}  // namespace survey_editor
