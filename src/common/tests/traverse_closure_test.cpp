#include "common/values/traverse_closure.h"

#include <gtest/gtest.h>

#include <numbers>

namespace common {
namespace {

constexpr double kPi = std::numbers::pi;

TEST(TraverseClosure, IsKnownMinusMeasured) {
  const TraverseLeg legs[] = {{kPi / 2, 100}, {0, 100}};
  const TraverseClosure gap = CloseTraverse(legs, 100.03, 99.96);
  EXPECT_NEAR(gap.east, 0.03, 1e-9);
  EXPECT_NEAR(gap.north, -0.04, 1e-9);
  EXPECT_NEAR(gap.direction * 180 / kPi, 143.1301, 1e-4);
  EXPECT_NEAR(gap.ratio.value(), 4000, 1e-3);
  EXPECT_FALSE(CloseTraverse(legs, 100, 100).ratio);
}

TEST(TraverseClosure, AzimuthsAreCarriedOverAngles) {
  const double straightOn = kPi, left = kPi / 2;
  const std::vector<double> azimuths = CarryAzimuths(kPi / 2, std::vector{straightOn, left});
  EXPECT_NEAR(azimuths[1], kPi / 2, 1e-12);
  EXPECT_NEAR(azimuths[2], 0, 1e-12);
}

}  // namespace
}  // namespace common
