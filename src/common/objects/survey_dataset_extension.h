#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace common {

// What knows the survey datasets of a workspace; null: the survey database isn't installed.
com::Ref<ISurveyDatasetExtension> FindSurveyDatasetExtension(IUnknown* workspace);

// Null: there are several, and the IDs of a drawn feature's corners don't tell whose points they belong to.
com::Ref<IHostDataset> OnlySurveyDataset(IUnknown* workspace);

}  // namespace common
