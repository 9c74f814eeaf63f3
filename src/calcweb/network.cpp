#include "calcweb/network.h"

#include <algorithm>

#include "common/layers/survey_layers.h"
#include "common/stream_items.h"

namespace calcweb {

HRESULT Network::Take(ISurvey* survey) {
  VARIANT_BOOL locked = VARIANT_TRUE;
  survey_.Reset();
  dataset_.Reset();
  if (!survey) return S_OK;
  if (FAILED(survey->IsLocked(&locked)) || locked) return E_INVALIDARG;
  if (FAILED(survey->get_SurveyDataset(dataset_.Out())) || !dataset_) return E_FAIL;
  survey_ = survey;
  return S_OK;
}

HRESULT Network::Set(ISurvey* survey) {
  const com::Ref<ISurvey> given(survey);  // may be the one that is let go
  stored_ = {};
  return Take(given);
}

bool Network::FollowMap(IHostMap* map) {
  const std::vector<com::Ref<ISurvey>> surveys = common::EditableSurveys(map);
  com::Ref<ISurvey> chosen = surveys.empty() ? nullptr : surveys.front();
  for (const com::Ref<ISurvey>& survey : surveys) {
    com::Ref<ISurveyDataset> dataset;
    int32_t id = -1;
    if (common::IsSameSurvey(survey, survey_)) return false;
    if (stored_.dataset && SUCCEEDED(survey->get_ID(&id)) && id == stored_.id &&
        SUCCEEDED(survey->get_SurveyDataset(dataset.Out())) && com::SameObject(dataset, stored_.dataset)) {
      chosen = survey;
    }
  }
  if (!chosen) {
    const std::vector<common::SurveyLayer> layers = common::SurveyLayers(map);
    const bool canReturn = std::any_of(layers.begin(), layers.end(),
                                       [](const common::SurveyLayer& layer) { return !layer.dataset; });
    if (!survey_ || canReturn) return false;
  }
  Take(chosen);
  return true;
}

void Network::Forget() { Set(nullptr); }

com::Ref<ISurveyClass> Network::ClassOf(int32_t classId) const {
  com::Ref<ISurveyClass> found;
  if (const auto classes = dataset_.As<ISurveyClassContainer>()) {
    classes->get_SurveyClassByID(classId, found.Out());
  }
  return found;
}

// ---- in the document

Network::Stored Network::Current() const {
  if (stored_.name || !survey_) return stored_;
  Stored current;
  com::Ref<IHostName> name;
  survey_->get_ID(&current.id);
  dataset_->GetFullName(name.Out());
  current.name = name;
  return current;
}

HRESULT Network::Save(IStream* stream) const {
  const Stored current = Current();
  RETURN_IF_FAILED(com::WriteValue(stream, current.id));
  if (current.id < 0) return S_OK;
  return current.name ? common::WriteObjectToStream(stream, false, current.name) : E_FAIL;
}

HRESULT Network::Load(IStream* stream) {
  Stored read;
  RETURN_IF_FAILED(com::ReadValue(stream, &read.id));
  if (read.id >= 0) {
    com::Ref<IUnknown> dataset;
    RETURN_IF_FAILED(common::ReadObjectFromStream(stream, &read.name));
    const auto name = read.name.As<IHostName>();
    if (name && SUCCEEDED(name->Open(dataset.Out()))) read.dataset = dataset.As<ISurveyDataset>();
  }
  Forget();
  stored_ = read;
  return S_OK;
}

uint64_t Network::SizeMax() const {
  const Stored current = Current();
  uint64_t size = 0;
  if (current.name) common::GetObjectStreamSizeMax(current.name, &size);
  return sizeof(int32_t) + size;
}

}  // namespace calcweb
