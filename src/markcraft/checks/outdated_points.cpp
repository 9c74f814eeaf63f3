#include "markcraft/checks/outdated_points.h"

#include <algorithm>
#include <cmath>

#include "common/editing/edit_bracket.h"
#include "common/tool_forms/object_edit.h"
#include "common/values/coordinate_mean.h"
#include "idl/markwork.h"
#include "markcraft/checks/coordinate_check.h"

namespace markcraft {

namespace {

int32_t TimeOf(ISurveyObject* object) {
  int32_t modified = 0;
  object->get_LatestModified(&modified);
  return modified;
}

bool IsLocked(ISurveyObject* object) {
  VARIANT_BOOL locked = VARIANT_FALSE;
  return SUCCEEDED(object->IsLocked(&locked)) && locked;
}

bool Differ(std::optional<double> a, std::optional<double> b) {
  constexpr double kRounding = 1e-10;  // less than a millimetre, in degrees, too
  return a && b ? std::abs(*a - *b) > kRounding * std::max(1.0, std::abs(*a))
                : a.has_value() != b.has_value();
}

// A point and its current coordinates, one after the other. Who deletes one while others have the point
// locked, or takes it from the map, leaves the point where it was, and nothing newer: the place tells, not
// the time.
class ExaminedPoint {
 public:
  explicit ExaminedPoint(ISurveyObject* point)
      : point_(point), time_(TimeOf(point)), mean_(common::FullTurnOf(point)) {}

  bool Is(ISurveyObject* point) const {
    int32_t id = -1, its = -1;
    return SUCCEEDED(point_->get_ID(&id)) && SUCCEEDED(point->get_ID(&its)) && id == its;
  }
  void Add(ISurveyObject* coordinate, bool active) {
    common::CoordinateValues values;
    com::Ref<IHostSpatialReference> from, to;
    const auto its = com::Query<ISurveyCoordinate>(coordinate);
    isNewer_ = isNewer_ || TimeOf(coordinate) > time_;
    if (isNewer_ || !active) return;
    isRead_ = isRead_ && its && SUCCEEDED(common::ReadCoordinate(its, &values)) &&
              SUCCEEDED(its->get_SpatialReference(from.Out())) &&
              SUCCEEDED(point_.As<ISurveyCoordinate>()->get_SpatialReference(to.Out())) &&
              SUCCEEDED(common::ProjectCoordinate(from, to, &values));
    mean_.Add(values);
  }
  bool IsOutdated() const {
    common::CoordinateValues place;
    if (isNewer_ || !isRead_ || FAILED(common::ReadCoordinate(point_.As<ISurveyCoordinate>(), &place)))
      return isNewer_;
    const common::CoordinateValues mean = mean_.Result();
    return Differ(place.easting, mean.easting) || Differ(place.northing, mean.northing) ||
           Differ(place.height, mean.height);
  }
  com::Ref<ISurveyPoint> point() const { return point_.As<ISurveyPoint>(); }

 private:
  com::Ref<ISurveyObject> point_;
  int32_t time_;
  common::WeightedMean mean_;
  bool isNewer_ = false, isRead_ = true;
};

}  // namespace

std::vector<OutdatedSurvey> SurveysOf(ISurveyPoint* point) {
  std::vector<OutdatedSurvey> surveys;
  const auto relations = com::Query<IRelsEdit>(point);
  const int32_t own = TimeOf(point);
  for (const int32_t role :
       {voskSurveyKVPointRoleCurrentCoordAutomatic, voskSurveyKVPointRoleCurrentCoordFixed}) {
    com::Ref<IEnumSurveyObject> coordinates;
    if (relations) relations->get_ModRelObjects(voskSurveySOCoordinate, role, coordinates.Out());
    for (com::Ref<ISurveyObject> one; coordinates && coordinates->Next(one.Out()) == S_OK && one;) {
      com::Ref<ISurvey> survey;
      com::String name;
      if (FAILED(one->get_Survey(survey.Out())) || !survey || FAILED(survey->GetName(name.Out()))) continue;
      surveys.push_back({name.str(), own < TimeOf(one)});
    }
  }
  std::ranges::stable_sort(surveys, {}, &OutdatedSurvey::name);
  return surveys;
}

HRESULT FindOutdatedPoints(ISurveyClass* points, ISurveyObjectFilter* among, bool withLocked,
                           std::vector<com::Ref<ISurveyPoint>>* found) {
  return com::Guard([&]() -> HRESULT {
    std::optional<ExaminedPoint> examined;
    const auto finish = [&] {
      if (examined && examined->IsOutdated()) found->push_back(examined->point());
    };
    // The pairs come point by point.
    RETURN_IF_FAILED(ForEachCoordinate(
        points, among, true, [&](ISurveyObject* point, ISurveyObject* coordinate, int32_t, bool active) {
          if (!withLocked && IsLocked(point)) return;
          if (!examined || !examined->Is(point)) {
            finish();
            examined.emplace(point);
          }
          examined->Add(coordinate, active);
        }));
    finish();
    return S_OK;
  });
}

// The editor manages the coordinates of what it is given, and stores the point with a new time.
HRESULT UpdatePoints(ISurveyEditor* editor, std::u16string_view step,
                     const std::vector<com::Ref<ISurveyPoint>>& points, int* skipped) {
  std::vector<com::Ref<ISurveyPoint>> open;
  std::ranges::copy_if(points, std::back_inserter(open), [](const auto& point) { return !IsLocked(point); });
  *skipped = static_cast<int>(points.size() - open.size());
  if (open.empty()) return S_OK;
  return common::EditObjects(editor, step, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    com::Ref<IHostWorkspace> workspace;
    sketch->get_EditWorkspace(workspace.Out());
    return common::StoreTogether(workspace, open.size(),
                                 [&](std::size_t i) { return sketch->StoreObject(open[i]); });
  });
}

}  // namespace markcraft
