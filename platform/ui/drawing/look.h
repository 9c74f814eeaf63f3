// The one look of all windows: colours, measures, edges and the parts that controls are drawn from.
// 96 pixels per inch everywhere, so pictures and layouts are the same on every machine.
#pragma once

#include "ui/drawing/gdi.h"
#include "ui/types.h"

namespace ui {

enum SysColor {
  COLOR_SCROLLBAR,
  COLOR_BACKGROUND,
  COLOR_ACTIVECAPTION,
  COLOR_INACTIVECAPTION,
  COLOR_MENU,
  COLOR_WINDOW,
  COLOR_WINDOWFRAME,
  COLOR_MENUTEXT,
  COLOR_WINDOWTEXT,
  COLOR_CAPTIONTEXT,
  COLOR_ACTIVEBORDER,
  COLOR_INACTIVEBORDER,
  COLOR_APPWORKSPACE,
  COLOR_HIGHLIGHT,
  COLOR_HIGHLIGHTTEXT,
  COLOR_BTNFACE,
  COLOR_BTNSHADOW,
  COLOR_GRAYTEXT,
  COLOR_BTNTEXT,
  COLOR_INACTIVECAPTIONTEXT,
  COLOR_BTNHIGHLIGHT,
  COLOR_3DDKSHADOW,
  COLOR_3DLIGHT,
  COLOR_INFOTEXT,
  COLOR_INFOBK,
  COLOR_HOTLIGHT = 26,
  // Our own: the soft lines and fills that keep controls calm.
  COLOR_CONTROLBORDER = 40,  // edit fields, lists, buttons
  COLOR_CONTROLHOT,          // border under the mouse or with the focus
  COLOR_BUTTONFILL,
  COLOR_BUTTONHOT,
  COLOR_BUTTONPRESSED,
  COLOR_SELECTEDINACTIVE,  // selection of a list without the focus
  COLOR_GRIDLINE,
  COLOR_DISABLEDFILL,
  COLOR_COUNT,
};
UI_EXPORT Color GetSysColor(int index);

enum SystemMetric {
  SM_CXSCREEN = 0,
  SM_CYSCREEN = 1,
  SM_CXVSCROLL = 2,
  SM_CYHSCROLL = 3,
  SM_CYCAPTION = 4,
  SM_CXBORDER = 5,
  SM_CYBORDER = 6,
  SM_CXDLGFRAME = 7,
  SM_CYDLGFRAME = 8,
  SM_CYVTHUMB = 9,
  SM_CXHTHUMB = 10,
  SM_CXICON = 11,
  SM_CYICON = 12,
  SM_CXCURSOR = 13,
  SM_CYCURSOR = 14,
  SM_CYMENU = 15,
  SM_CYVSCROLL = 20,
  SM_CXHSCROLL = 21,
  SM_CXSIZE = 30,
  SM_CYSIZE = 31,
  SM_CXFRAME = 32,
  SM_CYFRAME = 33,
  SM_CXDOUBLECLK = 36,
  SM_CYDOUBLECLK = 37,
  SM_CXEDGE = 45,
  SM_CYEDGE = 46,
  SM_CXSMICON = 49,
  SM_CYSMICON = 50,
  SM_CYSMCAPTION = 51,
  SM_CXMENUCHECK = 71,
  SM_CYMENUCHECK = 72,
  SM_CXDRAG = 68,
  SM_CYDRAG = 69,
};
UI_EXPORT int GetSystemMetrics(int which);

inline constexpr int kPixelsPerInch = 96;
inline constexpr int kDoubleClickMs = 500;
inline constexpr int kCaretBlinkMs = 530;
inline constexpr int kKeyboardDelayMs = 500;  // before a held key repeats
inline constexpr int kKeyboardRepeatMs = 33;

enum FrameControlKind { DFC_CAPTION = 1, DFC_MENU, DFC_SCROLL, DFC_BUTTON };
enum FrameControlState {
  DFCS_CAPTIONCLOSE = 0,
  DFCS_CAPTIONMIN = 1,
  DFCS_CAPTIONMAX = 2,
  DFCS_CAPTIONRESTORE = 3,
  DFCS_CAPTIONHELP = 4,
  DFCS_MENUARROW = 0,
  DFCS_MENUCHECK = 1,
  DFCS_MENUBULLET = 2,
  DFCS_SCROLLUP = 0,
  DFCS_SCROLLDOWN = 1,
  DFCS_SCROLLLEFT = 2,
  DFCS_SCROLLRIGHT = 3,
  DFCS_SCROLLCOMBOBOX = 5,
  DFCS_BUTTONCHECK = 0,
  DFCS_BUTTONRADIO = 4,
  DFCS_BUTTON3STATE = 8,
  DFCS_BUTTONPUSH = 16,
  DFCS_INACTIVE = 0x0100,
  DFCS_PUSHED = 0x0200,
  DFCS_CHECKED = 0x0400,
  DFCS_HOT = 0x1000,
  DFCS_ADJUSTRECT = 0x2000,
  DFCS_FLAT = 0x4000,
  DFCS_MONO = 0x8000,
  DFCS_DEFAULT = 0x10000,  // a push button that Enter presses
};
UI_EXPORT bool DrawFrameControl(HDC dc, Rect& rect, int kind, int state);
UI_EXPORT void DrawFocusRect(HDC dc, const Rect& rect);  // drawn twice it is gone

// Parts that several controls share.
enum class Direction { kUp, kDown, kLeft, kRight };
UI_EXPORT void DrawArrow(HDC dc, const Rect& rect, Direction direction, Color color);
// The border of edit fields, lists and other boxes: one calm line, stronger with the focus.
UI_EXPORT void DrawBoxBorder(HDC dc, const Rect& rect, bool focused, bool enabled = true);

}  // namespace ui
