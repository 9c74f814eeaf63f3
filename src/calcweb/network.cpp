#include "calcweb/network.h"

#include <algorithm>

#include "common/layers/data_source.h"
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

static common::DataSource SourceOf(ISurveyDataset* dataset) {
  com::Ref<IHostName> name;
  if (dataset) dataset->GetFullName(name.Out());
  return common::DataSourceOf(name);
}

static bool Exists(ISurvey* survey) {
  VARIANT_BOOL deleted = VARIANT_TRUE;
  return survey && SUCCEEDED(survey->IsDeleted(&deleted)) && !deleted;
}

static bool IsShown(ISurvey* survey, const std::vector<common::SurveyLayer>& layers) {
  return Exists(survey) && std::ranges::any_of(layers, [&](const common::SurveyLayer& layer) {
           return std::ranges::any_of(common::ShownSurveys(layer), [&](const com::Ref<ISurvey>& each) {
             return common::IsSameSurvey(each, survey);
           });
         });
}

// How many folders have the same names, counted from the files.
static int SharedFolders(os::Path a, os::Path b) {
  int count = 0;
  for (; !a.Folder().Name().empty() && a.Folder().Name() == b.Folder().Name(); ++count) {
    a = a.Folder();
    b = b.Folder();
  }
  return count;
}

// A document may have been moved or copied with its data: the workspace is found by its file's name, too. But
// many workspaces have such a dataset and survey, so only when the map neither shows the document's own one
// nor lacks data of a layer. Of several workspaces that one is meant whose folders are most like the stored
// ones.
com::Ref<ISurvey> Network::FindStored(const std::vector<common::SurveyLayer>& layers) const {
  const common::DataSource stored = common::DataSourceOf(stored_.dataset);
  if (stored.empty()) return nullptr;
  const bool hasMoved = std::ranges::none_of(layers, [&](const common::SurveyLayer& layer) {
    return !layer.dataset || SourceOf(layer.dataset) == stored;
  });
  com::Ref<ISurvey> found;
  int shared = -1;
  bool isClear = false;
  for (const common::SurveyLayer& layer : layers) {
    const common::DataSource source = SourceOf(layer.dataset);
    const int folders = SharedFolders(source.workspace, stored.workspace);
    if (hasMoved ? !source.HasNameOf(stored) || source.workspace.Name() != stored.workspace.Name()
                 : source != stored)
      continue;
    for (const com::Ref<ISurvey>& survey : common::ShownSurveys(layer)) {
      int32_t id = -1;
      if (FAILED(survey->get_ID(&id)) || id != stored_.id || !Exists(survey) || folders < shared ||
          common::IsSameSurvey(survey, found))
        continue;
      isClear = folders > shared;
      shared = folders;
      found = survey;
    }
  }
  return isClear ? found : nullptr;
}

bool Network::FollowMap(IHostMap* map) {
  const std::vector<common::SurveyLayer> layers = common::SurveyLayers(map);
  const std::vector<com::Ref<ISurvey>> surveys = common::EditableSurveys(layers);
  const auto isEditable = [&](ISurvey* survey) {
    return std::ranges::any_of(surveys, [&](ISurvey* each) { return common::IsSameSurvey(each, survey); });
  };
  if (isEditable(survey_)) return false;
  const bool canReturn =
      std::ranges::any_of(layers, [](const common::SurveyLayer& layer) { return !layer.dataset; });
  if (surveys.empty() && (!survey_ || canReturn)) return false;
  if (canReturn || IsShown(survey_, layers)) stored_ = Current();  // out of reach now, or locked
  const com::Ref<ISurvey> found = FindStored(layers);
  if (isEditable(found) && SUCCEEDED(Take(found))) {
    dataset_->GetFullName(stored_.dataset.Out());  // where it lies now
  } else {
    Take(surveys.empty() ? nullptr : surveys.front());
  }
  return true;
}

void Network::Forget() { Set(nullptr); }

// ---- in the document

bool Network::Stored::operator==(const Stored& other) const {
  return id == other.id && common::DataSourceOf(dataset) == common::DataSourceOf(other.dataset);
}

Network::Stored Network::Current() const {
  if (stored_.dataset || !survey_) return stored_;
  Stored current;
  survey_->get_ID(&current.id);
  dataset_->GetFullName(current.dataset.Out());
  return current;
}

HRESULT Network::Save(IStream* stream) const {
  const Stored current = Current();
  RETURN_IF_FAILED(com::WriteValue(stream, current.id));
  if (current.id < 0) return S_OK;
  return current.dataset ? common::WriteObjectToStream(stream, false, current.dataset) : E_FAIL;
}

HRESULT Network::Load(IStream* stream) {
  Stored read;
  RETURN_IF_FAILED(com::ReadValue(stream, &read.id));
  if (read.id >= 0) RETURN_IF_FAILED(common::ReadObjectFromStream(stream, &read.dataset));
  Forget();
  stored_ = read;
  return S_OK;
}

uint64_t Network::SizeMax() const {
  const Stored current = Current();
  uint64_t size = 0;
  if (current.dataset) common::GetObjectStreamSizeMax(current.dataset, &size);
  return sizeof(int32_t) + size;
}

}  // namespace calcweb
