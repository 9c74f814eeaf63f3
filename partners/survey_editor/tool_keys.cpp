/*
 * Looks at messages as they are fetched from the queue and offers keys to the active tool first.
 * Take decides by the focus whether a key belongs to the form, the map or just the access keys,
 * and a message that was taken becomes WM_NULL, so that nothing is left for the loop to act on.
 * ToolHost supplies the active tool at each key, so a change of tools needs no call here.
 */
#include "survey_editor/tool_keys.h"

namespace survey_editor {

using namespace ui;

namespace {

int32_t Modifiers() {
  return (IsKeyDown(VK_SHIFT) ? voskSurveyModifierKeyShift : 0) |
         (IsKeyDown(VK_CONTROL) ? voskSurveyModifierKeyCtrl : 0) |
         (IsKeyDown(VK_MENU) ? voskSurveyModifierKeyAlt : 0);
}

// The range also covers the character messages between the key messages, which the form needs for
// its controls.
bool IsKey(const Msg& msg) { return msg.message >= WM_KEYDOWN && msg.message <= WM_SYSKEYUP; }
bool IsPress(const Msg& msg) { return msg.message == WM_KEYDOWN || msg.message == WM_SYSKEYDOWN; }
bool IsOfMouse(const Msg& msg) {
  return msg.message == WM_LBUTTONDOWN || msg.message == WM_RBUTTONDOWN || msg.message == WM_MBUTTONDOWN ||
         msg.message == WM_MOUSEWHEEL;
}

}  // namespace

void ToolKeys::Open(ToolHost* tools, std::function<Places()> places) {
  tools_ = tools;
  places_ = std::move(places);
  hook_.Install(HookKind::kGetMessage, [this](Msg& msg) {
    if (Take(msg)) msg.message = WM_NULL;
    return false;
  });
}

bool ToolKeys::Take(Msg& msg) {
  // Comes before all other tests, so that Ctrl with a click or the wheel doesn't count as Ctrl
  // alone, wherever the mouse is.
  if (IsOfMouse(msg)) controlAlone_ = false;
  if (!IsKey(msg) || !tools_->active()) return false;
  const Places places = places_();
  const HWND focus = GetFocus();
  if (!places.active || !focus || !IsWindowEnabled(places.main)) return false;
  const bool inForm = places.detail && IsChild(places.detail, focus);
  const bool onMap = places.map && focus == places.map && tools_->mapActive() && tools_->map();
  if (!inForm && !onMap) {
    return places.detail && IsChild(places.explorer, focus) && TakeAccessKey(msg);
  }
  // Ctrl down sets the flag, C down clears it, and Ctrl up then finds false and does nothing.
  // Without the C, Ctrl up finds true and is translated, with no modifiers.
  if (msg.wParam == VK_CONTROL) {
    if (IsPress(msg)) {
      controlAlone_ = true;
    } else if (std::exchange(controlAlone_, false)) {
      return Translate(VK_CONTROL, 0);
    }
    return false;
  }
  if (IsPress(msg)) controlAlone_ = false;
  return inForm ? TakeInForm(msg, places.detail) : TakeOnMap(msg);
}

bool ToolKeys::TakeInForm(Msg& msg, HWND detail) {
  const HWND form = GetFirstChild(detail);
  // The form's own controls come first; an answer of 1 means that they have used the message.
  if (form && SendMessage(form, WM_FORWARDMSG, 0, reinterpret_cast<LPARAM>(&msg)) == 1) return true;
  return TakeAccessKey(msg);
}

bool ToolKeys::TakeAccessKey(const Msg& msg) {
  // Alt's own press arrives with Alt already down and would otherwise pass for an access key.
  const bool letter = msg.wParam != VK_MENU && msg.wParam != VK_SHIFT;
  return IsPress(msg) && IsKeyDown(VK_MENU) && letter &&
         Translate(static_cast<int32_t>(msg.wParam), Modifiers());
}

bool ToolKeys::TakeOnMap(const Msg& msg) {
  const com::Ref<IMapTool> tool = tools_->map();
  const auto key = static_cast<int32_t>(msg.wParam);
  const int32_t modifiers = Modifiers();
  int32_t count = 0;
  if (!IsPress(msg)) return false;
  tool->get_AccelKeyCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    int32_t ownKey = 0, ownModifiers = 0;
    // Modifiers must match exactly: a tool that lists a key without any isn't called for Ctrl and
    // that key.
    if (FAILED(tool->GetAccelKey(i, &ownKey, &ownModifiers)) || ownKey != key || ownModifiers != modifiers)
      continue;
    tool->OnKeyDown(key, modifiers);
    return true;
  }
  // What nobody wants goes on to the host, which hands it to its current tool: the map tool again.
  return Translate(key, modifiers);
}

bool ToolKeys::Translate(int32_t key, int32_t modifiers) const {
  const auto view = com::Query<ISurveyExplorerDetailView>(tools_->active());
  VARIANT_BOOL handled = VARIANT_FALSE;
  return view && SUCCEEDED(view->TranslateMnemonic(key, modifiers, &handled)) && handled;
}

}  // namespace survey_editor
