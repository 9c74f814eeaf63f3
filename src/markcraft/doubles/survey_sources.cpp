/*
 * Gathers the surveys that layers show, grouped by dataset, and searches them for points.
 * SurveySourcesOf builds the groups, and PointsIn runs one search per point class of each and
 * strings the results together in ChainedObjects, so that callers see a single enumeration.
 */
#include "markcraft/doubles/survey_sources.h"

#include <algorithm>

#include "com/module.h"
#include "com/object.h"
#include "common/objects/survey_search.h"

namespace markcraft {

namespace {

class ChainedObjects final : public com::Object<ChainedObjects, IEnumSurveyObject> {
 public:
  HRESULT FinalConstruct(std::vector<com::Ref<IEnumSurveyObject>> parts) {
    parts_ = std::move(parts);
    return S_OK;
  }
  // Success without an object means that a part is used up, and the next one is asked. A failure
  // leaves `at_` where it is. After the last part the answer is S_FALSE and null.
  HRESULT Next(ISurveyObject** Object) override {
    if (!Object) return E_POINTER;
    for (*Object = nullptr; at_ < parts_.size(); ++at_) {
      const HRESULT result = parts_[at_]->Next(Object);
      if (FAILED(result) || *Object) return result;
    }
    return S_FALSE;
  }
  // Every part is rewound, since those before `at_` have been read to their end.
  HRESULT Reset() override {
    at_ = 0;
    for (const com::Ref<IEnumSurveyObject>& part : parts_) RETURN_IF_FAILED(part->Reset());
    return S_OK;
  }

 private:
  std::vector<com::Ref<IEnumSurveyObject>> parts_;
  std::size_t at_ = 0;
};

}  // namespace

// Two layers of one dataset that show surveys A, B and B, C become one source with A, B, C.
std::vector<SurveySource> SurveySourcesOf(const std::vector<common::SurveyLayer>& layers) {
  std::vector<SurveySource> sources;
  for (const common::SurveyLayer& layer : layers) {
    const auto surveys = common::ShownSurveys(layer);
    // Skipping keeps the rule that a source is never without surveys.
    if (surveys.empty()) continue;
    auto source = std::ranges::find_if(
        sources, [&](const SurveySource& other) { return com::SameObject(other.dataset, layer.dataset); });
    // Inserting may move the vector's contents, so the iterator is taken anew from the result.
    if (source == sources.end()) source = sources.insert(source, {.dataset = layer.dataset, .surveys = {}});
    for (const com::Ref<ISurvey>& survey : surveys) {
      const auto isKnown = [&](const auto& other) { return common::IsSameSurvey(other, survey); };
      if (std::ranges::none_of(source->surveys, isKnown)) source->surveys.push_back(survey);
    }
  }
  return sources;
}

// All searches are started here, and the first that fails throws. Sources whose dataset has no
// classes to offer are passed over.
com::Ref<IEnumSurveyObject> PointsIn(const std::vector<SurveySource>& sources, const PointQuery& query) {
  std::vector<com::Ref<IEnumSurveyObject>> parts;
  for (const SurveySource& source : sources) {
    com::Ref<IGraphicsObjectFilter> filter;
    const auto container = source.dataset.As<ISurveyClassContainer>();
    if (!container) continue;
    com::ThrowIfFailed(com::CreateObject(CLSID_GraphicsObjectFilter, &filter));
    for (const com::Ref<ISurvey>& survey : source.surveys) filter->AddSurvey(survey);
    filter->put_IncludeReferenced(VARIANT_TRUE);
    if (query.reference) filter->putref_OutputSpatialReference(query.reference);
    // The system's fields come along with any other; this is one of them.
    if (!query.withValues) filter->put_SubFields(com::String(u"SDB_UniqueID").get());
    if (query.area) {
      // Only frames are compared, which is coarse: callers still have to check the distance of
      // what they get.
      filter->putref_Geometry(query.area);
      filter->put_SpatialRel(hostRelationEnvelopeIntersects);
    }
    com::ThrowIfFailed(
        common::ForEachClass(container, voskSurveySOSurveyPoint, [&](ISurveyClass* one) -> HRESULT {
          com::Ref<IEnumSurveyObject> found;
          RETURN_IF_FAILED(one->Search(filter, query.recycled ? VARIANT_TRUE : VARIANT_FALSE, found.Out()));
          if (found) parts.push_back(found);
          return S_OK;
        }));
  }
  return com::Make<ChainedObjects>(std::move(parts));
}

}  // namespace markcraft
