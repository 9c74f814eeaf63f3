// Which coordinates a point takes over from one that is merged into it, on plain values.
//
// The merged point lies in the mean of what the two points were: of each the current coordinate, or what
// that is the mean of. Means aren't taken over, they are made anew. So is what one computation has made for
// both points: from now on it makes one, and the other would stay as it is for good. What people have left
// out stays out. In surveys that only the vanishing point had coordinates in, the user's choices stay: which
// coordinate is current, and whether it counts on the map.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "idl/markwork.h"

namespace markcraft {

struct MergedCoordinate {
  int32_t survey = -1;
  int32_t role = voskSurveyKVPointRoleNotCurrentCoord;
  bool active = true;    // counts on the map while it is current
  bool included = true;  // in the mean
  bool mean = false;
  // What makes it anew with each run: a computation, and the sight in it.
  struct Maker {
    int32_t computation = -1, computationClass = -1, sight = -1;
    bool operator==(const Maker&) const = default;
  };
  std::optional<Maker> maker;

  bool IsCurrent() const { return role != voskSurveyKVPointRoleNotCurrentCoord; }
  bool IsFixed() const { return role == voskSurveyKVPointRoleCurrentCoordFixed; }
  // By people, though it may be all that the point has. Imports leave out theirs on their own.
  bool IsLeftOut() const { return maker && !included && !IsFixed(); }
};

struct MergedPoint {
  int32_t survey = -1;  // its own
  std::vector<MergedCoordinate> coordinates;

  // The place of its current coordinate in its own survey.
  std::optional<std::size_t> Current() const;
};

struct MergePlan {
  struct Copy {
    std::size_t coordinate;
    bool included;
  };
  struct Choice {
    int32_t survey;
    std::optional<std::size_t> fixed;  // the copy of this one, or the new mean, is current for good
    bool active;
  };
  std::vector<Copy> copies;             // of the vanishing point's coordinates
  std::optional<std::size_t> included;  // of the other one's: takes part in the mean now
  std::vector<Choice> choices;
};

MergePlan PlanMerge(const MergedPoint& from, const MergedPoint& to);

}  // namespace markcraft
