// The accuracy of a position in the form that coordinates keep it: M0, the standard deviation of unit weight,
// and cofactors, so that M0² Q is the covariance matrix. x is easting, y northing, z height.
//
//   deviation of the position   M0 sqrt(Qxx + Qyy)
//   deviation of the height     M0 sqrt(Qzz)
//
// M0 counts in the unit of the position. Nothing is converted: where heights have another unit, M0 sqrt(Qzz)
// is in that one.
#pragma once

#include <optional>

namespace survey_engine {

struct Accuracy {
  std::optional<double> m0, qxx, qxy, qxz, qyy, qyz, qzz;

  // No value while a part is missing or can't be: M0 must be above 0, cofactors finite and not negative.
  std::optional<double> Position() const;
  std::optional<double> Height() const;

  // A deviation given by hand, 0 or more. No value takes the accuracy away. The other deviation stays.
  void SetPosition(std::optional<double> deviation);
  void SetHeight(std::optional<double> deviation);
};

}  // namespace survey_engine
