#include "exchange_merger/core/known_setup.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace exchange {
namespace {

constexpr double kAngle = 5.6e-6;  // as `kLength`, in gon: a hundred thousandth of a degree

bool AreEqual(const std::optional<double>& a, const std::optional<double>& b, double rounding) {
  return a.has_value() == b.has_value() && (!a || std::fabs(*a - *b) <= rounding);
}

// None is 0. What the file doesn't say may have been added since.
template <class T>
bool IsOther(const std::optional<T>& stored, const std::optional<T>& given, double rounding) {
  return given && std::fabs(stored.value_or(0) - *given) > rounding;
}

}  // namespace

bool HaveSameReadings(const SightReadings& a, const SightReadings& b) {
  return AreEqual(a.values[0], b.values[0], kAngle) && AreEqual(a.values[1], b.values[1], kAngle) &&
         AreEqual(a.values[2], b.values[2], kLength);
}

bool IsCorrected(const SightReadings& stored, const SightReadings& given) {
  return !HaveSameReadings(stored, given) || IsOther(stored.rodHeight, given.rodHeight, kLength) ||
         !std::ranges::equal(stored.offsets, given.offsets,
                             [](auto there, auto its) { return !IsOther(there, its, 0); });
}

bool IsCorrected(const SetupReadings& stored, const SetupReadings& given) {
  return given.height && !AreEqual(stored.height, given.height, kLength);
}

std::vector<std::optional<std::size_t>> PairSights(const std::vector<SightReadings>& stored,
                                                   const std::vector<SightReadings>& given) {
  using Sight = const SightReadings&;
  std::vector<std::optional<std::size_t>> pairs(given.size());
  std::vector<bool> isTaken(stored.size());
  const auto pair = [&](auto fits) {
    for (std::size_t i = 0; i < given.size(); ++i) {
      for (std::size_t j = 0; j < stored.size() && !pairs[i]; ++j) {
        if (isTaken[j] || !fits(stored[j], given[i])) continue;
        pairs[i] = j;
        isTaken[j] = true;
      }
    }
  };
  pair([](Sight there, Sight its) { return there.target == its.target && HaveSameReadings(there, its); });
  // Deleted or renamed targets. Taped distances are often the same.
  pair([](Sight there, Sight its) {
    return (there.target == kLost || its.values[0]) && HaveSameReadings(there, its);
  });
  pair([](Sight there, Sight its) { return there.target == its.target; });  // corrected readings
  return pairs;
}

std::optional<std::size_t> CountShared(const SetupReadings& stored, const SetupReadings& given) {
  const std::size_t all = stored.sights.size(), its = given.sights.size();
  const bool hasHeight = !IsCorrected(stored, given);
  std::size_t same = 0, named = 0, measured = 0, corrected = 0;
  std::set<int32_t> targets;  // of the same
  const auto pairs = PairSights(stored.sights, given.sights);
  for (std::size_t i = 0; i < its; ++i) {
    if (!pairs[i]) continue;
    const SightReadings &there = stored.sights[*pairs[i]], &sight = given.sights[i];
    if (!HaveSameReadings(there, sight)) {
      ++corrected;
      continue;
    }
    ++same;
    named += there.target == sight.target;
    targets.insert(sight.target);
    measured += sight.values[1] || sight.values[2];
  }
  const bool isPart = same == its, isWhole = same == all, areSeveral = targets.size() > 1;
  const bool isKnown = measured > 0 ? (areSeveral ? measured > corrected : isPart || isWhole)
                                    : (areSeveral && isPart) || (hasHeight && (named == all || its == 0));
  return isKnown ? std::optional(same) : std::nullopt;
}

bool MayBeCorrected(const SetupReadings& stored, const SetupReadings& given) {
  std::size_t same = 0, corrected = 0;
  const auto pairs = PairSights(stored.sights, given.sights);
  for (std::size_t i = 0; i < pairs.size(); ++i) {
    if (!pairs[i]) continue;
    const SightReadings& sight = given.sights[i];
    if (!HaveSameReadings(stored.sights[*pairs[i]], sight)) {
      ++corrected;
    } else if (sight.values[0] && sight.values[1] && sight.values[2]) {
      ++same;
    }
  }
  return corrected > 0 && same >= corrected && !IsCorrected(stored, given);
}

}  // namespace exchange
