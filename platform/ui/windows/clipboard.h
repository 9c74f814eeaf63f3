// The clipboard: one content at a time, in one or more formats, shared by all threads.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "ui/types.h"

namespace ui {

inline constexpr UINT CF_UNICODETEXT = 13;

// The same name gives the same number; 0 for an empty name.
UI_EXPORT UINT RegisterClipboardFormat(std::u16string_view name);

UI_EXPORT void AddClipboardData(UINT format, std::vector<uint8_t> data);  // beside the text
UI_EXPORT bool HasClipboardData(UINT format);
UI_EXPORT std::vector<uint8_t> GetClipboardData(UINT format);

UI_EXPORT void SetClipboardText(std::u16string_view text);  // the only content then
UI_EXPORT std::u16string GetClipboardText();

// Another clipboard that may hold something newer: called before each reading, to put it here. Empty: none.
void SetClipboardSource(std::function<void()> refresh);
std::u16string OwnClipboardText();  // without asking there

// Grows with every change of the text, for whoever keeps another clipboard in step.
UI_EXPORT uint32_t ClipboardVersion();

}  // namespace ui
