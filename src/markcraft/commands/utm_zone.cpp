/*
 * For a place, picks the UTM zone of its longitude as a plane, and tells from an easting how much
 * that plane stretches lengths.
 */
#include "markcraft/commands/utm_zone.h"

#include <algorithm>
#include <cmath>

#include "com/module.h"
#include "idl/host_clone.h"

namespace markcraft {

com::Ref<IHostSpatialReference> ZoneOf(IHostPoint* place) {
  constexpr int kWgs84 = 4326, kFirstZone = 32601, kZones = 60;
  com::Ref<IHostSpatialReferenceFactory> factory;
  com::Ref<IHostSpatialReference> degrees, zone;
  com::Ref<IHostClone> copy;
  double longitude = 0;
  const auto original = com::Query<IHostClone>(place);
  if (!original || FAILED(original->Clone(copy.Out())) ||
      FAILED(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory)) ||
      FAILED(factory->CreateGeographicCoordinateSystem(kWgs84, degrees.Out())))
    return nullptr;
  // Project changes a point in place, so the copy is moved and the caller's point keeps its
  // reference.
  const auto moved = copy.As<IHostPoint>();
  if (FAILED(moved->Project(degrees)) || FAILED(moved->get_X(&longitude)) || !std::isfinite(longitude))
    return nullptr;
  // Longitude 9 gives 31.5, so index 31 and zone 32632; 180 would give 60 and is clamped to 59.
  const int index = std::clamp(static_cast<int>((longitude + 180) / 360 * kZones), 0, kZones - 1);
  factory->CreateProjectedCoordinateSystem(kFirstZone + index, zone.Out());
  return zone;
}

double ZoneScale(double easting) {
  constexpr double kInMiddle = 0.9996, kEarthRadius = 6371007;
  return kInMiddle * std::cosh((easting - 500000) / (kInMiddle * kEarthRadius));
}

}  // namespace markcraft
