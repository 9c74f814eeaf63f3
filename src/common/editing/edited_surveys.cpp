/*
 * Finds the survey datasets of the workspace being edited and keeps them for the length of a
 * session. FinalConstruct gets the editor from the application and subscribes to its events; the
 * start or end of a session empties the store through SessionChanged, and the next call of
 * datasets() fills it again. The other queries build on datasets() or ask the editor directly, so
 * they need a successful FinalConstruct.
 */
#include "common/editing/edited_surveys.h"

#include "com/events.h"
#include "common/identifiers.h"
#include "common/objects/survey_dataset_extension.h"
#include "idl/host_application.h"
#include "idl/host_tables.h"

namespace common {

using com::Ref;

HRESULT EditedSurveys::FinalConstruct(IUnknown* application, std::function<void()> changed) {
  const auto host = com::Query<IHostApplication>(application);
  Ref<IHostIdentifier> id;
  Ref<IHostExtension> editor;
  if (!host) return E_FAIL;
  RETURN_IF_FAILED(CreateUID(CLSID_HostEditor, &id));
  RETURN_IF_FAILED(host->FindExtension(id, editor.Out()));
  editor_ = editor.As<IHostEditor>();
  if (!editor_) return E_FAIL;
  // Set before subscribing, so that the first event already finds it.
  changed_ = std::move(changed);
  uint32_t cookie = 0;
  return com::AdviseWeakly(editor_, Unknown(), IHostEditorEvents::iid, &cookie);
}

void EditedSurveys::Forget() {
  // Cleared first, so SessionChanged drops the datasets without calling back. Events that still
  // arrive are harmless to the former listener.
  changed_ = nullptr;
  SessionChanged();
}

HRESULT EditedSurveys::SessionChanged() {
  // The store is emptied before Tell, so a listener that asks for datasets at once gets those of
  // the new state.
  read_ = false;
  database_.Reset();
  datasets_.clear();
  return Tell();
}

Ref<IHostWorkspace> EditedSurveys::workspace() const {
  Ref<IHostWorkspace> workspace;
  editor_->get_EditWorkspace(workspace.Out());
  return workspace;
}

const std::vector<Ref<ISurveyDataset>>& EditedSurveys::datasets() {
  const Ref<IHostWorkspace> edited = workspace();
  if (read_ || !edited) return datasets_;
  database_ = FindSurveyDatasetExtension(edited);
  Ref<IHostEnumDataset> all;
  if (database_) database_->get_SurveyDatasets(all.Out());
  for (Ref<IHostDataset> each; all && all->Next(each.Out()) == S_OK && each;) {
    if (const auto dataset = each.As<ISurveyDataset>()) datasets_.push_back(dataset);
  }
  // While read_ is false the list is empty, so reading again can't double entries.
  read_ = !datasets_.empty();  // a file that can't be read just now disables nothing for the whole session
  return datasets_;
}

ISurveyDatasetExtension* EditedSurveys::database() {
  // Called for its side effect, which is to set database_.
  datasets();
  return database_;
}

bool EditedSurveys::HasSelection() const {
  int32_t count = 0;
  return SUCCEEDED(editor_->get_SelectionCount(&count)) && count > 0;
}

Ref<ISurveyDataset> EditedSurveys::RelatedTo(IHostFeatureClass* featureClass) {
  Ref<IHostWorkspace> its;
  Ref<ISurveyDataset> dataset;
  const auto own = com::Query<IHostDataset>(featureClass);
  // The workspaces are compared first, because database_ answers for the edited one only. The call
  // of database() also fills database_ for the next line.
  if (own && database() && SUCCEEDED(own->GetWorkspace(its.Out())) && com::SameObject(its, workspace()))
    database_->FindRelatedSurveyDataset(featureClass, dataset.Out());
  return dataset;
}

Ref<ISurveyDataset> EditedSurveys::RelatedTo(IHostFeature* feature) {
  Ref<IHostObjectClass> its;
  if (feature) feature->get_Class(its.Out());
  return RelatedTo(its.As<IHostFeatureClass>().get());
}

}  // namespace common
