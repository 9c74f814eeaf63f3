// What an import makes of the coordinates that a file has for a known point, on plain numbers.
//
//   the file has                                      the coordinate
//   any, and the point's own survey has none          joins the mean in which the point lies
//   what the point has, rounded or left out in part   is dropped
//   the height that the point lacks                   joins; another position stands beside, alone
//   a position, and the point has a height only       joins; another height stands beside, alone
//   the accuracy that control lacks                   is dropped; the one of the former list gets that
//   something else                                    stands beside, left out of the mean; joins in an update
//
// So nothing but an update moves a known point. It isn't completed if somebody has fixed where it lies
// or left that out of the mean, nor by the height of a place more than 5 cm away: another point may be meant.
// A height of 0 beside a position is what many files have for none.
#pragma once

#include <vector>

#include "common/values/weighted_mean.h"

namespace exchange {

class KnownPoint {
 public:
  enum class Use { kDropped, kJoins, kJoinsInPart, kStandsBeside };

  // What three decimals of a metre leave out, in the units of the reference: files are in other units and
  // systems, too.
  struct Rounding {
    double easting = 0, northing = 0, height = 0;
  };

  // All in one reference. `place`: where the point lies. `coordinates`: what it has, without means; for an
  // import into its own survey only those of that. `isControl`: a list put it there, and the file is one.
  KnownPoint(const common::CoordinateValues& place, std::vector<common::CoordinateValues> coordinates,
             bool liesInMean, bool isControl, const Rounding& rounding)
      : place_(place),
        rounding_(rounding),
        coordinates_(std::move(coordinates)),
        isEmpty_(coordinates_.empty()),
        liesInMean_(liesInMean),
        isControl_(isControl) {}

  // Leaves in `given` what is to be stored. The next coordinate of the file is compared with that, too.
  Use Add(common::CoordinateValues* given, bool update);
  // What of the last one hasn't joined.
  const common::CoordinateValues& rest() const { return rest_; }
  const common::CoordinateValues& place() const { return place_; }
  bool LiesAt(const common::CoordinateValues& given) const {  // but for what the file has rounded
    return HasPosition(place_, given) && HasHeight(place_, given);
  }
  bool Lacks(const common::CoordinateValues& given) const;  // of control also another accuracy

 private:
  bool HasPosition(const common::CoordinateValues& stored, const common::CoordinateValues& given) const;
  bool HasHeight(const common::CoordinateValues& stored, const common::CoordinateValues& given) const;
  bool IsNear(const common::CoordinateValues& given) const;
  bool Has(const common::CoordinateValues& given, bool update) const;
  Use Complete(common::CoordinateValues* given);

  common::CoordinateValues place_;  // with what has completed it since
  common::CoordinateValues rest_;
  const Rounding rounding_;
  std::vector<common::CoordinateValues> coordinates_;
  const bool isEmpty_, liesInMean_, isControl_;
};

}  // namespace exchange
