#include "netfit/report.h"

namespace netfit {

bool OpenReport(Run& run, std::string_view extension) {
  const std::string path = run.settings.projectFile + std::string(extension);
  run.report = OpenTextFile(path);
  return run.report ? true : Error(run, "main", Text::OpenOf, path, Text::ForOutputFailed);
}

void WriteBanner(Run& run, Text, Text, Text, Text) { Error(run, "main", Text::NotImplemented); }

void WriteSummary(Run& run) { Error(run, "main", Text::NotImplemented); }

void WriteLoopSettings(Run& run) { Error(run, "main", Text::NotImplemented); }

void WriteEndOfFile(Run& run) { Error(run, "main", Text::NotImplemented); }

}  // namespace netfit
