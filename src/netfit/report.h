// Frame of the report files: banner, project summary, end.
#pragma once

#include "netfit/state.h"

namespace netfit {

inline constexpr std::string_view kVersion = "3.1.5";

// Opens the run's report: the project file with this extension. False after a message.
bool OpenReport(Run& run, std::string_view extension);

void WriteBanner(const Run& run, Text title, Text line2, Text line3, Text line4);
void WriteSummary(const Run& run);       // of the input check
void WriteLoopSettings(const Run& run);  // of the loops
// Ends and closes the report; false after a message when not all of it could be written.
bool FinishReport(Run& run);

}  // namespace netfit
