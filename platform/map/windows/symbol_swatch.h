// Small pictures of symbols, for lists and buttons.
#pragma once

#include "idl/host_symbols.h"
#include "map/export.h"
#include "ui/types.h"

namespace map {

// In the middle of a rectangle: a marker, a line across it, an area, or a text symbol's sample.
MAP_EXPORT void DrawSwatch(ui::HDC dc, const ui::Rect& rect, IHostSymbol* symbol);

}  // namespace map
