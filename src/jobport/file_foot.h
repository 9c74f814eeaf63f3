#pragma once

#include "idl/host_geometry.h"
#include "jobport/core/job.h"

namespace jobport {

// There are two feet, and files only say "foot". They mean that of their reference, else the US survey foot.
// In metres.
double FootOf(IHostSpatialReference* reference, double otherwise = kUSSurveyFoot);
// People can choose one foot only. It means that of the reference, too.
double LengthOf(IHostSpatialReference* reference, double chosen);

}  // namespace jobport
