// Check boxes as pictures, in rows that look the same everywhere on these pages.
#pragma once

#include "fieldpages/resource_ids.h"
#include "ui/controls/image_list.h"
#include "ui/controls/list_view.h"
#include "ui/drawing/resource_picture.h"

namespace fieldpages {

// Numbers of state images, which count from 1.
enum BoxState {
  kChecked = 2,
  kFixed = 3,  // checked, and not the user's to change
  kClear = 5,
};

inline ui::HIMAGELIST LoadStatePictures() {
  const ui::HBITMAP strip = ui::LoadBitmap(IDB_STATES);
  const ui::HIMAGELIST pictures = ui::CreateImageList(strip, 16);
  ui::DeleteObject(strip);
  return pictures;
}

inline void SetBox(ui::ListView* list, int row, BoxState state) {
  list->SetState(row, static_cast<uint32_t>(state) << 12, ui::LVIS_STATEIMAGEMASK);
}
inline BoxState BoxOf(const ui::ListView* list, int row) {
  return static_cast<BoxState>((list->State(row) & ui::LVIS_STATEIMAGEMASK) >> 12);
}

}  // namespace fieldpages
