#include "calcweb/corrected_points.h"

#include "calcweb/resource_ids.h"
#include "com/text.h"
#include "common/editing/running_editor.h"
#include "common/map/ground_measure.h"
#include "common/objects/survey_objects.h"
#include "common/values/coordinate_mean.h"
#include "common/values/filled_text.h"
#include "idl/markwork.h"

namespace calcweb {
namespace {

// Without what this survey has measured or constructed there itself. Who has chosen that has no copy.
common::CoordinateValues ReadCopy(const com::Ref<IKVCoordinate>& current, IKVPoint* point, int32_t survey) {
  common::CoordinateValues values;
  common::WeightedMean copies(common::FullTurnOf(current));
  com::Ref<IEnumSurveyObject> coordinates;
  if (current.As<IKVImportedCoordinate>()) {
    common::ReadCoordinate(current, &values);
    return values;
  }
  if (current.As<IKVComputedCoordinate>()) return {};
  com::Query<IRelsEdit>(point)->get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles,
                                                  coordinates.Out());
  for (com::Ref<ISurveyObject> one; coordinates && coordinates->Next(one.Out()) == S_OK && one;) {
    int32_t its = -1;
    if (SUCCEEDED(one->get_SurveyID(&its)) && its == survey && common::IsGivenInMean(one) &&
        SUCCEEDED(common::ReadCoordinate(one.As<IKVCoordinate>(), &values)))
      copies.Add(values);
  }
  return copies.Result();
}

// In metres.
double ApartFromOwner(ISurvey* survey, ISurvey* owner, IKVPoint* point) {
  com::Ref<IKVCoordinate> copy, original;
  com::Ref<IHostSpatialReference> here, there;
  common::CoordinateValues owners;
  VARIANT_BOOL isFixed = VARIANT_FALSE, isShown = VARIANT_FALSE;
  int32_t id = -1;
  survey->get_ID(&id);
  if (FAILED(point->GetCurrentCoordinate(survey, copy.Out(), &isFixed)) || !copy ||
      FAILED(point->GetCurrentCoordinate(owner, original.Out(), &isFixed)) || !original ||
      FAILED(point->get_UseForGIS(survey, &isShown)) || !isShown ||
      FAILED(common::ReadCoordinate(original, &owners)) || FAILED(copy->get_SpatialReference(here.Out())) ||
      FAILED(original->get_SpatialReference(there.Out())) ||
      FAILED(common::ProjectCoordinate(there, here, &owners)))
    return 0;
  return common::DistanceBetween(ReadCopy(copy, point, id), owners, here);
}

}  // namespace

std::vector<std::u16string> WhatWasCorrected(ISurvey* survey, const PointIDs& points) {
  constexpr double kRounding = 0.001;  // metres; a copy is exact, but people type what they read
  com::Ref<ISurveyDataset> dataset;
  com::String project, its, name;
  int32_t own = -1;
  std::set<std::pair<double, std::u16string>> corrected;
  survey->get_ID(&own);
  survey->GetName(project.Out());
  survey->get_SurveyDataset(dataset.Out());
  const auto classes = dataset.As<ISurveyClassContainer>();
  for (const auto& [classId, id] : points) {
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<ISurveyObject> object;
    com::Ref<ISurvey> owner;
    int32_t ownerId = -1;
    if (!classes || FAILED(classes->get_SurveyClassByID(classId, surveyClass.Out())) || !surveyClass ||
        FAILED(surveyClass->GetSurveyObject(id, object.Out())) || !object ||
        FAILED(object->get_SurveyID(&ownerId)) || ownerId == own || FAILED(object->get_Survey(owner.Out())))
      continue;
    const auto point = object.As<IKVPoint>();
    const double by = point && owner ? ApartFromOwner(survey, owner, point) : 0;
    if (by <= kRounding) continue;
    point->get_Name(name.Out());
    owner->GetName(its.Out());
    corrected.emplace(
        by, common::FilledText(IDS_CORRECTED_ELSEWHERE, {name.view(), common::LengthText(by), its.view()}));
  }
  std::vector<std::u16string> lines;
  for (const auto& [by, line] : corrected) lines.push_back(line);
  if (!lines.empty()) lines.push_back(common::FilledText(IDS_CORRECT_COPIES, {project.view()}));
  return lines;
}

}  // namespace calcweb
