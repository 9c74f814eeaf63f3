// A spatial reference in words, a line for each thing that it has:
//
//   Name: WGS 84
//   Angular Unit: degree (0.017453)
//   Datum: World Geodetic System 1984
//     Spheroid: WGS 84
//       Semimajor Axis: 6378137.000000
#pragma once

#include <string>

#include "idl/host_spatial_reference.h"

namespace common {

// Numbers of the calling deliverable's texts.
struct ReferenceLabels {
  int name, alias, abbreviation, remarks;
  int angularUnit, primeMeridian, datum, spheroid, semimajorAxis, semiminorAxis, inverseFlattening;
  int projection, parameters, linearUnit, geographicSystem;
};

// Without details the name alone. Empty without a reference.
std::u16string DescribeReference(IHostSpatialReference* reference, const ReferenceLabels& labels,
                                 bool details);

}  // namespace common
