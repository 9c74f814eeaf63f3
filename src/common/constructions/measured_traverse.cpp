/*
 * Reads a traverse into plain legs and relates it to the current places of its points.
 * ReadMeasuredTraverse collects the legs, which a caller can pass to ClosureOf to compare them
 * with the way between the known start and end. ReadSight works apart from that and compares a
 * given backsight or foresight direction with the one its points imply. Given sight directions
 * differ from grid azimuths by the survey's ground-to-grid rotation, which is added when angles
 * are carried on and subtracted when a sight is checked.
 */
#include "common/constructions/measured_traverse.h"

#include <cmath>

#include "com/module.h"
#include "common/constructions/survey_plane.h"
#include "common/objects/survey_objects.h"
#include "common/packages/ground_to_grid.h"
#include "common/values/values.h"
#include "idl/host_geometry.h"
#include "idl/kitbench.h"
#include "idl/survey_editor.h"

namespace common {

namespace {

using Leg = ICOGOTraverseMeasurement;

// A value that can't be read or converted gives nothing instead of 0, so that the caller can tell
// a leg without numbers from one of zero length.
std::optional<double> Number(Leg* leg, HRESULT (Leg::*get)(VARIANT*)) {
  com::Variant value;
  double number = 0;
  if (FAILED((leg->*get)(value.Out())) || FAILED(ToDouble(value, &number))) return {};
  return number;
}

com::Ref<ISurvey> SurveyOf(ICOGOTraverse* traverse) {
  com::Ref<ISurvey> survey;
  if (const auto object = com::Query<ISurveyObject>(traverse)) object->get_Survey(survey.Out());
  return survey;
}

// The distance of a curve is its chord.
double BendOf(Leg* leg, double chord) {
  com::Ref<IHostGeometry> shape;
  double angle = 0;
  leg->get_Shape(shape.Out());
  const auto arc = shape.As<IHostCircularArc>();
  // A straight leg has no bend, and an angle of 0 would divide by zero below.
  if (!arc || FAILED(arc->get_CentralAngle(&angle)) || angle == 0) return 0;
  // How much longer the arc is than its chord. The arc is R D and the chord 2 R sin(D/2), so their
  // ratio is (D/2) / sin(D/2): a chord of 100 with an angle of pi/2 gives 11.07. The sign of the
  // angle cancels out.
  return chord * (angle / 2 / std::sin(angle / 2) - 1);
}

// Accepts a null sight, and takes only a converted number. A result therefore also proves to the
// caller that the sight exists.
std::optional<double> GivenDirection(ISimpleMeasurement* sight) {
  com::Ref<IUnitManager> units;
  com::Variant direction;
  if (!sight || FAILED(com::CreateObject(CLSID_UnitManager, &units)) ||
      FAILED(units->ConvertDB2SI(sight, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection, &direction,
                                 VARIANT_FALSE)) ||
      direction.vt != VT_R8)
    return {};
  return direction.dblVal;
}

}  // namespace

bool IsBlankLeg(ICOGOTraverseMeasurement* leg) {
  // Starts as true so that a failed call doesn't make the leg look blank.
  VARIANT_BOOL valid = VARIANT_TRUE;
  com::Variant angle;
  leg->IsValid(&valid);
  leg->get_RefAngle(angle.Out());
  return !valid && IsMissing(angle);
}

MeasuredTraverse ReadMeasuredTraverse(ICOGOTraverse* traverse) {
  MeasuredTraverse measured;
  com::Ref<ICOGOTraverseMeasurementSequence> sequence;
  com::Ref<ISurveyPoint> end;
  auto type = voskSurveyCOGOTraverseTypeBearing;
  int32_t count = 0;
  std::vector<double> angles;
  traverse->get_TraverseType(&type);
  traverse->get_EndPoint(end.Out());
  if (SUCCEEDED(traverse->get_MeasSequence(sequence.Out())) && sequence) sequence->get_Count(&count);
  const bool turned = type == voskSurveyCOGOTraverseTypeAngleRight;
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<Leg> leg;
    com::Ref<ISurveyPoint> to;
    auto kind = voskSurveyCOGOTraverseMeasTypeTraverse;
    // Passed over without ending the way: legs behind a sideshot are still read.
    if (FAILED(sequence->get_Measurement(i, leg.Out())) || FAILED(leg->get_MeasurementType(&kind)) ||
        kind != voskSurveyCOGOTraverseMeasTypeTraverse)
      continue;
    const auto direction = Number(leg, turned ? &Leg::get_Angle : &Leg::get_Direction),
               distance = Number(leg, &Leg::get_Distance);
    if (!direction || !distance) {
      // Only a blank leg in the very last place leaves the traverse complete. A gap before it, or
      // a last leg that is partly filled in, doesn't.
      measured.complete = i == count - 1 && IsBlankLeg(leg);
      break;
    }
    angles.push_back(*direction);
    // With `turned`, the first number is an angle and stands in for the azimuth only until the
    // loop at the end replaces it. Both vectors grow together, so their indices match.
    measured.legs.push_back({*direction, *distance, BendOf(leg, *distance)});
    leg->get_ToPoint(to.Out());
    // Only the far point of a leg is compared, so a loop that starts at its own end point is still
    // followed all the way round.
    if (to && IsSameSurveyObject(to, end)) break;
  }
  if (!turned || measured.legs.empty()) return measured;
  com::Ref<ISimpleMeasurement> backsight;
  traverse->get_BacksightMeasurement(backsight.Out());
  const auto back = GivenDirection(backsight);
  // Without a starting direction the angles can't become azimuths, so the legs are dropped rather
  // than returned with angles in that field.
  if (!back) return {.legs = {}, .complete = false};
  // A backsight of 3.0, a rotation of 0.01 and a first angle of 1.5 give 4.51. The check above has
  // made sure that there is a first angle.
  const double first = *back + GetGroundToGrid(SurveyOf(traverse)).rotation + angles.front();
  const std::vector<double> azimuths = CarryAzimuths(first, std::span(angles).subspan(1));
  for (std::size_t i = 0; i < azimuths.size(); ++i) measured.legs[i].azimuth = azimuths[i];
  return measured;
}

