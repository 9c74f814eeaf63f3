// Pictures of a deliverable's resources: PNG files; a cursor has the place of its hot spot in front (two
// u16). 0 when there is no such picture. They are the caller's, to be deleted.
#pragma once

#include "os/resources.h"
#include "ui/drawing/gdi.h"

namespace ui {

UI_EXPORT HBITMAP LoadBitmap(int id, const os::Resources& resources = os::ModuleResources());
UI_EXPORT HICON LoadIcon(int id, const os::Resources& resources = os::ModuleResources());
UI_EXPORT HCURSOR LoadCursor(int id, const os::Resources& resources = os::ModuleResources());

}  // namespace ui
