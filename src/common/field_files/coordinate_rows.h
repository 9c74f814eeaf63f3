// The coordinates of points as a file gets them: in its spatial reference, in the units that the user chose.
#pragma once

#include <functional>
#include <vector>

#include "common/field_files/converter_settings.h"
#include "common/field_files/position_projection.h"

struct IHostCancelTracker;
struct IKVPoint;

namespace common {

struct CoordinateUnit {
  com::Ref<IUnitbase> unit;
  int32_t precision = 0;  // decimals
};
// That of geographic or projected coordinates, whichever the file's reference asks for; the other one when
// only that was chosen. E_FAIL: none was.
HRESULT GetCoordinateUnit(ISurveyExportSettings* settings, CoordinateUnit* unit);

// A coordinate of a point. Easting and northing are both there or both missing.
struct CoordinateRow {
  com::Borrowed<IDXDataObjectSet> set;
  com::Borrowed<IDXDataObject> coordinate;
  Position position;
  // In the planar unit of the file's reference, as readers take it. Between degrees and lengths it stays.
  std::optional<double> m0;
};

class CoordinateRows {
 public:
  // Reads the file's reference, the transformation and the unit from the settings.
  HRESULT Open(IDataObjectContainer* container, ISurveyExportSettings* settings);
  const CoordinateUnit& unit() const { return unit_; }

  // All coordinates of a point, set after set; `write` ends it with a failure. `refused` hears of those that
  // have no place in the file's reference.
  HRESULT ForEach(IDXDataObject* point, const std::function<HRESULT(const CoordinateRow&)>& write,
                  const std::function<void()>& refused);

  // The same for the points of all sets. E_ABORT: cancelled.
  HRESULT ForEachPoint(IHostCancelTracker* tracker,
                       const std::function<HRESULT(IKVPoint*, const CoordinateRow&)>& write,
                       const std::function<void()>& refused);

 private:
  struct Source {
    com::Ref<IDXDataObjectSet> set;
    int32_t easting, northing, height, m0;  // fields
    PositionProjection projection;
    double planarRatio, heightRatio;  // from the file's reference into the chosen unit
  };
  com::Borrowed<IDataObjectContainer> container_;
  CoordinateUnit unit_;
  std::vector<Source> sources_;
};

}  // namespace common
