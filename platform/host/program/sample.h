#pragma once

#include "idl/fieldstore.h"
#include "os/paths.h"

namespace host {

// A small town survey: control points, a quay wall with its computations, one pair of which waits for each
// other.
void CreateSampleDataset(ISurveyDatasetExtension* database);

// A new workspace with that sample. The file appears when it is complete.
void CreateSample(const os::Path& file);

}  // namespace host