std::optional<Vec> KnownEndOf(ICOGOTraverse* traverse) {
  com::Ref<ISurveyPoint> end;
  if (FAILED(traverse->get_EndPoint(end.Out())) ||
      FindCoordinateFrom(com::Query<ISurveyObject>(traverse), end))
    return {};
  return CurrentPosition(SurveyOf(traverse), end.As<IKVPoint>());
}

std::optional<TraverseClosure> ClosureOf(ICOGOTraverse* traverse, const std::vector<TraverseLeg>& legs) {
  com::Ref<ISurveyPoint> start;
  traverse->get_StartPoint(start.Out());
  const auto from = CurrentPosition(SurveyOf(traverse), start.As<IKVPoint>()), to = KnownEndOf(traverse);
  if (legs.empty() || !from || !to) return {};
  // The legs are held against the known way, end minus start: from (100, 200) to (400, 600) that
  // is 300 and 400.
  return CloseTraverse(legs, to->x - from->x, to->y - from->y);
}

bool TraverseSight::IsFromPoints(double turned) const {
  constexpr double kSame = 1e-9;
  // The remainder lies between -pi and pi, so differences of a full turn count as equal.
  return aside && std::abs(std::remainder(*aside - turned, 2 * std::numbers::pi)) < kSame;
}

// Filled in step by step, and each early return leaves the rest empty: without both places there
// is no azimuth, and without a given direction no `aside`.
TraverseSight ReadSight(ICOGOTraverse* traverse, bool back) {
  TraverseSight sight;
  com::Ref<ISurveyPoint> station;
  int32_t given = 0;
  if (back) {
    traverse->get_StartPoint(station.Out());
    traverse->get_BacksightPoint(sight.target.Out());
    traverse->get_BacksightMeasurement(sight.measurement.Out());
  } else {
    traverse->get_EndPoint(station.Out());
    traverse->get_ForesightPoint(sight.target.Out());
    traverse->get_ForesightMeasurement(sight.measurement.Out());
  }
  const com::Ref<ISurvey> survey = SurveyOf(traverse);
  const auto from = CurrentPosition(survey, station.As<IKVPoint>()),
             to = CurrentPosition(survey, sight.target.As<IKVPoint>());
  if (!from || !to) return sight;
  // Normalized because the subtraction can pass north: 0.01 with a rotation of 0.03 becomes
  // 6.2632, not -0.02.
  sight.azimuth = NormalAzimuth(Azimuth(*from, *to) - GetGroundToGrid(survey).rotation);
  const auto direction = GivenDirection(sight.measurement);
  if (!direction) return sight;
  // Takes the short way round: 0.01 against 6.27 is 0.0232, not -6.26.
  sight.aside = std::remainder(*direction - *sight.azimuth, 2 * std::numbers::pi);
  // A direction that still agrees with the places needs no comparison of changes, so `hasMoved`
  // stays false.
  if (sight.IsFromPoints() || FAILED(sight.measurement->get_LatestModified(&given))) return sight;
  for (const com::Ref<ISurveyPoint>& point : {sight.target, station}) {
    com::Ref<IKVCoordinate> current;
    VARIANT_BOOL fixed = VARIANT_FALSE;
    int32_t changed = 0;
    // What the traverse places itself changes with each run.
    if (FindCoordinateFrom(com::Query<ISurveyObject>(traverse), point)) continue;
    point.As<IKVPoint>()->GetCurrentCoordinate(survey, current.Out(), &fixed);
    if (const auto its = current.As<ISurveyObject>()) its->get_LatestModified(&changed);
    // One point with a later change is enough. A coordinate changed at the same value as the
    // measurement doesn't count.
    sight.hasMoved |= changed > given;
  }
  return sight;
}

}  // namespace common
