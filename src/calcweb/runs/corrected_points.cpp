/*
 * Finds points whose coordinates have been corrected elsewhere, and moves a survey's own points on
 * the map. WhatWasCorrected only reads: for each point class it searches the given points that
 * belong to other surveys, measures how far copy and original or drawing and coordinates are
 * apart, and turns what exceeds the rounding into sorted lines. MoveOwnPoints writes: it collects
 * the points of the survey that are drawn elsewhere and hands them to Move, which splits them when
 * they can't be stored together. Both treat the map differently in a shared workspace, the only
 * place where drawn points are compared.
 */
#include "calcweb/runs/corrected_points.h"

#include <span>

#include "calcweb/resource_ids.h"
#include "com/errors.h"
#include "com/module.h"
#include "com/text.h"
#include "common/editing/edit_bracket.h"
#include "common/editing/running_editor.h"
#include "common/map/ground_measure.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "common/points/drawn_points.h"
#include "common/sql.h"
#include "common/surveys/lock_state.h"
#include "common/tool_forms/object_edit.h"
#include "common/values/coordinate_mean.h"
#include "common/values/filled_text.h"
#include "idl/markwork.h"
#include "os/resources.h"

namespace calcweb {
namespace {

constexpr double kRounding = 0.001;  // metres; a copy is exact, but people type what they read

// Without what this survey has measured or constructed there itself. Who has chosen that has no copy.
common::CoordinateValues ReadCopy(const com::Ref<IKVCoordinate>& current, IKVPoint* point, int32_t survey) {
  common::CoordinateValues values;
  common::WeightedMean copies(common::FullTurnOf(current));
  com::Ref<IEnumSurveyObject> coordinates;
  // An imported coordinate is the copy itself, so no mean is needed.
  if (current.As<IKVImportedCoordinate>()) {
    common::ReadCoordinate(current, &values);
    return values;
  }
  // Empty values stand for a point without a copy.
  if (current.As<IKVComputedCoordinate>()) return {};
  com::Query<IRelsEdit>(point)->get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles,
                                                  coordinates.Out());
  // For other kinds the copy is the mean of the coordinates that belong to this survey and count
  // as given. Those of other surveys are passed over, as they would pull the mean towards the
  // original.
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
  // 0 also stands for whatever can't be compared, and so never leads to a line: a coordinate that
  // is missing, a point not marked for use in this survey, or a projection that fails. The owner's
  // values are projected into the copy's spatial reference before the distance is taken, since
  // numbers of two references can't be subtracted.
  if (FAILED(point->GetCurrentCoordinate(survey, copy.Out(), &isFixed)) || !copy ||
      FAILED(point->GetCurrentCoordinate(owner, original.Out(), &isFixed)) || !original ||
      FAILED(point->get_UseForGIS(survey, &isShown)) || !isShown ||
      FAILED(common::ReadCoordinate(original, &owners)) || FAILED(copy->get_SpatialReference(here.Out())) ||
      FAILED(original->get_SpatialReference(there.Out())) ||
      FAILED(common::ProjectCoordinate(there, here, &owners)))
    return 0;
  return common::DistanceBetween(ReadCopy(copy, point, id), owners, here);
}

// Those of other projects. The set has to live as long as they are read.
com::Ref<IEnumSurveyObject> FindOthers(ISurvey* survey, ISurveyClass* points, IIDSet* ids) {
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> found;
  com::String field, condition;
  int32_t own = -1;
  survey->get_ID(&own);
  // Only S_OK goes on. Another success code, such as S_FALSE, ends here too, without a search.
  if (common::GetIDCondition(points, ids, &condition) != S_OK ||
      FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter)) ||
      FAILED(common::GetSurveyFieldName(points, voskSurveyObjectSFSurveyID, &field)))
    return nullptr;
  // The survey field's name is asked of the class, as it may differ between classes. For survey 12
  // the condition ends in that name, <> and 12, which leaves out the survey's own points.
  condition = condition.str() + u" AND " + field.str() + u"<>" + sql::Number(own);
  if (FAILED(filter->put_WhereClause(condition.get())) ||
      FAILED(points->Search(filter, VARIANT_FALSE, found.Out())))
    return nullptr;
  return found;
}

// On the map, in metres.
double ApartFromDrawn(ISurveyPoint* point, const common::RelatedCoordinates& coordinates) {
  const auto its = com::Query<ISurveyCoordinate>(point);
  com::Ref<IHostSpatialReference> reference;
  common::CoordinateValues drawn, mean;
  // 0 when the point has no reference or nothing to compare, which is below the rounding and gives
  // no line.
  return its && SUCCEEDED(its->get_SpatialReference(reference.Out())) &&
                 common::ReadDrawn(its, coordinates, &drawn, &mean)
             ? common::DistanceBetween(drawn, mean, reference)
             : 0;
}

}  // namespace

