/*
 * Builds the lists of units and roundings for an export and picks the places to propose in them.
 * OfferPair collects the pairs of a format, AllRoundings gives the full range, and Propose finds
 * the unit before it leaves the rounding to ProposeRounding.
 */
#include "transferdesk/core/unit_choices.h"

#include <algorithm>
#include <numeric>

namespace transferdesk {

std::u16string RoundingText(int decimals) {
  // 3 gives "0.001" and 1 gives "0.1"; zero or less gives "1.0".
  if (decimals <= 0) return u"1.0";
  return u"0." + std::u16string(static_cast<std::size_t>(decimals - 1), u'0') + u"1";
}

std::vector<int> AllRoundings(bool anglePositions) {
  // One more than the most decimals, because zero counts too: 0 to 6, or 0 to 9 for angles.
  std::vector<int> all(static_cast<std::size_t>(anglePositions ? kMostAngleDecimals : kMostDecimals) + 1);
  std::iota(all.begin(), all.end(), 0);
  return all;
}

void OfferPair(std::u16string_view unit, int rounding, std::vector<OfferedUnit>* units) {
  auto place = std::ranges::find(*units, unit, &OfferedUnit::name);
  // insert gives the place of the new entry, so `place` holds even if the vector moved. The pairs
  // m 3, ft 2, m 2, m 3 become m with 3 and 2, ft with 2.
  if (place == units->end()) place = units->insert(place, {std::u16string(unit), {}});
  if (std::ranges::find(place->roundings, rounding) == place->roundings.end())
    place->roundings.push_back(rounding);
}

std::size_t ProposeRounding(const std::vector<int>& roundings, std::optional<int> wanted, int usual) {
  // With roundings 2 and 3, wanted 5 and usual 3, the answer is place 1. If neither is there it is
  // place 0.
  for (const int rounding : {wanted.value_or(usual), usual}) {
    const auto found = std::ranges::find(roundings, rounding);
    if (found != roundings.end()) return static_cast<std::size_t>(found - roundings.begin());
  }
  return 0;
}

ProposedUnit Propose(const std::vector<OfferedUnit>& units, std::u16string_view chosen,
                     const RememberedUnit& remembered, std::size_t usualUnit, bool unitCounts, int usual) {
  const auto found = std::ranges::find(units, chosen, &OfferedUnit::name);
  const std::size_t unit = found == units.end() ? usualUnit : static_cast<std::size_t>(found - units.begin());
  const bool known = units[unit].name == remembered.name;
  return {unit, ProposeRounding(units[unit].roundings,
                                known || !unitCounts ? remembered.rounding : std::nullopt, usual)};
}

}  // namespace transferdesk
