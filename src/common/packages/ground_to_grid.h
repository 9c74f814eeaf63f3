// How a survey's measurements become lengths and directions of its grid. People may change this at any time,
// so it is asked for at each computation.
#pragma once

#include "idl/fieldstore.h"

namespace common {

struct GroundToGrid {
  double scale = 1;     // for lengths
  double rotation = 0;  // radians, added to directions
};

// A value that is missing, no number or, for the scale, 0 changes nothing.
GroundToGrid GetGroundToGrid(ISurvey* survey);

}  // namespace common
