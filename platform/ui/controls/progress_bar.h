// Progress bar, class "msctls_progress32".
#pragma once

#include "ui/types.h"

namespace ui {

enum : uint32_t {
  PBM_SETRANGE = 0x0401,  // lParam: least and greatest in 16 bits each; answers the former ones
  PBM_SETPOS = 0x0402,    // answers the former position, as PBM_DELTAPOS and PBM_STEPIT
  PBM_DELTAPOS = 0x0403,
  PBM_SETSTEP = 0x0404,
  PBM_STEPIT = 0x0405,      // starts anew after the end
  PBM_SETRANGE32 = 0x0406,  // wParam: least, lParam: greatest
  PBM_GETPOS = 0x0408,
};

}  // namespace ui
