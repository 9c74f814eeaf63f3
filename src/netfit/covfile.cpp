/*
 * Reports each covariance output as not implemented and returns the result of Error.
 */
#include "netfit/covfile.h"

namespace netfit {

bool WriteFullCovariance(Run& run) { return Error(run, "fullvarmatrix", Text::NotImplemented); }

bool WriteStationCovariances(Run& run) { return Error(run, "varmatrix", Text::NotImplemented); }

}  // namespace netfit
