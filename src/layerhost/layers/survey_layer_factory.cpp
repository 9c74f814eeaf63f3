/*
 * Opens the name of a survey, survey folder or survey dataset and wraps what lies behind it in one
 * SurveyLayer. Create tests the name with CanCreate, opens it, lets FindSurveys settle the dataset
 * and gather the surveys, and hands both to InitFromDataset. Nothing is kept between calls. A
 * failure in these steps still leaves the caller an enumeration, then empty, beside the failed
 * result.
 */
#include "layerhost/layers/survey_layer_factory.h"

#include "com/answer.h"
#include "com/enumeration.h"
#include "layerhost/layers/survey_layer.h"
#include "layerhost/resource_ids.h"
#include "os/resources.h"

namespace layerhost {

using com::Ref;

namespace {

using Surveys = std::vector<Ref<ISurvey>>;
using EnumSurveys = com::EnumerationOf<IEnumSurvey, ISurvey>;
using EnumLayers = com::EnumerationOf<IHostEnumLayer, IHostLayer>;

// Those of a dataset or folder, also in the folders below.
HRESULT AddSurveysOf(IUnknown* container, Surveys* list) {
  Ref<IEnumSurvey> surveys;
  Ref<IEnumSurveyFolder> folders;
  const auto own = com::Query<ISurveyContainer>(container);
  const auto below = com::Query<ISurveyFolderContainer>(container);
  if (own) RETURN_IF_FAILED(own->get_Surveys(surveys.Out()));
  if (below) RETURN_IF_FAILED(below->get_SurveyFolders(folders.Out()));
  for (Ref<ISurvey> survey; surveys && surveys->Next(survey.Out()) == S_OK && survey;)
    list->push_back(survey);
  // Depth first: a container's own surveys come before those of its folders. A failing folder ends
  // the walk, and what was added before stays in `list`.
  for (Ref<ISurveyFolder> folder; folders && folders->Next(folder.Out()) == S_OK && folder;)
    RETURN_IF_FAILED(AddSurveysOf(folder, list));
  return S_OK;
}

HRESULT FindSurveys(IUnknown* opened, Ref<ISurveyDataset>* dataset, Surveys* surveys) {
  if (const auto survey = com::Query<ISurvey>(opened)) {
    surveys->push_back(survey);
    return survey->get_SurveyDataset(dataset->Out());
  }
  const auto folder = com::Query<ISurveyFolder>(opened);
  if (folder) RETURN_IF_FAILED(folder->get_SurveyDataset(dataset->Out()));
  if (!folder) *dataset = com::Query<ISurveyDataset>(opened);
  // An object of none of the three kinds ends here with a null dataset, as does a folder that
  // names none.
  return *dataset ? AddSurveysOf(opened, surveys) : E_FAIL;
}

}  // namespace

HRESULT SurveyLayerFactory::get_Name(BSTR* Name) { return com::CopyText(os::Text(IDS_FACTORY_NAME), Name); }
HRESULT SurveyLayerFactory::get_Category(BSTR* Category) {
  return com::CopyText(os::Text(IDS_FACTORY_CATEGORY), Category);
}
HRESULT SurveyLayerFactory::get_Option(int32_t* Option) { return com::Answer(0, Option); }

HRESULT SurveyLayerFactory::CanCreate(IUnknown* Name, VARIANT_BOOL* CanCreate) {
  if (!CanCreate) return E_POINTER;
  if (!Name) return E_INVALIDARG;
  // Judged by the interfaces of the name alone, without opening it, so Create can still fail after
  // a yes.
  const bool can = com::Query<ISurveyName>(Name) || com::Query<ISurveyFolderName>(Name) ||
                   com::Query<ISurveyDatasetName>(Name);
  return com::Answer(can, CanCreate);
}

HRESULT SurveyLayerFactory::Create(IUnknown* Name, IHostEnumLayer** Layers) {
  if (!Layers) return E_POINTER;
  *Layers = nullptr;
  if (!Name) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    std::vector<Ref<IHostLayer>> layers;
    // A return in here leaves only the inner function, so the enumeration below is made in either
    // case.
    const HRESULT result = com::Guard([&]() -> HRESULT {
      VARIANT_BOOL can = VARIANT_FALSE;
      Ref<IUnknown> opened;
      Ref<ISurveyDataset> dataset;
      Surveys surveys;
      Ref<SurveyLayer> layer;
      const auto name = com::Query<IHostName>(Name);
      if (FAILED(CanCreate(Name, &can)) || !can || !name) return E_FAIL;
      RETURN_IF_FAILED(name->Open(opened.Out()));
      RETURN_IF_FAILED(FindSurveys(opened, &dataset, &surveys));
      RETURN_IF_FAILED(com::Create(&layer));
      // A dataset that has none yet is shown with those to come.
      const bool all = surveys.empty() && com::SameObject(opened, dataset);
      // Null means all surveys, now and later. An empty folder gets an empty enumeration instead,
      // since `opened` isn't the dataset there; a dataset with three surveys gets a list of three.
      RETURN_IF_FAILED(
          layer->InitFromDataset(dataset, all ? nullptr : com::Make<EnumSurveys>(std::move(surveys))));
      layers.push_back(layer);
      return S_OK;
    });
    RETURN_IF_FAILED(com::Make<EnumLayers>(std::move(layers)).CopyTo(Layers));
    return result;
  });
}

}  // namespace layerhost
