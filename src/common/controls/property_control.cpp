/*
 * Holds what hosted controls need whatever their type: a font with its fallback, the border and
 * the size to store.
 */
#include "common/controls/property_control.h"

namespace common {

com::Ref<IFontDisp> DefaultControlFont() {
  com::Ref<IFont> font;
  ui::CreateFontObject(ui::DescribeFont(ui::GetStockObject(ui::DEFAULT_GUI_FONT)), &font);
  return font.As<IFontDisp>();
}

ui::HFONT FontHandle(const com::Ref<IFontDisp>& font) {
  ui::HFONT handle = 0;
  const auto object = font.As<IFont>();
  // The handle belongs to the font object: it is good only while that lives, and callers must not
  // delete it.
  return object && SUCCEEDED(object->get_hFont(&handle)) ? handle : ui::GetStockObject(ui::DEFAULT_GUI_FONT);
}

void ApplyControlBorder(ui::HWND window, BorderStyleSettings style) {
  if (!window) return;
  ui::ModifyStyle(window, ui::WS_BORDER, ui::FlagIf(style == bsFlat, ui::WS_BORDER));
  ui::SetExStyle(window, (ui::GetExStyle(window) & ~uint32_t{ui::WS_EX_CLIENTEDGE}) |
                             ui::FlagIf(style == bs3D, ui::WS_EX_CLIENTEDGE));
  // Windows keeps the old frame until SWP_FRAMECHANGED makes it work out the frame anew.
  ui::SetWindowPos(
      window, 0, {},
      ui::SWP_NOSIZE | ui::SWP_NOMOVE | ui::SWP_NOZORDER | ui::SWP_NOACTIVATE | ui::SWP_FRAMECHANGED);
}

ui::Size StoredExtent(ui::HWND window) {
  constexpr int kHundredthsPerInch = 2540;
  const ui::Size size = ui::GetWindowRect(window).GetSize();
  // Multiplied first, since whole numbers are divided: at 96 pixels per inch, 100 pixels give
  // 254000 / 96 = 2645.
  return {size.cx * kHundredthsPerInch / ui::kPixelsPerInch,
          size.cy * kHundredthsPerInch / ui::kPixelsPerInch};
}

}  // namespace common
