// Pages on the screen and on paper.
#pragma once

#include <span>

#include "html/pages.h"
#include "os/status.h"

namespace html {

// With the page's corner at the context's zero point; `zoom` 1 shows it in its true size.
HTML_EXPORT void PaintOnScreen(const Page& page, ui::HDC dc, double zoom);

// A PDF file, written in one go: a failure leaves an old one as it was.
HTML_EXPORT os::Status WritePdf(std::span<const Page> pages, const Paper& paper, const os::Path& file);

}  // namespace html
