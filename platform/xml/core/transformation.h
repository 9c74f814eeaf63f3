// XSLT 1.0. A style sheet comes from outside: it reads files of its own folder and below it, and nothing
// else, it writes nothing and loads no extensions.
#pragma once

#include "xml/core/document.h"

struct _xsltStylesheet;

namespace xml {

class XML_EXPORT StyleSheet {
 public:
  // Null, with the reason, when the file is no style sheet.
  static std::shared_ptr<StyleSheet> Read(const os::Path& file, std::u16string* why = nullptr);
  StyleSheet(const os::Path& folder, _xsltStylesheet* sheet) : folder_(folder), sheet_(sheet) {}
  StyleSheet(const StyleSheet&) = delete;
  ~StyleSheet();

  // A text file's bytes in the ANSI code page: HTML names that page, and writes characters that it lacks as
  // numbers. None, with the reason, when the transformation fails.
  // Templates that call each other without end stop after so many steps, which take some seconds.
  static constexpr unsigned long kMostSteps = 50'000'000;
  std::optional<std::string> Transform(const Document& source, std::u16string* why = nullptr,
                                       unsigned long mostSteps = kMostSteps) const;

 private:
  os::Path folder_;
  _xsltStylesheet* sheet_;
};

}  // namespace xml
