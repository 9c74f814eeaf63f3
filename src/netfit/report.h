// Frame of the report files: banner, project summary, end.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Opens the run's report: the project file with this extension. False after a message.
bool OpenReport(Run& run, std::string_view extension);

void WriteBanner(Run& run, Text title, Text line2, Text line3, Text line4);
void WriteSummary(Run& run);
void WriteLoopSettings(Run& run);
void WriteEndOfFile(Run& run);

}  // namespace netfit
