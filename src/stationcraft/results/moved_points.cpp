/*
 * Finds the point whose current coordinate lies farthest from its other ones after a computation,
 * and names it in the status bar. TellOfMovedPoint walks the setups and passes new stations, newly
 * placed network targets and sideshot targets with a coordinate on to MoveOf, which measures the
 * distance in metres. A set of point ids keeps a point from being measured twice, and just the
 * largest move above kLeast is told, with a text that depends on how the point was known before.
 */
#include "stationcraft/results/moved_points.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "common/editing/running_editor.h"
#include "common/objects/survey_objects.h"
#include "common/values/filled_text.h"
#include "common/values/spatial_units.h"
#include "idl/markwork.h"
#include "reports/sights.h"
#include "reports/values.h"
#include "stationcraft/tool/setup_edits.h"

namespace stationcraft {

namespace {

constexpr double kLeast = 0.0005;  // metres, which people see
// What was measured several times differs a little. This is another point of the same name, as a free station
// of another day.
constexpr double kAnotherPoint = 0.05;

struct Move {
  double by = 0;  // metres; 0: the point had no coordinate, or hasn't moved
  // Chooses the text later; it has a meaning only when by is above 0.
  bool wasKnown = false;
};

// Else it was constructed. Such a corner is as known as one with a given coordinate, and measured to check
// its stake.
bool IsMeasured(ICoordinate* coordinate) {
  com::Ref<ISurveyObject> computation;
  coordinate->get_Computation(computation.Out());
  return computation.As<ITacmoComputation>() != nullptr;
}

// From its other coordinates to the mean that counts. Who has chosen what counts, or left the other one out,
// knows.
Move MoveOf(ISurveyObject* point, ISurveyObject* computation, ISurvey* survey) {
  com::Ref<IKVCoordinate> current;
  com::Ref<IEnumSurveyObject> all;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IUnitbase> heightUnit;
  VARIANT_BOOL fixed = VARIANT_FALSE, included = VARIANT_FALSE;
  int32_t own = -1, its = -1;
  // Stays 1 if no height unit can be had, so heights then count as metres.
  double up = 1;
  Move most;
  const common::SurveyObjectIDs self = common::GetSurveyObjectIDs(computation);
  const auto named = com::Query<IKVPoint>(point);
  // A fixed current coordinate gives an empty Move. Its 0 never exceeds the threshold, so such a
  // point stays unmentioned.
  if (!named || FAILED(named->GetCurrentCoordinate(survey, current.Out(), &fixed)) || !current || fixed)
    return {};
  point->get_RelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, all.Out());
  current->get_SpatialReference(reference.Out());
  common::CreateUnitOfMeasureReference(reference, true, &heightUnit);
  if (heightUnit) heightUnit->get_BaseUnitsPerUnit(&up);
  survey->get_ID(&own);
  for (const auto& object : ListOf(all)) {
    const auto coordinate = object.As<IKVCoordinate>();
    const auto given = object.As<IKVImportedCoordinate>();
    const auto computed = object.As<IKVComputedCoordinate>();
    common::SurveyObjectIDs owner;
    if (!coordinate || !(given || computed) ||
        FAILED(given ? given->get_IncludeInMean(&included) : computed->get_IncludeInMean(&included)) ||
        !included || FAILED(object->get_SurveyID(&its)) || its != own)
      continue;
    // What this computation itself has placed is no earlier position. Id and class must both agree
    // for it to be left out, and a coordinate whose computation can't be told is left out, too.
    if (computed && (FAILED(object.As<ICoordinate>()->ComputationID(&owner.id, &owner.classId)) ||
                     (owner.id == self.id && owner.classId == self.classId)))
      continue;
    // A benchmark may have a height alone.
    const auto change = [&](HRESULT (ISurveyCoordinate::*get)(VARIANT*)) {
      com::Variant now, before;
      const bool both = SUCCEEDED((current.get()->*get)(now.Out())) && now.vt == VT_R8 &&
                        SUCCEEDED((coordinate.get()->*get)(before.Out())) && before.vt == VT_R8;
      return both ? now.dblVal - before.dblVal : 0;
    };
    const double planar = common::PlanarUnitFactor(reference);
    // Each part is brought to metres before they are joined. Changes of 0.03, 0.04 and 0.12 m give
    // 0.13 m.
    const double by = std::hypot(change(&ISurveyCoordinate::get_Easting) * planar,
                                 change(&ISurveyCoordinate::get_Northing) * planar,
                                 change(&ISurveyCoordinate::get_Height) * up);
    if (by <= most.by) continue;
    const bool isKnown = given || !IsMeasured(object.As<ICoordinate>());
    // A given or constructed coordinate counts at any distance, a measured one only beyond
    // kAnotherPoint. At 0.02 m the first is kept and the second passed over; at 0.13 m both would
    // count.
    if (isKnown || by > kAnotherPoint) most = {by, isKnown};
  }
  return most;
}

}  // namespace

void TellOfMovedPoint(StationSession* session) {
  const auto results = session->computation().As<ITacmoComputationResults>();
  com::Ref<ISurveyObject> moved;
  int text = 0;
  double most = kLeast;
  std::set<int32_t> seen;
  const auto consider = [&](const com::Ref<ISurveyObject>& point, int itsText) {
    // The first call for a point settles its text, since later ones return here.
    if (!seen.insert(common::GetSurveyObjectIDs(point).id).second) return;
    const Move move = MoveOf(point, session->computation(), session->survey());
    if (move.by <= most) return;
    most = move.by;
    moved = point;
    text = move.wasKnown ? itsText : IDS_COMPUTED_POINT_MOVED;
  };
  const auto setups = SetupsOf(session->parts);
  // A traverse begins on a known point, whether it is marked or not.
  if (session->kind->mode == Mode::kTraverse && !setups.empty())
    seen.insert(common::GetSurveyObjectIDs(PointOf(setups.front())).id);
  for (const auto& setup : setups) {
    const com::Ref<ISurveyObject> station = PointOf(setup);
    const auto sights = [&](voskSurveyMeasurementRoleType role) {
      return reports::SightsFrom(results, setup.As<ICompositeMeasurement>(), role);
    };
    voskSurveyPointUsageType usage{};
    if (SUCCEEDED(session->parts->get_PointUsage(station, &usage)) && usage == voskSurveyPointUsageNew)
      consider(station, IDS_COMPUTED_POINT_MOVED);
    for (const reports::Sight& sight : sights(voskSurveyMeasurementRoleNetwork))
      if (sight.pointRole == voskSurveyComputationRoleNewPoint)
        consider(sight.target, IDS_COMPUTED_POINT_MOVED);
    for (const reports::Sight& sight : sights(voskSurveyMeasurementRoleSideshot))
      if (sight.coordinate) consider(sight.target, IDS_KNOWN_POINT_MOVED);
  }
  reports::Values values;
  // A moved point can only come from the loop over the setups, so setups.back() exists below.
  if (!moved || FAILED(values.Init(session->editor))) return;
  if (session->kind->mode == Mode::kTraverse && common::IsSameSurveyObject(moved, PointOf(setups.back())))
    text = IDS_TRAVERSE_END_MOVED;
  common::ShowStatus(session->editor, common::FilledText(text, {session->NameOf(moved),
                                                                values.Length(com::Variant(most)).Text()}));
}

}  // namespace stationcraft
