#include "linkwright/link_conflict.h"

#include <limits>

namespace linkwright {

StoredConflict LinkConflict::Stored() const {
  constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
  StoredConflict stored{.type = type_, .key = key_, .x = kNone, .y = kNone, .z = kNone};
  if (position_) {
    position_->get_X(&stored.x);
    position_->get_Y(&stored.y);
    position_->get_Z(&stored.z);
  }
  return stored;
}

}  // namespace linkwright
