// Spatial references of data, and their units of measure.
#pragma once

#include <optional>

#include "com/ref.h"
#include "idl/host_geometry.h"
#include "idl/unitbase.h"

struct IHostDisplay;

namespace common {

// Of a dataset, a survey, a class or a layer; null: it has none.
com::Ref<IHostSpatialReference> ReferenceOf(IUnknown* data);
bool IsSameReference(IHostSpatialReference* a, IHostSpatialReference* b);  // equal, or both missing

// The unit of positions, or of heights. No reference: S_OK and no
// unit. E_FAIL: the reference has no such unit.
HRESULT CreateUnitOfMeasureReference(IHostSpatialReference* reference, bool vertical,
                                     com::Ref<IUnitbase>* unit);

// Metres, for longitudes and latitudes radians, per planar unit; 1 without a unit.
double PlanarUnitFactor(IHostSpatialReference* reference);
double HeightUnitFactor(IHostSpatialReference* reference);  // metres per unit; 1 where heights have none
// What a length in the planar unit of `from` is multiplied by to be in that of `to`: 1 when one has no unit,
// no value between degrees and lengths.
std::optional<double> PlanarUnitRatio(IHostSpatialReference* from, IHostSpatialReference* to);
// The same for heights; no value when one has no unit.
std::optional<double> HeightUnitRatio(IHostSpatialReference* from, IHostSpatialReference* to);

// Whether positions are longitudes and latitudes. False without a reference.
bool IsGeographicDataset(IUnknown* dataset);
bool IsGeographicDisplay(IHostDisplay* display);  // as the map shows them; false for no display

// Changes the geometry's coordinates to these units of its own system; null: metres, for longitudes radians.
// The 2D form leaves heights alone.
HRESULT ProjectGeometryToUnits(IHostGeometry* geometry, IUnitbase* horizontal = nullptr,
                               IUnitbase* vertical = nullptr);
HRESULT ProjectGeometryToUnits2D(IHostGeometry* geometry, IUnitbase* horizontal = nullptr);

}  // namespace common
