// Units and roundings that an export offers for one kind of value, and which of them to propose. A rounding
// is a number of decimals; people see "0.001".
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace transferdesk {

// All formats write these. Positions in degrees need more: six decimals are eleven centimetres.
inline constexpr int kMostDecimals = 6, kMostAngleDecimals = 9;

inline constexpr double kBetweenFeet = 1e-5;  // all kinds of foot differ by less, in parts of one

struct OfferedUnit {
  std::u16string name;
  std::vector<int> roundings;
};

std::u16string RoundingText(int decimals);
std::vector<int> AllRoundings(bool anglePositions);
// A format tells every pair by itself; the order of the first mentions stays.
void OfferPair(std::u16string_view unit, int rounding, std::vector<OfferedUnit>* units);

// Of the last export.
struct RememberedUnit {
  std::u16string name;  // empty: nothing was remembered
  std::optional<int> rounding;
};

struct ProposedUnit {
  std::size_t unit = 0;
  std::size_t rounding = 0;
};
// `chosen`: the name of a unit. `usualUnit`: the place of the one for who hasn't chosen any. `unitCounts`: a
// rounding of another unit means another accuracy, so it is remembered only with its own. `units` isn't
// empty.
ProposedUnit Propose(const std::vector<OfferedUnit>& units, std::u16string_view chosen,
                     const RememberedUnit& remembered, std::size_t usualUnit, bool unitCounts, int usual);
// For a unit that was just chosen: the same rounding if it has it.
std::size_t ProposeRounding(const std::vector<int>& roundings, std::optional<int> wanted, int usual);

}  // namespace transferdesk
