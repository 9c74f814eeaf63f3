// Workspace files, and the survey database in them.
#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_workspace.h"
#include "os/paths.h"

namespace program {

// A failure for people: what was tried, and what the component said about it.
class Problem : public std::runtime_error {
 public:
  Problem(const std::string& attempt, HRESULT result);
};

// Goes on only after success.
inline void Do(const std::string& attempt, HRESULT result) {
  if (FAILED(result)) throw Problem(attempt, result);
}

com::Ref<IHostWorkspace> OpenWorkspace(const os::Path& file);
com::Ref<IHostWorkspace> CreateWorkspace(const os::Path& file);
com::Ref<ISurveyDatasetExtension> SurveyDatabaseOf(IHostWorkspace* workspace);
// The names of its survey datasets, then of its feature classes.
std::vector<com::Ref<IHostName>> DatasetsOf(IHostWorkspace* workspace);

}  // namespace program
