#include "markwork/coordinate_plan.h"

#include <gtest/gtest.h>

namespace {

using namespace markwork;
constexpr auto kComputed = voskSurveyKVCoordinateComputed, kImported = voskSurveyKVCoordinateImported;

PlannedCoordinate One(voskSurveyKVCoordinateType kind, std::optional<double> m0) {
  PlannedCoordinate coordinate{.survey = 1, .kind = kind};
  coordinate.values.m0 = m0;
  return coordinate;
}

TEST(CoordinatePlan, ChoosesTheBestCoordinate) {
  const struct {
    CoordinatePlan plan;
    std::size_t best;
  } cases[] = {
      {{One(kComputed, 0.1), One(kComputed, 0.1)}, 0},
      {{One(kComputed, 0.1), One(kComputed, 0.05)}, 1},
      {{One(kComputed, {}), One(kComputed, 5)}, 1},
      {{One(kComputed, 0.01), One(kImported, {})}, 1},
      {{One(kImported, 0.2), One(kComputed, 0.1), One(kImported, 0.1)}, 2},
  };
  for (const auto& [original, best] : cases) {
    CoordinatePlan plan = original;
    PlanCurrent(&plan, 2);
    for (const PlannedCoordinate& coordinate : plan) EXPECT_FALSE(coordinate.IsCurrent());
    PlanCurrent(&plan, 1);
    for (std::size_t i = 0; i < plan.size(); ++i) EXPECT_EQ(plan[i].IsCurrent(), i == best);

    // An equal one doesn't take its place, in whatever order they come.
    CoordinatePlan again = plan;
    again.insert(again.begin(), original[best]);
    PlanCurrent(&again, 1);
    EXPECT_TRUE(again[best + 1].IsCurrent() && !again.front().IsCurrent());

    // A better one later takes over how the old one is used.
    plan[best].active = false;
    plan.push_back(One(voskSurveyKVCoordinateMean, {}));
    PlanCurrent(&plan, 1);
    EXPECT_TRUE(plan.back().IsCurrent() && !plan.back().active && !plan[best].IsCurrent());
  }
}

// Two colleagues may each have given the point one.
TEST(CoordinatePlan, LeavesOneOfSeveral) {
  constexpr int32_t kAutomatic = voskSurveyKVPointRoleCurrentCoordAutomatic;
  constexpr int32_t kFixed = voskSurveyKVPointRoleCurrentCoordFixed;
  for (const auto& [first, second, stays] :
       {std::array{kAutomatic, kFixed, 1}, {kFixed, kAutomatic, 0}, {kAutomatic, kAutomatic, 1}}) {
    CoordinatePlan plan{One(kComputed, 0.1), One(kComputed, 0.1)};
    plan[0].role = first;
    plan[1].role = second;
    PlanCurrent(&plan, 1);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(plan[i].IsCurrent(), i == stays) << first << ' ' << second;
  }
}

// Neither a better one that is left out of the mean, as imports put it beside known points, nor a height.
TEST(CoordinatePlan, KeepsThePlaceOfThePoint) {
  PlannedCoordinate present = One(kImported, {}), leftOut = One(kImported, 0.01), height = One(kImported, {});
  present.role = voskSurveyKVPointRoleCurrentCoordAutomatic;
  present.values.easting = present.values.northing = 100;
  leftOut.values.easting = leftOut.values.northing = 107;
  height.values.height = 12;
  height.included = true;
  for (const PlannedCoordinate& other : {leftOut, height}) {
    CoordinatePlan plan{other, present};
    PlanMean(&plan, 1);
    PlanCurrent(&plan, 1);
    EXPECT_TRUE(plan[1].IsCurrent());
  }
}

// Somebody leaves the only position out of a mean with heights.
TEST(CoordinatePlan, PointsDontLoseTheirPlace) {
  PlannedCoordinate position = One(kImported, {}), height = One(kImported, 0.01);
  position.values.easting = position.values.northing = 100;
  position.included = height.included = true;
  height.values.height = 12;
  CoordinatePlan plan{position, height};
  for (const bool included : {true, false, false}) {
    plan[0].included = included;
    PlanMean(&plan, 1);
    PlanCurrent(&plan, 1);
    EXPECT_TRUE(plan[included ? 2 : 0].IsCurrent());
  }
}

}  // namespace
