/*
 * Checks how setups are compared by their readings alone, without a survey. Read makes a setup
 * from a short text, so each case is a pair of texts with the expected answer. The tests cover the
 * count of shared sights, the doubtful setups that may be corrected ones, and the pairing of
 * single sights.
 */
#include "exchange_merger/core/known_setup.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

using namespace exchange;

// "1.5: R 0, P 90 99 50": the height of the instrument, then targets with direction, vertical angle and
// distance. "-" is none.
SetupReadings Read(const std::string& text) {
  // A word that is missing at the end of a sight reads as empty, so "R 0" has a direction but
  // neither vertical angle nor distance.
  const auto number = [](const std::string& word) {
    return word.empty() || word == "-" ? std::nullopt : std::optional(std::stod(word));
  };
  SetupReadings setup = {.height = number(text.substr(0, text.find(':')))};
  std::istringstream sights(text.substr(text.find(':') + 1));
  // Nothing behind the colon gives no sight at all: "1.5:" is a setup with a height only.
  for (std::string sight, name; std::getline(sights, sight, ',');) {
    std::istringstream words(sight);
    words >> name;
    SightReadings& read = setup.sights.emplace_back();
    // The code of the first letter serves as the ID of the point, so names must differ in their
    // first letter.
    read.target = name == "-" ? kLost : name[0];
    for (auto& value : read.values) {
      std::string word;
      words >> word;
      value = number(word);
    }
  }
  return setup;
}

TEST(KnownSetup, IsKnownByItsReadings) {
  // Stands for no answer from CountShared, which is something else than 0: setups with 0 shared
  // sights may still be the same, as "1.5:" and "1.5: R 0" are.
  constexpr int kAnother = -1;
  // The numbers show the limits. A direction that is off by 0.000004 is the same reading, one that
  // is off by 0.001 is another. Names count for less: with Q and R exchanged all 3 sights are
  // shared, but a direction of 0 to Q isn't one to R when there is nothing else.
  const struct {
    const char *title, *stored, *given;
    int shared;
  } cases[] = {
      {"once more", "1.5: R 0, P 90 99 50", "1.5: R 0, P 90 99 50", 2},
      {"in other digits", "1.5: R 0, P 90.000004 99 50.0004", "1.5: R 0, P 90 99 50", 2},
      {"goes on", "1.5: R 0, P 90 99 50", "1.5: R 0, P 90 99 50, Q 91 99 60, S 92 99 70", 2},
      {"a sight deleted, the height corrected", "1.6: R 0, P 90 99 50", "1.5: R 0, Q 91 99 60, P 90 99 50",
       2},
      {"all renamed", "1.5: A 0, B 90 99 50", "1.5: R 0, P 90 99 50", 2},
      {"names exchanged", "1.5: Q 0, R 100, P 90 99 50", "1.5: R 0, Q 100, P 90 99 50", 3},
      {"a point deleted", "1.5: R 0, - 90 99 50", "1.5: R 0, P 90 99 50", 2},
      {"one corrected", "1.5: R 0, P 90 99 50, Q 91 99 60, S 92 99 75",
       "1.5: R 0, P 90 99 50, Q 91 99 60, S 92 99 70", 3},
      {"one alike by chance", "1.5: R 0, P 90 99 50, Q 91 99 60", "1.5: R 0, P 90 99 50, Q 91.001 99 60",
       kAnother},
      {"on another day", "1.5: P 90 99 50, Q 91 99 60", "1.5: P 90.001 99 50, Q 91 99 60", kAnother},
      {"a second round in two faces", "1.5: R 0 99 50, P 90 99 60, P 290 301 60, R 200 301 50",
       "1.5: R 0 99 50, P 90 99 60, P 290.001 301 60, R 200.001 301 50", kAnother},
      {"a second round of directions", "1.5: R 0, P 90, P 290, R 200", "1.5: R 0, P 90, P 290, R 200.001",
       kAnother},
      {"to other points", "1.5: R 0, Q 100, P 90 99 50", "1.5: R 0, Q 100, S 91 99 60", kAnother},
      {"to the reference", "1.5: R 0, R 0 99 50, P 90 99 50", "1.5: R 0, R 0 99 50, S 91 99 60", kAnother},
      {"to it at once", "1.5: R 0 99 50, P 90 99 50", "1.5: R 0 99 50, S 91 99 60", kAnother},
      {"to one target", "1.6: A 0 99 50", "1.5: R 0 99 50, P 90 99 50", 1},
      {"directions go on", "1.5: R 0, Q 100", "1.5: R 0, Q 100, P 90 99 50", 2},
      {"from another height", "1.5: R 0, Q 100", "1.6: R 0, Q 100, P 90 99 50", kAnother},
      {"an older file", "1.5: R 0, Q 100, P 90 99 50", "1.6: R 0, Q 100", 2},
      {"oriented only", "1.5: R 0, P 90 99 50", "1.5: R 0", kAnother},
      {"to another reference", "1.5: R 0", "1.5: Q 0", kAnother},
      {"to a lost reference", "1.5: - 0", "1.5: R 0, P 90 99 50", kAnother},
      {"a lost one among others", "1.5: R 0, - 100", "1.5: R 0, Q 100", 2},
      {"taped", "1.5: P - - 10", "1.5: Q - - 10", kAnother},
      {"had ended before the first sight", "1.5:", "1.5: R 0", 0},
      {"entered again", "1.5: R 0, P 90 99 50", "1.5:", 0},
      {"with another height", "1.5: R 0, P 90 99 50", "1.6:", kAnother},
  };
  for (const auto& [title, stored, given, shared] : cases) {
    const auto counted = CountShared(Read(stored), Read(given));
    EXPECT_EQ(counted ? static_cast<int>(*counted) : kAnother, shared) << title;
  }
}

// Sessions share a sight by chance, mostly that to the reference.
TEST(KnownSetup, AnotherOneMayBeItCorrected) {
  const auto stored = Read("1.5: R 0 99 50, P 90 99 60");
  EXPECT_TRUE(MayBeCorrected(stored, Read("1.5: R 0 99 50, P 90 99 65")));
  // Each differs from the stored setup in one more respect than a corrected distance: the height
  // of the instrument, the target S instead of P, or all readings to P.
  for (const char* session :
       {"1.6: R 0 99 50, P 90 99 65", "1.5: R 0 99 50, S 91 99 65", "1.5: R 0, P 91 98 65"})
    EXPECT_FALSE(MayBeCorrected(stored, Read(session))) << session;
}

// Each stored one is a single one of the file; those that fit best come first.
TEST(KnownSetup, SightsArePairedOnce) {
  const auto stored = Read("1.5: A 50, B 50, P 90 99 50, Q 91 99 65, - 92 99 70").sights;
  const auto given = Read("1.5: B 50, A 50, A 50, Q 90 99 50, Q 91 99 60, S 92 99 70").sights;
  using Pairs = std::vector<std::optional<std::size_t>>;
  // One entry for each given sight, with the place of its stored partner. The second A finds its
  // partner taken. "Q 90 99 50" goes to the stored P, whose readings are equal, which leaves the
  // stored Q, with 65 m, for "Q 91 99 60". S gets the sight without a target.
  EXPECT_EQ(PairSights(stored, given), (Pairs{1, 0, {}, 2, 3, 4}));
}

}  // namespace
