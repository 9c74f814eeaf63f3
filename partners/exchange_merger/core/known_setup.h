// Whether a setup of a file is one that the survey has, on plain numbers. It is known by what the instrument
// read, since no two sessions read the same.
//
//   the same in both              it is that setup if
//   several targets, measured     more sights are measured than were corrected
//   a single one, measured        one of both has nothing else
//   directions alone              there are several, and the file has nothing else; or the survey has nothing
//                                 else, and the names and the height are the same, too
//   nothing                       one of both has no sights, and the height is the same
//
// Measured: with a distance or a vertical angle. One such sight is enough.
//
// Files go on, and people delete sights: either may have more than the other. The reference point is sighted
// in each session. Its direction is set by hand, mostly to 0; then those of other known points are often the
// same, too, and now and then its distance. Two sessions may differ in a single reading. So a setup with few
// sights comes again when one of them was corrected, which the log tells: better than to lose a session.
// Dates say nothing: many files have none, and then theirs is that of the file.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace exchange {

constexpr int32_t kLost = 0;  // instead of a point's unique ID: somebody has deleted it

// Half of the last digit that files have of lengths. What was read in other units or computed has more.
constexpr double kLength = 5.01e-4;

struct SightReadings {
  int32_t target = kLost;
  std::array<std::optional<double>, 3> values;  // direction, vertical angle, slope distance
  // Typed by people, who correct them later.
  std::optional<double> rodHeight;
  std::array<std::optional<float>, 3> offsets;  // stored so
};

struct SetupReadings {
  std::optional<double> height;  // of the instrument
  std::vector<SightReadings> sights;
};

// By `values`.
bool HaveSameReadings(const SightReadings& a, const SightReadings& b);
// Whether the survey has something else than the file. What a file lacks may have been added since.
bool IsCorrected(const SightReadings& stored, const SightReadings& given);
bool IsCorrected(const SetupReadings& stored, const SetupReadings& given);  // but for its sights

// For each sight of a file its place among the stored ones, if it is there. None is there for two.
std::vector<std::optional<std::size_t>> PairSights(const std::vector<SightReadings>& stored,
                                                   const std::vector<SightReadings>& given);

// How many sights tell that it is that setup. Nothing: it is another one.
std::optional<std::size_t> CountShared(const SetupReadings& stored, const SetupReadings& given);

// Whether another one may be it nevertheless, with other readings to some of its targets. Sessions that share
// a sight by chance have another height, or other targets.
bool MayBeCorrected(const SetupReadings& stored, const SetupReadings& given);

}  // namespace exchange
