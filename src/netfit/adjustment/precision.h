// Precision of the adjusted network: standard deviations, covariances, standard ellipses of stations and of
// the station pairs that an observation connects. In free networks also criterion circles: the precision that
// a network of this size should have, whose variance grows with the distance (Baarda 1973).
#pragma once

#include "netfit/state.h"

namespace netfit {

// Standard ellipse of a covariance: nn, ne, ee.
Ellipse EllipseOf(double nn, double ne, double ee);

// Fills the unknowns' standard deviations, `results` and `connections` from the cofactors.
void FindPrecision(Run& run);

// Criterion radii of all stations with a result, relative to the two stations that hold the datum.
void FindCriterionCircles(Run& run);

// The connection of two stations in either order, or null.
const Connection* FindConnection(const Run& run, uint32_t from, uint32_t to);

}  // namespace netfit
