// The dialogs to choose a file or a colour.
#pragma once

#include <optional>
#include <string>

#include "ui/windows/window.h"

namespace ui {

struct FileDialogOptions {
  bool save = false;
  std::u16string title = {};             // empty: "Open" or "Save As"
  std::u16string filter = {};            // "Text files|*.txt;*.csv|All files|*.*"
  std::u16string defaultExtension = {};  // for a typed name without one
  std::u16string initialName = {};       // with or without a folder
  std::u16string initialFolder = {};
  bool overwritePrompt = true;  // when saving
};
// The full path; nothing when the user cancels.
UI_EXPORT std::optional<std::u16string> ChooseFile(HWND owner, const FileDialogOptions& options);

// The user's own colours are kept until the program ends.
UI_EXPORT std::optional<Color> ChooseColor(HWND owner, std::optional<Color> initial = std::nullopt);

// Whether a file name fits one of the patterns ("*.txt;*.csv"); case doesn't matter.
UI_EXPORT bool MatchesPattern(std::u16string_view name, std::u16string_view patterns);

}  // namespace ui
