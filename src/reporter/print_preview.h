// The window in which a report is looked at, page by page as it will be printed, and from which it is
// printed.
#pragma once

#include "os/paths.h"
#include "reporter/styles.h"
#include "ui/types.h"

namespace reporter {

struct PreviewParameters {
  os::Path source;  // the report as HTML
  PageFiles files;
  bool automaticBreaks = false;
};

// Returns when the user closes it.
void ShowPrintPreview(ui::HWND owner, const PreviewParameters& parameters);

}  // namespace reporter
