// Up-down control, class "msctls_updown32": two arrows that count in a field, its buddy.
//
//   A step asks the parent first: UDN_DELTAPOS with an UpDownNotice, whose `delta` may be changed; a non-zero
//   answer refuses. Then the position changes, the buddy shows it (UDS_SETBUDDYINT) and the parent gets
//   WM_VSCROLL.
#pragma once

#include "ui/windows/window.h"

namespace ui {

enum : uint32_t {
  UDS_WRAP = 0x01,
  UDS_SETBUDDYINT = 0x02,
  UDS_ALIGNRIGHT = 0x04,  // at the buddy's right end, inside it
  UDS_ALIGNLEFT = 0x08,
  UDS_AUTOBUDDY = 0x10,  // the control before it in the row
  UDS_ARROWKEYS = 0x20,
  UDS_HORZ = 0x40,
  UDS_NOTHOUSANDS = 0x80,

  UDM_SETRANGE = 0x0465,  // lParam: greatest in the low half, least in the high one
  UDM_GETRANGE = 0x0466,
  UDM_SETPOS = 0x0467,  // lParam: position; answers the former one
  UDM_GETPOS = 0x0468,  // read from the buddy
  UDM_SETBUDDY = 0x0469,
  UDM_GETBUDDY = 0x046A,
  UDM_SETRANGE32 = 0x046F,  // wParam: least, lParam: greatest
};

struct UpDownNotice {
  NotifyHeader header;
  int32_t pos;
  int32_t delta;
};

}  // namespace ui
