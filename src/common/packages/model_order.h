// The order of packages: those that others build on first, of equal ones the smaller identifier.
#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace common {

struct ModelNode {
  GUID id;
  std::vector<GUID> parents;  // identifiers that no model has don't count
};
// Places in `models`. Where models build on each other in a circle, the smallest identifier begins.
std::vector<std::size_t> OrderModels(const std::vector<ModelNode>& models);

ModelNode ReadModel(ISurveyModel* model);
void SortModels(std::vector<com::Ref<ISurveyModel>>* models);

// Every package that is installed, in this order.
std::vector<com::Ref<ISurveyModel>> InstalledModels();

}  // namespace common
