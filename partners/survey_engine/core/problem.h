// Why nothing could be computed. Computations throw it; the methods turn it into a result code and a sentence
// that names the point.
#pragma once

#include <exception>
#include <string>
#include <vector>

namespace survey_engine {

// Translations find their texts by these numbers.
enum class Problem {
  // Something is missing.
  kNoSetups,
  kNoStationPosition,
  kNoOrientation,
  kNoPlace,          // too few known points, or they don't fix the place
  kNoBackSight = 5,  // a traverse station that doesn't look back
  kNoForwardSight,   // or not ahead, with a distance
  kNoEndPosition,
  kEndNotReached,
  kGeographic,
  // There is no solution.
  kBadValue,
  kStraightTraverse,
  kNotConverging,
  kNoFolder,
  kKernel,         // `detail` tells
  kTooManySetups,  // on one point of a network
  kOpposite,       // directions contradict each other by half a circle
  kOppositeEnd,    // those along a traverse contradict the known ones at its end so
  kMisplaced,      // a known point, as its measurements have it
  kWrongSight,     // as all others have it
};

class Trouble : public std::exception {
 public:
  // `point` is a number of the computation's input; -1: none.
  explicit Trouble(Problem problem, int point = -1, std::string detail = {})
      : problem(problem), point(point), detail(std::move(detail)) {}
  Trouble(Problem problem, int point, std::vector<int> targets)
      : problem(problem), point(point), targets(std::move(targets)) {}
  const char* what() const noexcept override { return "nothing could be computed"; }

  Problem problem;
  int point;
  std::string detail;
  std::vector<int> targets;  // of sights from there, by the caller's numbers
};

inline bool IsIncomplete(Problem problem) { return problem < Problem::kBadValue; }

}  // namespace survey_engine
