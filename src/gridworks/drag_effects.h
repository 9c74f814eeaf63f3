// How the grid's clients count effects, buttons and keys, and how the system does.
#pragma once

#include "gridworks/grid_events.h"
#include "ui/windows/drag_drop.h"

namespace gridworks {

int32_t PressedModifiers();  // ModifierKeyFlags, as of the last message

int32_t GridEffects(uint32_t effects);    // DropEffectType of DROPEFFECT_...
uint32_t SystemEffects(int32_t effects);  // and back
int32_t ButtonsOf(uint32_t keys);         // ButtonCodeType of MK_...
int32_t ModifiersOf(uint32_t keys);

DragState DescribeDrag(ui::HWND grid, uint32_t keys, ui::Point screen, uint32_t effects);

// A drag that the client starts: it ends when one of the acting buttons or keys is released.
class GridDropSource final : public ui::DropSource {
 public:
  GridDropSource(GridEvents& events, int32_t allowed, int32_t buttons, int32_t modifiers)
      : events_(events), allowed_(allowed), buttons_(buttons), modifiers_(modifiers) {}
  HRESULT QueryContinueDrag(bool escape, uint32_t keys) override;
  bool UsesDefaultPointer(uint32_t effect) override;

 private:
  GridEvents& events_;
  int32_t allowed_;
  int32_t buttons_;
  int32_t modifiers_;
};

// Of several effects the one that counts.
DropEffectType MainEffect(int32_t effects);

}  // namespace gridworks
