// Shows the desktop picture in a window of the machine's own desktop and brings mouse, keys, pointer and
// clipboard in. The library that does this is loaded when it is asked for; nothing else needs it.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "ui/windows/queue.h"

namespace ui {

// The frontend of the calling thread from here to its end; null with a reason when no window can be opened.
UI_EXPORT std::unique_ptr<Frontend> OpenPresenter(std::u16string_view title, std::string* reason = nullptr);

// Of the machine's own desktop, for programs that show no window there. None: there is no desktop.
UI_EXPORT std::optional<Size> FindScreenSize();

}  // namespace ui
