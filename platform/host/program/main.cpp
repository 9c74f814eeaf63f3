// Shows the surveys of a workspace file. A file that doesn't exist yet is created with a sample.
#include <iostream>

#include "com/module.h"
#include "host/program/sample.h"
#include "host/program/survey_listing.h"
#include "host/program/workspace_file.h"
#include "os/files.h"
#include "os/process.h"
#include "os/text.h"

namespace {

constexpr char kUsage[] =
    "Usage: ./run [FILE]\n"
    "Shows the surveys in the workspace FILE. If there is no such file, it is created with a sample survey\n"
    "dataset. Without FILE the sample in the user's data folder is shown.\n";

// One that was cut short is removed: it would pass for the user's own next time.
void CreateSample(const os::Path& file, IHostWorkspace* workspace) {
  try {
    host::CreateSampleDataset(host::SurveyDatabaseOf(workspace));
  } catch (...) {
    (void)os::DeleteFile(file);
    throw;
  }
}

void Show(const os::Path& file) {
  const bool isNew = !os::FileExists(file);
  const auto workspace = isNew ? host::CreateWorkspace(file) : host::OpenWorkspace(file);
  if (isNew) CreateSample(file, workspace);
  std::cout << "Workspace " << file.Native() << (isNew ? " (new, with a sample)" : "") << "\n\n";
  host::ListSurveys(host::SurveyDatabaseOf(workspace), std::cout);
}

}  // namespace

int main(int count, char** arguments) {
  const std::string first = count > 1 ? arguments[1] : "";
  if (first == "--help" || first == "-h") {
    std::cout << kUsage;
    return 0;
  }
  if (count > 2 || first.starts_with("-")) {
    std::cerr << kUsage;
    return 2;
  }
  int result = 0;
  try {
    os::Path file(os::FromUtf8(first));
    if (first.empty()) {
      const os::Path folder = os::UserDataFolder() / u"benchwise";
      if (const os::Status made = os::CreateFolders(folder); !made.ok())
        throw std::runtime_error(os::ToUtf8(made.message()));
      file = folder / u"sample.gdb";
    }
    Show(file);
  } catch (const std::exception& problem) {
    std::cerr << problem.what() << '\n';
    result = 1;
  }
  com::ReleaseSingletons();
  return result;
}
