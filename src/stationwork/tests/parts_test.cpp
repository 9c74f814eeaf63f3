// What edits of a computation's parts mean for its relations and coordinates.
#include <gtest/gtest.h>

#include "stationwork/computations/station_plan.h"

namespace {

using namespace stationwork;

constexpr int32_t kFixed = voskSurveyComputationRoleFixedPoint, kNew = voskSurveyComputationRoleNewPoint;
constexpr int32_t kStation = 1, kKnown = 2, kTarget = 3, kSetup = 10, kToKnown = 20, kToTarget = 21,
                  kAgain = 22;

Parts WithSetup(bool isNetwork) {
  Parts parts(isNetwork);
  parts.AddSetup({kSetup}, {kStation}, kFixed,
                 {{{kToKnown}, {kKnown}}, {{kToTarget}, {kTarget}}, {{kAgain}, {kTarget}}});
  parts.SetPointRole(kKnown, kFixed);
  return parts;
}

TEST(Parts, SightsTakeTheirCoordinatesAlong) {
  Parts station = WithSetup(false), network = WithSetup(true);
  PartsEdit edit = station.SetSightActive(kToTarget, false);
  ASSERT_EQ(edit.coordinates.size(), 1u);
  EXPECT_EQ(edit.coordinates[0].sight, kToTarget);
  // In a network the other sight still leads there.
  EXPECT_TRUE(network.SetSightActive(kToTarget, false).coordinates.empty());
  edit = network.SetSightActive(kAgain, false);
  ASSERT_EQ(edit.coordinates.size(), 1u);
  EXPECT_EQ(edit.coordinates[0].point, kTarget);
  EXPECT_EQ(edit.coordinates[0].sight, -1);
}

// A known point that others start from was sighted for a check. Disabled, the sight still made it a result of
// this station, which starts from theirs: "Compute Survey Network" computed nothing any more.
TEST(Parts, OnlyPointsThatAreUsedKeepOthersWaiting) {
  for (const bool isNetwork : {false, true}) {
    Parts parts = WithSetup(isNetwork);
    EXPECT_EQ(parts.SetSightActive(kToTarget, false).relations.size(), 1u) << "the other sight leads there";
    for (const bool active : {false, true}) {
      const PartsEdit edit = parts.SetSightActive(kAgain, active);
      ASSERT_EQ(edit.relations.size(), 2u);
      EXPECT_EQ(edit.relations[1].part.id, kTarget);
      EXPECT_EQ(edit.relations[1].active, active);
    }
    parts.SetSightActive(kAgain, false);
    parts.AddSetup({kSetup + 1}, {kTarget}, kNew, {});
    EXPECT_TRUE(parts.points().at(kTarget).active) << "a station";
    parts.RemoveSetup(kSetup + 1);
    EXPECT_FALSE(parts.points().at(kTarget).active);
    parts.Retarget(kToKnown, {kTarget});
    EXPECT_TRUE(parts.points().at(kTarget).active);
  }
}

// As when a colleague has corrected a target. Those that start from it were computed before it had its place.
TEST(Parts, PointsThatOthersHaveChosenKeepOthersWaitingAfterACompute) {
  Parts parts;
  parts.ReadPoint({kStation}, kFixed, true);
  parts.ReadPoint({kTarget}, kNew, false);
  parts.ReadPoint({kKnown}, kNew, true);
  parts.ReadSetup({kSetup}, {kStation}, kFixed);
  parts.ReadSight({kToTarget}, voskSurveyComputationRoleSideshotMeas, true, kSetup, {kTarget});
  parts.ReadSight({kToKnown}, voskSurveyComputationRoleSideshotMeas, false, kSetup, {kKnown});
  EXPECT_EQ(parts.FollowSights().relations.size(), 2u);
  EXPECT_TRUE(parts.points().at(kTarget).active);
  EXPECT_FALSE(parts.points().at(kKnown).active);
  EXPECT_TRUE(parts.FollowSights().relations.empty());
}

// Of a free station all sights were disabled. Nothing computed it any more, and its point stayed on the map.
TEST(Parts, AComputationKeepsItsPlaceInTheOrder) {
  Parts parts;
  parts.AddSetup({kSetup}, {kStation}, kNew, {{{kToKnown}, {kKnown}}, {{kToTarget}, {kTarget}}});
  for (const int32_t point : {kKnown, kTarget}) parts.SetPointRole(point, kFixed);
  for (const int32_t sight : {kToKnown, kToTarget}) parts.SetSightActive(sight, false);
  // In whatever order: points that came later are rather placed from here, and all would wait for each other.
  EXPECT_TRUE(parts.points().at(kKnown).active);
  EXPECT_FALSE(parts.points().at(kTarget).active);
  // Who had disabled all of them to enable others again waited for this one's point.
  parts.SetSightActive(kToTarget, true);
  EXPECT_FALSE(parts.points().at(kKnown).active);
  EXPECT_TRUE(parts.points().at(kTarget).active);
  // Where the only one that was left goes, or is no known point any more, the other one stays.
  Parts copy = parts;
  copy.RemoveSight(kToTarget);
  EXPECT_TRUE(copy.points().at(kKnown).active);
  parts.SetPointRole(kTarget, kNew);
  EXPECT_TRUE(parts.points().at(kKnown).active);
  parts.SetPointRole(kTarget, kFixed);
  EXPECT_FALSE(parts.points().at(kKnown).active);
}

// Also the one that stayed for the order alone, which isn't used yet.
TEST(Parts, WhoEnablesAPointEnablesItsSights) {
  for (const int32_t point : {kKnown, kTarget}) {
    Parts parts(true);
    parts.AddSetup({kSetup}, {kStation}, kNew, {{{kToKnown}, {kKnown}}, {{kToTarget}, {kTarget}}});
    for (const int32_t known : {kKnown, kTarget}) parts.SetPointRole(known, kFixed);
    for (const int32_t sight : {kToKnown, kToTarget}) parts.SetSightActive(sight, false);
    parts.SetPointActive(point, true);
    for (const int32_t sight : {kToKnown, kToTarget}) {
      const auto& [target, isOn] =
          std::pair(parts.sights().at(sight).target, parts.sights().at(sight).active);
      EXPECT_EQ(isOn, target == point);
      EXPECT_EQ(parts.points().at(target).active, isOn);
    }
  }
}

TEST(Parts, RolesOfSightsFollowTheirTargets) {
  Parts parts = WithSetup(false);
  EXPECT_EQ(parts.sights().at(kToKnown).role, voskSurveyComputationRoleOrientationMeas);
  const PartsEdit edit = parts.Retarget(kToTarget, {kKnown});
  ASSERT_EQ(edit.relations.size(), 1u);
  EXPECT_EQ(edit.relations[0].newRole, voskSurveyComputationRoleOrientationMeas);
  // A point goes with the last sight to it, the station with its setup.
  EXPECT_TRUE(parts.points().contains(kTarget));
  parts.RemoveSight(kAgain);
  EXPECT_FALSE(parts.points().contains(kTarget));
  parts.RemoveSetup(kSetup);
  EXPECT_TRUE(parts.points().empty() && parts.sights().empty());
}

TEST(Parts, RelationsThatDoNotFitAreLeftOut) {
  Parts parts;
  parts.ReadPoint({kStation}, kNew, true);
  parts.ReadPoint({kStation}, kFixed, true);  // known beats new
  parts.ReadPoint({kKnown}, voskSurveyComputationRoleFixedHeightPoint, true);
  parts.ReadSetup({kSetup}, {kStation}, kNew);
  parts.ReadSight({kToTarget}, 3, true, kSetup + 1, {kTarget});
  EXPECT_EQ(parts.points().size(), 1u);
  EXPECT_EQ(parts.points().at(kStation).role, kFixed);
  EXPECT_EQ(parts.setups().size(), 1u);
  EXPECT_TRUE(parts.setups().at(kSetup).sights.empty());
}

// Others have deleted its target, or its station.
TEST(Parts, ALostSightWaitsForAnotherPointAndGoesWithItsSetup) {
  Parts parts;
  parts.ReadLostSetup({kSetup + 1});
  parts.ReadSight({kToKnown}, voskSurveyComputationRoleSideshotMeas, true, kSetup + 1, {kTarget});
  EXPECT_EQ(parts.RemoveLostSetups().relations.size(), 2u);
  parts.ReadSetup({kSetup}, {kStation}, kFixed);
  parts.ReadSight({kToTarget}, voskSurveyComputationRoleSideshotMeas, false, kSetup, {});
  parts.ReadSight({kAgain}, voskSurveyComputationRoleSideshotMeas, false, kSetup, {});
  EXPECT_TRUE(parts.setups().at(kSetup).sights.empty());
  parts.Retarget(kToTarget, {kTarget});
  EXPECT_EQ(parts.setups().at(kSetup).sights, std::set<int32_t>{kToTarget});
  EXPECT_FALSE(parts.sights().at(kToTarget).active);
  parts.RemoveSetup(kSetup);
  EXPECT_TRUE(parts.points().empty() && parts.sights().empty());

  // One that was left behind is taken up as it is.
  parts.ReadSight({kToTarget}, voskSurveyComputationRoleSideshotMeas, false, -1, {});
  const PartsEdit added = parts.AddSetup({kSetup}, {kStation}, kFixed, {{{kToTarget}, {kTarget}}});
  ASSERT_EQ(added.relations.size(), 4u) << "the two points, the setup, and that the target isn't used";
  EXPECT_EQ(added.relations[3].what, RelationChange::What::kActive);
  EXPECT_FALSE(parts.sights().at(kToTarget).active);
}

// Nobody has computed since.
TEST(Parts, PointsThatOthersHaveChosenMayBeEditedAtOnce) {
  Parts parts;
  parts.ReadSetup({kSetup}, {kStation}, kFixed);
  parts.ReadSight({kToTarget}, voskSurveyComputationRoleSideshotMeas, true, kSetup, {kTarget});
  const PartsEdit marked = parts.SetPointRole(kTarget, kFixed);
  ASSERT_EQ(marked.relations.size(), 3u);
  EXPECT_EQ(marked.relations[0].what, RelationChange::What::kAdd);
  const PartsEdit removed = parts.RemoveSetup(kSetup);
  ASSERT_EQ(removed.relations.size(), 3u) << "the station has no relation";
  EXPECT_TRUE(parts.points().empty());
}

// In whatever order they are read: the end of a traverse stays known.
TEST(Parts, AKnownPointThatOthersHaveChosenIsKnownAsAStationToo) {
  for (const bool hasPlace : {true, false}) {
    Parts parts;
    parts.ReadPoint({kKnown}, kNew, true);
    parts.ReadSetup({kSetup}, {kStation}, kNew);
    parts.ReadSetup({kSetup + 1}, {kKnown}, kNew);
    parts.ReadSight({kToTarget}, voskSurveyComputationRoleOrientationMeas, true, kSetup + 1, {kStation});
    parts.FinishRoles(kNew, [&](int32_t) { return hasPlace; });
    EXPECT_EQ(parts.points().at(kStation).role, hasPlace ? kFixed : kNew);
  }
}

TEST(StationPlan, NeighboursOfATraverse) {
  Parts parts;
  parts.AddSetup({10}, {1}, kFixed, {{{20}, {2}}, {{21}, {3}}});
  parts.AddSetup({11}, {2}, kNew, {{{22}, {1}}, {{23}, {3}}});
  parts.AddSetup({12}, {3}, kNew, {{{24}, {2}}, {{25}, {1}}});
  const auto plan = PlanStations(parts, ComputationKind::kTraverse, {10, 11, 12});
  ASSERT_EQ(plan.size(), 3u);
  EXPECT_EQ(plan[0].engineRole, voskSurveyTraverseRoleStartPoint);
  EXPECT_EQ(plan[2].engineRole, voskSurveyTraverseRoleNewPoint);  // its end isn't known
  const auto roles = [&](int station) {
    return std::pair(plan[station].sights[0].role, plan[station].sights[1].role);
  };
  constexpr int32_t kNetwork = voskSurveyMeasurementRoleNetwork;
  EXPECT_EQ(roles(0), std::pair(kNetwork, int32_t{voskSurveyMeasurementRoleSideshot}));
  EXPECT_EQ(roles(1), std::pair(kNetwork, kNetwork));
  EXPECT_EQ(roles(2), std::pair(kNetwork, int32_t{voskSurveyMeasurementRoleOrientation}));
}

}  // namespace
