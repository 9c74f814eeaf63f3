// Which survey points the names of a file mean. "P7.55" is point "55" of the survey whose points have the
// prefix "P7", when "." separates prefixes; any other name is one of the survey that the file goes into.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "common/field_files/point_name.h"

namespace exchange {

using common::kLongestPointName;

struct NamedPoint {
  int32_t survey;
  std::u16string name;
  std::u16string text;  // with the prefix of another survey; empty for the target's own
};

class PointNames {
 public:
  enum Refusal : int32_t { kEmpty = -1, kTooLong = -2 };

  PointNames(int32_t target, std::u16string separator,
             std::unordered_map<std::u16string, int32_t> surveyOfPrefix)
      : target_(target), separator_(std::move(separator)), surveyOfPrefix_(std::move(surveyOfPrefix)) {}

  // The place of the point in `points`; equal names are one point. Else a Refusal: a name that is cut could
  // unite two points.
  int32_t Find(std::u16string_view text) { return Find(Read(text)); }
  int32_t Find(NamedPoint point);
  const std::vector<NamedPoint>& points() const { return points_; }

 private:
  NamedPoint Read(std::u16string_view text) const;

  const int32_t target_;
  const std::u16string separator_;
  const std::unordered_map<std::u16string, int32_t> surveyOfPrefix_;
  std::vector<NamedPoint> points_;
  std::unordered_map<std::u16string, int32_t> placeOf_;
};

}  // namespace exchange