std::vector<std::u16string> WhatWasCorrected(ISurvey* survey, const PointIDs& points) {
  com::Ref<ISurveyDataset> dataset;
  com::String project, its, name;
  // Sorted by distance, then by text: 0.02 comes before 0.5, so the farthest is last without
  // further sorting. Points with the same distance and the same text become one line.
  std::set<std::pair<double, std::u16string>> corrected, misdrawn;
  const bool isShared = common::IsShared(survey);
  survey->GetName(project.Out());
  survey->get_SurveyDataset(dataset.Out());
  const auto check = [&](const com::Ref<ISurveyObject>& object) {
    com::Ref<ISurvey> owner;
    const auto point = object.As<IKVPoint>();
    if (!point || FAILED(object->get_Survey(owner.Out())) || !owner) return S_OK;
    point->get_Name(name.Out());
    owner->GetName(its.Out());
    // Returns whether the distance was worth a line. With kRounding at 0.001, a gap of 0.0004 is
    // passed over and one of 0.02 is told.
    const auto add = [&](auto& lines, int text, double by) {
      if (by > kRounding)
        lines.emplace(by, common::FilledText(text, {name.view(), common::LengthText(by), its.view()}));
      return by > kRounding;
    };
    const auto drawn = object.As<ISurveyPoint>();
    // A point gets one line at most: how it is drawn is looked at only if its copy agrees with the
    // owner, and only in a shared workspace.
    if (!add(corrected, IDS_CORRECTED_ELSEWHERE, ApartFromOwner(survey, owner, point)) && isShared)
      add(misdrawn, IDS_DRAWN_ELSEWHERE, ApartFromDrawn(drawn, common::CoordinatesOf(drawn)));
    return S_OK;
  };
  if (const auto classes = dataset.As<ISurveyClassContainer>())
    common::ForEachClass(classes, voskSurveySOSurveyPoint, [&](const com::Ref<ISurveyClass>& each) {
      com::Ref<IIDSet> ids;
      int32_t own = -1;
      RETURN_IF_FAILED(each->get_ID(&own));
      RETURN_IF_FAILED(dataset->CreateIDSet(ids.Out()));
      // Object IDs are unique only within a class, so each class gets its own set. Of the pairs
      // (5,1), (5,2) and (7,1), class 5 takes 1 and 2.
      for (const auto& [classId, id] : points) {
        if (classId == own) RETURN_IF_FAILED(ids->AddID(id, nullptr));
      }
      return common::ForEachFound(FindOthers(survey, each, ids), check);
    });
  std::vector<std::u16string> lines;
  for (const auto& [by, line] : misdrawn) lines.push_back(line);
  for (const auto& [by, line] : corrected) lines.push_back(line);
  // The advice concerns copies, so it is left out when points are merely drawn elsewhere.
  if (!corrected.empty()) lines.push_back(common::FilledText(IDS_CORRECT_COPIES, {project.view()}));
  return lines;
}

// One that would lie beyond the dataset doesn't keep the others where they are.
static HRESULT Move(ISurveyEditor* editor, IHostWorkspace* workspace,
                    std::span<const com::Ref<ISurveyObject>> points) {
  const HRESULT moved =
      common::EditObjects(editor, os::Text(IDS_UPDATE_POINTS), [&](ISurveyEditorSketch* sketch) {
        return common::StoreTogether(workspace, points.size(),
                                     [&](std::size_t i) { return sketch->StoreObject(points[i]); });
      });
  const std::size_t half = points.size() / 2;
  // Splitting ends at a success, at a failure that MayBeReadLater accepts, or at a single point,
  // where half is 0. Take points 0 to 4 of which 3 can't be stored: all five fail, 0 and 1
  // succeed, 2 to 4 fail, 2 succeeds, 3 and 4 fail together, 3 fails alone and 4 is still tried.
  if (SUCCEEDED(moved) || common::MayBeReadLater(moved) || half == 0) return moved;
  const HRESULT first = Move(editor, workspace, points.first(half));
  if (SUCCEEDED(first)) return Move(editor, workspace, points.subspan(half));
  const com::ExpectedFailure keepTheReason;
  // The result is dropped on purpose: the caller gets the failure of the first half, whatever
  // becomes of the second.
  Move(editor, workspace, points.subspan(half));
  return first;
}

HRESULT MoveOwnPoints(ISurveyEditor* editor, ISurvey* survey) {
  std::vector<com::Ref<ISurveyObject>> points;
  com::Ref<ISurveyObjectFilter> own;
  com::Ref<IEnumSurveyClass> classes;
  com::Ref<IHostWorkspace> workspace;
  if (!common::IsShared(survey)) return S_OK;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &own));
  RETURN_IF_FAILED(own->AddSurvey(survey));
  RETURN_IF_FAILED(survey->GetWorkspace(workspace.Out()));
  RETURN_IF_FAILED(
      com::Query<ISurveyClassContainer>(survey)->get_SurveyClasses(voskSurveySOSurveyPoint, classes.Out()));
  for (com::Ref<ISurveyClass> one; classes->Next(one.Out()) == S_OK && one;) {
    // Points are only collected here and moved after the reading has ended, so the search isn't
    // disturbed by its own changes.
    RETURN_IF_FAILED(common::ForEachPoint(one, own, true, [&](ISurveyPoint* point, const auto& coordinates) {
      if (common::IsDrawnElsewhere(point, coordinates)) points.emplace_back(point);
    }));
  }
  // Without points no edit is started.
  return points.empty() ? S_OK : Move(editor, workspace, points);
}

}  // namespace calcweb
