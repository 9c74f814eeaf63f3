// The way of shapes into a table and out of it: projected into the table's spatial reference, checked against
// its domain, and stored with their extent beside them.
#pragma once

#include "geodb/core/database.h"
#include "geometry/geometry_state.h"

namespace geodb {

class ShapeColumn {
 public:
  ShapeColumn(int shapeType, com::Ref<IHostSpatialReference> reference);

  const com::Ref<IHostSpatialReference>& reference() const { return reference_; }

  // `extent` gets xmin, ymin, xmax, ymax. Null clears all.
  HRESULT Encode(IHostGeometry* shape, Value* blob, Value extent[4]);
  // In `output`, or as stored when that is null.
  HRESULT Decode(const Value& blob, IHostSpatialReference* output, com::Ref<IHostGeometry>* shape);

 private:
  bool IsOurs(IHostSpatialReference* reference);

  const geometry::ShapeType type_;
  const com::Ref<IHostSpatialReference> reference_;
  std::optional<Extent> domain_;
  com::Ref<IHostSpatialReference> compared_;  // loops use one object, often for the table's own reference
  bool isEqual_ = false;
};

// What a spatial filter asks for, in the reference of a table.
class SpatialTest {
 public:
  // S_FALSE: no restriction.
  HRESULT Set(IHostGeometry* geometry, int32_t relation, IHostSpatialReference* reference);
  const Extent* extent() const { return active_ ? &extent_ : nullptr; }
  bool exact() const { return exact_; }  // the extent alone doesn't tell
  bool Accepts(const Value& blob) const;

 private:
  bool active_ = false, exact_ = false, within_ = false;
  Extent extent_{};
  geometry::Shape shape_;
  com::Ref<IHostSpatialReference> boxReference_, reference_;  // of a box that is torn in the table's
};

}  // namespace geodb
