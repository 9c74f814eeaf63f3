// The description of a dialog: what stands where, in dialog units. Resource files hold it in the usual
// notation; its compiled form is
//
//   u16 version (1)
//   u32 style, exStyle | i16 x, y, width, height | text caption | text face | u16 tenths of points
//   u16 number of items, each:
//     i32 id | u32 style, exStyle | i16 x, y, width, height | text class | text caption |
//     u32 size, stored properties
//
// little-endian, without gaps; a text is its length in a u16 and UTF-16. An item without a place (x -32768)
// gets one from LayOutDialog.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "os/resources.h"
#include "ui/messages.h"
#include "ui/types.h"

namespace ui {

struct DialogItem {
  std::u16string className;
  std::u16string text;
  int32_t id = -1;
  uint32_t style = WS_CHILD | WS_VISIBLE;
  uint32_t exStyle = 0;
  Rect place;  // dialog units
  bool placed = true;
  std::vector<uint8_t> properties = {};  // of a hosted control
};

struct DialogTemplate {
  std::u16string caption;
  uint32_t style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
  uint32_t exStyle = 0;
  Rect place;  // dialog units
  std::u16string face = u"MS Sans Serif";
  double points = 8;
  std::vector<DialogItem> items = {};
};

// Nothing for damaged data.
UI_EXPORT std::optional<DialogTemplate> ReadDialogTemplate(std::span<const uint8_t> data);
// Of the calling library's resources, laid out; nothing when it is missing or damaged, which is reported with
// its number.
UI_EXPORT std::optional<DialogTemplate> LoadDialogTemplate(
    int id, const os::Resources& resources = os::ModuleResources());

// Places the items that have no place: labels in a column before their fields, lists and grids over the full
// width and over the height that is left, the closing buttons in a row at the end.
UI_EXPORT void LayOutDialog(DialogTemplate& dialog);

// Pixels of dialog units.
struct DialogUnits {
  Size base{6, 13};
  UI_EXPORT static DialogUnits Of(const DialogTemplate& dialog);
  int X(int units) const { return (units * base.cx + 2) / 4; }
  int Y(int units) const { return (units * base.cy + 4) / 8; }
  Rect Pixels(const Rect& units) const {
    return {X(units.left), Y(units.top), X(units.right), Y(units.bottom)};
  }
};
// The client size that the dialog will have, as property pages report it.
UI_EXPORT Size DialogPixelSize(const DialogTemplate& dialog);

}  // namespace ui
