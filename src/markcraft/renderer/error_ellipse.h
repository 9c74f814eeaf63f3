// Standard error ellipses from accuracies.
#pragma once

#include <optional>

namespace markcraft {

struct Ellipse {
  double major = 0, minor = 0;
  double angle = 0;  // of the major axis, from east, counter-clockwise
};

// M0² Q is the covariance of the position.
struct Accuracy {
  double m0 = 1;
  double qxx = 0, qxy = 0, qyy = 0;
};

// Map units per unit of the accuracy.
struct AxisScale {
  double east = 1, north = 1;
};

// Impossible cofactors are taken for the nearest possible ones. Nothing for negative variances.
std::optional<Ellipse> ErrorEllipse(const Accuracy& accuracy, AxisScale scale = {});

// Longitudes and latitudes per metre.
class AngularScale {
 public:
  // `halfCircle` in the unit of the angles: 180 for degrees.
  AngularScale(double halfCircle, double semiMajorAxis, double flattening);
  std::optional<AxisScale> At(double latitude) const;  // nothing near the poles

 private:
  double halfCircle_, eccentricity_, perMetre_;
};

}  // namespace markcraft
