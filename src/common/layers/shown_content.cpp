/*
 * Collects what the visible survey layers of a map show, with one entry per dataset however many
 * layers draw it. ShownContentOf passes the top layers to one Gathering, whose Add descends
 * through visible groups. AddSurveys finds or makes the dataset's entry and AddPoints merges the
 * point classes of its visible sublayers. The entries and the set of listed surveys last for the
 * whole walk, which is how layers come together.
 */
#include "common/layers/shown_content.h"

#include <algorithm>
#include <set>

#include "com/text.h"
#include "idl/layerhost.h"
#include "idl/survey_renderer.h"

namespace common {

using com::Ref;

namespace {

bool IsVisible(IHostLayer* layer) {
  VARIANT_BOOL visible = VARIANT_FALSE;
  return layer && SUCCEEDED(layer->get_Visible(&visible)) && visible;
}

class Gathering {
 public:
  void Add(IHostLayer* layer) {
    if (!IsVisible(layer)) return;
    if (const auto surveys = com::Query<ISurveyLayer>(layer)) return AddSurveys(surveys);
    const auto group = com::Query<IHostCompositeLayer>(layer);
    int32_t count = 0;
    if (group) group->get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IHostLayer> child;
      if (SUCCEEDED(group->get_Layer(i, child.Out()))) Add(child);
    }
  }
  std::vector<ShownContent> result;

 private:
  void AddSurveys(ISurveyLayer* layer) {
    Ref<ISurveyDataset> dataset;
    Ref<IEnumSurvey> surveys;
    VARIANT_BOOL all = VARIANT_FALSE, shown = VARIANT_FALSE;
    int32_t count = 0;
    if (FAILED(layer->get_SurveyDataset(dataset.Out())) || !dataset) return;
    auto content = std::find_if(result.begin(), result.end(), [&](const ShownContent& each) {
      return com::SameObject(each.dataset, dataset);
    });
    // Inserting may move the entries, so the iterator is taken anew from the result.
    if (content == result.end()) content = result.insert(content, ShownContent{.dataset = dataset});
    layer->get_ShowAllSurveys(&all);
    // Only ever set, so one layer that shows all surveys outweighs others that list theirs. Their
    // lists are kept beside it.
    if (all) content->allSurveys = true;
    if (!all) layer->get_Surveys(surveys.Out());
    for (Ref<ISurvey> survey; surveys && surveys->Next(survey.Out()) == S_OK && survey;) {
      // A survey object listed by two layers is added once. The entry's reference keeps it alive,
      // so its address in the set can't come to mean another survey.
      if (listed_.insert(survey.get()).second) content->surveys.push_back(survey);
    }
    layer->get_SubLayerCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<ISurveySubLayer> sub;
      Ref<ISurveyRenderer> renderer;
      if (SUCCEEDED(layer->GetSubLayer(i, sub.Out(), &shown)) && shown && IsVisible(sub.As<IHostLayer>()) &&
          SUCCEEDED(sub->get_Renderer(renderer.Out())) && renderer) {
        AddPoints(renderer, &*content);
      }
    }
  }

  // Of one class what any renderer draws.
  static void AddPoints(ISurveyRenderer* renderer, ShownContent* content) {
    int32_t count = 0;
    renderer->get_ClassCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<ISurveyClass> drawn;
      com::String condition;
      VARIANT_BOOL referenced = VARIANT_FALSE;
      if (FAILED(renderer->get_Class(i, drawn.Out())) || !drawn.As<ISurveyPointClass>()) continue;
      renderer->GetClassFilter(i, condition.Out(), &referenced);
      const auto known =
          std::find_if(content->points.begin(), content->points.end(),
                       [&](const ShownPointClass& each) { return com::SameObject(each.surveyClass, drawn); });
      if (known == content->points.end()) {
        content->points.push_back({drawn, condition.str()});
      } else if (condition.empty() || known->condition.empty()) {
        // An empty condition means all objects and takes in every other, so it wins whichever
        // comes first.
        known->condition.clear();
      } else if (known->condition != condition.view()) {
        // Conditions A and B give (A) OR (B); C after them gives ((A) OR (B)) OR (C). The brackets
        // keep operators inside a condition from binding across the OR.
        known->condition = u"(" + known->condition + u") OR (" + condition.str() + u")";
      }
    }
  }

  std::set<ISurvey*> listed_;
};

}  // namespace

std::vector<ShownContent> ShownContentOf(IHostMap* map) {
  Gathering gathering;
  int32_t count = 0;
  if (map) map->get_LayerCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostLayer> layer;
    if (SUCCEEDED(map->get_Layer(i, layer.Out()))) gathering.Add(layer);
  }
  return std::move(gathering.result);
}

}  // namespace common
