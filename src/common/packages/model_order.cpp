#include "common/packages/model_order.h"

#include <algorithm>

#include "com/text.h"
#include "common/categories.h"
#include "common/identifiers.h"
#include "idl/fieldpages.h"

namespace common {

std::vector<std::size_t> OrderModels(const std::vector<ModelNode>& models) {
  std::vector<std::size_t> waiting(models.size()), order;
  for (std::size_t i = 0; i < models.size(); ++i) waiting[i] = i;
  std::stable_sort(waiting.begin(), waiting.end(), [&](std::size_t a, std::size_t b) {
    return com::GuidText(models[a].id) < com::GuidText(models[b].id);
  });
  const auto isFree = [&](std::size_t model) {
    return std::none_of(waiting.begin(), waiting.end(), [&](std::size_t other) {
      const std::vector<GUID>& parents = models[model].parents;
      return models[other].id != models[model].id &&
             std::find(parents.begin(), parents.end(), models[other].id) != parents.end();
    });
  };
  while (!waiting.empty()) {
    auto next = std::find_if(waiting.begin(), waiting.end(), isFree);
    if (next == waiting.end()) next = waiting.begin();
    order.push_back(*next);
    waiting.erase(next);
  }
  return order;
}

ModelNode ReadModel(ISurveyModel* model) {
  ModelNode node{};
  com::Ref<IHostIdentifier> id;
  int32_t count = 0;
  if (SUCCEEDED(model->get_ID(id.Out()))) node.id = GuidFromUID(id);
  model->get_ParentModelCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    voskSurveyModelDependencyType type;
    if (SUCCEEDED(model->GetParentModelInfo(i, id.Out(), &type))) node.parents.push_back(GuidFromUID(id));
  }
  return node;
}

void SortModels(std::vector<com::Ref<ISurveyModel>>* models) {
  std::vector<ModelNode> nodes;
  std::vector<com::Ref<ISurveyModel>> sorted;
  for (const auto& model : *models) nodes.push_back(ReadModel(model));
  for (const std::size_t place : OrderModels(nodes)) sorted.push_back((*models)[place]);
  *models = std::move(sorted);
}

std::vector<com::Ref<ISurveyModel>> InstalledModels() {
  std::vector<com::Ref<ISurveyModel>> models;
  CategoryEnumerator installed(CATID_SurveyModels);
  for (com::Ref<ISurveyModel> model; installed.Next(&model);) models.push_back(model);
  SortModels(&models);
  return models;
}

}  // namespace common
