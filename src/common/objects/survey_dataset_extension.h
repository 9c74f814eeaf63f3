#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace common {

// What knows the survey datasets of a workspace; null: the survey database isn't installed.
com::Ref<ISurveyDatasetExtension> FindSurveyDatasetExtension(IUnknown* workspace);

}  // namespace common
