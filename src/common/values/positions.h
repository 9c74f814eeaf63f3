// Positions in spatial references: of points, of survey coordinates, as three values.
#pragma once

#include "com/variant.h"
#include "idl/host_geometry.h"
#include "idl/survey_engine.h"

namespace common {

// The outputs may be the inputs. Without x or y only the height is converted; without any value: E_FAIL.
HRESULT ProjectPointCoordinates(IHostSpatialReference* from, const VARIANT& x, const VARIANT& y,
                                const VARIANT& z, IHostSpatialReference* to, VARIANT* outX, VARIANT* outY,
                                VARIANT* outZ);

// Azimuth in radians, [0, 2 pi); 0 when a point is missing.
double AzimuthBetweenPoints(IHostPoint* from, IHostPoint* to);
double AzimuthBetweenPointsGons(IHostPoint* from, IHostPoint* to);
// The same in the spatial reference of `from`. E_FAIL: a position is missing.
HRESULT DirectionBetweenCoordinates(ISurveyCoordinate* from, ISurveyCoordinate* to, double* azimuth);

// Writes the position in these units of its own system, null:
// base units, to `target`; null: to the coordinate.
HRESULT ConvertCoordinateUnits(ISurveyCoordinate* coordinate, IUnitbase* horizontal, IUnitbase* vertical,
                               ISurveyCoordinate* target = nullptr);

// The place of a part's vertex among all vertices; -1: there is none.
int32_t GlobalVertexIndex(IHostGeometry* geometry, int32_t part, int32_t vertex);

}  // namespace common
