/*
 * Works out where a conflict lies in the map's coordinates each time it is asked, on a clone,
 * because Project changes the point it is called on and the conflict's own must keep its
 * reference.
 */
#include "linkwright/link_conflict.h"

#include <limits>

#include "idl/host_clone.h"

namespace linkwright {

com::Ref<IHostPoint> LinkConflict::PositionIn(IHostSpatialReference* map) const {
  com::Ref<IHostClone> copy;
  if (!position_ || FAILED(position_.As<IHostClone>()->Clone(copy.Out()))) return nullptr;
  const auto position = copy.As<IHostPoint>();
  return SUCCEEDED(position->Project(map)) ? position : nullptr;
}

StoredConflict LinkConflict::Stored(IHostSpatialReference* map) const {
  constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
  // The NaNs stay when PositionIn gives null, so a conflict without a usable position is still
  // stored with its type and key.
  StoredConflict stored{.type = type_, .key = key_, .x = kNone, .y = kNone, .z = kNone};
  if (const auto position = PositionIn(map)) {
    position->get_X(&stored.x);
    position->get_Y(&stored.y);
    position->get_Z(&stored.z);
  }
  return stored;
}

}  // namespace linkwright
