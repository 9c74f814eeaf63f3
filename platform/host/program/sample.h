#pragma once

#include "idl/fieldstore.h"

namespace host {

// A small town survey: control points, a quay wall with its computations, one pair of which waits for each
// other.
void CreateSampleDataset(ISurveyDatasetExtension* database);

}  // namespace host
