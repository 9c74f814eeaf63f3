#include "fieldstore/dataset/edit_session.h"

#include "com/answer.h"
#include "fieldstore/objects/object_cache.h"
#include "fieldstore/survey_dataset.h"

namespace fieldstore {

EditSession::EditSession(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

void EditSession::ReleaseObjects() {
  if (com::Ref<ObjectCache> cache = dataset_.objectCache().get()) cache->ReleaseCachedObjects();
}

void EditSession::ReadSurveys() {
  dataset_.registries().LoadOpen();
  for (const com::Ref<IUnknown>& open : dataset_.registries().OpenObjects()) {
    if (const auto survey = open.As<ISurveyInternal>()) survey->LoadSurveyExtensions();
  }
}

void EditSession::ReadAgain() {
  dataset_.internal().ForgetRows();
  dataset_.graph().Clear();
  dataset_.registries().Load();
  ReadSurveys();
  ReleaseObjects();
}

// Another program may have deleted surveys or changed their settings, and what is made and computed from now
// on is stored.
void EditSession::Start() {
  dataset_.internal().ClearTimeTags();  // those of the session are counted
  ReadSurveys();
  ReleaseObjects();
  editing_ = true;
}

void EditSession::Stop() {
  ReleaseObjects();
  dataset_.internal().ClearUniqueIDs();
  dataset_.internal().ClearTimeTags();
  editing_ = false;
}

HRESULT EditSession::IsBeingEdited(VARIANT_BOOL* IsBeingEdited) {
  if (dataset_.id() < 0) return E_SDB_OBJECTDELETED;
  return com::Answer(editing_, IsBeingEdited);
}

}  // namespace fieldstore
