/*
 * Finds the stretch of pieces between two linked vertices around a clicked one, and tells at which
 * end of a way it fits.
 */
#include "linecraft/stationing/station_way.h"

namespace linecraft {

Stretch FindStretch(std::span<const Piece> pieces, std::size_t clicked) {
  Stretch stretch{.first = clicked, .last = clicked};
  while (pieces[stretch.first].from <= 0 && stretch.first > 0) --stretch.first;
  while (pieces[stretch.last].to <= 0 && stretch.last + 1 < pieces.size()) ++stretch.last;
  stretch.from = pieces[stretch.first].from;
  stretch.to = pieces[stretch.last].to;
  return stretch;
}

Joint JointOf(const Stretch& stretch, int32_t wayFrom, int32_t wayTo) {
  if (!stretch.IsWay() || wayFrom <= 0 || wayTo <= 0 || wayFrom == wayTo) return Joint::kNone;
  // To a way from 3 to 7, a stretch from 7 to 9 joins at the back.
  if (stretch.from == wayTo) return Joint::kBack;
  return stretch.to == wayFrom ? Joint::kFront : Joint::kNone;
}

}  // namespace linecraft
