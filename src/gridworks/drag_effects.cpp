#include "gridworks/drag_effects.h"

namespace gridworks {

namespace {

constexpr std::pair<uint32_t, int32_t> kEffects[] = {
    {ui::DROPEFFECT_COPY, deCopy}, {ui::DROPEFFECT_MOVE, deMove}, {ui::DROPEFFECT_LINK, deLink}};
constexpr std::pair<uint32_t, int32_t> kButtons[] = {
    {ui::MK_LBUTTON, bcLeft}, {ui::MK_RBUTTON, bcRight}, {ui::MK_MBUTTON, bcMiddle}};
constexpr std::pair<uint32_t, int32_t> kModifiers[] = {
    {ui::MK_SHIFT, mkShift}, {ui::MK_CONTROL, mkCtrl}, {ui::MK_ALT, mkAlt}};

template <std::size_t N>
int32_t Translate(const std::pair<uint32_t, int32_t> (&table)[N], uint32_t flags) {
  int32_t own = 0;
  for (auto [system, grid] : table) {
    if (flags & system) own |= grid;
  }
  return own;
}

}  // namespace

int32_t PressedModifiers() {
  int32_t modifiers = 0;
  if (ui::IsKeyDown(ui::VK_SHIFT)) modifiers |= mkShift;
  if (ui::IsKeyDown(ui::VK_CONTROL)) modifiers |= mkCtrl;
  if (ui::IsKeyDown(ui::VK_MENU)) modifiers |= mkAlt;
  return modifiers;
}

int32_t GridEffects(uint32_t effects) { return Translate(kEffects, effects); }
int32_t ButtonsOf(uint32_t keys) { return Translate(kButtons, keys); }
int32_t ModifiersOf(uint32_t keys) { return Translate(kModifiers, keys); }

uint32_t SystemEffects(int32_t effects) {
  uint32_t system = ui::DROPEFFECT_NONE;
  for (auto [flag, own] : kEffects) {
    if (effects & own) system |= flag;
  }
  return system;
}

DragState DescribeDrag(ui::HWND grid, uint32_t keys, ui::Point screen, uint32_t effects) {
  const ui::Point at = ui::ScreenToClient(grid, screen);
  return {GridEffects(effects), ButtonsOf(keys), ModifiersOf(keys), at.x, at.y};
}

HRESULT GridDropSource::QueryContinueDrag(bool escape, uint32_t keys) {
  if (escape) return DRAGDROP_S_CANCEL;
  const bool held = (buttons_ & ~ButtonsOf(keys)) == 0 && (modifiers_ & ~ModifiersOf(keys)) == 0;
  return held ? S_OK : DRAGDROP_S_DROP;
}

bool GridDropSource::UsesDefaultPointer(uint32_t effect) {
  return events_.FireDragFeedback(MainEffect(GridEffects(effect) & allowed_));
}

DropEffectType MainEffect(int32_t effects) {
  for (DropEffectType effect : {deCopy, deMove, deLink}) {
    if (effects & effect) return effect;
  }
  return deNone;
}

}  // namespace gridworks
