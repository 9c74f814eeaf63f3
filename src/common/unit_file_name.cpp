#include "common/unit_file_name.h"

#include <string>

#include "os/files.h"
#include "os/numbers.h"

namespace common {

namespace {

// Files of such a name can be exchanged with any system, and none is hidden.
std::u16string FileName(std::u16string_view unitName) {
  constexpr std::size_t kLongest = 80;  // fits into 255 bytes in any script, with a number
  std::u16string name(unitName.substr(0, kLongest));
  for (char16_t& character : name) {
    if (!os::IsFileName(std::u16string_view(&character, 1)) && character != u'.' && character != u' ') {
      character = u'_';
    }
  }
  if (name.empty() || name.front() == u'.') name.insert(0, 1, u'_');
  return name;
}

}  // namespace

os::Path NewUnitFile(const os::Path& folder, std::u16string_view unitName) {
  constexpr int kNames = 1000;
  const std::u16string name = FileName(unitName);
  for (int i = 0; i < kNames; ++i) {
    const std::u16string number = i == 0 ? u"" : u"(" + os::Digits(i) + u")";
    const os::Path path = folder / (name + number + kUnitFileExtension);
    os::FileInfo info;
    if (!os::GetFileInfo(path, &info).ok()) return path;  // what else may be wrong shows in writing it
  }
  return {};
}

}  // namespace common
