#pragma once

#include <ostream>

#include "idl/fieldstore.h"

namespace program {

// Prints the survey datasets of a workspace: folders with their surveys, classes with their number of
// objects, and the order in which each survey's computations have to run.
void ListSurveys(ISurveyDatasetExtension* database, std::ostream& out);

}  // namespace program
