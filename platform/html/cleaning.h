// HTML from outside, made ready for the layout: closed and nested properly, with a text for each picture that
// can't be had, and without what would take it ages or gigabytes (see the limits in cleaning.cpp). Scripts
// go.
#pragma once

#include <map>
#include <string>

#include "html/export.h"
#include "os/paths.h"
#include "ui/drawing/gdi.h"

namespace html {

struct Cleaned {
  std::string text;                          // UTF-8
  std::map<std::string, ui::Bitmap> images;  // by the name that the text gives them
};

// `bytes` are in the encoding that they name, else in UTF-8 or, when they can't be, in the ANSI code page.
// Pictures lie in `folder` or below it.
HTML_EXPORT Cleaned Clean(const std::string& bytes, const os::Path& folder);

}  // namespace html
