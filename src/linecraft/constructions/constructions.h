// The constructions of single points and intersections.
#pragma once

#include <memory>

#include "linecraft/tools/construction.h"

namespace linecraft {

std::unique_ptr<const Construction> NewDirectionDistance();      // from a point
std::unique_ptr<const Construction> NewDeflectionAngle();        // turned from a known direction
std::unique_ptr<const Construction> NewDeltaXY();                // by coordinate differences
std::unique_ptr<const Construction> NewDirectionIntersection();  // of two lines, which may be moved sideways
std::unique_ptr<const Construction> NewDirectionDistanceIntersection();  // of a line and a circle
std::unique_ptr<const Construction> NewDistanceIntersection();           // of two circles

}  // namespace linecraft
