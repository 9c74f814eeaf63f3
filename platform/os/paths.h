// File names as users, registry and documents hold them, with '/' or '\' between their parts.
//
// A path keeps the text it was given; only Native() turns it into what Linux opens. A drive letter is a part
// of its own ("C:\data" has drive "C:", folder "C:\"). Linux has no drives: opening such a path answers
// ERROR_INVALID_DRIVE. Bytes of a file name that aren't UTF-8 survive the way to UTF-16 and back.
#pragma once

#include <string>
#include <string_view>

#include "os/export.h"

namespace os {

class OS_EXPORT Path {
 public:
  Path() = default;
  Path(std::u16string_view text) : text_(text) {}
  Path(const std::u16string& text) : text_(text) {}
  Path(const char16_t* text) : text_(text) {}
  static Path FromNative(std::string_view name);

  const std::u16string& text() const { return text_; }
  std::string Native() const;  // empty when the path has a drive letter or is empty
  bool empty() const { return text_.empty(); }

  // "C:\data\a.b.txt": drive "C:", folder "C:\data", name "a.b.txt", stem "a.b", extension ".txt".
  std::u16string_view Drive() const;
  Path Folder() const;
  std::u16string_view Name() const;
  std::u16string_view Stem() const;
  std::u16string_view Extension() const;
  bool IsAbsolute() const;
  bool HasExtension(std::u16string_view extension) const;  // ".TXT" ignoring case

  Path WithExtension(std::u16string_view extension) const;  // ".txt"; empty takes it away
  // One separator between the parts, the kind that the left part uses. An absolute `part` stands alone.
  Path operator/(const Path& part) const;
  // Without "." and "..", doubled separators and one at the end; relative paths start at the current folder.
  Path Absolute() const;
  // As seen from a folder, that of `base`: a file, or a folder that ends with a separator. "./a.gdb",
  // "data/a.gdb", "../a.gdb"; a path on another drive stays as it is.
  Path RelativeTo(const Path& base) const;

  // The same place by its text: separators are alike, case counts.
  friend OS_EXPORT bool operator==(const Path& a, const Path& b);

 private:
  std::u16string text_;
};

// Characters no file name may hold here or on the machines files are
// exchanged with: \ / : * ? " < > | and controls.
OS_EXPORT bool IsFileName(std::u16string_view name);

}  // namespace os
