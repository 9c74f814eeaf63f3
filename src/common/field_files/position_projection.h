// Positions from one spatial reference into another, one after the other.
#pragma once

#include <optional>

#include "com/ref.h"
#include "idl/host_geometry.h"
#include "idl/unitbase.h"

namespace common {

struct Position {
  std::optional<double> x, y, z;
  bool IsEmpty() const { return !x && !y && !z; }
};

// What a value is multiplied by to be in another unit; 1 when one of the two has none. No value: they measure
// different things.
std::optional<double> UnitRatio(IUnitbase* from, IUnitbase* to);

// Where one of the two systems is unknown, positions are taken as they stand. A transformation from or to an
// unknown system is a local one and works in metres.
class PositionProjection {
 public:
  // All three may be null.
  PositionProjection(IHostSpatialReference* from, IHostSpatialReference* to,
                     IHostGeoTransformation* transformation);

  // Positions are in the units of `from` before, in those of `to` afterwards. A height alone changes its
  // unit, and moves with a local transformation. False: there is no such place in the other system.
  bool Project(Position* position);
  double accuracyRatio() const { return accuracyRatio_; }  // what M0 is multiplied by

 private:
  bool ProjectHeight(double* height) const;

  com::Ref<IHostSpatialReference> from_, to_;
  com::Ref<IHostGeoTransformation> transformation_;
  bool local_ = false;                          // the transformation knows no system on one side
  bool same_ = false;                           // nothing to do
  double planarMetres_ = 1, heightMetres_ = 1;  // of the known system, for local transformations
  double heightRatio_ = 1;
  double accuracyRatio_ = 1;
  com::Ref<IHostPoint> point_;
};

bool IsKnownReference(IHostSpatialReference* reference);  // it has a coordinate system

struct PositionUnits {
  com::Ref<IUnitbase> planar, vertical;
};
// Of positions in the file's system; where one of the two is unknown, they are those of the survey as they
// stand. A site's own grid, without a system, counts in metres as it does in forms and computations.
PositionUnits UnitsInFile(IHostSpatialReference* file, IHostSpatialReference* survey);

}  // namespace common
