// Pictures as PNG data and files.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "ui/drawing/gdi.h"

namespace ui {

// Nothing for data that isn't a sound PNG or is larger than 16,384 pixels a side.
UI_EXPORT std::optional<Bitmap> DecodePng(std::span<const uint8_t> data);
UI_EXPORT std::vector<uint8_t> EncodePng(const Bitmap& picture);

// A part of a picture (all of it by default) as a file; false when it can't be written.
UI_EXPORT bool SavePng(HBITMAP bitmap, const std::string& path, const Rect& part = {});

}  // namespace ui
