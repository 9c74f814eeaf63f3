// Boxes that tell what went wrong, with the thread's error description under the program's own text.
#pragma once

#include <optional>
#include <string_view>

#include "com/types.h"
#include "os/resources.h"
#include "ui/types.h"

namespace common {

// Shown when there is anything to say. `withErrorInfo` takes the thread's error. Without an owner the active
// window is it.
void ShowErrorInfoMessageBox(const os::Resources& resources, std::optional<std::u16string_view> message,
                             int captionId, bool withErrorInfo, ui::HWND owner = 0);
void ShowResourceMessageBox(const os::Resources& resources, int textId, int captionId, bool withErrorInfo,
                            ui::HWND owner = 0);

}  // namespace common
