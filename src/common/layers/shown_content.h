// What the visible survey layers of a map show, dataset by dataset.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_map.h"

namespace common {

struct ShownPointClass {
  com::Ref<ISurveyClass> surveyClass;
  std::u16string condition;  // empty: all objects
  bool operator==(const ShownPointClass&) const = default;
};

struct ShownContent {
  com::Ref<ISurveyDataset> dataset;
  bool allSurveys = false;
  std::vector<com::Ref<ISurvey>> surveys;  // that are listed by a layer
  std::vector<ShownPointClass> points;     // classes of survey points
  bool operator==(const ShownContent&) const = default;
};

// A layer counts when it, its groups and the sublayer are switched on, at whatever scale.
std::vector<ShownContent> ShownContentOf(IHostMap* map);

}  // namespace common
