// Covariance files of the adjusted coordinates, for other programs.
//
//   Adjora V3.1.5 VAR file
//   $
//   <title>
//   $
//   PROJECTION  None           keywords, padded to 11 characters
//   ELLIPSOID   WGS'84
//   COORDINATES ELL            latitude, longitude, height; or XYZ
//   PHASE       3
//   DIMENSION   3
//   COVMATRIX   REDUCED        a block per station; or FULL
//   LINEARUNIT  0.30480        metres; only when it isn't the metre
//   $
//   <name> <coordinates>       a line per station; of a design three digits: which coordinates are unknowns
//   $
//   <covariances>              lower triangles by rows, numbers of 13 characters
//   $
//
// Output format 1 is the full matrix. Format 3 has it with another head (date, number of stations) and
// mantissas below 1; format 4 in a file of its own, "<name>.tmp", with a line per element.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Each returns false after a message when the file can't be written.
bool WriteFullCovariance(Run& run);      // one solution per coordinate
bool WriteStationCovariances(Run& run);  // needs NormalSystem::Invert

// A number of the file: "  1.23457E+02", or " .123457E+03" with the point first.
std::string ExponentText(double value, bool pointFirst);

}  // namespace netfit
