#include "stationwork/computations/moved_points.h"

#include <cmath>
#include <map>
#include <set>

#include "common/editing/running_editor.h"
#include "common/map/ground_measure.h"
#include "common/objects/survey_objects.h"
#include "common/values/filled_text.h"
#include "idl/markwork.h"
#include "os/numbers.h"
#include "stationwork/resource_ids.h"

namespace stationwork {

namespace {

struct Move {
  double by = 0;          // metres from where it was known to lie; 0: nowhere, or it stays
  double behind = 0;      // metres from where it was measured, since known coordinates have a weight, too
  double apart = 0;       // metres between two places in the mean that can't be the same point
  bool isShared = false;  // other computations place it, too

  bool StaysBehind() const { return behind > common::kWorthTelling; }
  // Where control was corrected, both together are alike for all that a field file has computed from the old
  // one. The worst is what has followed least, or lies between two points.
  std::pair<double, double> Harm() const { return {apart, by + 2 * behind}; }
};

// Else it was constructed. Such a corner is as known as one with a given coordinate, and measured to check
// its stake.
bool IsMeasured(ICoordinate* coordinate) {
  com::Ref<ISurveyObject> computation;
  coordinate->get_Computation(computation.Out());
  return computation.As<ITacmoComputation>() != nullptr;
}

double DeviationOf(const common::CoordinateValues& values) {
  const auto& q = values.cofactors;
  return values.m0.value_or(0) * std::sqrt(q[0].value_or(0) + q[3].value_or(0) + q[5].value_or(0));
}

// From its other coordinates to the mean of all. Who has chosen what counts, or left the other one out,
// knows.
Move MoveOf(const Place& place, ISurveyObject* computation, bool withHeights) {
  // What was measured several times differs a little, at the end of long sights more. This is another point
  // of the same name, as a free station of another day.
  constexpr double kAnotherPoint = 0.05, kDeviations = 3;  // metres, beside their accuracy
  struct Other {
    common::WeightedMean mean;  // of both sides of a trunk
    bool isKnown;
  };
  std::map<std::pair<int32_t, int32_t>, Other> others;  // by computation
  const common::WeightedMean none(common::FullTurnOf(place.coordinate));
  common::WeightedMean mean = none, measured = none, result = none;
  Move most;
  com::Ref<IEnumRel> related;
  com::Ref<ISurveyObject> next;
  int32_t role = -1, own = -1, its = -1;
  const common::SurveyObjectIDs self = common::GetSurveyObjectIDs(computation);
  computation->get_SurveyID(&own);
  if (const auto relations = place.point.As<IRelsEdit>())
    relations->get_ModRels(voskSurveySOCoordinate, voskSurveyAllRoles, related.Out());
  while (related && SUCCEEDED(related->NextRel(next.Out(), &role, nullptr)) && next) {
    const auto coordinate = next.As<IKVCoordinate>();
    auto kind = voskSurveyKVCoordinateMean;
    common::SurveyObjectIDs owner;
    common::CoordinateValues values;
    com::Variant included;
    if (!coordinate || FAILED(next->get_SurveyID(&its)) || its != own) continue;
    if (role == voskSurveyKVPointRoleCurrentCoordFixed) return {};
    if (FAILED(coordinate->get_SubType(&kind)) || kind == voskSurveyKVCoordinateMean ||
        FAILED(next->get_Value(voskSurveyKVCoordinateIncludeInMean, included.Out())) ||
        included.vt != VT_I2 || !included.iVal || FAILED(common::ReadCoordinate(coordinate, &values)))
      continue;
    if (!withHeights) values.height.reset();
    mean.Add(values);
    const auto made = next.As<ICoordinate>();
    made->ComputationID(&owner.id, &owner.classId);
    const bool isOwn = owner.id == self.id && owner.classId == self.classId;
    const bool isKnown = !isOwn && !IsMeasured(made);
    if (!isKnown) measured.Add(values);
    if (isOwn) {
      result.Add(values);
      continue;
    }
    others.try_emplace({owner.id, owner.classId}, none, isKnown).first->second.mean.Add(values);
    most.isShared |= owner.id >= 0;
  }
  const auto reference = ReferenceOf(computation);
  const common::CoordinateValues now = mean.Result(), here = result.Result();
  common::GroundMeasure ground;
  common::GetGroundMeasure(reference, &ground);
  const auto isAnotherPoint = [&](const common::CoordinateValues& there) {
    return common::DistanceBetween(now, there, reference) >
           kAnotherPoint + kDeviations * ground.metres * DeviationOf(there);
  };
  most.behind = common::DistanceBetween(now, measured.Result(), reference);
  for (const auto& [owner, other] : others) {
    const common::CoordinateValues before = other.mean.Result();
    if (other.isKnown) most.by = std::max(most.by, common::DistanceBetween(now, before, reference));
    // Given ones only where they hold the point back. Those of a field file may be in another system, and
    // have no accuracy.
    const bool counts = owner.first >= 0 || (most.StaysBehind() && before.m0);
    const double apart = common::DistanceBetween(here, before, reference),
                 accuracy = ground.metres * std::hypot(DeviationOf(here), DeviationOf(before));
    // Exact control stays where it was, so that nothing else tells when it has moved.
    const bool hasMoved = owner.first < 0 && most.by <= common::kWorthTelling &&
                          apart > common::kWorthTelling + kDeviations * accuracy;
    if (counts && (hasMoved || isAnotherPoint(before) || isAnotherPoint(here)))
      most.apart = std::max(most.apart, apart);
  }
  return most;
}

// What is told of it, and by how many metres.
std::pair<int, double> RemarkOn(const Place& place, const Move& move, bool isTraverseEnd) {
  if (isTraverseEnd && move.by > common::kWorthTelling) return {IDS_TRAVERSE_END_MOVED, move.by};
  if (move.apart > 0) return {IDS_AVERAGED, move.apart};
  if (move.StaysBehind()) return {IDS_POINT_STAYS_BEHIND, move.behind};
  return {place.sight > 0 ? IDS_KNOWN_POINT_MOVED : IDS_COMPUTED_POINT_MOVED, move.by};
}

}  // namespace

std::u16string WhatHasMoved(const Stations& stations, ComputationKind kind, ISurveyObject* computation,
                            bool* mayMoveBack, bool* contradict) {
  // Of this one the misclosure is told.
  const Place* const end =
      kind == ComputationKind::kTraverse ? &stations.PlaceOf(stations.stations.back()) : nullptr;
  const Place* moved = nullptr;
  Move most;
  std::map<int, std::set<int32_t>> alike;  // points by their remark; some have several sights
  const bool withHeights = KnowHeights(stations);
  for (const Place& place : stations.places) {
    const int32_t point = common::GetSurveyObjectIDs(place.point).id;
    if (!place.isComputed || !place.Stored() || !stations.shared.contains(point)) continue;
    Move move = MoveOf(place, computation, withHeights);
    if (&place == end) move.behind = 0;
    // Good control stays where it is, though long sights to it may end beside it.
    if (move.apart == 0 && move.by <= common::kWorthTelling) continue;
    alike[RemarkOn(place, move, &place == end).first].insert(point);
    if (move.Harm() <= most.Harm()) continue;
    most = move;
    moved = &place;
  }
  *mayMoveBack = most.isShared;
  *contradict |= most.apart > 0;
  if (!moved) return {};
  const auto [text, by] = RemarkOn(*moved, most, moved == end);
  std::u16string told = common::FilledText(text, {NameOf(*moved), common::LengthText(by)});
  if (const std::size_t all = alike[text].size(); all > 1)
    told += u' ' + common::FilledText(IDS_MORE_SUCH_POINTS, {os::Digits(all - 1)});
  return told;
}

}  // namespace stationwork
