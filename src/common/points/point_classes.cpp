/*
 * Finds the point and coordinate classes in a container and accepts them only if they belong to
 * the package's own model. The two public finders share Find, which looks a class up by name and
 * then has IsPointPackageClass check it. NewCoordinateIn goes from the survey to its dataset and
 * on to the coordinate class there, which makes the coordinate.
 */
#include "common/points/point_classes.h"

#include "com/text.h"
#include "common/identifiers.h"
#include "idl/markwork.h"

namespace common {

namespace {

com::Ref<ISurveyClass> Find(IUnknown* container, std::u16string_view name) {
  com::Ref<ISurveyClass> found;
  const auto classes = com::Query<ISurveyClassContainer>(container);
  if (classes) classes->get_SurveyClassByName(com::String(name).get(), found.Out());
  // Also covers a lookup that failed or found nothing, as a null class isn't accepted.
  return IsPointPackageClass(found, name) ? found : nullptr;
}

}  // namespace

bool IsPointPackageClass(ISurveyClass* surveyClass, std::u16string_view name) {
  com::String own;
  com::Ref<IHostIdentifier> model;
  // Both must match: the name tells points from coordinates, the model tells the package from
  // others.
  return surveyClass && SUCCEEDED(surveyClass->GetName(own.Out())) && own == name &&
         SUCCEEDED(surveyClass->get_ModelID(model.Out())) && GuidFromUID(model) == CLSID_PointModel;
}

com::Ref<ISurveyClass> FindPointClass(IUnknown* container) { return Find(container, kPointClass); }
com::Ref<ISurveyClass> FindCoordinateClass(IUnknown* container) { return Find(container, kCoordinateClass); }

com::Ref<ISurveyDataset> DatasetOf(ISurveyObject* object) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurveyDataset> dataset;
  if (object && SUCCEEDED(object->get_SurveyClass(surveyClass.Out())) && surveyClass)
    surveyClass->get_SurveyDataset(dataset.Out());
  return dataset;
}

HRESULT NewCoordinateIn(ISurvey* survey, com::Ref<ICoordinate>* coordinate) {
  com::Ref<ISurveyDataset> dataset;
  if (!survey || FAILED(survey->get_SurveyDataset(dataset.Out()))) return E_FAIL;
  const auto coordinates = FindCoordinateClass(dataset).As<ICoordinateClass>();
  if (!coordinates) return E_FAIL;
  RETURN_IF_FAILED(coordinates->NewCoordinate(survey, coordinate->Out()));
  // A call that succeeds without giving a coordinate becomes a failure, so after S_OK there is
  // one.
  return *coordinate ? S_OK : E_FAIL;
}

}  // namespace common
