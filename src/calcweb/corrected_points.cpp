/*
 * Finds the points of other surveys that have moved away from the copies this survey computes
 * with, and words a line for each. WhatWasCorrected goes through the point classes of the dataset,
 * searches each for points that belong elsewhere and keeps those in the given set. For these it
 * measures how far the copy lies from the owner's current coordinate, in the copy's spatial
 * reference. The lines are gathered in a set sorted by distance, and the advice is added after
 * them.
 */
#include "calcweb/corrected_points.h"

#include "calcweb/resource_ids.h"
#include "com/module.h"
#include "com/text.h"
#include "common/editing/running_editor.h"
#include "common/map/ground_measure.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "common/sql.h"
#include "common/values/coordinate_mean.h"
#include "common/values/filled_text.h"
#include "idl/markwork.h"

namespace calcweb {
namespace {

// Without what this survey has measured or constructed there itself. Who has chosen that has no copy.
common::CoordinateValues ReadCopy(const com::Ref<IKVCoordinate>& current, IKVPoint* point, int32_t survey) {
  // The kind of the current coordinate decides: an imported one is read as it stands, a computed
  // one gives empty values, and for the rest the mean is formed anew from this survey's
  // coordinates that pass IsGivenInMean.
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
    // Set anew for each coordinate, so that a failed get_SurveyID can't leave the ID of the one
    // before. The reading comes last in the condition: what belongs to another survey or can't be
    // read never enters the mean.
    int32_t its = -1;
    if (SUCCEEDED(one->get_SurveyID(&its)) && its == survey && common::IsGivenInMean(one) &&
        SUCCEEDED(common::ReadCoordinate(one.As<IKVCoordinate>(), &values)))
      copies.Add(values);
  }
  return copies.Result();
}

// In metres.
double ApartFromOwner(ISurvey* survey, ISurvey* owner, IKVPoint* point) {
  // Answers 0 also where there is nothing to compare: a coordinate is missing, get_UseForGIS says
  // no, or reading or projecting fails. The caller takes 0 as no difference, so such a point gets
  // no line.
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
  // The owner's values were projected from `there` to `here` above; measured before that, the two
  // could be in different systems and the distance would mean nothing.
  return common::DistanceBetween(ReadCopy(copy, point, id), owners, here);
}

// Points of other projects that computations of the survey use.
com::Ref<IEnumSurveyObject> FindOthers(ISurvey* survey, ISurveyClass* points) {
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> found;
  com::String field;
  int32_t own = -1;
  survey->get_ID(&own);
  // The clause leaves out the survey's own points: with the ID 7 it is the field's name followed
  // by <>7. If one step fails, the later ones aren't tried and the answer is null.
  if (FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter)) ||
      FAILED(common::GetSurveyFieldName(points, voskSurveyObjectSFSurveyID, &field)) ||
      FAILED(filter->put_WhereClause(com::String(field.str() + u"<>" + sql::Number(own)).get())) ||
      FAILED(filter->AddSurvey(survey)) || FAILED(filter->put_IncludeReferenced(VARIANT_TRUE)) ||
      FAILED(points->Search(filter, VARIANT_FALSE, found.Out())))
    return nullptr;
  return found;
}

}  // namespace

std::vector<std::u16string> WhatWasCorrected(ISurvey* survey, const PointIDs& points) {
  constexpr double kRounding = 0.001;  // metres; a copy is exact, but people type what they read
  com::Ref<ISurveyDataset> dataset;
  com::String project, its, name;
  // Sorted by distance first, then by text: 0.012 stands before 0.350, and two points equally far
  // apart both stay as long as their lines differ.
  std::set<std::pair<double, std::u16string>> corrected;
  survey->GetName(project.Out());
  survey->get_SurveyDataset(dataset.Out());
  const auto check = [&](const com::Ref<ISurveyObject>& object) {
    com::Ref<ISurvey> owner;
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(object);
    // Class and object together identify a point, as an object ID alone can occur in several
    // classes. A point that is passed over answers S_OK like one that is reported.
    if (!points.contains({ids.classId, ids.id}) || FAILED(object->get_Survey(owner.Out()))) return S_OK;
    const auto point = object.As<IKVPoint>();
    const double by = point && owner ? ApartFromOwner(survey, owner, point) : 0;
    // A distance of exactly 0.001 is still let pass, while 0.004 makes a line.
    if (by <= kRounding) return S_OK;
    point->get_Name(name.Out());
    owner->GetName(its.Out());
    corrected.emplace(
        by, common::FilledText(IDS_CORRECTED_ELSEWHERE, {name.view(), common::LengthText(by), its.view()}));
    return S_OK;
  };
  if (const auto classes = dataset.As<ISurveyClassContainer>())
    common::ForEachClass(classes, voskSurveySOSurveyPoint, [&](const com::Ref<ISurveyClass>& each) {
      return common::ForEachFound(FindOthers(survey, each), check);
    });
  std::vector<std::u16string> lines;
  for (const auto& [by, line] : corrected) lines.push_back(line);
  // Added after the sorting, so it stands below the farthest point. Without corrected points the
  // answer is empty, without the advice, too.
  if (!lines.empty()) lines.push_back(common::FilledText(IDS_CORRECT_COPIES, {project.view()}));
  return lines;
}

}  // namespace calcweb
