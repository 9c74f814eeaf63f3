/*
 * Keeps a process-wide list of the open survey datasets and looks them up by workspace together
 * with ID or name. The list holds borrowed pointers and so keeps no dataset open, while Find and
 * Of hand out counted references. A dataset must therefore be taken out with Forget before its
 * memory goes, or a later search would touch a dead object.
 */
#include "fieldstore/dataset/open_datasets.h"

#include "fieldstore/tables/table_names.h"

namespace fieldstore {

namespace open_datasets {

namespace {

std::vector<com::Borrowed<SurveyDataset>>& List() {
  static std::vector<com::Borrowed<SurveyDataset>> list;
  return list;
}

template <class Matches>
com::Ref<SurveyDataset> FindIf(IHostWorkspace* workspace, Matches matches) {
  for (const com::Borrowed<SurveyDataset>& dataset : List()) {
    // The ID or name is tested first, so workspaces are compared just for a dataset that matches.
    if (matches(dataset.get()) && com::SameObject(dataset->workspace(), workspace))
      return com::Ref<SurveyDataset>(dataset.get());
  }
  return nullptr;
}

}  // namespace

void Add(SurveyDataset* dataset) { List().push_back(dataset); }

void Forget(SurveyDataset* dataset) {
  std::erase_if(List(), [&](const com::Borrowed<SurveyDataset>& open) { return open.get() == dataset; });
}

com::Ref<SurveyDataset> Find(IHostWorkspace* workspace, int32_t datasetID) {
  return FindIf(workspace, [&](SurveyDataset* dataset) { return dataset->id() == datasetID; });
}

com::Ref<SurveyDataset> Find(IHostWorkspace* workspace, const QualifiedName& name) {
  const com::Ref<IHostSqlSyntax> syntax = com::Query<IHostSqlSyntax>(workspace);
  VARIANT_BOOL caseSensitive = VARIANT_FALSE;
  // Without the syntax interface the names are compared with VARIANT_FALSE, as set above.
  if (syntax) syntax->get_IdentifierCase(&caseSensitive);
  return FindIf(workspace, [&](SurveyDataset* dataset) {
    const QualifiedName& open = dataset->name();
    return NamesEqual(open.name, name.name, caseSensitive) &&
           NamesEqual(open.owner, name.owner, caseSensitive) &&
           NamesEqual(open.database, name.database, caseSensitive);
  });
}

std::vector<com::Ref<SurveyDataset>> Of(IHostWorkspace* workspace) {
  std::vector<com::Ref<SurveyDataset>> datasets;
  for (const com::Borrowed<SurveyDataset>& dataset : List()) {
    if (com::SameObject(dataset->workspace(), workspace)) datasets.emplace_back(dataset.get());
  }
  return datasets;
}

}  // namespace open_datasets

}  // namespace fieldstore
